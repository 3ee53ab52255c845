/*
 * Implements a schema that is driven by tables instead of generated code. The constructor fills
 * the tables and registers the schema; after that, records and commands are built from an entry's
 * fields, and each field's initial value decides which type is held and read. Record and Command
 * store variants, and Coder turns a variant into bits and back according to its TestField. Reading
 * and writing walk the same entry in the same order, so both sides need equal tables and each
 * change to a Write needs its counterpart in Read.
 */
#include "quellin/testing/TestSchema.h"

#include <limits>
#include <stdexcept>

#include "quellin/bindings/InputMessage.h"
#include "quellin/foundation/RentShared.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"

namespace quellin {
namespace {

using interpolation::Bytes, interpolation::Text, interpolation::UntypedValue;

// The visit picks the TextOf overload for the type the variant holds at the moment.
std::string TextOfValue(const UntypedValue& value) {
  return std::visit([](const auto& each) { return TextOf(each); }, value);
}

/// A record or a command as it goes into a packet.
struct Coder {
  // Only a reference: a Coder is made for a single call, within which the field stays alive.
  const TestField& field;

  void Write(wire::OutProtocolBitStream& out, bool value) const { out.WriteBool(value); }
  // The offset must be the one that Read passes, or the number comes back shifted.
  void Write(wire::OutProtocolBitStream& out, std::int32_t value) const {
    out.WriteIntegerRange(value, field.bits, Offset());
  }
  void Write(wire::OutProtocolBitStream& out, std::uint32_t value) const {
    out.WriteUIntegerRange(value, field.bits, 0);
  }
  void Write(wire::OutProtocolBitStream& out, float value) const {
    out.WriteFloat(value, wire::FloatMeta::NoCompression());
  }
  void Write(wire::OutProtocolBitStream& out, const engine::Vector2& value) const {
    out.WriteVector2(value, wire::FloatMeta::NoCompression());
  }
  void Write(wire::OutProtocolBitStream& out, const engine::Vector3& value) const {
    out.WriteVector3(value, wire::FloatMeta::NoCompression());
  }
  // The 32 here and in the matching Read belong together.
  void Write(wire::OutProtocolBitStream& out, const engine::Quaternion& value) const {
    out.WriteQuaternion(value, 32);
  }
  // A null text is written as an empty one, so it comes back as a pointer to an empty string and
  // not as null.
  void Write(wire::OutProtocolBitStream& out, const Text& value) const {
    out.WriteString(value ? *value : "");
  }
  // As with text, null bytes come back as an empty vector.
  void Write(wire::OutProtocolBitStream& out, const Bytes& value) const {
    out.WriteBytes(value ? *value : std::vector<std::uint8_t>());
  }
  void Write(wire::OutProtocolBitStream& out, const Entity& value) const { out.WriteEntity(value); }
  // Catches each type without an overload of its own, which lets std::visit compile for the whole
  // variant. Being an exact match, it also wins over a conversion: a 64-bit integer throws here
  // and is not silently narrowed to 32 bits.
  template <class T>
  void Write(wire::OutProtocolBitStream&, const T&) const {
    throw std::logic_error("The test's schema does not write such values");
  }

  void Read(wire::InProtocolBitStream& in, bool& value) const { value = in.ReadBool(); }
  void Read(wire::InProtocolBitStream& in, std::int32_t& value) const {
    value = in.ReadIntegerRange(field.bits, Offset());
  }
  void Read(wire::InProtocolBitStream& in, std::uint32_t& value) const {
    value = in.ReadUIntegerRange(field.bits, 0);
  }
  void Read(wire::InProtocolBitStream& in, float& value) const {
    value = in.ReadFloat(wire::FloatMeta::NoCompression());
  }
  void Read(wire::InProtocolBitStream& in, engine::Vector2& value) const {
    value = in.ReadVector2(wire::FloatMeta::NoCompression());
  }
  void Read(wire::InProtocolBitStream& in, engine::Vector3& value) const {
    value = in.ReadVector3(wire::FloatMeta::NoCompression());
  }
  void Read(wire::InProtocolBitStream& in, engine::Quaternion& value) const {
    value = in.ReadQuaternion(32);
  }
  void Read(wire::InProtocolBitStream& in, Text& value) const {
    value = std::make_shared<const std::string>(in.ReadString());
  }
  // A new vector replaces the pointer. The value being filled is a copy that still shares its
  // bytes with the table's initial value, so writing into them in place would change the table.
  void Read(wire::InProtocolBitStream& in, Bytes& value) const {
    value = std::make_shared<std::vector<std::uint8_t>>(in.ReadBytes());
  }
  void Read(wire::InProtocolBitStream& in, Entity& value) const { value = in.ReadEntity(); }
  template <class T>
  void Read(wire::InProtocolBitStream&, T&) const {
    throw std::logic_error("The test's schema does not read such values");
  }

  // With 32 bits the range starts at -2147483648 and covers every signed number. With fewer it
  // starts at 0, so a field of 2 bits takes 0 to 3 and negative numbers have no place in it.
  std::int32_t Offset() const {
    return field.bits == 32 ? std::numeric_limits<std::int32_t>::min() : 0;
  }
};

// The type held by the value picks the overload, not the field's initial value. The two must
// agree, since the reader goes by the initial value.
void WriteValue(wire::OutProtocolBitStream& out, const TestField& field,
                const UntypedValue& value) {
  std::visit([&](const auto& each) { Coder{field}.Write(out, each); }, value);
}
// Copies the initial value to get the right type into the variant; the visit then overwrites what
// it holds with what the packet says.
UntypedValue ReadValue(wire::InProtocolBitStream& in, const TestField& field) {
  UntypedValue value = field.initial;
  std::visit([&](auto& each) { Coder{field}.Read(in, each); }, value);
  return value;
}

// A component's data as a list of variants. Bit i of fieldsMask says that fields[i] is carried,
// and bit i of stoppedMask refers to the same field. A field whose bit is unset still exists and
// holds its initial or last value.
class Record final : public bindings::IComponentFields {
 public:
  std::uint32_t type = 0;
  // Points into the schema's components. Adding entries to a std::map does not move the others,
  // but the entry must not be erased, nor the schema destroyed, while the record is in use.
  const TestMessage* facts = nullptr;
  std::vector<bindings::ComponentField> fields;

  // Clears the masks alone. The type, facts and fields keep what they held, so NewComponent sets
  // all three anew.
  void ResetState() { fieldsMask = stoppedMask = 0; }

  std::span<bindings::ComponentField> Fields() override { return fields; }
  std::uint32_t GetComponentType() const override { return type; }
  int PriorityLevel() const override { return 100; }
  // The ordered type gets a lower number than the rest.
  int GetComponentOrder() const override { return IsSendOrdered() ? -1 : 0; }
  // Type 6 is ConnectedEntity in the constructor's table. TestSchema::IsSendOrderedComponent makes
  // the same test, so the two must change together.
  bool IsSendOrdered() const override { return type == 6; }
  bool IsWorldPositionComponent() const override { return type == 0; }
  // One bit for each field: three fields give 8 - 1 = 7, none gives 0. A record must stay below 32
  // fields, because shifting a 32-bit number by 32 is undefined.
  std::uint32_t InitialFieldsMask() const override { return (1u << fields.size()) - 1; }
  int GetFieldCount() const override { return static_cast<int>(fields.size()); }
  // Goes by the type of the values, so a field that is not carried or refers to no real entity
  // counts too.
  bool HasRefFields() const override {
    return std::ranges::any_of(fields, [](const auto& field) { return AsEntity(field); });
  }

  // Lays a newer record of the same type over this one. Fields are matched by index, and a newer
  // object that is not a Record makes the cast throw.
  void MergeWith(const IQuellinComponentData& newer) override {
    const auto& other = dynamic_cast<const Record&>(newer);
    for (std::size_t i = 0; i < fields.size(); ++i) {
      // Value and frame are taken together; a field the newer record does not carry keeps both.
      if (other.fieldsMask >> i & 1) fields[i] = other.fields[i];
    }
    fieldsMask |= other.fieldsMask;
    // A field that arrives anew is no longer stopped unless the newer record says so. With 011
    // stopped here, 001 carried and 100 stopped in the newer one, 010 remains and the result is
    // 110.
    stoppedMask = (stoppedMask & ~other.fieldsMask) | other.stoppedMask;
  }
  // The clone has its own list of fields and masks, but texts and bytes are shared pointers and
  // still lead to the same contents.
  ComponentData Clone() const override {
    auto clone = RentShared<Record>();
    *clone = *this;
    return clone;
  }

  // Finds the oldest frame among the fields that are both carried and marked as moving. With
  // moving fields at 12 and 9 and a plain one at 5 the answer is 9; without a moving field there
  // is none.
  std::optional<AbsoluteSimulationFrame> GetMinSimulationFrame() const override {
    std::optional<AbsoluteSimulationFrame> min;
    for (std::size_t i = 0; i < fields.size(); ++i) {
      const bool counts = fieldsMask >> i & 1 && facts->fields[i].moves;
      if (counts && (!min || fields[i].frame < *min)) min = fields[i].frame;
    }
    return min;
  }
  std::span<const std::int64_t> GetSimulationFrames() const override { return {}; }
  // Besides setting the frames this marks every field as carried, including those that so far held
  // only their initial value.
  void ResetFrame(AbsoluteSimulationFrame frame) override {
    for (auto& field : fields) field.frame = frame;
    fieldsMask = InitialFieldsMask();
  }

  // Appends to what refs already holds, without regard to the mask and without dropping
  // duplicates.
  void GetEntityRefs(std::vector<Entity>& refs) const override {
    for (const auto& field : fields) {
      if (const Entity* entity = AsEntity(field)) refs.push_back(*entity);
    }
  }
  // Returns the bits of the fields that changed and also adds them to fieldsMask, so that they
  // count as carried from now on. If fields 0 and 2 referred to the old entity the result is 101,
  // or 5; without a match it is 0 and the record is untouched.
  std::uint32_t ReplaceReferences(Entity from, Entity to) override {
    std::uint32_t mask = 0;
    for (std::size_t i = 0; i < fields.size(); ++i) {
      const Entity* entity = AsEntity(fields[i]);
      if (!entity || *entity != from) continue;
      fields[i].value = to;
      mask |= 1u << i;
    }
    fieldsMask |= mask;
    return mask;
  }
  // The same entity is passed as source and as destination, so the field is mapped in place.
  IEntityMapper::Error MapToAbsolute(IEntityMapper& mapper) override {
    return MapEach([&](Entity& e) { return mapper.MapToAbsoluteEntity(e, false, e); });
  }
  IEntityMapper::Error MapToRelative(IEntityMapper& mapper) override {
    return MapEach([&](Entity& e) { return mapper.MapToRelativeEntity(e, false, e); });
  }

  // Lists the carried fields only, so a record with an empty mask prints as its name and an empty
  // pair of parentheses.
  std::string ToString() const override {
    std::string text = facts->name + "(";
    for (std::size_t i = 0; i < fields.size(); ++i) {
      if (!(fieldsMask >> i & 1)) continue;
      if (text.back() != '(') text += "; ";
      text += TextOfValue(fields[i].value);
    }
    return text + ")";
  }

 private:
  // Gives null for a field of another type. The pointer leads into the field and holds only until
  // its value or the list changes.
  static const Entity* AsEntity(const bindings::ComponentField& field) {
    return std::get_if<Entity>(&field.value);
  }
  // Goes through all entity fields even after a failure and returns the first error. If the second
  // of three fails, the third is still mapped.
  template <class Map>
  IEntityMapper::Error MapEach(Map map) {
    auto first = IEntityMapper::Error::None;
    for (auto& field : fields) {
      auto* entity = std::get_if<Entity>(&field.value);
      const auto error = entity ? map(*entity) : IEntityMapper::Error::None;
      if (first == IEntityMapper::Error::None) first = error;
    }
    return first;
  }
};

// A command's arguments as variants. There is no mask as in Record: each argument counts, and its
// position alone tells which it is.
class Command final : public bindings::ICommandArguments {
 public:
  std::uint32_t type = 0;
  std::vector<UntypedValue> arguments;

  std::span<UntypedValue> Arguments() override { return arguments; }
  std::uint32_t GetComponentType() const override { return type; }
  std::shared_ptr<IEntityCommand> Clone() const override {
    return std::make_shared<Command>(*this);
  }
  // Maps the entity the command is meant for. The arguments are left alone; those of the built-in
  // commands hold no entities.
  IEntityMapper::Error MapToAbsolute(IEntityMapper& mapper, const Logger&) override {
    return mapper.MapToAbsoluteEntity(entity, false, entity);
  }
  IEntityMapper::Error MapToRelative(IEntityMapper& mapper, const Logger&) override {
    return mapper.MapToRelativeEntity(entity, false, entity);
  }
};

// The caller must have checked the command's type: the index is not checked, and std::get throws
// when the argument holds another type.
template <class T>
T Argument(const IEntityCommand& command, int index) {
  return std::get<T>(dynamic_cast<const Command&>(command).arguments[index]);
}
// Reads the first field, whatever the mask says. The reference lives as long as the record's
// field.
template <class T>
const T& FieldOf(const IQuellinComponentData& data) {
  return std::get<T>(dynamic_cast<const Record&>(data).fields[0].value);
}

// These are keys of the commands table and go into each command as its type. The first four count
// up from 0, and the scene change is set to 5, so 4 is no built-in command.
enum CommandType : std::uint32_t { kRequest, kTransfer, kQuerySynced, kAdopt, kScene = 5 };

}  // namespace

TestSchema::TestSchema() {
  // The third member marks these two as moving, so a frame goes with them into a packet; the
  // fields declared below carry none.
  const TestField place{engine::Vector3(), 32, true}, rotation{engine::Quaternion(), 32, true};
  const TestField plainPlace{engine::Vector3()}, real{0.0f}, text{Text()}, entity{Entity()};
  // The exact types matter, because they choose the variant's alternative and with it the overload
  // in Coder.
  const TestField number{std::int32_t{0}}, natural{std::uint32_t{0}}, flag{false};
  // Two bits, so the authority must have a number from 0 to 3.
  const TestField authority{std::int32_t{0}, 2};
  // The keys are type numbers that other code here repeats, such as 6, 7, 10 and 11. Looking up a
  // number without an entry, such as 2, throws until the test adds one.
  components = {
      {0, {"WorldPosition", {place}}},
      {1, {"WorldOrientation", {rotation}}},
      {3, {"WorldPositionQuery", {plainPlace, real, real}}},
      {4, {"ArchetypeComponent", {number}}},
      {5, {"Persistence", {}}},
      {6, {"ConnectedEntity", {entity, plainPlace, {engine::Quaternion()}, plainPlace}}},
      {7, {"UniqueID", {text}}},
      {8, {"Connection", {{std::uint32_t{0}, 31}, {std::int32_t{0}, 3}}}},
      {9, {"ConnectionScene", {natural}}},
      {10, {"Global", {}}},
      {11, {"GlobalQuery", {}}},
      {12, {"Tag", {text}}},
      {13, {"TagQuery", {text}}},
      {14, {"PreserveChildren", {}}},
      {15, {"Scene", {natural}}},
      {16, {"AssetId", {number, flag}}},
      {17, {"GenericScale", {place}}},
  };
  // The order of the fields is the order in packets and also the index that the TryGet methods
  // read, so all must change together.
  commands = {
      {kRequest, {"AuthorityRequest", {natural, authority}}},
      {kTransfer, {"AuthorityTransfer", {natural, flag, authority}}},
      {kQuerySynced, {"QuerySynced", {flag, flag}}},
      {kAdopt, {"AdoptOrphan", {}}},
      {kScene, {"SceneIndexChanged", {number}}},
  };
  // Comes last, so that the tables are full before others can reach the schema.
  SetInstance(this);
}

// Gives values to the leading fields and leaves the rest at their initial value, not carried.
// There must be no more values than the type has fields, since the loop goes by the values.
ComponentData TestSchema::New(std::uint32_t componentType,
                              std::initializer_list<UntypedValue> values,
                              AbsoluteSimulationFrame frame) const {
  const auto record = NewComponent(componentType);
  auto field = record->Fields().begin();
  for (const auto& value : values) *field++ = {value, frame};
  // Two values for the three fields of type 3 give 4 - 1 = 3, so the last field stays out of
  // packets.
  record->fieldsMask = (1u << values.size()) - 1;
  return record;
}

// Throws std::out_of_range for an unknown type. The masks are not set here; ReadComponentUpdate
// counts on their being zero and adds bits to them.
std::shared_ptr<bindings::IComponentFields> TestSchema::NewComponent(std::uint32_t type) const {
  auto record = RentShared<Record>();
  record->type = type;
  record->facts = &components.at(type);
  // A rented record may still hold the fields of an earlier use, and the loop below only appends.
  record->fields.clear();
  for (const auto& field : record->facts->fields) record->fields.push_back({field.initial, {}});
  return record;
}

// Sets only the type and the initial arguments; the caller still has to fill in the entity and the
// target.
std::shared_ptr<bindings::ICommandArguments> TestSchema::NewCommand(std::uint32_t type) const {
  auto command = std::make_shared<Command>();
  command->type = type;
  for (const auto& field : commands.at(type).fields) command->arguments.push_back(field.initial);
  return command;
}

// The view leads into the table's own string, so it holds only while the entry stays unchanged.
std::string_view TestSchema::ComponentNameForTypeId(std::uint32_t type) const {
  return components.at(type).name;
}

// Mirrors WriteComponentUpdate: a bit and, if it is set, the stopped mask, then for each field a
// bit followed by its frame delta, if it moves, and its value. The table gives the number of
// fields, so a difference of one field shifts everything after it.
ComponentData TestSchema::ReadComponentUpdate(std::uint32_t type,
                                              AbsoluteSimulationFrame referenceFrame,
                                              wire::InProtocolBitStream& in, const Logger&) const {
  const auto record = NewComponent(type);
  const auto& facts = components.at(type).fields;
  if (in.ReadMask()) record->stoppedMask = in.ReadMaskBits(static_cast<int>(facts.size()));
  for (std::size_t i = 0; i < facts.size(); ++i) {
    // A field that was not sent keeps its initial value and frame 0, and its mask bit stays unset.
    if (!in.ReadMask()) continue;
    record->fieldsMask |= 1u << i;
    auto& field = record->Fields()[i];
    // The packet holds the distance from the reference: 100 and a delta of 5 give frame 105.
    if (facts[i].moves) field.frame = referenceFrame + in.ReadFieldSimFrameDelta();
    field.value = ReadValue(in, facts[i]);
  }
  return record;
}

std::uint32_t TestSchema::WriteComponentUpdate(const IQuellinComponentData& data,
                                               std::uint32_t serializeAs, bool isFrameValid,
                                               AbsoluteSimulationFrame referenceFrame,
                                               wire::OutProtocolBitStream& out,
                                               const Logger&) const {
  const auto& record = dynamic_cast<const Record&>(data);
  // The layout comes from serializeAs and not from the record's own type. The record needs at
  // least as many fields as that entry, with the same types in the same places.
  const auto& facts = components.at(serializeAs).fields;
  if (out.WriteMask(record.stoppedMask != 0)) {
    out.WriteMaskBits(record.stoppedMask, static_cast<int>(facts.size()));
  }
  for (std::size_t i = 0; i < facts.size(); ++i) {
    // The bit is written for absent fields too, as the reader expects one for every field.
    if (!out.WriteMask(record.fieldsMask >> i & 1)) continue;
    const auto& [value, frame] = record.fields[i];
    if (facts[i].moves) {
      // One byte holds the delta, so the frame may be at most 255 past the reference: 105 against
      // 100 gives 5, but 360 would be cut to 4. Without a valid frame 0 is sent, and the reader
      // takes the reference frame itself.
      out.WriteFieldSimFrameDelta(isFrameValid ? static_cast<std::uint8_t>(frame - referenceFrame)
                                               : 0);
    }
    WriteValue(out, facts[i], value);
  }
  return 0;
}

// Entity and target come from the caller; the bits read here are the arguments alone, without
// presence bits.
std::shared_ptr<IEntityCommand> TestSchema::ReadCommand(std::uint32_t type, Entity entity,
                                                        MessageTarget target,
                                                        wire::InProtocolBitStream& in,
                                                        const Logger&) const {
  std::vector<UntypedValue> arguments;
  for (const auto& field : commands.at(type).fields) arguments.push_back(ReadValue(in, field));
  return New(type, entity, target, std::move(arguments));
}

// Writes as many arguments as the table names, so the command must hold at least that many.
void TestSchema::WriteCommand(const IEntityCommand& command, std::uint32_t type,
                              wire::OutProtocolBitStream& out, const Logger&) const {
  const auto& arguments = dynamic_cast<const Command&>(command).arguments;
  const auto& facts = commands.at(type).fields;
  for (std::size_t i = 0; i < facts.size(); ++i) WriteValue(out, facts[i], arguments[i]);
}

std::shared_ptr<IEntityInput> TestSchema::NewInput() const {
  return std::make_shared<bindings::InputMessage>();
}

// Type, entity and frame are given by the caller, and only the values are read from the stream.
std::shared_ptr<IEntityInput> TestSchema::ReadInput(std::uint32_t type, Entity entity,
                                                    std::int64_t frame,
                                                    wire::InProtocolBitStream& in,
                                                    const Logger&) const {
  const auto input = std::make_shared<bindings::InputMessage>();
  input->type = type;
  input->entity = entity;
  input->frame = frame;
  for (const auto& field : inputs.at(type).fields) input->values.push_back(ReadValue(in, field));
  return input;
}

// An input with fewer values than its entry has fields throws from at, after the earlier values
// have gone into the stream.
void TestSchema::WriteInput(const IEntityInput& input, std::uint32_t type,
                            wire::OutProtocolBitStream& out, const Logger&) const {
  const auto& values = dynamic_cast<const bindings::InputMessage&>(input).values;
  const auto& facts = inputs.at(type).fields;
  for (std::size_t i = 0; i < facts.size(); ++i) WriteValue(out, facts[i], values.at(i));
}

// The arguments must follow the table in order and type, as nothing is compared with it here.
// Target and routing start out equal.
std::shared_ptr<IEntityCommand> TestSchema::New(std::uint32_t commandType, Entity entity,
                                                MessageTarget target,
                                                std::vector<UntypedValue> arguments) const {
  auto command = std::make_shared<Command>();
  command->type = commandType;
  command->entity = entity;
  command->target = command->routing = target;
  command->arguments = std::move(arguments);
  return command;
}

// The type is checked first, because Argument would throw on a command such as QuerySynced, whose
// first argument is a bool.
std::optional<IAuthorityManagement::AuthorityRequest> TestSchema::TryGetAuthorityRequestCommand(
    const IEntityCommand& command) const {
  if (command.GetComponentType() != kRequest) return {};
  return AuthorityRequest{ClientID(Argument<std::uint32_t>(command, 0)),
                          static_cast<AuthorityType>(Argument<std::int32_t>(command, 1))};
}
std::optional<IAuthorityManagement::AuthorityTransfer> TestSchema::TryGetAuthorityTransferCommand(
    const IEntityCommand& command) const {
  if (command.GetComponentType() != kTransfer) return {};
  return AuthorityTransfer{ClientID(Argument<std::uint32_t>(command, 0)),
                           Argument<bool>(command, 1),
                           static_cast<AuthorityType>(Argument<std::int32_t>(command, 2))};
}

// The cast to a 32-bit signed number makes the variant hold the type that the table names and that
// TryGetAuthorityRequestCommand asks for.
std::shared_ptr<IEntityCommand> TestSchema::CreateAuthorityRequest(Entity entity,
                                                                   ClientID requester,
                                                                   AuthorityType authority) const {
  return New(kRequest, entity, MessageTarget::StateAuthorityOnly,
             {requester.id, static_cast<std::int32_t>(authority)});
}
std::shared_ptr<IEntityCommand> TestSchema::CreateAuthorityTransfer(Entity entity,
                                                                    ClientID newAuthority,
                                                                    bool accepted,
                                                                    AuthorityType authority) const {
  // The same order as in the table: new authority, answer, kind of authority.
  return New(kTransfer, entity, MessageTarget::Other,
             {newAuthority.id, accepted, static_cast<std::int32_t>(authority)});
}
std::shared_ptr<IEntityCommand> TestSchema::CreateAdoptOrphanCommand(Entity entity) const {
  return New(kAdopt, entity, MessageTarget::StateAuthorityOnly, {});
}

ComponentData TestSchema::GenerateQuellinUUIDData(std::string_view uuid,
                                                  AbsoluteSimulationFrame frame) const {
  // Copies the characters, so the caller's view may end before the record does.
  const Text text = std::make_shared<const std::string>(uuid);
  return New(7, {text}, frame);
}
// The field must hold a text. Its initial value is a null pointer, so a record of this type made
// without values cannot be asked.
std::string TestSchema::ExtractQuellinUUID(const IQuellinComponentData& data) const {
  return *FieldOf<Text>(data);
}
// Serves Tag and TagQuery alike, since both have the text as their first field.
std::string TestSchema::ExtractQuellinTag(const IQuellinComponentData& data) const {
  return *FieldOf<Text>(data);
}
Entity TestSchema::ExtractConnectedEntityID(const IQuellinComponentData& data) const {
  return FieldOf<Entity>(data);
}

std::optional<int> TestSchema::TryGetSceneIndexChangedCommand(const IEntityCommand& command) const {
  if (command.GetComponentType() != kScene) return {};
  return Argument<std::int32_t>(command, 0);
}
std::shared_ptr<IEntityCommand> TestSchema::CreateSceneIndexChangedCommand(Entity entity,
                                                                           int sceneIndex) const {
  return New(kScene, entity, MessageTarget::All, {std::int32_t{sceneIndex}});
}

}  // namespace quellin
