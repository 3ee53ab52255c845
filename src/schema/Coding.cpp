/*
 * Turns single values into packet bits and back, and into text for people. The kind and width in a
 * Coding decide which stream call is used, and no kind is put into the packet, so reader and
 * writer must hold equal Codings. Initial, Write and Read agree on the variant type for each kind,
 * which the std::get calls in Write depend on.
 */
#include "schema/Coding.h"

#include <algorithm>
#include <stdexcept>

#include "engine/text/Texts.h"
#include "quellin/foundation/Text.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"

namespace zevrin::schema {
namespace {

using quellin::Entity, quellin::TextOf;
using quellin::interpolation::Bytes, quellin::interpolation::Text;
using quellin::wire::FloatMeta;

constexpr FloatMeta kWholeFloat = FloatMeta::NoCompression();

// A width equal to that of the uncompressed form selects that form; other widths give up
// precision.
FloatMeta Truncated(int bits) {
  return bits == kWholeFloat.bitCount ? kWholeFloat : FloatMeta::ForTruncated(bits);
}

}  // namespace

Value Coding::Initial() const {
  switch (kind) {
    case Kind::Bool:
      return false;
    case Kind::Int:
      return std::int32_t{0};
    case Kind::UInt:
      return std::uint32_t{0};
    case Kind::Float:
      return 0.0f;
    case Kind::Vector3:
      return engine::Vector3();
    case Kind::Quaternion:
      return engine::Quaternion();
    case Kind::Text:
      // Null, not an empty string. Write sends both as empty, so after Read the receiver holds an
      // empty string where the sender had null. The same goes for Bytes.
      return Text();
    case Kind::Bytes:
      return Bytes();
    case Kind::Entity:
      return Entity();
  }
  throw std::out_of_range("There is no such kind of value");
}

void Coding::Write(const Value& value, quellin::wire::OutProtocolBitStream& out) const {
  // The limits are 64 bits wide to span both the signed and the unsigned 32-bit range. With min
  // -10 and max 10, 15 becomes 10 and is written as 20 above the minimum. Whole numbers need their
  // limits set: with both left at 0, each is sent as 0.
  const auto within = [this](std::int64_t number) { return std::clamp(number, min, max); };
  switch (kind) {
    case Kind::Bool:
      return out.WriteBool(std::get<bool>(value));
    case Kind::Int:
      return out.WriteIntegerRange(static_cast<std::int32_t>(within(std::get<std::int32_t>(value))),
                                   bits, static_cast<std::int32_t>(min));
    case Kind::UInt:
      return out.WriteUIntegerRange(
          static_cast<std::uint32_t>(within(std::get<std::uint32_t>(value))), bits,
          static_cast<std::uint32_t>(min));
    case Kind::Float:
      return out.WriteFloat(std::get<float>(value), Truncated(bits));
    case Kind::Vector3:
      return out.WriteVector3(std::get<engine::Vector3>(value), Truncated(bits));
    case Kind::Quaternion:
      return out.WriteQuaternion(std::get<engine::Quaternion>(value), bits);
    case Kind::Text: {
      const auto& text = std::get<Text>(value);
      return out.WriteString(text ? *text : std::string_view());
    }
    case Kind::Bytes: {
      const auto& bytes = std::get<Bytes>(value);
      return out.WriteBytes(bytes ? std::span<const std::uint8_t>(*bytes)
                                  : std::span<const std::uint8_t>());
    }
    case Kind::Entity:
      return out.WriteEntity(std::get<Entity>(value));
  }
}

Value Coding::Read(quellin::wire::InProtocolBitStream& in) const {
  switch (kind) {
    case Kind::Bool:
      return in.ReadBool();
    case Kind::Int:
      return in.ReadIntegerRange(bits, static_cast<std::int32_t>(min));
    case Kind::UInt:
      return in.ReadUIntegerRange(bits, static_cast<std::uint32_t>(min));
    case Kind::Float:
      return in.ReadFloat(Truncated(bits));
    case Kind::Vector3:
      return in.ReadVector3(Truncated(bits));
    case Kind::Quaternion:
      return in.ReadQuaternion(bits);
    case Kind::Text:
      return std::make_shared<const std::string>(in.ReadString());
    case Kind::Bytes:
      return std::make_shared<std::vector<std::uint8_t>>(in.ReadBytes());
    case Kind::Entity:
      return in.ReadEntity();
  }
  throw std::out_of_range("There is no such kind of value");
}

std::string TextOfValue(const Value& value) {
  const auto* const bytes = std::get_if<Bytes>(&value);
  if (!bytes) return std::visit([](const auto& each) { return TextOf(each); }, value);
  if (!*bytes) return {};
  const std::string text((*bytes)->begin(), (*bytes)->end());
  // One control character, even a line break, makes the whole value count as octets, as does
  // invalid UTF-8. The bytes 72 and 105 read "Hi", while 0, 1 and 2 give "3 octets".
  const bool isText = std::ranges::none_of(text, [](unsigned char c) { return c < ' '; }) &&
                      engine::ToValidUtf8(text) == text;
  return isText ? text : TextOf(text.size(), " octets");
}

}  // namespace zevrin::schema
