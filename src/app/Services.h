#pragma once
#include <boost/describe/class.hpp>
#include <boost/describe/enum.hpp>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "assistant/AssistantServer.h"
#include "commerce/PaymentTypes.h"
#include "engine/scene/Component.h"
#include "session/Environment.h"

namespace zevrin::app {

/// What a world may be without. SmallWorld is what only `local-server` does. It sends no mail. The
/// last two are ways to pay.
enum class Service {
  SmallWorld,
  Rooms,
  Voice,
  Assistant,
  WebSite,
  Mail,
  Portraits,
  Terms,
  Money,
  Land,
  Transak,
  Crypto
};
BOOST_DESCRIBE_ENUM(Service, SmallWorld, Rooms, Voice, Assistant, WebSite, Mail, Portraits, Terms,
                    Money, Land, Transak, Crypto)

/// Where a world's services are, as a file names them: see docs/services.md.
struct Services {
  struct Content {
    std::string BaseURL;
    std::string ContentVersion = "1";
    std::vector<std::string> catalogs;  // beside those of the spaces, from the start on
  };
  struct Cloud {
    std::string playApiEndpoint;
    std::string projectID;
    std::string runtimeKey;
    std::string schemaID;  // none: the one that the program was made with
    std::string simulatorSlug;
    std::string rsVersionOverride;
    int roomLimit = 10;  // people in a room
  };
  struct Voice {
    std::string host;
    std::uint16_t port = 0;
  };

  session::EnvironmentConfig* environment = nullptr;  // its fields stand beside these in the file
  Content content;
  Cloud cloud;
  Voice voice;
  assistant::AssistantServer assistant;
  std::string exchangeRatesUrl;
  std::string brinelSigningSecret;
  std::vector<commerce::PaymentType> payments;  // that the backend takes beside card and balance
  std::string firstSpace;                       // none: the usual one
  std::vector<Service> without;  // what the backend, which has an address anyway, doesn't do
  bool isSmallWorld = false;

  /// Throws engine::UsageError, which names file and field.
  static Services Read(const std::filesystem::path& file);

  /// What the person should know before he enters, a line each.
  std::vector<std::string> Remarks() const;

  /// From now on the program talks to these.
  void Use() const;
  static bool IsOn(Service service);

  /// From now on the program keeps what lasts in a folder of this backend's own, so that a token
  /// goes only to who has given it. For all worlds but the person's own small one.
  void KeepApart() const;
};
BOOST_DESCRIBE_STRUCT(Services::Content, (), (BaseURL, ContentVersion, catalogs))
BOOST_DESCRIBE_STRUCT(Services::Cloud, (),
                      (playApiEndpoint, projectID, runtimeKey, schemaID, simulatorSlug,
                       rsVersionOverride, roomLimit))
BOOST_DESCRIBE_STRUCT(Services::Voice, (), (host, port))
BOOST_DESCRIBE_STRUCT(Services, (),
                      (content, cloud, voice, assistant, exchangeRatesUrl, brinelSigningSecret,
                       payments, firstSpace, without))

/// Keeps its object inactive where a service is off. As its first component, it does so before the
/// others come to life.
class NeedsService : public engine::Component {
 public:
  Service service = Service::SmallWorld;
  std::vector<Service> orElse;  // any of these will do as well
  engine::Event<> OnMissing;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(NeedsService, (), (service, orElse, OnMissing))

}  // namespace zevrin::app
