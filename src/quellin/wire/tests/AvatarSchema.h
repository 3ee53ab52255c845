/*
 * Gives tests of the wire format a complete schema in small. AvatarComponent holds one value with
 * its frame, Say and Steer hold a command and an input, and AvatarSchema turns them into bits and
 * back. A type number passed beside the bits chooses the component class, so both switches and the
 * aliases must agree on the numbers. Writing and reading must take the same steps with the same
 * settings, since no marks in the bits would help a reader that has lost its place.
 */
#pragma once
#include <stdexcept>

#include "quellin/foundation/IDefinition.h"
#include "quellin/foundation/RentShared.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"

// A schema small enough to work out its bits by hand: avatars have a place, a rotation, a direction
// to look in, a name, somebody who carries them, and a mood, whose changes must arrive in order.
// They are told to say something, and steered by one number.

namespace quellin::wire::avatars {

/// A component of one value, which stands in packets behind a bit for "stopped", a bit for "there
/// it is" and the frames since the entity's own.
template <std::uint32_t Type, class T, bool isSendOrdered = false>
class AvatarComponent final : public IQuellinComponentData {
 public:
  // Entity is the one value type that refers to an entity; it alone makes GetEntityRefs give
  // something.
  static constexpr bool kIsRef = std::same_as<T, Entity>;

  T value{};
  AbsoluteSimulationFrame frame;

  static ComponentData New(const T& value, AbsoluteSimulationFrame frame) {
    auto component = RentShared<AvatarComponent>();
    // Bit 0 stands for the single field, value, and marks it as present.
    component->fieldsMask = 1;
    component->value = value;
    component->frame = frame;
    return component;
  }
  // Leaves value alone: with fieldsMask 0 it no longer counts as present, and ReadComponentUpdate
  // overwrites it when it sets the bit again.
  void ResetState() {
    fieldsMask = stoppedMask = 0;
    frame = {};
  }

  std::uint32_t GetComponentType() const override { return Type; }
  int PriorityLevel() const override { return 100; }
  int GetComponentOrder() const override { return 0; }
  bool IsSendOrdered() const override { return isSendOrdered; }
  bool IsWorldPositionComponent() const override { return false; }
  std::uint32_t InitialFieldsMask() const override { return 1; }
  int GetFieldCount() const override { return 1; }
  bool HasRefFields() const override { return kIsRef; }

  // With a single field the newer component replaces this one entirely, frame included. The cast
  // is unchecked, so newer must be of the same component class.
  void MergeWith(const IQuellinComponentData& newer) override {
    *this = static_cast<const AvatarComponent&>(newer);
  }
  ComponentData Clone() const override { return New(value, frame); }
  std::optional<AbsoluteSimulationFrame> GetMinSimulationFrame() const override { return frame; }
  // Points at this component's own frame: valid only while the component lives, and ResetFrame
  // changes what it shows.
  std::span<const std::int64_t> GetSimulationFrames() const override { return {&frame.frame, 1}; }
  void ResetFrame(AbsoluteSimulationFrame newFrame) override { frame = newFrame; }
  void GetEntityRefs(std::vector<Entity>& refs) const override {
    if constexpr (kIsRef) refs.push_back(value);
  }
  // Replacing and mapping do nothing, even for Carrier, so entities go into the bits just as they
  // are.
  std::uint32_t ReplaceReferences(Entity, Entity) override { return 0; }
  IEntityMapper::Error MapToAbsolute(IEntityMapper&) override { return {}; }
  IEntityMapper::Error MapToRelative(IEntityMapper&) override { return {}; }
  std::string ToString() const override { return TextOf(value); }
};

using Position = AvatarComponent<28, engine::Vector3>;
using Rotation = AvatarComponent<29, engine::Quaternion>;
using Look = AvatarComponent<34, engine::Quaternion>;
using Name = AvatarComponent<32, std::string>;
using Carrier = AvatarComponent<40, Entity>;
using Mood = AvatarComponent<41, std::string, true>;

class Say final : public IEntityCommand {
 public:
  // ReadCommand checks against this number, as ReadInput does against the one in Steer.
  static constexpr std::uint32_t Type = 6;
  std::string text;

  std::uint32_t GetComponentType() const override { return Type; }
  std::shared_ptr<IEntityCommand> Clone() const override { return std::make_shared<Say>(*this); }
  IEntityMapper::Error MapToAbsolute(IEntityMapper&, const Logger&) override { return {}; }
  IEntityMapper::Error MapToRelative(IEntityMapper&, const Logger&) override { return {}; }
};

class Steer final : public IEntityInput {
 public:
  static constexpr std::uint32_t Type = 2;
  std::uint8_t direction = 0;

  std::uint32_t GetComponentType() const override { return Type; }
  std::shared_ptr<IEntityInput> Clone() const override { return std::make_shared<Steer>(*this); }
  IEntityMapper::Error MapToAbsolute(IEntityMapper&, const Logger&) override { return {}; }
  IEntityMapper::Error MapToRelative(IEntityMapper&, const Logger&) override { return {}; }
};

// Holds no state: what a read or write needs comes in as arguments, so one instance can serve both
// directions.
class AvatarSchema : public ISchemaSpecificComponentSerialize,
                     public ISchemaSpecificComponentDeserialize {
 public:
  std::uint32_t WriteComponentUpdate(const IQuellinComponentData& data, std::uint32_t type,
                                     bool isFrameValid, AbsoluteSimulationFrame referenceFrame,
                                     OutProtocolBitStream& out, const Logger&) const override {
    const auto write = [&](const auto& component) {
      // The stopped bit is always 0 here, so no mask follows it; the 1 behind it says that frame
      // and value are there.
      out.WriteMask(false);
      out.WriteMask(true);
      const std::int64_t delta = isFrameValid ? component.frame - referenceFrame : 0;
      // The delta has one byte: with a reference frame of 100, frame 105 gives 5, and frame 400
      // gives 255, which reads back as frame 355. Without a valid frame it is 0.
      out.WriteFieldSimFrameDelta(static_cast<std::uint8_t>(std::min<std::int64_t>(delta, 255)));
      WriteValue(out, component.value);
    };
    // The casts trust the number: type must be the one that belongs to the class of data.
    switch (type) {
      case 28:
        write(static_cast<const Position&>(data));
        break;
      case 29:
        write(static_cast<const Rotation&>(data));
        break;
      case 32:
        write(static_cast<const Name&>(data));
        break;
      case 34:
        write(static_cast<const Look&>(data));
        break;
      case 40:
        write(static_cast<const Carrier&>(data));
        break;
      case 41:
        write(static_cast<const Mood&>(data));
        break;
    }
    return 0;
  }

  ComponentData ReadComponentUpdate(std::uint32_t type, AbsoluteSimulationFrame referenceFrame,
                                    InProtocolBitStream& in, const Logger&) const override {
    const auto read = [&](auto component) {
      // The mask is in the bits only behind a 1; reading it after a 0 would put the reader one bit
      // too far.
      if (in.ReadMask()) component->stoppedMask = in.ReadMaskBits(1);
      // A 0 here ends the component: no frame or value follows, and the field bit is not set.
      if (in.ReadMask()) {
        component->fieldsMask = 1;
        component->frame = referenceFrame + in.ReadFieldSimFrameDelta();
        ReadValue(in, component->value);
      }
      return ComponentData(std::move(component));
    };
    switch (type) {
      case 28:
        return read(RentShared<Position>());
      case 29:
        return read(RentShared<Rotation>());
      case 32:
        return read(RentShared<Name>());
      case 34:
        return read(RentShared<Look>());
      case 40:
        return read(RentShared<Carrier>());
      case 41:
        return read(RentShared<Mood>());
    }
    // The length of an unknown component is not known either, so what stands behind it could not
    // be found.
    throw std::out_of_range(TextOf("Missing serialization implementation for a component: ", type));
  }

  void WriteCommand(const IEntityCommand& command, std::uint32_t, OutProtocolBitStream& out,
                    const Logger&) const override {
    out.WriteString(dynamic_cast<const Say&>(command).text);
  }
  std::shared_ptr<IEntityCommand> ReadCommand(std::uint32_t type, Entity entity,
                                              MessageTarget target, InProtocolBitStream& in,
                                              const Logger&) const override {
    if (type != Say::Type) throw std::out_of_range("command");
    auto command = std::make_shared<Say>();
    command->entity = entity;
    // Entity and target are not in these bits; the caller hands them in, and the one target serves
    // for the routing too.
    command->target = command->routing = target;
    command->text = in.ReadString();
    return command;
  }

  void WriteInput(const IEntityInput& input, std::uint32_t, OutProtocolBitStream& out,
                  const Logger&) const override {
    out.WriteByte(dynamic_cast<const Steer&>(input).direction);
  }
  std::shared_ptr<IEntityInput> ReadInput(std::uint32_t type, Entity entity, std::int64_t frame,
                                          InProtocolBitStream& in, const Logger&) const override {
    if (type != Steer::Type) throw std::out_of_range("input");
    auto input = std::make_shared<Steer>();
    input->entity = entity;
    input->frame = frame;
    // Only this byte is in the bits; entity and frame come from the caller.
    input->direction = in.ReadByte();
    return input;
  }

 private:
  static void WriteValue(OutProtocolBitStream& out, const engine::Vector3& v) {
    out.WriteVector3(v, FloatMeta::NoCompression());
  }
  static void WriteValue(OutProtocolBitStream& out, const engine::Quaternion& q) {
    // The 12 here and the one in ReadValue must stay equal, or this value and what stands behind
    // it are misread.
    out.WriteQuaternion(q, 12);
  }
  static void WriteValue(OutProtocolBitStream& out, const std::string& s) { out.WriteString(s); }
  static void WriteValue(OutProtocolBitStream& out, const Entity& e) { out.WriteEntity(e); }

  // Each overload mirrors the WriteValue for the same type; a new kind of value needs both.
  static void ReadValue(InProtocolBitStream& in, engine::Vector3& v) {
    v = in.ReadVector3(FloatMeta::NoCompression());
  }
  static void ReadValue(InProtocolBitStream& in, engine::Quaternion& q) {
    q = in.ReadQuaternion(12);
  }
  static void ReadValue(InProtocolBitStream& in, std::string& s) { in.ReadString(s); }
  static void ReadValue(InProtocolBitStream& in, Entity& e) { e = in.ReadEntity(); }
};

}  // namespace quellin::wire::avatars
