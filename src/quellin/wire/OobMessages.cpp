/*
 * Writes and reads the messages of the OobMessage variant and describes them as text.
 * SerializeOobMessage puts the type into the first octet and lets std::visit choose the Write
 * overload; DeserializeOobMessage makes the kind that the type names and fills it through the
 * matching Read. Both sides must use the same field order and the same protocol version, since an
 * optional field leaves no trace when absent. A connect request carries its version itself.
 * NameVersion has a format of its own, built with the same text helpers.
 */
#include "quellin/wire/OobMessages.h"

#include <stdexcept>

#include "quellin/foundation/Version.h"
#include "quellin/wire/EndOfStreamException.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"
#include "quellin/wire/ReceivedFrame.h"

namespace quellin::wire {
namespace {

constexpr std::size_t kMaxShortText = 0xFF;   // counted in one octet
constexpr std::size_t kMaxLongText = 0x7FFF;  // counted in two, with a sign

// Runs before a size is narrowed: 256 cast to one octet would be 0, and the reader would take the
// text for the next fields.
void CheckLength(const std::string& text, std::size_t max, const char* name) {
  if (text.size() <= max) return;
  throw std::invalid_argument(
      TextOf("Invalid ", name, " length. Max serialized size: ", max, ", was: ", text.size()));
}

void WriteOctets(OutOctetStream& stream, const std::string& text) {
  stream.WriteOctets({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
}

void WriteShortText(OutOctetStream& stream, const std::string& text, const char* name) {
  CheckLength(text, kMaxShortText, name);
  stream.WriteUint8(static_cast<std::uint8_t>(text.size()));
  WriteOctets(stream, text);
}

void WriteLongText(OutOctetStream& stream, const std::string& text, const char* name) {
  CheckLength(text, kMaxLongText, name);
  // The limit leaves the top bit clear, which ReadLongText relies on.
  stream.WriteUint16(static_cast<std::uint16_t>(text.size()));
  WriteOctets(stream, text);
}

void WriteCustomPayload(OutOctetStream& stream, const CustomPayload& payload) {
  const auto bytes = payload.Bytes();
  // Checked first, so that nothing of an oversized payload is written; fields ahead of it are in
  // the stream by then.
  if (bytes.size() > CustomPayload::MaxCustomPayloadLen) {
    throw std::invalid_argument(TextOf("payload length is too long, got: ", bytes.size(),
                                       ", max: ", CustomPayload::MaxCustomPayloadLen));
  }
  stream.WriteUint16(static_cast<std::uint16_t>(bytes.size()));
  stream.WriteOctets(bytes);
}

// Copies the octets, so the text doesn't depend on the packet's memory.
std::string ReadText(InOctetStream& stream, std::size_t count) {
  const auto octets = stream.ReadOctets(static_cast<std::uint32_t>(count));
  return {octets.begin(), octets.end()};
}

std::string ReadShortText(InOctetStream& stream) {
  return ReadText(stream, stream.ReadUint8());
}

std::string ReadLongText(InOctetStream& stream) {
  const std::uint16_t count = stream.ReadUint16();
  // A count with the top bit set, 0x8000 or more, is a negative number to a signed reader.
  if (count > kMaxLongText) throw EndOfStreamException("A text of negative length");
  return ReadText(stream, count);
}

CustomPayload ReadCustomPayload(InOctetStream& stream) {
  // A count beyond the rest of the packet throws in ReadOctets, before memory is taken for the
  // copy.
  const auto octets = stream.ReadOctets(stream.ReadUint16());
  return CustomPayload(std::vector<std::uint8_t>(octets.begin(), octets.end()));
}

// These carry no fields beyond their type, but std::visit needs an overload for every kind.
void Write(OutOctetStream&, const KeepAlive&, std::uint32_t) {}
void Write(OutOctetStream&, const Ack&, std::uint32_t) {}
void Read(InOctetStream&, KeepAlive&, std::uint32_t) {}
void Read(InOctetStream&, Ack&, std::uint32_t) {}

void Write(OutOctetStream& stream, const ChangeSendFrequencyRequest& message, std::uint32_t) {
  stream.WriteUint8(message.sendFrequency);
}

void Read(InOctetStream& stream, ChangeSendFrequencyRequest& message, std::uint32_t) {
  message.sendFrequency = stream.ReadUint8();
}

void Write(OutOctetStream& stream, const KickRequest& message, std::uint32_t) {
  stream.WriteUint32(message.clientID.id);
  WriteCustomPayload(stream, message.hostPayload);
}

void Read(InOctetStream& stream, KickRequest& message, std::uint32_t) {
  message.clientID = ClientID(stream.ReadUint32());
  message.hostPayload = ReadCustomPayload(stream);
}

void Write(OutOctetStream& stream, const ValidateConnectionRequest& message, std::uint32_t) {
  stream.WriteUint32(message.clientID.id);
  WriteCustomPayload(stream, message.userPayload);
}

void Read(InOctetStream& stream, ValidateConnectionRequest& message, std::uint32_t) {
  message.clientID = ClientID(stream.ReadUint32());
  message.userPayload = ReadCustomPayload(stream);
}

void Write(OutOctetStream& stream, const ValidateConnectionResponse& message, std::uint32_t) {
  stream.WriteUint32(message.clientID.id);
  stream.WriteUint8(message.accepted);
  WriteCustomPayload(stream, message.hostPayload);
}

void Read(InOctetStream& stream, ValidateConnectionResponse& message, std::uint32_t) {
  message.clientID = ClientID(stream.ReadUint32());
  // Anything but 0 counts as accepted.
  message.accepted = stream.ReadUint8() != 0;
  message.hostPayload = ReadCustomPayload(stream);
}

// A connect request says itself which version it is written for.

void Write(OutOctetStream& stream, const ConnectRequest& message, std::uint32_t) {
  const ConnectInfo& info = message.info;
  stream.WriteUint32(info.protocolVersion);
  stream.WriteUint64(info.roomUid);
  WriteShortText(stream, info.schemaId, "SchemaId");
  WriteLongText(stream, info.authToken, "AuthToken");
  WriteShortText(stream, info.roomSecret, "RoomSecret");
  stream.WriteUint8(info.isSimulator);
  stream.WriteUint32(info.scene);
  WriteShortText(stream, info.rsVersion, "RSVersion");
  // Tested against the version inside the request rather than the one passed in, because the
  // receiver learns the version from the request itself. The same two tests, in the same order,
  // stand in Read.
  if (info.protocolVersion >= Version::VersionIncludesConnectInfoMTU) stream.WriteUint16(info.mtu);
  if (info.protocolVersion >= Version::VersionIncludesConnectionValidation) {
    WriteCustomPayload(stream, info.userPayload);
  }
}

void Read(InOctetStream& stream, ConnectRequest& message, std::uint32_t) {
  ConnectInfo& info = message.info;
  // Must be read first, as it decides which fields stand at the end.
  info.protocolVersion = stream.ReadUint32();
  info.roomUid = stream.ReadUint64();
  info.schemaId = ReadShortText(stream);
  info.authToken = ReadLongText(stream);
  info.roomSecret = ReadShortText(stream);
  info.isSimulator = stream.ReadUint8() != 0;
  info.scene = stream.ReadUint32();
  info.rsVersion = ReadShortText(stream);
  // For an older version mtu keeps the value that it had.
  if (info.protocolVersion >= Version::VersionIncludesConnectInfoMTU)
    info.mtu = stream.ReadUint16();
  if (info.protocolVersion >= Version::VersionIncludesConnectionValidation) {
    info.userPayload = ReadCustomPayload(stream);
  }
}

void Write(OutOctetStream& stream, const ConnectResponse& message, std::uint32_t version) {
  stream.WriteUint32(message.clientID.id);
  stream.WriteUint8(message.sendFrequency);
  stream.WriteUint64(message.simulationFrame);
  // The response doesn't carry a version, so both sides must pass the same one: a reader that
  // didn't expect the MTU would take its two octets for whatever it reads next.
  if (version >= Version::VersionIncludesConnectInfoMTU) stream.WriteUint16(message.mtu);
  if (version >= Version::VersionIncludesConnectResponseHostPayload) {
    WriteCustomPayload(stream, message.hostPayload);
  }
}

void Read(InOctetStream& stream, ConnectResponse& message, std::uint32_t version) {
  message.clientID = ClientID(stream.ReadUint32());
  message.sendFrequency = stream.ReadUint8();
  const auto frame = static_cast<std::int64_t>(stream.ReadUint64());
  // The frame goes through ReceivedFrame as a signed number, as those of commands and inputs do.
  message.simulationFrame = static_cast<std::uint64_t>(ReceivedFrame(frame).frame);
  if (version >= Version::VersionIncludesConnectInfoMTU) message.mtu = stream.ReadUint16();
  if (version >= Version::VersionIncludesConnectResponseHostPayload) {
    message.hostPayload = ReadCustomPayload(stream);
  }
}

void Write(OutOctetStream& stream, const DisconnectRequest& message, std::uint32_t version) {
  stream.WriteUint8(static_cast<std::uint8_t>(message.reason));
  // A version before this gets the reason alone.
  if (version >= Version::VersionIncludesConnectionKicking) {
    WriteCustomPayload(stream, message.hostPayload);
  }
}

void Read(InOctetStream& stream, DisconnectRequest& message, std::uint32_t version) {
  message.reason = static_cast<ConnectionCloseReason>(stream.ReadUint8());
  if (version >= Version::VersionIncludesConnectionKicking) {
    message.hostPayload = ReadCustomPayload(stream);
  }
}

std::string Masked(const std::string& token) {
  // Up to eight characters the prefix would be the whole token, so it is hidden altogether. A
  // longer one, such as abcdefghij, shows as abcdefgh... and doesn't tell its length.
  return token.size() <= 8 ? "********" : token.substr(0, 8) + "...";
}

/// Makes the kind of message that has this type.
template <std::size_t Kind = 0>
OobMessage MessageOf(std::uint8_t type) {
  if constexpr (Kind == std::variant_size_v<OobMessage>) {
    // The compile-time recursion ends here, one past the last kind, when no type matched.
    throw std::runtime_error(TextOf("Unexpected Oob packet type: ", type));
  } else {
    using Message = std::variant_alternative_t<Kind, OobMessage>;
    // Kinds are tried in the variant's order from index 0, and the first with this type is made
    // with default values. Types must therefore differ between kinds, and a new kind in the
    // variant is found without a change here.
    if (static_cast<std::uint8_t>(Message::Type) == type) return Message();
    return MessageOf<Kind + 1>(type);
  }
}

}  // namespace

std::string ChangeSendFrequencyRequest::ToString() const {
  return TextOf("ChangeSendFrequencyRequest: [ SendFrequency: ", sendFrequency, " ]");
}

std::string KickRequest::ToString() const {
  return TextOf("KickRequest: [ Client: ", clientID, ", HasPayload: ", !hostPayload.IsEmpty(),
                " ]");
}

std::string ValidateConnectionRequest::ToString() const {
  return TextOf("ValidateConnectionRequest: [ Client: ", clientID,
                ", HasPayload: ", !userPayload.IsEmpty(), " ]");
}

std::string ValidateConnectionResponse::ToString() const {
  return TextOf("ValidateConnectionResponse: [ Client: ", clientID, ", Accepted: ", accepted,
                ", HasPayload: ", !hostPayload.IsEmpty(), " ]");
}

std::string ConnectInfo::ToString() const {
  // The token is masked and the room secret shown just as present or absent, so neither stands in
  // the text in full.
  return TextOf("ConnectInfo: [Version: ", protocolVersion, ", RoomUID: ", roomUid,
                ", SchemaID: ", schemaId, ", AuthToken: ", Masked(authToken),
                ", RoomSecret: ", !roomSecret.empty(), ", IsSimulator: ", isSimulator,
                ", MTU: ", mtu, ", HasPayload: ", !userPayload.IsEmpty(), "]");
}

std::string ConnectRequest::ToString() const {
  return TextOf("ConnectRequest: [ Info: ", info, " ]");
}

std::string ConnectResponse::ToString() const {
  return TextOf("ConnectResponse: [ ClientID: ", clientID, ", SendFreq: ", sendFrequency,
                ", SimFrame: ", simulationFrame, ", HasPayload: ", !hostPayload.IsEmpty(), " ]");
}

std::string DisconnectRequest::ToString() const {
  return TextOf("DisconnectRequest: [ Reason: ", reason, ", HasPayload: ", !hostPayload.IsEmpty(),
                " ]");
}

OobMessageType TypeOf(const OobMessage& message) {
  // Type is a constant of each message kind, so the visit just picks the kind.
  return std::visit([](const auto& one) { return one.Type; }, message);
}

bool IsReliable(const OobMessage& message) {
  return std::visit([](const auto& one) { return one.IsReliable; }, message);
}

std::string ToString(const OobMessage& message) {
  return std::visit([](const auto& one) { return one.ToString(); }, message);
}

void SerializeOobMessage(OutOctetStream& stream, const OobMessage& message,
                         std::uint32_t protocolVersion) {
  stream.WriteUint8(static_cast<std::uint8_t>(TypeOf(message)));
  // The version reaches every overload, and those that don't need it leave it unnamed.
  std::visit([&](const auto& one) { Write(stream, one, protocolVersion); }, message);
}

OobMessage DeserializeOobMessage(InOctetStream& stream, std::uint32_t protocolVersion) {
  // An unknown type throws here, before any field is read.
  OobMessage message = MessageOf(stream.ReadUint8());
  // Fields that this version lacks keep the defaults from MessageOf.
  std::visit([&](auto& one) { Read(stream, one, protocolVersion); }, message);
  return message;
}

void NameVersion::Version::Serialize(OutOctetStream& stream) const {
  for (const std::uint16_t number : {major, minor, patch}) stream.WriteUint16(number);
  WriteShortText(stream, prerelease, "Prerelease");
}

NameVersion::Version NameVersion::Version::Deserialize(InOctetStream& stream) {
  // Braces evaluate from left to right, which the order of reading needs; arguments in parentheses
  // would have no fixed order.
  return {stream.ReadUint16(), stream.ReadUint16(), stream.ReadUint16(), ReadShortText(stream)};
}

std::string NameVersion::Version::ToString() const {
  // The dash comes only with a prerelease: 1.2.3 or 1.2.3-beta.
  return TextOf(major, ".", minor, ".", patch, prerelease.empty() ? "" : "-", prerelease);
}

void NameVersion::Serialize(OutOctetStream& stream) const {
  WriteShortText(stream, name, "Name");
  version.Serialize(stream);
}

NameVersion NameVersion::Deserialize(InOctetStream& stream) {
  return {ReadShortText(stream), Version::Deserialize(stream)};
}

std::string NameVersion::ToString() const {
  return TextOf(name, " ", version);
}

}  // namespace quellin::wire
