/*
 * Declares a schema whose messages are plain data that a test can extend. A TestMessage lists its
 * TestFields in packet order, and the three maps assign messages to type numbers. New and the Read
 * methods build objects from these entries, while the Write methods use the same entries to lay
 * out the bits. Entries must therefore be in place before their type is first used and stay
 * unchanged as long as its records live.
 */
#pragma once
#include <initializer_list>
#include <map>
#include <string>
#include <vector>

#include "quellin/bindings/ISchema.h"

namespace quellin {

/// A value of a component, or an argument of a command.
struct TestField {
  // Also fixes the field's type: a packet is read as whatever type this holds. A number therefore
  // has to be given exactly, as std::int32_t or std::uint32_t.
  interpolation::UntypedValue initial;
  // Used for 32-bit integers alone; other types ignore it. A signed field with fewer than 32 bits
  // starts at 0 and has no room for negative numbers.
  int bits = 32;       // of a whole number in a packet
  // Also decides whether the field counts towards the record's oldest frame.
  bool moves = false;  // packets carry its frame
};
// Serves components, commands and inputs alike. A field's position is its bit in a component's
// masks and its index among a command's arguments.
struct TestMessage {
  std::string name;
  std::vector<TestField> fields;
};

/// A schema for tests. It knows the components and commands that all schemas have, and those that
/// the test adds. While it lives it is the program's:
///
///   TestSchema schema;
///   schema.components[100] = {"Name", {{Text()}}};
class TestSchema final : public bindings::ISchema {
 public:
  TestSchema();
  // Clears the registered schema whatever it is, so a test should keep just one TestSchema alive
  // at a time.
  ~TestSchema() { SetInstance(nullptr); }

  // Records point into these entries. Adding further ones is fine, as a std::map leaves the others
  // in place, but an entry must outlive its records.
  std::map<std::uint32_t, TestMessage> components;
  std::map<std::uint32_t, TestMessage> commands;
  // Input 0 has no fields, so it puts no values into a packet. A test with inputs of its own adds
  // their fields here.
  std::map<std::uint32_t, TestMessage> inputs = {{0, {"Nothing", {}}}};

  /// A record that carries values for its first fields, all of one frame.
  ComponentData New(std::uint32_t componentType,
                    std::initializer_list<interpolation::UntypedValue> values = {},
                    AbsoluteSimulationFrame frame = 0) const;

  /// An input that says nothing but its frame.
  std::shared_ptr<IEntityInput> NewInput() const;

  std::shared_ptr<bindings::IComponentFields> NewComponent(std::uint32_t type) const override;
  std::shared_ptr<bindings::ICommandArguments> NewCommand(std::uint32_t type) const override;
  std::string_view ComponentNameForTypeId(std::uint32_t type) const override;

  // This and WriteComponentUpdate must agree bit for bit; the reference frame has to be the same
  // on both sides, because only distances from it are sent.
  ComponentData ReadComponentUpdate(std::uint32_t type, AbsoluteSimulationFrame referenceFrame,
                                    wire::InProtocolBitStream& in, const Logger&) const override;
  std::uint32_t WriteComponentUpdate(const IQuellinComponentData& data, std::uint32_t serializeAs,
                                     bool isFrameValid, AbsoluteSimulationFrame referenceFrame,
                                     wire::OutProtocolBitStream& out, const Logger&) const override;
  std::shared_ptr<IEntityCommand> ReadCommand(std::uint32_t type, Entity entity,
                                              MessageTarget target, wire::InProtocolBitStream& in,
                                              const Logger&) const override;
  void WriteCommand(const IEntityCommand& command, std::uint32_t type,
                    wire::OutProtocolBitStream& out, const Logger&) const override;
  std::shared_ptr<IEntityInput> ReadInput(std::uint32_t type, Entity entity, std::int64_t frame,
                                          wire::InProtocolBitStream& in,
                                          const Logger&) const override;
  void WriteInput(const IEntityInput& input, std::uint32_t type, wire::OutProtocolBitStream& out,
                  const Logger&) const override;

  // Gives nothing for a command of another type, so a caller can try one TryGet method after
  // another.
  std::optional<AuthorityRequest> TryGetAuthorityRequestCommand(
      const IEntityCommand& command) const override;
  std::optional<AuthorityTransfer> TryGetAuthorityTransferCommand(
      const IEntityCommand& command) const override;
  std::shared_ptr<IEntityCommand> CreateAuthorityRequest(Entity entity, ClientID requester,
                                                         AuthorityType authority) const override;
  std::shared_ptr<IEntityCommand> CreateAuthorityTransfer(Entity entity, ClientID newAuthority,
                                                          bool accepted,
                                                          AuthorityType authority) const override;
  std::shared_ptr<IEntityCommand> CreateAdoptOrphanCommand(Entity entity) const override;

  ComponentData GenerateQuellinUUIDData(std::string_view uuid,
                                        AbsoluteSimulationFrame frame) const override;
  // Types 10 and 11 have no fields, so these records consist of their type alone.
  ComponentData CreateGlobalComponent() const override { return New(10); }
  ComponentData GenerateGlobalQueryComponent() const override { return New(11); }
  std::string ExtractQuellinUUID(const IQuellinComponentData& data) const override;
  std::string ExtractQuellinTag(const IQuellinComponentData& data) const override;
  Entity ExtractConnectedEntityID(const IQuellinComponentData& data) const override;
  // Uses the same number as IsSendOrderedComponent below and Record::IsSendOrdered.
  bool IsConnectedEntity(const IQuellinComponentData& data) const override {
    return data.GetComponentType() == 6;
  }
  std::optional<int> TryGetSceneIndexChangedCommand(const IEntityCommand& command) const override;
  std::shared_ptr<IEntityCommand> CreateSceneIndexChangedCommand(Entity entity,
                                                                 int sceneIndex) const override;
  bool IsSendOrderedComponent(std::uint32_t type) const override { return type == 6; }

 private:
  // Builds a command, where the public New builds a component's record; the parameters keep the
  // two apart. It takes over the arguments and expects them in the table's order.
  std::shared_ptr<IEntityCommand> New(std::uint32_t commandType, Entity entity,
                                      MessageTarget target,
                                      std::vector<interpolation::UntypedValue> arguments) const;
};

}  // namespace quellin
