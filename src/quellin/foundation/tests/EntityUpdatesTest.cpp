#include "quellin/foundation/EntityUpdates.h"

#include <gmock/gmock.h>

#include "quellin/foundation/EntityArchetype.h"
#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RentShared.h"

namespace quellin {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

constexpr std::uint32_t kParent = 6;    // sent first, in order
constexpr std::uint32_t kPosition = 2;  // moves the floating origin

/// A component with three numbers.
class Record : public IQuellinComponentData {
 public:
  std::uint32_t type = 0;
  std::array<int, 3> fields{};

  static ComponentData Make(std::uint32_t type, std::uint32_t mask,
                            std::array<int, 3> fields = {}) {
    auto record = RentShared<Record>();
    record->type = type;
    record->fieldsMask = mask;
    record->fields = fields;
    return record;
  }
  void ResetState() { *this = {}; }

  std::uint32_t GetComponentType() const override { return type; }
  int PriorityLevel() const override { return 0; }
  int GetComponentOrder() const override { return type == kParent ? -1 : 0; }
  bool IsSendOrdered() const override { return type == kParent; }
  bool IsWorldPositionComponent() const override { return type == kPosition; }
  std::uint32_t InitialFieldsMask() const override { return 0b111; }
  int GetFieldCount() const override { return 3; }
  bool HasRefFields() const override { return false; }
  void MergeWith(const IQuellinComponentData& newer) override {
    for (int i = 0; i < 3; ++i) {
      if (newer.fieldsMask >> i & 1) fields[i] = static_cast<const Record&>(newer).fields[i];
    }
    stoppedMask = newer.stoppedMask | (stoppedMask & ~newer.fieldsMask);
    fieldsMask |= newer.fieldsMask;
  }
  ComponentData Clone() const override {
    auto clone = RentShared<Record>();
    *clone = *this;
    return clone;
  }
  std::optional<AbsoluteSimulationFrame> GetMinSimulationFrame() const override { return {}; }
  std::span<const std::int64_t> GetSimulationFrames() const override { return {}; }
  void ResetFrame(AbsoluteSimulationFrame) override {}
  void GetEntityRefs(std::vector<Entity>&) const override {}
  std::uint32_t ReplaceReferences(Entity, Entity) override { return 0; }
  IEntityMapper::Error MapToAbsolute(IEntityMapper&) override { return {}; }
  IEntityMapper::Error MapToRelative(IEntityMapper&) override { return {}; }
  std::string ToString() const override { return JoinText(fields, "/"); }
};

struct Schema : IComponentInfo {
  bool IsSendOrderedComponent(std::uint32_t type) const override { return type == kParent; }
};

ComponentChange Change(std::uint32_t type, std::uint32_t mask, std::array<int, 3> fields = {}) {
  return ComponentChange(Record::Make(type, mask, fields));
}

TEST(DeltaComponents, MergesFieldByFieldInSendOrder) {
  DeltaComponents delta;
  delta.UpdateComponent(Change(7, 0b001, {1, 0, 0}));
  delta.UpdateComponent(Change(kParent, 0b001));
  delta.UpdateComponent(Change(3, 0b001));
  delta.UpdateComponent(Change(7, 0b010, {9, 2, 9}));
  delta.UpdateComponent(Change(7, 0b001, {3, 9, 9}));
  EXPECT_EQ(delta.ToString(),
            "Updates: Comps:[6, 3, 7] Store: (T: 6 M: 01 D: 0/0/0), (T: 3 M: 01 D: 0/0/0), "
            "(T: 7 M: 11 D: 3/2/0)");
}

TEST(DeltaComponents, WhatComesLaterCounts) {
  DeltaComponents delta;
  delta.RemoveComponent(5);
  delta.UpdateComponent(Change(5, 1));
  EXPECT_THAT(delta.Destroys(), ElementsAre());
  delta.RemoveComponent(5);
  delta.RemoveComponent(5);
  EXPECT_EQ(delta.ToString(), "Destroys: 5");

  const UtcTime ten{10h};
  delta.orderedUpdateTime = ten + 5s;
  delta.Updates().floatingOrigin = {1, 0, 0};
  DeltaComponents newer;
  newer.UpdateComponent(Change(5, 1));
  newer.RemoveComponent(8);
  newer.orderedUpdateTime = ten;
  newer.Updates().floatingOrigin = {2, 0, 0};
  delta.Merge(newer);
  EXPECT_THAT(delta.Destroys(), ElementsAre(8u));
  EXPECT_EQ(delta.orderedUpdateTime, ten + 5s);
  EXPECT_EQ(delta.Updates().floatingOrigin.x, 1) << "no world position came with the other";
  newer.UpdateComponent(Change(kPosition, 1));
  delta.Merge(newer);
  EXPECT_EQ(delta.Updates().floatingOrigin.x, 2);
}

TEST(OutgoingEntityUpdate, ADestructionSwallowsAllElse) {
  auto pending = OutgoingEntityUpdate::New(), newer = OutgoingEntityUpdate::New();
  pending->operation = EntityOperation::Create;
  newer->operation = EntityOperation::Update;
  newer->components.UpdateComponent(Change(1, 1));
  pending->Add(*newer);
  EXPECT_TRUE(pending->IsCreate());
  EXPECT_EQ(pending->components.Count(), 1u);
  newer->operation = EntityOperation::Destroy;
  pending->Add(*newer);
  EXPECT_TRUE(pending->IsDestroy());
  newer->operation = EntityOperation::Create;
  pending->Add(*newer);
  EXPECT_TRUE(pending->IsDestroy());
}

TEST(OutgoingEntityUpdate, ALostUpdateKeepsOnlyWhatNoLaterOneCarries) {
  auto lost = OutgoingEntityUpdate::New(), later = OutgoingEntityUpdate::New();
  lost->operation = later->operation = EntityOperation::Update;
  lost->components.orderedUpdateTime = UtcTime();
  lost->components.UpdateComponent(Change(kParent, 0b1));
  lost->components.UpdateComponent(Change(1, 0b111, {1, 2, 3}));
  lost->components.UpdateComponent(Change(4, 0b1));
  lost->components.UpdateComponent(Change(5, 0b1));
  lost->components.RemoveComponent(8);
  lost->components.Updates().Find(1)->data->stoppedMask = 0b11;

  later->components.UpdateComponent(Change(1, 0b010));
  later->components.UpdateComponent(Change(4, 0b1));
  later->components.UpdateComponent(Change(8, 0b1));
  later->components.RemoveComponent(5);
  lost->Subtract(*later, Schema());
  EXPECT_EQ(
      lost->ToString(),
      "Op: Update Prio: 0 Comps: Updates: Comps:[6, 1] Store: (T: 6 M: 01 D: 0/0/0), (T: 1 M: "
      "101 D: 1/2/3) OrderedUpdateTime: 1970-01-01 00:00:00");
  EXPECT_EQ(lost->components.Updates().Find(1)->data->stoppedMask, 0b01u);

  later->components.UpdateComponent(Change(kParent, 0b1));
  lost->Subtract(*later, Schema());
  EXPECT_FALSE(lost->components.HasUnackedOrderedComponents());
}

TEST(OutgoingEntityUpdate, ComesBackEmptyAndClonesItsRecords) {
  auto update = OutgoingEntityUpdate::New();
  auto* const address = update.get();
  update->operation = EntityOperation::Create;
  update->priority = 100;
  update->components.UpdateComponent(Change(1, 0b1, {1, 0, 0}));
  const auto clone = update->Clone();
  update->components.UpdateComponent(Change(1, 0b1, {2, 0, 0}));
  EXPECT_EQ(clone->ToString(),
            "Op: Create Prio: 100 Comps: Updates: Comps:[1] Store: (T: 1 M: 01 D: 1/0/0)");

  update.reset();
  update = OutgoingEntityUpdate::New();
  EXPECT_EQ(update.get(), address);
  EXPECT_EQ(update->ToString(), "Op: Unknown Prio: 0 Comps: Empty");
}

TEST(EntityArchetype, TheLastLevelThatBeginsBeforeADistanceHolds) {
  EntityArchetype archetype;
  for (const float distance : {10.f, 50.f}) archetype.lods.push_back({.distance = distance});
  const auto level = [&](double distance) -> float {
    const auto* lod = archetype.LODForDistance(distance);
    return lod ? lod->distance : -1;
  };
  EXPECT_EQ(level(5), -1);
  EXPECT_EQ(level(10), 10);
  EXPECT_EQ(level(49.9), 10);
  EXPECT_EQ(level(1e9), 50);
}

}  // namespace
}  // namespace quellin
