/*
 * Turns an object's place below another networked object into a short text and back. The side that
 * decides writes path and counter in DidSendConnectedEntity; the others read both in
 * UpdateHierarchy and walk down to the same child with ChildAtPath.
 */
#include "quellin/sync/QuellinNode.h"

#include <ranges>

#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {
namespace {

// Starts at the parent, not at the object itself. If that parent is child 0 of an arm, and the arm
// is child 2 of fromParent, the path is "0,2". It is empty for an object that hangs on fromParent
// directly.
std::string CalculatePath(const engine::Transform& fromParent, const engine::Transform& toChild) {
  std::string path;
  for (const auto* at = toChild.Parent(); at && at != &fromParent; at = at->Parent()) {
    path += TextOf(path.empty() ? "" : ",", at->SiblingIndex());
  }
  return path;
}

}  // namespace

QuellinSync& QuellinNode::Sync() const {
  return *engine::Ref(Owner().Get<QuellinSync>());
}

void QuellinNode::DidSendConnectedEntity(const QuellinSync* newConnectedEntity) {
  path.clear();
  if (newConnectedEntity) path = CalculatePath(newConnectedEntity->GetTransform(), GetTransform());
  if (path.size() > PATH_MAX_LENGTH) {
    Sync().logger().Warning(log::Warning::ToolkitNodePathTooLong,
                            {{"name", Owner().name}, {"maxPathSize", PATH_MAX_LENGTH}});
    path.clear();
  }
  // Counts up even if the text is the same as before, since "0" below another parent is another
  // place.
  ++pathDirtyCounter;
  for (const auto& binding : Sync().Bindings()) {
    if (binding->settings.engineComponent == this) binding->MarkAsReadyToSend();
  }
}

void QuellinNode::UpdateHierarchy() {
  // Brings path and counter up to date before they are compared and used below.
  for (const auto& binding : Sync().Bindings()) {
    if (binding->settings.engineComponent == this) binding->SetToLastSample();
  }
  const QuellinSync* connected = Sync().parent.ConnectedEntity();
  // Leaves the counter unapplied, so that the path still takes effect once the parent is known.
  if (!connected) return Sync().parent.SetParent(nullptr);
  // A path is applied once; later calls with the same counter leave the object where it is.
  if (std::exchange(lastAppliedPathDirtyCounter_, pathDirtyCounter) == pathDirtyCounter) return;
  Sync().parent.SetParent(&ChildAtPath(connected->GetTransform()));
}

/// The start itself when there is no such child.
engine::Transform& QuellinNode::ChildAtPath(engine::Transform& start) const {
  if (path.empty()) return start;
  engine::Transform* at = &start;
  const auto sections = engine::Split(path, ",");
  // The path is written from the parent up, so the way down reads it from its end: "0,2" goes to
  // child 2, then to its child 0.
  for (const std::string& section : sections | std::views::reverse) {
    const auto index = engine::ParseNumber<std::size_t>(section);
    if (!index) {
      Sync().logger().Warning(log::Warning::ToolkitNodeFailedToParseSection,
                              TextOf("We failed to parse '", section, "' as an int."));
      return start;
    }
    // Whoever counted had taken this object away from where it may still hang here.
    auto children = at->Children();
    std::erase(children, &GetTransform());
    if (*index >= children.size()) {
      Sync().logger().Warning(
          log::Warning::ToolkitNodeCantFindChildAtPath,
          TextOf("We can't find child at index ", *index, " of '", at->Owner().name,
                 "', because it has only ", children.size(), " children."));
      return start;
    }
    at = children[*index];
  }
  return *at;
}

void QuellinNode::Reset() {
  path.clear();
  pathDirtyCounter = lastAppliedPathDirtyCounter_ = 0;
}

}  // namespace quellin::sync
