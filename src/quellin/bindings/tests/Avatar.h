/*
 * Gives tests of bindings a small scene to work with: a networked object, a script with members of
 * several kinds, and a record to carry their values. Avatar::Bind makes a binding for a member and
 * assigns it a field of a component. Values can then travel through the fields of a Record, while
 * Badge notes what its callbacks hear and who was acting.
 */
#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "quellin/bindings/Descriptor.h"
#include "quellin/bindings/TransformBindings.h"

namespace quellin::bindings {

/// A record as the schema makes them, of up to three fields.
class Record final : public IComponentFields {
 public:
  explicit Record(std::uint32_t component) : component_(component) {}

  std::span<ComponentField> Fields() override { return fields_; }
  std::uint32_t GetComponentType() const override { return component_; }
  // The copy has its own array of fields, so assigning to a field of one leaves the other alone.
  ComponentData Clone() const override { return std::make_shared<Record>(*this); }
  std::string ToString() const override { return TextOf("component ", component_); }

  int PriorityLevel() const override { return 100; }
  int GetComponentOrder() const override { return 0; }
  bool IsSendOrdered() const override { return false; }
  bool IsWorldPositionComponent() const override { return false; }
  // Binary 111, one bit for each of the three fields. It has to change along with the size of the
  // array and GetFieldCount.
  std::uint32_t InitialFieldsMask() const override { return 7; }
  int GetFieldCount() const override { return 3; }
  bool HasRefFields() const override { return false; }
  // Leaves the record as it is, like the reference and mapping calls below: entities in the fields
  // are neither reported nor replaced.
  void MergeWith(const IQuellinComponentData&) override {}
  std::optional<AbsoluteSimulationFrame> GetMinSimulationFrame() const override { return {}; }
  std::span<const std::int64_t> GetSimulationFrames() const override { return {}; }
  void ResetFrame(AbsoluteSimulationFrame) override {}
  void GetEntityRefs(std::vector<Entity>&) const override {}
  std::uint32_t ReplaceReferences(Entity, Entity) override { return 0; }
  IEntityMapper::Error MapToAbsolute(IEntityMapper&) override { return {}; }
  IEntityMapper::Error MapToRelative(IEntityMapper&) override { return {}; }

 private:
  std::uint32_t component_;
  std::array<ComponentField, 3> fields_;
};

/// A script with members to replicate.
class Badge : public engine::Component {
 public:
  enum class Mood { Calm, Merry, Cross };
  BOOST_DESCRIBE_NESTED_ENUM(Mood, Calm, Merry, Cross)

  std::string text;
  engine::Color color;
  Mood mood = Mood::Calm;
  std::vector<std::uint8_t> picture;
  engine::Ref<engine::Transform> pinnedTo;

  int Size() const {
    // Lets a test make the reading of a member fail, while SetSize still works.
    if (isTorn) throw std::runtime_error("torn");
    return size_;
  }
  void SetSize(int size) {
    size_ = size;
    // Noted at the moment of the write, so a test can check on whose behalf a binding set the
    // size.
    actors.push_back(engine::Acting::Now());
  }
  bool isTorn = false;

  std::vector<std::string> heard;
  std::vector<engine::Actor> actors;  // who did the last ones
  void OnTextSynced(const std::string& oldText, const std::string& newText) {
    actors.push_back(engine::Acting::Now());
    // Noted before the throw below, so a test finds the change here even when the callback fails.
    // InvokeValueSyncCallback catches that exception.
    heard.push_back(oldText + " -> " + newText);
    if (newText == "bad") throw std::runtime_error("no such text");
  }
  void OnPinSynced(engine::Ref<engine::Transform>, engine::Ref<engine::Transform> to) {
    // An empty reference is noted as "none", since it has no owner to name.
    heard.push_back(to ? to->Owner().name : "none");
  }

 private:
  int size_ = 0;
};

/// A networked object.
class Avatar : public engine::Component, public INetworkedObject {
 public:
  std::vector<engine::SceneObject*> known;  // entity 1, and so on
  bool hasInputAuthority = false;
  // Changes only the answer of HasParentWithQuellinSync, on which PositionBinding::FromSender
  // depends. The getters read the same Transform values either way.
  bool hasParent = false;

  bool HasInputAuthority() const override { return hasInputAuthority; }
  bool HasParentWithQuellinSync() const override { return hasParent; }
  engine::Vector3 GetQuellinPosition() const override { return GetTransform().Position(); }
  engine::Quaternion GetQuellinRotation() const override { return GetTransform().Rotation(); }
  engine::Vector3 GetQuellinLocalScale() const override { return GetTransform().LocalScale(); }
  void SetQuellinPosition(const engine::Vector3& value) override {
    GetTransform().SetPosition(value);
  }
  void SetQuellinRotation(const engine::Quaternion& value) override {
    GetTransform().SetRotation(value);
  }
  void SetQuellinLocalScale(const engine::Vector3& value) override {
    GetTransform().SetLocalScale(value);
  }

  Entity EngineObjectToEntityId(const engine::SceneObject* object) const override {
    const auto found = std::ranges::find(known, object);
    if (found == known.end()) return {};
    // Indices start at 1: the first known object gets 1, and an unknown one gets the default
    // Entity above.
    return {static_cast<std::uint32_t>(found - known.begin()) + 1};
  }
  engine::SceneObject* EntityIdToEngineObject(Entity entity) const override {
    // The way back: with two objects known, index 2 gives the second, and index 3 gives null.
    return entity.IsValid() && entity.index <= known.size() ? known[entity.index - 1] : nullptr;
  }

  /// Binds a member of the object. Three bindings share a component.
  Binding& Bind(const Descriptor& member, BindingSettings settings = {}) {
    const int count = static_cast<int>(bindings.size());
    // Counted before the new binding is added: the fifth finds a count of 4 and gets component 1,
    // field 1.
    const SchemaField field{static_cast<std::uint32_t>(count / 3), count % 3};
    // Members of another component, such as Badge, need it passed in the settings.
    if (!settings.engineComponent) settings.engineComponent = this;
    bindings.push_back(member.InstantiateBinding(settings, field, *this));
    // The reference outlasts growth of the vector, because the binding itself is on the heap. It
    // ends when the binding is removed or the avatar goes.
    return *bindings.back();
  }
  std::vector<std::unique_ptr<Binding>> bindings;
};

}  // namespace quellin::bindings
