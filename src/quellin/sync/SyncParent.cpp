/*
 * Keeps an object's parent the same for all clients, with one path for the client that decides
 * over the object and one for those that follow. When sending, the present parent is compared with
 * the last one sent, the networked object at or above it is looked up, and its entity goes out
 * with the parent's offset from it. When receiving, an entity is turned back into an object, the
 * object is hung on it, and buffered samples are converted to the new parent's space. Both paths
 * write the same record of the connected object and the last parent sent, so a change of authority
 * carries on from what was last known.
 */
#include "quellin/sync/SyncParent.h"

#include <array>

#include "quellin/bindings/TransformBindings.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/DocumentationLinks.h"
#include "quellin/sync/Impl.h"
#include "quellin/sync/QuellinNode.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

using engine::Matrix4x4, engine::Seen, engine::Transform;

/// What it hangs on, or goes along with.
Transform* SyncParent::Above() const {
  // A ride begun in Hang() leaves the transform's own parent alone, so it has to be asked for
  // first.
  Transform* const vehicle = sync_.place.Vehicle();
  return vehicle ? vehicle : sync_.GetTransform().Parent();
}

// For whoever decides over the object.

void SyncParent::SendConnectedEntity() {
  // By identity: the one before may have gone.
  const bool isNew = lastSentParent_.Id() != Parent(Above()).Id();
  // An unchanged parent still goes on if there is a networked object, because the parent may have
  // moved relative to it. Without one there is nothing left to tell.
  const bool isMovedByBody = sync_.rigidbodyUpdateMode != RigidbodyMode::Direct;
  if (isMovedByBody || (!isNew && !connectedEntity_)) return;

  core::IClient& client = *sync_.QuellinBridge()->Client();
  const Entity& entity = sync_.EntityState()->entityID;
  // This must come before UpdateConnectedEntity(), which records the parent as sent. The other way
  // round, a change made while updates can't be sent would no longer count as new and would be
  // lost.
  if (!client.CanSendUpdates(entity)) return;
  if (isNew) UpdateConnectedEntity();
  if (!connectedEntity_) {
    client.RemoveComponents(entity, std::array<std::uint32_t, 1>{BuiltIn::ConnectedEntity});
  } else if (Above()) {  // a node that was told no path hangs on nothing
    SendRelation();
  }
  if (isNew) DidSendConnectedEntity.Raise(connectedEntity_.Get());
}

void SyncParent::UpdateConnectedEntity() {
  Transform* parent = Above();
  // Samples are relative to the parent only while there is a networked object, otherwise to the
  // world, which null stands for. Both this and lastSentParent_ must be read before they are
  // overwritten below.
  const Transform* before = connectedEntity_ ? lastSentParent_.Get() : nullptr;
  lastSentParent_ = parent;
  lastSent_ = {};
  connectedEntity_ = FindConnectedEntity();
  sync_.Updater()->OnConnectedEntityChanged();
  MoveSamples(before, connectedEntity_ ? parent : nullptr, true);
  if (auto* node = sync_.Owner().Get<QuellinNode>()) {
    node->DidSendConnectedEntity(connectedEntity_.Get());
  }
}

// Searches from the parent itself upwards. For an object under "Hand" under a networked "Player",
// the search finds Player but isDirect is false, so the answer is Player with a QuellinNode, and
// otherwise null with a warning.
QuellinSync* SyncParent::FindConnectedEntity() const {
  const Transform* parent = Above();
  QuellinSync* above = parent ? parent->Owner().GetUpwards<QuellinSync>(Seen::All) : nullptr;
  if (!above) return nullptr;
  const bool isDirect = &above->GetTransform() == parent;
  const bool hasNode = sync_.Owner().Get<QuellinNode>() != nullptr;
  // Everybody's scene has it there, so nobody needs to be told.
  const bool hasJoinedThere = sync_.IsUnique() && lastReceivedParent_ == parent;
  if (hasJoinedThere && !hasNode) return isDirect ? above : nullptr;
  const std::string& name = sync_.Owner().name;
  if (!sync_.place.Vehicle() && (!sync_.FindBinding<bindings::RotationBinding>() ||
                                 !sync_.FindBinding<bindings::ScaleBinding>())) {
    sync_.logger().Warning(
        log::Warning::ToolkitSyncUpdateConnectedEntityParentMissingBinds,
        TextOf(name,
               " needs to replicate the rotation and scale component of the transform or the "
               "behaviour of parenting is undefined. See: ",
               GetDocsUrl(DocumentationKeys::Parenting)));
  }
  if (isDirect || hasNode) return above;
  const std::string& parentName = above->Owner().name;
  sync_.logger().Warning(log::Warning::ToolkitSyncUpdateConnectedEntityParentNoSync,
                         TextOf(name, " needs a QuellinNode component to be parented under ",
                                parentName, " if not directly parented to ", parentName, "."));
  // The object stays where it is here, but SendConnectedEntity() then tells the others that it has
  // no networked parent.
  return nullptr;
}

/// Where the parent is, unless the others know that already.
void SyncParent::SendRelation() {
  const IQuellinBridge& bridge = *sync_.QuellinBridge();
  const Transform& parent = *Above();
  const Transform& connected = connectedEntity_->GetTransform();
  Relation relation{bridge.EngineObjectToEntityId(&connected.Owner())};
  // lastSent_ is left as it was and connectedEntity_ stays set, so later calls try again until the
  // entity is valid.
  if (!relation.entity.IsValid()) return;  // it has yet to join
  // A direct parent keeps the default offsets. Otherwise they are differences: with the connected
  // object at x = 10 and the parent at x = 12, position.x is 2, and it stays 2 while both move
  // along together.
  if (&parent != &connected) {
    relation.position = parent.Position() - connected.Position();
    relation.rotation = parent.Rotation() * Inverse(connected.Rotation());
    relation.scale = parent.Scale() - connected.Scale();
  }
  if (relation.IsSameAs(lastSent_)) return;
  lastSent_ = relation;
  const auto record = Impl::CreateConnectedEntityUpdateInternal(relation.entity, relation.position,
                                                                relation.rotation, relation.scale,
                                                                bridge.ClientSimulationFrame());
  bridge.Client()->UpdateComponents(sync_.EntityState()->entityID, std::array{record});
}

bool SyncParent::Relation::IsSameAs(const Relation& other) const {
  return entity == other.entity && Same(position, other.position) &&
         Same(rotation, other.rotation) && Same(scale, other.scale);
}

// For the others.

void SyncParent::ValidateConnectedEntity() {
  Transform* parent = sync_.place.GetTransform().Parent();
  // Warns once per wrong parent, not on each call. The optional tells "nothing checked yet" from
  // "checked, and it had no parent", so losing the expected parent is noticed, too.
  if (lastReceivedParent_ == parent || lastValidatedParent_ == Parent(parent)) return;
  lastValidatedParent_ = parent;
  const bool isNetworked = parent && parent->Owner().GetUpwards<QuellinSync>(Seen::All);
  if (parent && !lastReceivedParent_ && !isNetworked) return;  // a matter of this client alone
  const auto nameOf = [](const Transform* transform) {
    return transform ? transform->Owner().name : "null";
  };
  const std::string& name = sync_.Owner().name;
  sync_.logger().Warning(
      log::Warning::ToolkitSyncValidateConnectedEntityParent,
      TextOf("Non-authoritative parenting of ", name, " to ", nameOf(parent), ". Expected ",
             nameOf(lastReceivedParent_.Get()),
             ". This is not supported and won't be reflected on other clients. Only the authority "
             "of ",
             name, " should change the parent."));
}

/// Below something that is no networked object itself. Nobody is told of that: everybody's scene
/// has it there.
bool SyncParent::HangsWhereSceneHasIt() const {
  // Only the direct parent counts here, even if something networked is further up.
  const Transform* parent = sync_.GetTransform().Parent();
  return sync_.IsUnique() && !sync_.Owner().Get<QuellinNode>() && parent &&
         !parent->Owner().Get<QuellinSync>();
}

std::optional<bool> SyncParent::ConnectedEntityChanged(const Entity& newParent) {
  QuellinSync* connected = sync_.QuellinBridge()->GetQuellinSyncForEntity(newParent);
  if (newParent.IsValid() && !connected) return {};

  const Transform& transform = sync_.GetTransform();
  // When two change places, the word of the one that lets go may come second.
  if (connected && connected->GetTransform().IsBelowOrSame(transform)) return {};
  // Without this, Hang(nullptr) would take the object out of its place in the scene and put it at
  // the root.
  if (!connected && !connectedEntity_ && HangsWhereSceneHasIt()) return false;
  // Hang() changes what Above() answers, so the old parent has to be kept first for converting the
  // samples.
  const Transform* before = Above();
  Hang(connected);
  if (Above() == before) return false;
  const bool wasNetworked = before && before->Owner().GetUpwards<QuellinSync>(Seen::All);
  MoveSamples(wasNetworked ? before : nullptr, Above(), false);
  return true;
}

void SyncParent::Hang(QuellinSync* newParent) {
  const bool isOther = connectedEntity_ != newParent;
  connectedEntity_ = newParent;
  // A node is updated even if the networked object is the same, since the child that it hangs on
  // may be another.
  if (auto* node = sync_.Owner().Get<QuellinNode>()) {
    node->UpdateHierarchy();
  } else if (isOther && ConnectedEntityChangeOverride) {
    ConnectedEntityChangeOverride(newParent);
  } else if (sync_.ridesParent) {
    if (isOther) sync_.place.Ride(newParent ? &newParent->GetTransform() : nullptr);
  } else {
    SetParent(newParent ? &newParent->GetTransform() : nullptr);
  }
  // This is what the others know now, whatever this client told them before.
  lastSentParent_ = Above();
  // If this client takes over later, the parent doesn't count as new, but the first relation is
  // compared with a blank one.
  lastSent_ = {};
}

// For both.

void SyncParent::SetParent(Transform* parent) {
  sync_.GetTransform().SetParent(parent);
  // ValidateConnectedEntity() accepts this parent from now on. lastSentParent_ stays untouched, so
  // a client that decides over the object still sees a change to send.
  lastReceivedParent_ = parent;
}

/// Samples keep their place in the world. None is the world itself.
void SyncParent::MoveSamples(const Transform* from, const Transform* to, bool newestToo) {
  if (from == to) return;
  const Matrix4x4 toWorld = from ? from->LocalToWorld() : Matrix4x4::identity;
  // Goes from the old space to the world and on into the new one. With unrotated, unscaled parents
  // at x = 10 and x = 4, a sample at 1 is at 11 in the world and becomes 7.
  const Matrix4x4 move = to ? Inverse(to->LocalToWorld()) * toWorld : toWorld;
  if (auto* position = sync_.FindBinding<bindings::PositionBinding>()) {
    position->TransformSamples(move, newestToo);
  }
  if (auto* rotation = sync_.FindBinding<bindings::RotationBinding>()) {
    rotation->RotateSamples(RotationOf(move), newestToo);
  }
  if (auto* scale = sync_.FindBinding<bindings::ScaleBinding>()) {
    scale->ScaleSamples(ScaleOf(move), newestToo);
  }
}

void SyncParent::LeaveUnlessHeld() {
  const Transform* parent = sync_.GetTransform().Parent();
  const bool isHeld = connectedEntity_ || sync_.Updater()->PendingParent();
  if (isHeld || !parent || !sync_.IsUnique() || sync_.isChildFromSyncGroup) return;
  // Of some parents nobody is told, and the object may well hang there.
  if (sync_.rigidbodyUpdateMode != RigidbodyMode::Direct) return;
  // Without a node only a direct networked parent could have been told to others, so one further
  // up is no reason to leave.
  const auto* above = sync_.Owner().Get<QuellinNode>()
                          ? parent->Owner().GetUpwards<QuellinSync>(Seen::All)
                          : parent->Owner().Get<QuellinSync>();
  if (above && above->IsBeingSynced()) SetParent(nullptr);
}

void SyncParent::Connected() {
  // A parent that was already taken up stays the expected one. Otherwise the present one becomes
  // it, so that it raises no warning.
  if (!lastReceivedParent_) BecomesRemote();
}
void SyncParent::BecomesRemote() {
  lastReceivedParent_ = sync_.GetTransform().Parent();
}

void SyncParent::Reset() {
  connectedEntity_ = nullptr;
  // The transform keeps its parent. As nothing counts as sent any more, that parent is new again
  // for SendConnectedEntity() once the object has an entity.
  lastSentParent_ = lastReceivedParent_ = nullptr;
  lastValidatedParent_.reset();
  if (auto* node = sync_.Owner().Get<QuellinNode>()) node->Reset();
}

}  // namespace quellin::sync
