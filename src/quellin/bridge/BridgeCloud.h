#pragma once
#include "quellin/cloud/CloudService.h"

namespace quellin::bridge {

class QuellinBridge;

/// The cloud as a bridge sees it: through the main player account or a login of its own, as its
/// `playerAccount` says. One bridge alone can use the main account.
class BridgeCloud {
 public:
  explicit BridgeCloud(QuellinBridge& bridge) : bridge_(bridge) {}

  using Service = cloud::CloudService::Ptr;

  /// Made on first need. None where there is no main account, or another bridge has it.
  Service Get();
  /// One that is its own ends with the next one, or with the bridge. While the bridge has it, its
  /// `uniqueId` is the service's.
  void Set(Service service, bool isItsOwn);
  /// Whether this is the one that it has, or would take from the main account. Makes none.
  bool CloudServiceEquals(const Service& other) const;

  /// The bridge has been created: takes the main account, now and once that is logged in, or logs
  /// in as a guest.
  engine::Task<> SetUp();
  /// A service of its own goes on until what has been saved with it has arrived.
  void Dispose();

 private:
  void Make();
  void TakeMainAccount();
  bool IsTakenByAnother(const Service& service);
  engine::Task<> LogInAsGuest();

  QuellinBridge& bridge_;
  Service service_;
  bool isItsOwn_ = false;
  std::string askedId_;  // the bridge's unique id before it had a service
  engine::CancelSource waiting_;
};

}  // namespace quellin::bridge
