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
  /// The one that all simulators of this process share, with the session that it was started with.
  static Ptr ForSimulator(const RuntimeSettings& settings = RuntimeSettings::Instance());

  ~CloudService();
  CloudService(const CloudService&) = delete;
  CloudService& operator=(const CloudService&) = delete;

  void Dispose();

  bool IsConnectedToCloud() const;
  bool IsLoggedIn() const { return IsConnectedToCloud() && auth_->LoggedIn(); }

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
  const CloudUniqueId& GetCloudUniqueId() const { return uniqueId_; }
  const RuntimeSettings& Settings() const { return settings_; }

 private:
  CloudService(CloudUniqueId uniqueId, const RuntimeSettings& settings);
  void Attach(std::shared_ptr<CloudFeature> feature);
  void WhenWebSocketEvent(WebSocketEvent event, const std::string& text);

  const RuntimeSettings& settings_;
  const bool isIdBorrowed_;
  const CloudUniqueId uniqueId_;
  const std::shared_ptr<RequestFactory> requestFactory_;
  const std::shared_ptr<AuthClient> auth_;
  RegionsService regions_{auth_};
  WorldsService worlds_{auth_, settings_};
  std::map<std::string, std::shared_ptr<CloudRoomsService>> rooms_;  // by region
  std::vector<std::shared_ptr<CloudFeature>> features_;
  bool isDisposed_ = false;
};

}  // namespace quellin::cloud
