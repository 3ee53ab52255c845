/*
 * Builds the replication tables of the samples by pairing members and methods of components with
 * the places a schema keeps for them. The helpers turn a pointer into a binding and set it beside
 * an id from SampleRows, so the ids of the samples' own components and commands stay with the
 * caller. The tables are returned without being registered; a caller hands them to
 * QuellinSyncBaked::Register, as the play tests do.
 */
#include "quellin/periphery/samples/SampleTables.h"

#include "quellin/bindings/TransformBindings.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/periphery/samples/Carrying.h"
#include "quellin/periphery/samples/Cosmetics.h"
#include "quellin/periphery/samples/Flowers.h"
#include "quellin/sync/QuellinNode.h"

namespace quellin::periphery::samples {

using bindings::Command, bindings::Field, sync::QuellinNode, sync::QuellinSyncBaked;

namespace {

// The pointers are template arguments, so a renamed member stops the build instead of failing at
// run time. The name is used twice, for the table's entry and for the binding itself, which keeps
// the two equal. Without a callback the binding gets a null one.
template <auto Pointer, auto Callback = nullptr>
QuellinSyncBaked::Member Member(std::string_view name, bindings::SchemaField field) {
  return {name, Field<Pointer, Callback>(name), field};
}

// The type is the command's id in the schema, and the routing says which clients carry it out.
template <auto Method>
QuellinSyncBaked::Command Call(std::string_view name, std::uint32_t type, MessageTarget routing) {
  return {name, Command<Method>(name, false, routing), type};
}

}  // namespace

std::vector<QuellinSyncBaked> SampleTables(const SampleRows& rows) {
  using Look = CosmeticsChanger;
  // The counter's commands go to whoever has state authority over it, so that additions from
  // several clients are applied in one place and do not overwrite each other.
  constexpr auto kAuthority = MessageTarget::StateAuthorityOnly;
  const QuellinSyncBaked::Member position{
      "position", bindings::Position(), {BuiltIn::WorldPosition}};
  const QuellinSyncBaked::Member rotation{
      "rotation", bindings::Rotation(), {BuiltIn::WorldOrientation}};
  // The character and the robot arm share this entry, and so the same command id; it goes to all
  // clients because a trigger is an event and not a replicated value.
  const auto setTrigger =
      Call<&AnimatorCommands::SetTrigger>("SetTrigger", rows.setTrigger, MessageTarget::All);
  // In braces stand the component's id and the index of a field in it; components with a single
  // field leave the index out. If cosmetics is 123, currentHat is field 1 of component 123. The
  // five cosmetics are all ints, so two swapped indexes would still compile and show one item in
  // place of another.
  return {
      {.name = "SampleCounter",
       .members = {position, Member<&Counter::count, &Counter::OnValueSyncedRemotely>(
                                 "count", {rows.counter})},
       .commands = {Call<&Counter::AddOne>("AddOne", rows.addOne, kAuthority),
                    Call<&Counter::ResetToZero>("ResetToZero", rows.resetToZero, kAuthority)}},
      {.name = "SampleFlower",
       .members = {position, rotation,
                   Member<&Flower::timePlanted, &Flower::SetInitialState>("timePlanted",
                                                                          {rows.flower})}},
      {.name = "SampleCrate",
       .members = {position,
                   rotation,
                   {"scale", bindings::Scale(), {BuiltIn::GenericScale}},
                   Member<&QuellinNode::path>("path", {rows.node, 0}),
                   Member<&QuellinNode::pathDirtyCounter>("pathDirtyCounter", {rows.node, 1}),
                   Member<&Grabbable::isBeingCarried>("isBeingCarried", {rows.crate})}},
      {.name = "SampleCharacter",
       .members = {position, rotation,
                   Member<&Look::currentSkinTone, &Look::OnSkinToneChanged>("currentSkinTone",
                                                                            {rows.cosmetics, 0}),
                   Member<&Look::currentHat, &Look::OnHatChanged>("currentHat",
                                                                  {rows.cosmetics, 1}),
                   Member<&Look::currentHairStyle, &Look::OnHairStyleChanged>("currentHairStyle",
                                                                              {rows.cosmetics, 2}),
                   Member<&Look::currentFacialHair, &Look::OnFacialHairChanged>(
                       "currentFacialHair", {rows.cosmetics, 3}),
                   Member<&Look::currentBackpack, &Look::OnBackpackChanged>("currentBackpack",
                                                                            {rows.cosmetics, 4})},
       .commands = {setTrigger}},
      {.name = "SampleRobotArm", .members = {position, rotation}, .commands = {setTrigger}},
  };
}

}  // namespace quellin::periphery::samples
