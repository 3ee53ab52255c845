#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Asset.h"
#include "engine/scene/Component.h"

namespace zevrin::session {

/// Where the services lie that the program talks to. Addresses end without a slash. A new one leads
/// to the development servers.
class EnvironmentConfig : public engine::Asset {
 public:
  std::string apiRequestBaseUrl = "https://dev.zevrin.example";
  std::string brinElApiURL = "https://dev.zevrin.example";  // the partner's rewards for watching
  std::string mapBaseUrl = "https://web.dev.zevrin.example";
  std::string bucketBasePath = "https://cdn.dev.zevrin.example/get?path=velquin_video.MP4";
  std::string photonMultiplayerId;
  std::string photonMultiplayerRoomVersion;
  std::string photonChatId;
  std::string agoraId;      // of this program at the voice service
  std::string otonLink;     // the page of the outside single sign-on
  std::string otonApiLink;  // and where its tokens are sent
  // Tells in which country somebody is.
  std::string ipLocationUrl = "https://location.dev.zevrin.example/json/";
  std::string termsOfSaleLink;
  std::string privacyPolicyLink;
  /// Where other people's models and pictures may lie: "models.example", or with the only port that
  /// is meant, "192.168.1.5:8080".
  std::vector<std::string> mediaHosts;
};
BOOST_DESCRIBE_STRUCT(EnvironmentConfig, (),
                      (apiRequestBaseUrl, brinElApiURL, mapBaseUrl, bucketBasePath,
                       photonMultiplayerId, photonMultiplayerRoomVersion, photonChatId, agoraId,
                       otonLink, otonApiLink, ipLocationUrl, termsOfSaleLink, privacyPolicyLink,
                       mediaHosts))

/// The services of this run. There is one set of them, for development and for everybody else.
class Environment {
 public:
  static Environment& Instance();

  EnvironmentConfig& Current() { return *config_; }
  /// For the start of the program, before anything is asked for.
  void SetCurrent(EnvironmentConfig& config) { config_ = &config; }
  void SetDevConfig();
  void SetProdConfig();

 private:
  Environment();
  EnvironmentConfig* config_;
};

/// The address of a path of the backend: ApiUrl("/api/v1/profile").
std::string ApiUrl(std::string_view path);

/// Whether an address leads to the backend, the partner or the web site, by scheme, host and port.
/// Only these are told who is signed in.
bool IsOwnService(std::string_view url);
/// Whether a link that somebody else has given may be followed: to those, or to a media host.
bool MayLoadFrom(std::string_view url);

/// Lets a scene listen to the choice of the services.
class EnvironmentSetter : public engine::Component {
 public:
  engine::Event<> onDev;
  engine::Event<> onProd;
};
BOOST_DESCRIBE_STRUCT(EnvironmentSetter, (), (onDev, onProd))

}  // namespace zevrin::session
