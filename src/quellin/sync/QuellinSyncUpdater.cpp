/*
 * Moves values in two directions, depending on who has state authority. With it, bindings are
 * sampled, SyncAndSend() gathers what is dirty into one record per component, and the client sends
 * these. Without it, ApplyComponentUpdates() hands arrived records to the bindings, which later
 * interpolate towards them and then call their listeners. Both directions walk the same list of
 * bindings, sorted into runs of one component and rebuilt between steps, since it holds bare
 * pointers. The first SyncAndSend() after a start or Restart() sends everything; later ones send
 * changes.
 */
#include "quellin/sync/QuellinSyncUpdater.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "engine/loop/Clock.h"
#include "quellin/bindings/ISchema.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/sync/AuthorityManager.h"
#include "quellin/sync/IQuellinInput.h"
#include "quellin/sync/Impl.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

using bindings::ISchema;

namespace {

bool IsPlace(std::uint32_t component) {
  return component == BuiltIn::WorldPosition || component == BuiltIn::WorldOrientation ||
         component == BuiltIn::GenericScale;
}

}  // namespace

QuellinSyncUpdater::QuellinSyncUpdater(QuellinSync& sync, IQuellinBridge& bridge)
    : sync_(sync), bridge_(bridge), client_(*bridge.Client()), pace_(engine::Pace::Of(sync)) {
  UpdateValueBindings();
}

// The flags have to fall before the rebuild: with initialSyncDone_ still set,
// UpdateValueBindings() would leave out the bindings that replicate at creation only. Clearing the
// last tag makes a tag that isn't empty count as changed, so the new entity gets it too.
void QuellinSyncUpdater::Restart() {
  initialSampleDone_ = initialSyncDone_ = false;
  lastSerializedUUID_ = sync_.EntityState()->quellinUUID;
  lastSerializedTag_.clear();
  newParent_.reset();
  UpdateValueBindings();
}

void QuellinSyncUpdater::UpdateValueBindings() {
  values_.clear();
  interpolated_.clear();
  withCallbacks_.clear();
  position_ = nullptr;
  isPlaceInterpolated_ = false;
  for (const auto& owned : sync_.Bindings()) {
    Binding* binding = owned.get();
    const std::uint32_t component = binding->Field().component;
    if (component == BuiltIn::WorldPosition) position_ = binding;
    if (IsPlace(component) && binding->IsInterpolated()) isPlaceInterpolated_ = true;

    const bool isOnlyForCreation = binding->settings.syncMode == bindings::SyncMode::CreationOnly;
    // Creation-only bindings take part until the first sync is done, and drop out with the rebuild
    // that follows it.
    if (!binding->IsValid() || (initialSyncDone_ && isOnlyForCreation)) continue;
    const auto isBeside = [=](const Value& value) { return value.component == component; };
    // Searching from the back finds the last value of the same component, and base() is the spot
    // just behind it. Bindings of components A, B, A thus end up as A, A, B, in their old order
    // within A. QueueUpdates() relies on these runs.
    const auto place = std::find_if(values_.rbegin(), values_.rend(), isBeside);
    values_.insert(place == values_.rend() ? values_.end() : place.base(),
                   {component, binding->Field().Mask(), binding});
    if (binding->IsInterpolated()) interpolated_.push_back(binding);
    if (binding->HasValueChangedCallback()) withCallbacks_.push_back(binding);
  }
  place_.clear();
  std::ranges::copy_if(values_, std::back_inserter(place_),
                       [](const Value& value) { return IsPlace(value.component); });
}

// Takes ownership, but frees nothing yet: a loop further up the stack may be walking a list that
// names this binding. SyncAndSend() lets go of it after rebuilding the lists.
void QuellinSyncUpdater::BindingRemoved(std::unique_ptr<Binding> binding) {
  binding->settings.engineComponent = nullptr;  // so that it does nothing any more
  removed_.push_back(std::move(binding));
  hasOtherBindings_ = true;
}

/// Then no script of the object looks at its values, and nobody sees more of it than its place.
/// Physics steps know no beats.
bool QuellinSyncUpdater::IsBetweenBeats() const {
  const engine::Pace* pace = pace_.Get();
  return pace && pace->IsSlowed() && !pace->IsDue() &&
         !Contains(sync_.interpolationLocation, InterpolationLoop::FixedUpdate);
}

void QuellinSyncUpdater::InterpolateBindings() {
  if (taggedForNetworkedDestruction || sync_.HasStateAuthority()) return;
  // Between beats the object still moves smoothly, while its other values wait for the next beat.
  Interpolate(IsBetweenBeats() ? place_ : values_);
}

void QuellinSyncUpdater::Interpolate(std::span<const Value> values) {
  // The parent comes first, because the place is relative to it: interpolated before the change,
  // it would be set under the wrong parent.
  ApplyConnectedEntityChanges();
  const double time = bridge_.NetworkTimeAsDouble();
  const bool isAwaited = sync_.authority.IsAwaited();
  for (const auto& [component, fieldMask, binding] : values) {
    // While an answer about authority is awaited, a value that this client has set itself isn't
    // overwritten by what still arrives from others.
    if (binding->IsCurrentlyPredicted() || (isAwaited && binding->HasOwnValue())) continue;
    binding->Interpolate(time);
  }
}

void QuellinSyncUpdater::InvokeCallbacks() {
  if (taggedForNetworkedDestruction || sync_.HasStateAuthority()) return;
  if (!IsBetweenBeats()) {
    for (Binding* binding : withCallbacks_) binding->InvokeValueSyncCallback();
  }
  // A change of parent is told between beats too. The flag is cleared before the event, so a
  // listener that leads back here doesn't raise it twice.
  if (std::exchange(hasParentChanged_, false)) {
    sync_.Raise("OnNetworkedParentChanged", sync_.OnNetworkedParentChanged,
                sync_.parent.ConnectedEntity());
  }
}

void QuellinSyncUpdater::SampleBindings(double time) {
  if (taggedForNetworkedDestruction || !sync_.HasStateAuthority()) return;
  if (isPlaceInterpolated_) sync_.parent.SendConnectedEntity();
  SampleAllBindings(time);
}

void QuellinSyncUpdater::SampleAllBindings(double time) {
  initialSampleDone_ = true;
  for (Binding* binding : interpolated_) binding->SampleValue(time);
}

void QuellinSyncUpdater::SyncAndSend(double time, AbsoluteSimulationFrame frame) {
  if (taggedForNetworkedDestruction) return;
  // Rebuild first, free afterwards: until the rebuild, the lists may still point at bindings in
  // removed_.
  if (std::exchange(hasOtherBindings_, false)) {
    UpdateValueBindings();
    removed_.clear();
  }
  if (sync_.HasStateAuthority()) {
    SendTag();
    // An object whose first sync comes before its sampling loop has run would otherwise have no
    // samples to send.
    if (!initialSampleDone_) SampleAllBindings(time);
    if (!isPlaceInterpolated_) sync_.parent.SendConnectedEntity();
    SendComponentUpdates(time, frame, !initialSyncDone_);
  } else {
    sync_.parent.ValidateConnectedEntity();
  }
  IQuellinInput* input = sync_.Input();
  if (input && sync_.HasInputAuthority() && !input->UseFixedSimulationFrames()) {
    input->SendInputState();
  }

  const bool isFirst = !initialSyncDone_;
  // With state authority this call does nothing. For the others it has to come before the rebuild
  // below, which takes creation-only bindings out of withCallbacks_; initialSyncDone_ in turn must
  // be set before that rebuild, or they would stay in.
  if (isFirst) InvokeCallbacks();  // also of members that are no longer looked at from now on
  initialSyncDone_ = true;
  if (std::exchange(hasBrokenBinding_, false) || isFirst) UpdateValueBindings();
  // Asked anew, as the listeners called above may have changed who decides.
  if (!sync_.HasStateAuthority()) {
    TakeOver();
  } else if (sync_.departure.IsOff()) {
    sync_.departure.StayOff();
  }
}

/// What nobody has, and what is this client's own.
void QuellinSyncUpdater::TakeOver() {
  constexpr double kSecondsBetweenRequests = 0.5;
  const bool isOwn = sync_.departure.IsOwn(), isOrphaned = sync_.IsOrphaned();
  const bool isWanted =
      !sync_.departure.IsOff() && sync_.orphanedBehavior == OrphanedBehavior::AutoAdopt;
  // An object marked as this client's own is asked for whether orphaned or not; any other one must
  // be orphaned, set to AutoAdopt and not on its way out.
  if (!isOwn && !(isOrphaned && isWanted)) return;
  const auto& state = sync_.EntityState();
  const double sinceLast = engine::Clock::UnscaledNow() - state->lastTimeRequestedOrphanAdoption;
  // Spaces the requests, as this runs once a frame: after one at 10.0, a call at 10.5 still
  // returns and one at 10.6 asks again.
  if (sinceLast <= kSecondsBetweenRequests) return;
  AuthorityManager& authority = *bridge_.authorityManager();
  isOrphaned ? void(authority.Adopt(state)) : authority.AskBack(*state);
}

// Leaves its result in queuedUpdates_, for the caller to add to, send and clear. Each pass takes
// one run of equal components: for A, A, B the first covers two values and the second one. Were a
// component split into two runs, it would get two records.
void QuellinSyncUpdater::QueueUpdates(double time, AbsoluteSimulationFrame frame,
                                      bool forceSerialize) {
  queuedUpdates_.clear();
  for (auto first = values_.begin(); first != values_.end();) {
    const auto isOther = [=](const Value& value) { return value.component != first->component; };
    const auto last = std::find_if(first, values_.end(), isOther);
    if (auto record = ChangesOf({first, last}, time, frame, forceSerialize)) {
      queuedUpdates_.push_back(std::move(record));
    }
    first = last;
  }
}

// Builds a full snapshot without sending it. Bindings are marked as ready beforehand so that
// unchanged ones are written too, and again afterwards because writing them here must not count as
// having sent them: the next regular send still carries them.
ComponentUpdates QuellinSyncUpdater::Values() {
  if (!sync_.HasStateAuthority()) sync_.ResetInterpolation(true);  // some may not be shown yet
  const double time = bridge_.NetworkTimeAsDouble();
  const auto markAsUnsent = [&] {
    for (const Value& value : values_) value.binding->MarkAsReadyToSend();
  };
  markAsUnsent();
  SampleAllBindings(time);
  QueueUpdates(time, bridge_.ClientSimulationFrame(), true);
  markAsUnsent();
  // The place is as seen from the parent.
  const QuellinSync* above = sync_.parent.ConnectedEntity();
  // A parent that has arrived but isn't applied yet takes precedence over the one the object hangs
  // on. With neither, the entity is invalid, which says that there is no parent.
  const Entity parent = above ? bridge_.EngineObjectToEntityId(&above->Owner()) : Entity();
  queuedUpdates_.push_back(Impl::CreateConnectedEntityUpdateInternal(
      newParent_.value_or(parent), {}, {}, {}, bridge_.ClientSimulationFrame()));
  ComponentUpdates all(queuedUpdates_);
  // Positions are relative to this origin; a receiver needs it to shift them to its own, see
  // DeltaTo().
  all.floatingOrigin = client_.GetFloatingOrigin();
  queuedUpdates_.clear();
  return all;
}

void QuellinSyncUpdater::SendComponentUpdates(double time, AbsoluteSimulationFrame frame,
                                              bool forceSerialize) {
  const auto state = sync_.EntityState();
  // Has to come before QueueUpdates(): no binding is then asked for changes that couldn't go out,
  // and they stay pending.
  if (!state || !client_.CanSendUpdates(state->entityID)) return;
  if (sync_.interpolationLocation == InterpolationLoop::FixedUpdate) frame = frame - 1;

  QueueUpdates(time, frame, forceSerialize);
  // Sent when it differs from the one last sent or received, so an id that came from the network
  // isn't echoed.
  if (lastSerializedUUID_ != state->quellinUUID) {
    lastSerializedUUID_ = state->quellinUUID;
    queuedUpdates_.push_back(
        ISchema::Instance()->GenerateQuellinUUIDData(lastSerializedUUID_, frame));
  }
  if (!queuedUpdates_.empty()) client_.UpdateComponents(state->entityID, queuedUpdates_);
  queuedUpdates_.clear();
}

/// None when nothing of the component has changed.
ComponentData QuellinSyncUpdater::ChangesOf(std::span<const Value> values, double time,
                                            AbsoluteSimulationFrame frame, bool forceSerialize) {
  ComponentData record;
  std::uint32_t stoppedMask = 0;
  for (const auto& [component, fieldMask, binding] : values) {
    // A binding that isn't due is passed over before its dirty check, so its change waits for a
    // later call.
    if (!forceSerialize && !binding->IsReadyToSample(time)) continue;
    const auto [isDirty, hasJustStopped] = CheckDirty(*binding, frame);
    if (!isDirty && !hasJustStopped) continue;
    if (!record) record = ISchema::Instance()->NewComponent(component);
    if (!Serialize(*binding, *record, frame)) continue;
    // The masks tell the receiver which fields count. If fields 1 and 4 are written and the latter
    // has just stopped, fieldsMask is 5 and stoppedMask is 4. A field that failed to serialize
    // sets neither bit.
    record->fieldsMask |= fieldMask;
    if (hasJustStopped) stoppedMask |= fieldMask;
  }
  // A record without any bit exists when each attempt to write into it has failed.
  if (!record || record->fieldsMask == 0) return nullptr;
  record->stoppedMask = stoppedMask;
  return record;
}

QuellinSyncUpdater::Binding::Change QuellinSyncUpdater::CheckDirty(Binding& binding,
                                                                   AbsoluteSimulationFrame frame) {
  if (!binding.IsValid()) {
    // BindingRemoved() takes the component away, which makes a binding invalid on purpose. That is
    // no error, and the next rebuild drops it.
    if (hasOtherBindings_) return {};  // it may have been removed
    sync_.logger().Error(log::Error::ToolkitSyncUpdateInvalidBindingGroup,
                         TextOf("'", binding.Name(), "' of '", sync_.Owner().name,
                                "' has lost its component. Was a component or child object of the "
                                "networked object deleted?"));
    // Makes SyncAndSend() rebuild the lists without this binding, so the error isn't logged anew
    // each frame.
    hasBrokenBinding_ = true;
    return {};
  }
  try {
    return binding.IsDirty(frame);
  } catch (const std::exception& problem) {
    sync_.logger().Error(log::Error::ToolkitBindingIsDirtyException,
                         TextOf("We can't check if the binding '", binding.Name(), "' is dirty"),
                         {{"context", binding.settings.engineComponent}, {"error", problem}});
    return {};
  }
}

// A failure costs one field: ChangesOf() goes on with the component's other bindings.
bool QuellinSyncUpdater::Serialize(Binding& binding, IQuellinComponentData& record,
                                   AbsoluteSimulationFrame frame) {
  try {
    binding.WriteComponentData(record, frame);
    return true;
  } catch (const std::exception& problem) {
    sync_.logger().Error(log::Error::ToolkitSyncUpdateException,
                         TextOf("We can't serialize the binding '", binding.Name(), "'"),
                         {{"context", binding.settings.engineComponent}, {"error", problem}});
    return false;
  }
}

// Compares with the tag last sent or received, so one that has arrived isn't sent back. Changing
// "red" to an empty tag removes it from the entity. Needs an entity state once the tags differ.
void QuellinSyncUpdater::SendTag() {
  if (sync_.quellinTag == lastSerializedTag_) return;
  lastSerializedTag_ = sync_.quellinTag;
  const Entity& entity = sync_.EntityState()->entityID;
  if (lastSerializedTag_.empty()) {
    Impl::RemoveTag(client_, entity);
  } else {
    Impl::UpdateTag(client_, entity, lastSerializedTag_, bridge_.ClientSimulationFrame());
  }
}

void QuellinSyncUpdater::ManuallySendAllChanges(bool sampleValuesBeforeSending) {
  if (!sync_.EntityState() || !sync_.HasStateAuthority()) return;
  // Without this, bindings whose next sample isn't due yet would keep their changes back.
  for (const Value& value : values_) value.binding->ClearSampleTime();
  const double time = bridge_.NetworkTimeAsDouble();
  if (sampleValuesBeforeSending) SampleAllBindings(time);
  SendComponentUpdates(time, bridge_.ClientSimulationFrame(), false);
}

void QuellinSyncUpdater::TryFlushPosition(bool sampleValueBeforeSending) {
  if (!position_ || !sync_.EntityState()) return;
  // Marking makes the position count as changed. The send below goes through the other bindings as
  // well, so their changes go along if they are due.
  position_->MarkAsReadyToSend();
  const double time = bridge_.NetworkTimeAsDouble();
  if (sampleValueBeforeSending && position_->IsInterpolated()) position_->SampleValue(time);
  SendComponentUpdates(time, bridge_.ClientSimulationFrame(), false);
}

void QuellinSyncUpdater::OnConnectedEntityChanged() {
  newParent_.reset();  // this client has chosen another one
  for (const Value& value : values_) value.binding->OnConnectedEntityChanged();
}

void QuellinSyncUpdater::ApplyConnectedEntityChanges() {
  if (!newParent_) return;
  // No result means that the parent can't be applied yet: newParent_ stays and the next
  // interpolation tries again. False settles it without an event; true leaves the event to
  // InvokeCallbacks().
  const auto didChange = sync_.parent.ConnectedEntityChanged(*newParent_);
  if (!didChange) return;  // it has to wait
  newParent_.reset();
  if (*didChange) hasParentChanged_ = true;
}

void QuellinSyncUpdater::ApplyComponentDestroys(std::span<const std::uint32_t> componentTypes) {
  for (const std::uint32_t type : componentTypes) {
    if (type != BuiltIn::ConnectedEntity) {
      sync_.logger().Warning(log::Warning::ToolkitSyncUpdateDestroyNotSupported,
                             TextOf("Destroy component is not supported: ", sync_.Owner().name,
                                    " ComponentType: ", type));
    } else if (sync_.HasParentWithQuellinSync()) {
      // An invalid entity stands for no parent; the object is detached when the change is applied,
      // not here.
      newParent_ = Entity();
    }
  }
}

void QuellinSyncUpdater::ApplyComponentUpdates(const ComponentUpdates& updates) {
  const engine::Vector3 delta = DeltaTo(updates.floatingOrigin);
  const AbsoluteSimulationFrame frame = bridge_.ClientSimulationFrame();
  // Values can still arrive after this client has gained authority; they then take a path of their
  // own, so as not to be treated as regular updates.
  const bool isLate = initialSyncDone_ && sync_.HasStateAuthority();
  for (const auto& change : updates.SortedValues()) {
    if (ApplyBuiltIn(change.data)) continue;
    const std::uint32_t type = change.data->GetComponentType();
    bool isBound = false;
    for (const auto& [component, fieldMask, binding] : values_) {
      if (component != type) continue;
      // Set before the mask is looked at: a component whose arrived fields have no binding is
      // still known, and gets no warning.
      isBound = true;
      if (!(fieldMask & change.data->fieldsMask)) continue;
      if (isLate) {
        binding->ReceiveLate(*change.data, delta);
      } else {
        binding->ReceiveComponentData(*change.data, frame, delta);
      }
    }
    if (isBound) continue;
    sync_.logger().Warning(log::Warning::ToolkitSyncUpdateMissingComponent,
                           TextOf("We can't find any binding for component '",
                                  ISchema::Instance()->ComponentNameForTypeId(type),
                                  "' when receiving a component update."));
  }
  initialSampleDone_ = true;
  if (!isLate) return;
  // Needed here because InvokeCallbacks() returns at once for whoever has state authority.
  for (Binding* binding : withCallbacks_) binding->InvokeValueSyncCallback();
}

/// From the floating origin that values were sent with to this client's.
engine::Vector3 QuellinSyncUpdater::DeltaTo(const Vector3d& receivedOrigin) const {
  const Vector3d& origin = client_.GetFloatingOrigin();
  // With a received origin of 1000 and an own one of 400 the delta is 600: a value of 5 becomes
  // 605 here, and both mean 1005.
  const Vector3d delta = receivedOrigin - origin;
  if (delta.IsWithinRange(std::numeric_limits<float>::max())) return delta.ToCoreVector3();
  sync_.logger().Warning(log::Warning::CoreInConnectionFloatingOriginDelta,
                         "Delta between received floating origin and current floating origin is "
                         "larger than float.MaxValue.",
                         {{"current origin", origin}, {"received origin", receivedOrigin}});
  return {};
}

/// Whether the component is one that the replication layer keeps to itself.
bool QuellinSyncUpdater::ApplyBuiltIn(const ComponentData& record) {
  const ISchema& schema = *ISchema::Instance();
  switch (record->GetComponentType()) {
    case BuiltIn::ConnectedEntity:
      // Just noted, since the parent may not be ready; ApplyConnectedEntityChanges() does the
      // rest.
      newParent_ = schema.ExtractConnectedEntityID(*record);
      return true;
    case BuiltIn::UniqueID:
      lastSerializedUUID_ = schema.ExtractQuellinUUID(*record);
      if (sync_.EntityState()) sync_.EntityState()->quellinUUID = lastSerializedUUID_;
      return true;
    case BuiltIn::Tag:
      lastSerializedTag_ = sync_.quellinTag = schema.ExtractQuellinTag(*record);
      return true;
    case BuiltIn::Scene:
      throw std::logic_error("Scene updates should be filtered out by the replication server.");
    default:
      // Other built-in components are swallowed without a warning. Those of the place have
      // bindings, so they go on to them like the application's own.
      return record->GetComponentType() < BuiltIn::kFirstOfApplication &&
             !IsPlace(record->GetComponentType());
  }
}

}  // namespace quellin::sync
