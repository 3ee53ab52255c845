#include "quellin/periphery/hosting/QuellinRelayManager.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/periphery/hosting/RelayConnectionHolder.h"

namespace quellin::periphery::hosting {

QuellinRelayManager::QuellinRelayManager(const Logger& logger, RelayConnectionHolderCreator creator)
    : logger_(logger.With<QuellinRelayManager>()), creator_(std::move(creator)) {}

bool QuellinRelayManager::Try(log::Error id, IRelay& relay, void (IRelay::*call)()) const {
  try {
    (relay.*call)();
    return true;
  } catch (...) {
    logger_.Error(id, FailureText(std::current_exception()));
    return false;
  }
}

void QuellinRelayManager::SetRelay(std::shared_ptr<IRelay> newRelay) {
  Close();
  relay_ = std::move(newRelay);
  if (!relay_) return;
  relay_->RelayManager = this;
  relay_->OnError.Add(this, &QuellinRelayManager::HandleRelayError);
}

void QuellinRelayManager::Open(const EndpointData& server) {
  const auto relay = relay_;
  if (!relay) return;
  server_ = server;
  isOpen_ = true;
  if (!Try(log::Error::ToolkitRelayOpenException, *relay, &IRelay::Open)) isOpen_ = false;
}

/// Each step may close the manager.
void QuellinRelayManager::Update() {
  if (!isOpen_) return;
  const auto relay = relay_;
  Try(log::Error::ToolkitRelayUpdateException, *relay, &IRelay::Update);
  updating_ = holders_;
  for (const Holder& holder : updating_) holder->Update();
  updating_.clear();
  if (isOpen_ && relay == relay_) {
    Try(log::Error::ToolkitRelayFlushException, *relay, &IRelay::Flush);
  }
}

void QuellinRelayManager::Close() {
  // Let go of first: what the relay does from here on closes nothing a second time.
  const auto relay = std::exchange(relay_, nullptr);
  if (!relay) return;
  isOpen_ = false;
  relay->OnError.Remove(this, &QuellinRelayManager::HandleRelayError);
  for (const Holder& holder : std::exchange(holders_, {})) holder->Close();
  Try(log::Error::ToolkitRelayCloseException, *relay, &IRelay::Close);
  relay->RelayManager = nullptr;
}

std::vector<QuellinRelayManager::Holder>::iterator QuellinRelayManager::Find(
    const IRelayConnection& connection) {
  return std::ranges::find(holders_, &connection, [](auto& each) { return &each->Connection(); });
}

void QuellinRelayManager::OpenRelayConnection(std::shared_ptr<IRelayConnection> connection) {
  if (Find(*connection) != holders_.end()) {
    throw std::invalid_argument("The relay connection is open already");
  }
  Holder holder = creator_ ? creator_(connection)
                           : std::make_shared<RelayConnectionHolder>(server_, connection, logger_);
  holder->OnError.Add(this, &QuellinRelayManager::HandleConnectionError);
  holders_.push_back(std::move(holder));
}

void QuellinRelayManager::CloseAndRemoveRelayConnection(const IRelayConnection& connection) {
  if (!relay_) return;
  const auto found = Find(connection);
  if (found == holders_.end()) {
    logger_.Error(log::Error::ToolkitRelayRemoveNotFound, {{"connection", connection}});
    return;
  }
  const Holder holder = std::move(*found);
  holders_.erase(found);
  holder->OnError.RemoveAll();
  holder->Close();
}

void QuellinRelayManager::HandleConnectionError(IRelayConnection& connection,
                                                const ConnectionException& failure) {
  logger_.Error(log::Error::ToolkitRelayConnection, {{"exception", failure}});
  CloseAndRemoveRelayConnection(connection);
}

}  // namespace quellin::periphery::hosting
