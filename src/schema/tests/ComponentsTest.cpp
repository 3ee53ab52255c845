/*
 * Pins down the wire format of components and what their records do once they are read. A table
 * pairs records with bits worked out by hand, and each pair is checked by writing, reading and
 * writing again. The other tests cover what the bits alone don't show: frames, rounding, repair of
 * positions that aren't finite, merging, references to entities, and the component ids that
 * archetypes use for their levels of detail. Records are made from the small description below,
 * with frames counted from the reference of Coder.
 */
#include <gmock/gmock.h>

#include <limits>

#include "quellin/foundation/BuiltIn.h"
#include "schema/Archetypes.h"
#include "schema/tests/Bits.h"

namespace zevrin::schema {
namespace {

using namespace quellin;
using engine::Vector3, engine::Quaternion;
using interpolation::Text, interpolation::UntypedValue;

constexpr float kInfinity = std::numeric_limits<float>::infinity();

Text NewText(std::string text) {
  return std::make_shared<const std::string>(std::move(text));
}

struct Component {
  std::uint32_t type;
  std::vector<UntypedValue> values;
  // Bit i stands for field i, here and in stoppedMask. A value whose bit is 0 isn't written, even
  // if it is set.
  std::uint32_t fieldsMask;
  std::uint32_t stoppedMask = 0;
  std::int64_t age = 0;  // frames since the reference

  std::shared_ptr<bindings::IComponentFields> New() const {
    auto record = Definition::Instance().NewComponent(type);
    // There may be fewer values than the component has fields, but not more. Fields left out keep
    // what NewComponent() gave them.
    for (std::size_t i = 0; i < values.size(); ++i) {
      record->Fields()[i] = {values[i], Coder::kReference + age};
    }
    record->fieldsMask = fieldsMask;
    record->stoppedMask = stoppedMask;
    return record;
  }
};

// Worked out by hand: whether something rests, and what; then for each field whether it is there,
// its frame if it has one, and its value.
TEST(Components, StandInPacketsBitByBit) {
  const Quaternion turned(0, 0.6f, 0, -0.8f);  // 0.6 * 2047 = 1228, 0.6 * 2147483647 = 1288490239
  // x, y and z are scaled to whole numbers. Of w only the sign is sent, 1 for negative; its size
  // follows from the unit length: 1 - 0.36 = 0.64, the square of 0.8.
  const std::string coarse = "000000000000 010011001100 000000000000 1";
  const std::string fine = "#00000000 #4CCCCCFF #00000000 1";
  const std::string place = "#3F800000 #C0000000 #3F000000";
  const Vector3 at(1, -2, 0.5f);
  // Values beyond a field's range are clamped, not cut off: in three bits 8 goes out as 111 and -1
  // as 000. Signed numbers are shifted up by 0x80000000, so 5 is #80000005 and -1 is #7FFFFFFF.
  // Texts begin with their length in octets, seven bits wide: "a/ü" counts 4. An age of 200 is
  // 11001000 behind 111; 300 doesn't fit in eight bits and goes out as 255. The ten-bit numbers
  // are the top bits of a float, 0011111110 being the start of #3F800000.
  const std::pair<Component, std::string> cases[] = {
      {{0, {at}, 1}, "0 1 0 " + place},
      {{0, {at}, 1, 1, 3}, "1 1 1 1011 " + place},
      {{1, {turned}, 1, 0, 200}, "0 1 11111001000 " + fine},
      {{1, {turned}, 1, 0, 300}, "0 1 11111111111 " + fine},
      {{3, {at, 40.0f, 0.5f}, 7}, "0 1 " + place + " 1 #42200000 1 #3F000000"},
      {{5, {}, 0}, "0"},
      {{6, {Entity{5, 3}, at, turned, at}, 15},
       "0 1 #0005 0011 1 " + place + " 1 " + fine + " 1 " + place},
      {{6, {Entity{5, 3}, at}, 2}, "0 0 1 " + place + " 0 0"},
      {{7, {Text()}, 1}, "0 1 0000000"},
      {{8, {0xFFFFFFFFu, 8}, 3}, "0 1 1111111 #FFFFFF 1 111"},
      {{8, {7u, -1}, 3}, "0 1 0000000 #000007 1 000"},
      {{9, {0xFFFFFFFFu}, 1}, "0 1 #FFFFFFFF"},
      {{15, {0x80000005u}, 1}, "0 1 #7FFFFFFF"},
      {{16, {-1, true}, 3}, "0 1 #7FFFFFFF 1 1"},
      {{17, {at}, 1}, "0 1 0 " + place},
      {{19, {NewText("a/ü"), 5}, 3}, "0 1 0000100 #612FC3BC 1 #80000005"},
      {{19, {Text(), 5}, 2}, "0 0 1 #80000005"},
      {{26, {0xFFFFFFFFu}, 1}, "0 1 #FFFFFFFF"},
      {{28, {at, turned}, 3}, "0 1 0 " + place + " 1 0 " + coarse},
      {{29, {at, turned}, 3}, "0 1 0 " + place + " 1 0 " + fine},
      {{32, {NewText("Ann"), true, false}, 3}, "0 1 0000011 #416E6E 1 1 0"},
      {{34, {Vector3(1, 0, -1), turned, true}, 7},
       "0 1 0011111110 0000000000 1011111110 1 0 " + coarse + " 1 1"},
      {{34, {Vector3(), turned, true}, 4, 2}, "1 010 0 0 1 1"},
      {{37, {true, turned, Vector3(1, 0, -1)}, 7},
       "0 1 1 1 0 " + coarse + " 1 0011111110 0000000000 1011111110"},
      {{39, {true, 1}, 3}, "0 1 1 1 #80000001"},
      {{41, {true, false}, 3}, "0 1 1 1 0"},
      {{48, {false}, 1}, "0 1 0"},
  };
  const Coder coder;
  for (const auto& [component, expected] : cases) {
    const auto record = component.New();
    SCOPED_TRACE(record->ToString());
    const std::string bits = Bits(expected);
    EXPECT_EQ(coder.Write(*record), bits);
    const auto read = coder.ReadComponent(component.type, bits);
    EXPECT_EQ(read->fieldsMask, component.fieldsMask);
    EXPECT_EQ(read->stoppedMask, component.stoppedMask);
    // The values are compared by writing them again, since clamping and rounding keep some of them
    // from equalling the originals.
    EXPECT_EQ(coder.Write(*read), bits);
  }
}

TEST(Components, ReadAsTheirSenderMeantThem) {
  const Coder coder;
  const auto pawn =
      Component{34, {Vector3(0.7f, -0.6f, 0.3f), Quaternion::identity, true}, 7, 2, 7};
  // Ten bits hold the sign, the exponent and one bit of the fraction, and the rest is dropped: 0.7
  // = 1.4 * 0.5 becomes 0.5, and 0.3 = 1.2 * 0.25 becomes 0.25. The 239 in brackets is 1007 modulo
  // 256.
  EXPECT_EQ(coder.ReadComponent(34, coder.Write(*pawn.New()))->ToString(),
            "_69ec499806de4344b87e1238a015aaed_8561627510468459972( moveDirection: (0.50, -0.50, "
            "0.25) lookRotation: (0.00, 0.00, 0.00, 1.00), lookRotationSimFrame: [simframe 1007 "
            "(239)] IsSprinting: True Mask: 111, Stopped: 010)");
  EXPECT_EQ(coder.ReadComponent(34, coder.Write(*pawn.New(), false))->GetMinSimulationFrame(),
            Coder::kReference);
  EXPECT_EQ(coder.ReadComponent(14, "0")->ToString(), "PreserveChildren( Mask: 0, Stopped: 0)");

  // The third field has no bit in the mask, so the words leave it out.
  const auto mute = Component{32, {NewText("Ann"), true}, 3}.New();
  EXPECT_EQ(mute->InWords(), "QuellinPawn(playerName: Ann, isMuted: True)");
}

TEST(Components, OfAFrameThatIsTooOldToBeToldHaveNone) {
  const Coder coder;
  // The packet does tell an age, 1001, but with no valid reference to add it to, the frame must
  // stay Invalid.
  const auto read = ReadAll(Bits("0 1 1001 #3F800000 #3F800000 #3F800000"), [&](auto& in) {
    return coder.schema.ReadComponentUpdate(0, AbsoluteSimulationFrame::Invalid, in, coder.logger);
  });
  EXPECT_EQ(read->GetMinSimulationFrame(), AbsoluteSimulationFrame::Invalid);
}

TEST(Components, PositionsArriveFinite) {
  const Coder coder;
  std::string warned;
  Logger::OnLogWarningEvent.Add([&](const engine::Object*, std::string_view text, LogArgView args) {
    warned += text;
    args.front().value.AppendTo(warned);
  });
  const auto lost = Component{0, {Vector3(std::nanf(""), 1, -kInfinity)}, 1}.New();
  // NaN becomes 0 and minus infinity the lowest finite float, #FF7FFFFF; the finite coordinate
  // stays. The warning shows the position as it was before.
  EXPECT_EQ(coder.Write(*lost), Bits("0 1 0 #00000000 #3F800000 #FF7FFFFF"));
  EXPECT_EQ(warned, "Detected invalid position.(nan, 1.00, -inf)");

  // Reading repairs as well, so a NaN in a packet doesn't reach the record.
  const auto forged = coder.ReadComponent(0, Bits("0 1 0 #7FC00000 #3F800000 #00000000"));
  EXPECT_EQ(forged->InWords(), "WorldPosition(value: (0.00, 1.00, 0.00))");
}

TEST(Components, ChangesFoldIntoEarlierOnes) {
  const auto pawn = Component{34, {Vector3(1, 0, 0), Quaternion::identity, false}, 3, 3, 5}.New();
  const auto earlier = pawn->Clone();
  const auto turn = Component{34, {Vector3(), Quaternion(0, 1, 0, 0), true}, 6, 4, 9}.New();
  // Fields in the mask of the later record win, the others stay. Their rest bits go with them: 011
  // becomes 101, because lookRotation comes without resting and so moves again.
  pawn->MergeWith(*turn);
  EXPECT_EQ(pawn->InWords(),
            "GlidelCapsulePawn(moveDirection: (1.00, 0.00, 0.00) at rest, lookRotation: (0.00, "
            "1.00, 0.00, 0.00), IsSprinting: True at rest)");
  // lookRotation is the one field here that has a frame, so its 1009 replaces 1005. The clone must
  // not notice.
  EXPECT_EQ(pawn->GetMinSimulationFrame(), 1009);
  EXPECT_THAT(pawn->GetSimulationFrames(), testing::ElementsAre(1009));
  EXPECT_EQ(earlier->GetMinSimulationFrame(), 1005);
  EXPECT_THROW(pawn->MergeWith(*Component{37}.New()), std::bad_cast);
}

TEST(Components, OnlyParentsReferToEntities) {
  const auto parent = Component{6, {Entity{5, 3}}, 0}.New();
  std::vector<Entity> refs;
  // References are appended, and are found even though the mask is 0.
  parent->GetEntityRefs(refs);
  Component{0}.New()->GetEntityRefs(refs);
  EXPECT_THAT(refs, testing::ElementsAre(Entity{5, 3}));
  EXPECT_EQ(parent->ReplaceReferences({6}, {7}), 0);
  EXPECT_EQ(parent->fieldsMask, 0);
  // A replacement that hits returns the number of fields changed and marks them in the mask, so
  // that the new parent is sent. The miss above leaves the mask alone.
  EXPECT_EQ(parent->ReplaceReferences({5, 3}, {7}), 1);
  EXPECT_EQ(parent->fieldsMask, 1);
  EXPECT_EQ(Coder().schema.ExtractConnectedEntityID(*parent), Entity{7});
}

TEST(Components, ComeInFormsForLevelsOfDetail) {
  const Coder coder;
  // This is the form of component 1 for the first archetype: it takes twelve bits for each
  // coordinate instead of 32, and 2047 / 2047 reads as 1.
  const auto turned =
      coder.ReadComponent(50, Bits("0 1 0 000000000000 011111111111 000000000000 0"));
  EXPECT_EQ(turned->InWords(), "WorldOrientation(value: (0.00, 1.00, 0.00, 0.00))");
  EXPECT_EQ(coder.ReadComponent(67, Bits("0 1 1 0"))->InWords(),
            "SittingBehaviour(IsSitting: True)");

  // Each archetype has a first id and then one id for each component, in this order: 49 to 59 for
  // the first, 60 to 67 for the second. The order matters: 52 is 49 + 3 and so stands for
  // component 30.
  const std::pair<int, std::vector<std::uint32_t>> archetypes[] = {
      {49, {0, 1, 34, 30, 27, 31, 26, 28, 33, 29, 32}}, {60, {0, 1, 37, 36, 35, 38, 40, 39}}};
  for (const int index : {0, 1}) {
    auto [variant, components] = archetypes[index];
    const auto& everywhere = *Archetypes::Definitions()[index].LODForDistance(0);
    EXPECT_EQ(everywhere.componentReplacement.size(), components.size());
    for (const std::uint32_t component : components) {
      EXPECT_EQ(everywhere.SpecializedComponentType(component), variant);
      // The shortest packet there is: one 0 because nothing rests, then one 0 for each absent
      // field. ReadAll() throws if the variant has fewer fields than its component.
      EXPECT_EQ(coder
                    .ReadComponent(
                        variant++,
                        std::string(coder.schema.NewComponent(component)->GetFieldCount() + 1, '0'))
                    ->GetComponentType(),
                component);
    }
  }
  EXPECT_EQ(Archetypes::IndexForName("_8d455df1f49b7d248ac2bc19dc0ce954"), 1);
  EXPECT_EQ(Archetypes::IndexForName("_96e9b3cecc9bedd4bacffdb8b7dce7dd"), std::nullopt);
  EXPECT_EQ(coder.schema.ComponentNameForTypeId(52),
            "Archetype_69ec499806de4344b87e1238a015aaed__69ec499806de4344b87e1238a015aaed_"
            "6732306223237596346_LOD0");
  // The name of an unknown id is empty, whereas reading a component with that id throws.
  EXPECT_EQ(coder.schema.ComponentNameForTypeId(68), "");
}

}  // namespace
}  // namespace zevrin::schema
