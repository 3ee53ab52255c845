/*
 * Pins down the bit layout of the protocol's fields and the rounding of its compressed numbers.
 * Bits writes fields into a fresh packet and returns them as text, then lets a test read the same
 * packet back through the matching reader. The tests compare exact bits, round trips, refused
 * arguments and the functions that tell in advance what a value becomes after compression. If an
 * expected string has to change, the wire format has changed, and peers with the earlier layout
 * can no longer read it.
 */
#include <gmock/gmock.h>

#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"
#include "quellin/wire/tests/TestPacket.h"

namespace quellin::wire {
namespace {

using testing::FloatNear;
using testing::ThrowsMessage;

/// What was written, as 0s and 1s.
class Bits {
 public:
  std::string Of(auto write) {
    packet_.emplace();
    OutProtocolBitStream stream(packet_->bits);
    write(stream);
    return packet_->Text();
  }

  /// Reads back what was written last.
  auto Read(auto read) {
    // Needs an earlier call of Of, since packet_ is empty until then. Both streams are local, so
    // read should return a value and not a reference into them.
    InBitStream bits = packet_->Read();
    InProtocolBitStream stream(bits);
    return read(stream);
  }

 private:
  std::optional<TestPacket> packet_;
};

using Out = OutProtocolBitStream;
using In = InProtocolBitStream;

TEST(VarInt, SmallNumbersTakeFewBits) {
  // Each part adds its bits to those before it: {3, 5, 8} allows 3, 8 or 16 bits. Leading ones
  // ended by a 0 pick the size. Without the flag the last size drops that 0; with it, ones alone
  // stand for the highest value, 65535.
  const VarIntDefinition shorts({3, 5, 8}, true), frames{0, 2, 2, 4},
      lengths = Out::StringLenVarIntDefinition;
  struct Case {
    const VarIntDefinition& definition;
    std::uint32_t value;
    std::string bits;
  };
  // For shorts, 5 is 0 and 101, and 200 is 10 and eight bits. For frames, 0 is a lone 0 because
  // the first part has no bits, 3 is 10 and 11, and 255 is 111 and eight ones.
  const Case cases[] = {
      {shorts, 5, "0101"},
      {shorts, 7, "0111"},
      {shorts, 200, "1011001000"},
      {shorts, 300, "1100000000100101100"},
      {shorts, 65534, "1101111111111111110"},
      {shorts, 65535, "111"},
      {frames, 0, "0"},
      {frames, 3, "1011"},
      {frames, 4, "1100100"},
      {frames, 255, "11111111111"},
      {lengths, 63, "0111111"},
      {lengths, 64, "10001000000"},
      {lengths, 0xFFFFFFFF, std::string(37, '1')},
  };
  Bits bits;
  for (const auto& [definition, value, expected] : cases) {
    EXPECT_EQ(bits.Of([&](Out& out) { WriteVarInt(out.BitStream(), value, definition); }),
              expected);
    EXPECT_EQ(bits.Read([&](In& in) { return ReadVarInt(in.BitStream(), definition); }), value);
    EXPECT_EQ(WriteVarIntSize(value, definition), static_cast<int>(expected.size()));
  }
  EXPECT_EQ(lengths.GetMaxBits(), 37);
  EXPECT_THROW(WriteVarIntSize(300, {4, 4}), std::runtime_error);
}

TEST(VarInt, RefusesPartsThatMakeNoSense) {
  using Parts = std::initializer_list<int>;
  // Refused are no parts, a lone 0, a 0 after the first part, and more than 32 bits in one part or
  // in sum. A 0 in front of other parts is allowed, as frames in the test above shows.
  for (const Parts& parts : {Parts{}, Parts{0}, Parts{4, 0}, Parts{33}, Parts{20, 20}}) {
    EXPECT_THROW(VarIntDefinition{parts}, std::invalid_argument);
  }
}

TEST(ProtocolBitStream, EachKindOfFieldHasItsForm) {
  const auto plain = FloatMeta::NoCompression();
  struct Case {
    std::function<void(Out&)> write;
    std::string bits;
  };
  // An integer in a range is sent as its distance from the minimum: 5 - 3 = 2 in four bits. An
  // entity takes 16 bits and 4 bits. A string starts with its length in octets, so é counts as 2.
  // A signed short puts a sign bit before the size: -3 is 1 and 0011. 2.5 in steps of 0.01 is 250,
  // in ten bits because the range has 1000 steps.
  const Case cases[] = {
      {[](Out& out) { out.WriteBool(true); }, "1"},
      {[](Out& out) { out.WriteShort(-2); }, "1111111111111110"},
      {[](Out& out) { out.WriteSByte(-1); }, "11111111"},
      {[](Out& out) { out.WriteEnum(63); }, "111111"},
      {[](Out& out) { out.WriteIntegerRange(5, 4, 3); }, "0010"},
      {[](Out& out) { out.WriteIntegerRange(-3, 32, std::numeric_limits<int>::min()); },
       "01111111111111111111111111111101"},
      {[](Out& out) { out.WriteMaskBits(0b10, 3); }, "010"},
      {[](Out& out) {
         out.WriteEntity({5, 3});
       },
       "00000000000001010011"},
      {[](Out& out) { out.WriteString("é"); },
       "0000010"
       "1100001110101001"},
      {[](Out& out) { out.WriteString(""); }, "0000000"},
      {[](Out& out) { WriteShortVarIntSigned(out.BitStream(), -3); }, "10011"},
      {[](Out& out) { WriteShortVarIntSigned(out.BitStream(), -32768); }, "11101000000000000000"},
      {[&](Out& out) { out.WriteFloat(-1.5f, plain); }, "10111111110000000000000000000000"},
      {[](Out& out) { out.WriteFloat(1.75f, FloatMeta::ForTruncated(10)); }, "0011111111"},
      {[](Out& out) { out.WriteFloat(2.5f, FloatMeta::ForFixedPoint(0, 10, 0.01)); }, "0011111010"},
      {[](Out& out) { out.WriteDouble(-2); }, "11" + std::string(62, '0')},
      // x = 1/2: 1023.5, to even; y = -1/2047; w negative
      {[](Out& out) {
         // Twelve signed bits give x, y and z a scale of 2047 steps to 1. Of w just the sign is
         // sent.
         out.WriteQuaternion({0.5f, -1 / 2047.f, 0, -0.8f}, 12);
       },
       "010000000000"
       "111111111111"
       "000000000000"
       "1"},
  };
  Bits bits;
  for (const auto& [write, expected] : cases) EXPECT_EQ(bits.Of(write), expected);

  // 64 needs a seventh bit, and 2 lies below the minimum of 3. Both must throw, because the reader
  // could not tell the wrong bits from right ones.
  EXPECT_THROW(bits.Of([](Out& out) { out.WriteEnum(64); }), std::runtime_error);
  EXPECT_THROW(bits.Of([](Out& out) { out.WriteIntegerRange(2, 4, 3); }), std::runtime_error);
  EXPECT_THROW(bits.Of([](Out& out) {
    out.WriteEntity({5, 3, Entity::Absolute});
  }),
               std::exception);
  EXPECT_THROW(bits.Of([](Out& out) { out.WriteFloat(0, {static_cast<FloatCompression>(3)}); }),
               std::out_of_range);
}

TEST(ProtocolBitStream, ReadsBackWhatWasWritten) {
  const auto plain = FloatMeta::NoCompression();
  const std::string longText(300, 'x');
  const engine::Quaternion turn{0.5f, -0.5f, 0.5f, -0.5f};
  Bits bits;
  bits.Of([&](Out& out) {
    out.WriteShort(-5);
    out.WriteLong(-6);
    out.WriteIntegerRange(-7, 32, std::numeric_limits<int>::min());
    out.WriteVector3({1, -2, 3}, plain);
    out.WriteColor({0.1f, 0.2f, 0.3f, 0.4f}, plain);
    out.WriteVector3d({1e300, -1, 0});
    out.WriteQuaternion(turn, 12);
    out.WriteQuaternion(turn, 32);
    out.WriteString(longText);
    out.WriteBytes(std::vector<std::uint8_t>{1, 2, 3});
    out.WriteEntity({0xFFFE, 15});
    out.WriteFieldSimFrameDelta(17);
  });
  // The stream holds no types, so the reads must follow the writes in order and with the same
  // ranges and precisions.
  bits.Read([&](In& in) {
    EXPECT_EQ(in.ReadShort(), -5);
    EXPECT_EQ(in.ReadLong(), -6);
    EXPECT_EQ(in.ReadIntegerRange(32, std::numeric_limits<int>::min()), -7);
    EXPECT_EQ(in.ReadVector3(plain), (engine::Vector3{1, -2, 3}));
    EXPECT_EQ(in.ReadColor(plain), (engine::Color{0.1f, 0.2f, 0.3f, 0.4f}));
    EXPECT_EQ(in.ReadVector3d().x, 1e300);
    for (const int precision : {12, 32}) {
      const auto read = in.ReadQuaternion(precision);
      // CompressQuaternion must foretell exactly what the receiver gets, so this allows no
      // tolerance. At 12 bits 0.5 becomes 1024/2047 = 0.50024, and w, worked out from the other
      // three, has a size of about 0.49927: both within 0.001.
      EXPECT_EQ(read, CompressQuaternion(precision, turn));
      EXPECT_THAT(read.y, FloatNear(turn.y, 1e-3));
      EXPECT_THAT(read.w, FloatNear(turn.w, 1e-3));
    }
    EXPECT_EQ(in.ReadString(), longText);
    EXPECT_EQ(in.ReadBytes(), (std::vector<std::uint8_t>{1, 2, 3}));
    EXPECT_EQ(in.ReadEntity(), (Entity{0xFFFE, 15}));
    EXPECT_EQ(in.ReadFieldSimFrameDelta(), 17);
    return 0;
  });
}

TEST(ProtocolBitStream, ReadsTextsAsUtf8) {
  Bits bits;
  const auto through = [&](std::string_view text) {
    bits.Of([&](Out& out) { out.WriteString(text); });
    return bits.Read([](In& in) { return in.ReadString(); });
  };
  EXPECT_EQ(through("Ähre 😀"), "Ähre 😀");
  // 0xFF occurs nowhere in UTF-8. It comes back as the replacement character, and its neighbours
  // stay.
  EXPECT_EQ(through("a\xFFz"), "a\uFFFDz");
}

TEST(ProtocolBitStream, TakesNoMemoryForALengthThatThePacketDoesNotHold) {
  // For a string the first 37 ones are the length 0xFFFFFFFF, which leaves 27 bits. The length has
  // to be checked against the rest before memory is reserved for it.
  const std::vector<std::uint8_t> fourGigabytes(8, 0xFF);
  InBitStream bits(fourGigabytes);
  EXPECT_THROW(InProtocolBitStream(bits).ReadString(), EndOfStreamException);
  InBitStream again(fourGigabytes);
  EXPECT_THROW(InProtocolBitStream(again).ReadBytes(), EndOfStreamException);
}

TEST(FloatCompression, FixedPointHoldsTheRangeAndRoundsAwayFromZero) {
  const auto compressed = [](double value) { return CompressFixedPoint(value, 0, 10, 0.01); };
  EXPECT_DOUBLE_EQ(compressed(-3), 0);
  EXPECT_DOUBLE_EQ(compressed(12), 10);
  // Half a step goes up to 2.51. In the next line, not-a-number becomes the minimum.
  EXPECT_DOUBLE_EQ(compressed(2.505), 2.51);
  EXPECT_DOUBLE_EQ(compressed(std::numeric_limits<double>::quiet_NaN()), 0);
  EXPECT_THAT([] { FixedPoint(3, 3, 1); },
              ThrowsMessage<std::out_of_range>("Range must be greater than 0, was 0"));
  // 5000 / 0.000001 gives 5,000,000,000 steps, more than 32 bits can number, and 20000 is wider
  // than the range itself.
  for (const double precision : {0.000001, 0., -1., 20000.}) {
    EXPECT_THROW(FixedPoint(0, 5000, precision), std::out_of_range) << precision;
  }
}

TEST(FloatCompression, KeepsTheHighestBits) {
  // Ten bits are the sign, eight exponent bits and one fraction bit, so binary 1.11 becomes 1.1,
  // which is 1.5. A double needs 13 bits for the same, as its exponent has eleven; nine bits of a
  // float would leave no fraction.
  EXPECT_EQ(GetTruncatedFloatValue(1.75f, 10), 1.5f);
  EXPECT_EQ(TruncateDouble(1.75, 13), 0x3FF8000000000000u);
  EXPECT_THROW(FloatMeta::ForTruncated(9), std::out_of_range);
  EXPECT_THROW(FloatMeta::ForTruncated(33), std::out_of_range);
}

TEST(FloatCompression, AQuaternionKeepsItsSignAndLength) {
  const auto through = [](engine::Quaternion q) { return CompressQuaternion(12, q); };
  EXPECT_EQ(through({0, 0, 0, 1}), (engine::Quaternion{0, 0, 0, 1}));
  EXPECT_EQ(through({0, 0, 0, -1}), (engine::Quaternion{0, 0, 0, -1}));
  EXPECT_EQ(through({1, 0, 0, 0}), (engine::Quaternion{1, 0, 0, 0}));
  // 1.0001 scales to 2047.2 and rounds to 2047, so a length slightly above 1 still gives a valid
  // result with w at 0.
  EXPECT_EQ(through({1.0001f, 0, 0, 0}), (engine::Quaternion{1, 0, 0, 0}));
  EXPECT_THROW(CompressQuaternion(1, {}), std::out_of_range);
}

}  // namespace
}  // namespace quellin::wire
