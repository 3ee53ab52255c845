#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "quellin/cloud/AuthClient.h"
#include "quellin/cloud/CloudFeature.h"
#include "quellin/cloud/CloudRoomsService.h"
#include "quellin/cloud/Identifiers.h"
#include "quellin/cloud/RegionsService.h"
#include "quellin/cloud/WorldsService.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/Signal.h"

namespace quellin::cloud {

/// One login to the cloud, with all services that use it. Ends with its last holder or with
/// Dispose(). Main thread only.
class CloudService : public std::enable_shared_from_this<CloudService> {
 public:
  using Ptr = std::shared_ptr<CloudService>;

  /// A player's. Without a unique id, which tells his guest from others of this process, it borrows
  /// one. The settings must outlive it.
  static Ptr ForClient(CloudUniqueId uniqueId = {},
                       const RuntimeSettings& settings = RuntimeSettings::Instance());
  /// A single CloudFeature for who has no CloudService. It logs in by itself, as a guest, and logs
  /// out with its last holder: `CloudService::Alone<LobbiesService>()`.
  template <class Feature>
  static std::shared_ptr<Feature> Alone(
      const RuntimeSettings& settings = RuntimeSettings::Instance()) {
    const Ptr service = ForClient({}, settings);
    service->auth_->LoginAsGuest().Forget();
    return {service, &service->Get<Feature>()};
  }
  /// A simulator's, with the session that the process was started with. All of them share that
  /// login, and it outlasts them.
  static Ptr ForSimulator(const RuntimeSettings& settings = RuntimeSettings::Instance());

  ~CloudService();
  CloudService(const CloudService&) = delete;
  CloudService& operator=(const CloudService&) = delete;

  void Dispose();
  /// The same; if wanted only when no feature is busy any more, or when the program ends. Meanwhile
  /// it keeps itself alive, but its account and its borrowed id are free for whoever comes next.
  engine::Task<> DisposeAsync(bool waitForOngoingOperationsToFinish);

  bool IsConnectedToCloud() const;
  bool IsLoggedIn() const { return auth_->IsReady(); }
  /// Gives true, however long it takes. Cancelled when the service ends.
  engine::Task<bool> WaitForCloudServiceLoginAsync() const;

  /// Raised each time that connecting fails.
  Signal<> OnConnectionLost;

  AuthClient& Auth() const { return *auth_; }
  RegionsService& Regions() { return regions_; }
  WorldsService& Worlds() { return worlds_; }
  /// The rooms of a region. The same service each time.
  std::shared_ptr<CloudRoomsService> GetRoomServiceForRegion(const std::string& region);
  /// A CloudFeature, such as Get<LobbiesService>(). The same one each time.
  template <class Feature>
  Feature& Get() {
    for (const auto& feature : features_) {
      if (auto* found = dynamic_cast<Feature*>(feature.get())) return *found;
    }
    const auto feature = std::make_shared<Feature>(auth_);
    Attach(feature);
    return *feature;
  }
  const CloudUniqueId& GetCloudUniqueId() const { return auth_->uniqueId; }
  /// For the logins to come. Without one it borrows one, or keeps the one that it has borrowed.
  void SetCloudUniqueId(CloudUniqueId uniqueId);
  const RuntimeSettings& Settings() const { return settings_; }

 private:
  CloudService(std::shared_ptr<AuthClient> auth, const RuntimeSettings& settings, bool ownsLogin);
  static Ptr WithSimulatorsSession(const RuntimeSettings& settings);

  bool IsBusy() const;
  void Attach(std::shared_ptr<CloudFeature> feature);
  void WhenWebSocketEvent(WebSocketEvent event, const std::string& text);

  const RuntimeSettings& settings_;
  const std::shared_ptr<AuthClient> auth_;
  const bool ownsLogin_;  // and ends it
  RegionsService regions_{auth_};
  WorldsService worlds_{auth_, settings_};
  std::map<std::string, std::shared_ptr<CloudRoomsService>> rooms_;  // by region
  std::vector<std::shared_ptr<CloudFeature>> features_;
  engine::CancelSource disposed_;
};

}  // namespace quellin::cloud
