/*
 * Counts events of one QuellinSync under their names. Initialize runs when the object gets its
 * entity and attaches ReceiveCommand to the client of the current bridge; that client also reports
 * commands for other objects, so ReceiveCommand compares the entity's sync with its own.
 */
#include "quellin/periphery/grapher/QuellinSyncBakedCallCounter.h"

#include "quellin/sync/QuellinSync.h"

namespace quellin::periphery::grapher {

int QuellinSyncBakedCallCounter::TimesCalled(std::string_view methodName) const {
  const auto found = callCountByName_.find(methodName);
  return found == callCountByName_.end() ? 0 : found->second;
}

void QuellinSyncBakedCallCounter::WhenCreated() {
  sync_ = Owner().Get<sync::QuellinSync>();
  sync_->OnBeforeNetworkedInstantiation.Add(this, &QuellinSyncBakedCallCounter::Initialize);
  // If the entity is there already, Initialize is called directly instead of waiting for the
  // signal.
  if (sync_->EntityState()) Initialize();
}

void QuellinSyncBakedCallCounter::Initialize() {
  ++callCountByName_["Initialize"];
  // Must come before bridge_ is replaced, as it detaches from the old client; otherwise a second
  // entity could leave two registrations.
  StopListening();
  bridge_ = sync_->QuellinBridge();
  bridge_->Client()->OnCommand.Add(this, &QuellinSyncBakedCallCounter::ReceiveCommand);
}

void QuellinSyncBakedCallCounter::ReceiveCommand(const std::shared_ptr<IEntityCommand>& command) {
  if (bridge_->GetQuellinSyncForEntity(command->entity) != sync_.Get()) return;
  ++callCountByName_["ReceiveCommand"];
}

void QuellinSyncBakedCallCounter::StopListening() {
  if (!bridge_ || !bridge_->Client()) return;
  bridge_->Client()->OnCommand.Remove(this, &QuellinSyncBakedCallCounter::ReceiveCommand);
}

}  // namespace quellin::periphery::grapher
