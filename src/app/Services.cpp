/*
 * Turns a JSON file into the settings for the services that the program talks to. Read() collects
 * the fields and stops with a UsageError at the first mistake, and Remarks() tells what is off or
 * unencrypted. Use() then spreads the values over the static settings of other modules and fills
 * the shared map behind IsOn(), which NeedsService asks when it is enabled. Use() therefore has to
 * run before such components appear, since with an empty map every service counts as on.
 * KeepApart() gives each backend its own folder for persistent data.
 */
#include "app/Services.h"

#include <filesystem>
#include <map>

#include "avatar/ClothesKeeper.h"
#include "commerce/wallet/ExchangeRates.h"
#include "content/AddressableCatalogLoader.h"
#include "content/AddressablesLoadPathObject.h"
#include "engine/json/JsonForm.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Options.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Encoding.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"
#include "games/campaigns/BrinelRequests.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "rooms/QuellinRoomLauncher.h"
#include "rooms/presentations/PresentationCanvas.h"
#include "session/ZevConfig.h"
#include "voice/rtc/VoiceServer.h"

namespace zevrin::app {

using engine::UsageError, engine::WebAddress;
using session::EnvironmentConfig;

namespace {

/// Ends at the first mistake.
class StrictReader : public engine::JsonReader {
 public:
  explicit StrictReader(std::string file) : file_(std::move(file)) {}

  // A misspelt field name stops the reading instead of being ignored.
  void WhenUnknown() override { Problem("there is no such field"); }

  // Throws if the condition fails, so code after a call can rely on it.
  void Need(bool isSo, const std::string& field, const std::string& what) {
    if (!isSo) WhenProblem(field + ": expected " + what);
  }
  /// None is right, too.
  void CheckAddress(const std::string& field, const std::string& text,
                    const std::string& scheme = "http") {
    // With the scheme "ws" both ws and wss are accepted. An empty text passes, as it means that
    // the service is off.
    const auto address = WebAddress::Parse(text);
    const bool fits = address && (address->scheme == scheme || address->scheme == scheme + 's');
    Need(text.empty() || fits, field, "an address that begins with " + scheme + "s://");
  }
  /// One to which paths are added.
  void CheckBase(const std::string& field, std::string& text, const std::string& scheme = "http") {
    // The address is checked before its end is cut, so a mistake is reported first. A path
    // "/api//" at the end becomes "/api", and adding "/look" then gives no double slash.
    CheckAddress(field, text, scheme);
    while (text.ends_with('/')) text.pop_back();
  }

 protected:
  void WhenProblem(const std::string& problem) override {
    throw UsageError(file_ + ": " + problem + '.');
  }

 private:
  std::string file_;
};

// Both kinds of failure leave as UsageError. The parser's message gets the file's name in front,
// while the one from reading is passed on as it is.
engine::Json ReadServicesFile(const std::filesystem::path& file) {
  try {
    return engine::ParseJson(engine::ReadFile(file));
  } catch (const engine::JsonError& mistake) {
    throw UsageError(file.string() + ": " + mistake.what() + '.');
  } catch (const std::runtime_error& failure) {
    throw UsageError(failure.what());
  }
}

/// Without the addresses for development that a new one has.
EnvironmentConfig& BlankEnvironment() {
  auto& environment = engine::Assets::Make<EnvironmentConfig>("Environment");
  engine::Json blank;
  // Goes through the fields by reflection, so one that is added to EnvironmentConfig later is
  // blanked here, too.
  for (const auto& field : engine::JsonFields(environment)) blank.Set(field.name, nullptr);
  engine::FromJson(blank, environment);
  return environment;
}

void CheckEnvironment(StrictReader& reader, EnvironmentConfig& environment) {
  // This address is required, and CheckBase() makes sure that it can be parsed. Remarks() relies
  // on both when it uses the parsed backend without a test.
  reader.Need(!environment.apiRequestBaseUrl.empty(), "apiRequestBaseUrl",
              "the address of the backend");
  reader.CheckBase("apiRequestBaseUrl", environment.apiRequestBaseUrl);
  reader.CheckBase("brinElApiURL", environment.brinElApiURL);
  reader.CheckBase("mapBaseUrl", environment.mapBaseUrl);
  reader.CheckAddress("termsOfSaleLink", environment.termsOfSaleLink);
  reader.CheckAddress("privacyPolicyLink", environment.privacyPolicyLink);
  reader.CheckAddress("otonLink", environment.otonLink);
  reader.CheckAddress("otonApiLink", environment.otonApiLink);
  reader.CheckAddress("ipLocationUrl", environment.ipLocationUrl);
  for (const std::string& host : environment.mediaHosts) {
    // Names alone, without a path or a wildcard. A port may follow, as in the entry that
    // UseContent() adds.
    reader.Need(!host.empty() && host.find_first_of("/*") == host.npos, "mediaHosts",
                "names of hosts, as in \"models.example\"");
  }
}

void CheckOthers(StrictReader& reader, Services& services) {
  reader.CheckBase("content.BaseURL", services.content.BaseURL);
  auto& cloud = services.cloud;
  reader.CheckBase("cloud.playApiEndpoint", cloud.playApiEndpoint);
  reader.CheckBase("assistant.address", services.assistant.address, "ws");
  reader.CheckBase("assistant.realtimeAddress", services.assistant.realtimeAddress, "ws");
  reader.CheckBase("exchangeRatesUrl", services.exchangeRatesUrl);
  // The three go together: if one of them is given, all must be. A file with only cloud.projectID
  // fails at the missing endpoint.
  if (!(cloud.playApiEndpoint + cloud.projectID + cloud.runtimeKey).empty()) {
    reader.Need(!cloud.playApiEndpoint.empty(), "cloud.playApiEndpoint", "the cloud's address");
    reader.Need(!cloud.projectID.empty(), "cloud.projectID", "the project at the cloud");
    reader.Need(!cloud.runtimeKey.empty(), "cloud.runtimeKey", "the project's key");
  }
  constexpr int kMostInRoom = 100;  // clouds refuse larger rooms
  // Checked without a cloud as well, because UseCloud() passes the limit on in either case.
  reader.Need(cloud.roomLimit > 0 && cloud.roomLimit <= kMostInRoom, "cloud.roomLimit",
              "how many people fit into a room, 1 to 100");
  const auto& voice = services.voice;
  // True when both are given or both are missing; a host without a port, or a port without a host,
  // is refused.
  reader.Need(voice.host.empty() == (voice.port == 0), "voice", "both host and port");
}

bool IsThisMachine(const std::string& host) {
  // The test for digits and dots keeps a name such as "127.example" from passing as a loopback
  // number.
  const bool isNumber = host.find_first_not_of("0123456789.") == host.npos;
  return host == "localhost" || host == "::1" || (isNumber && host.starts_with("127."));
}

void UseContent(const Services::Content& content, EnvironmentConfig& environment) {
  if (auto* location = content::AddressablesLoadPathObject::defaultLoadPathConfig()) {
    location->BaseURLDefault = content.BaseURL;
    location->ContentVersionDefault = content.ContentVersion;
  }
  // Adds the content host with its port, so the file need not repeat it among mediaHosts. Without
  // a content address nothing is added.
  if (const auto host = WebAddress::Parse(content.BaseURL)) {
    environment.mediaHosts.push_back(host->host + ':' + host->port);
  }
  for (const std::string& catalog : content.catalogs) {
    // Nobody waits for the result here, so Use() can return before the catalogs have loaded.
    content::AddressableCatalogLoader::LoadFrom(catalog).Forget();
  }
}

void UseCloud(const Services::Cloud& cloud) {
  // Changes a copy and sets it back as a whole, which keeps the settings not named here.
  auto settings = quellin::RuntimeSettings::Instance();
  settings.playApiEndpoint = cloud.playApiEndpoint;
  settings.projectID = cloud.projectID;
  settings.runtimeKey = cloud.runtimeKey;
  // An empty schemaID leaves the present one in place, unlike the other fields, which are
  // overwritten even by empty values.
  if (!cloud.schemaID.empty()) settings.schemaID = cloud.schemaID;
  settings.simulatorSlug = cloud.simulatorSlug;
  settings.rsVersionOverride = cloud.rsVersionOverride;
  quellin::RuntimeSettings::SetInstance(std::move(settings));
  rooms::QuellinRoomLauncher::usualRoomLimit = cloud.roomLimit;
}

/// All are, until some are used.
std::map<Service, bool>& WhichAreOn() {
  // Never deleted, so that it can still be asked while other static objects are destroyed at exit.
  static auto* isOn = new std::map<Service, bool>;
  return *isOn;
}

}  // namespace

Services Services::Read(const std::filesystem::path& file) {
  Services services{.environment = &BlankEnvironment()};
  // The environment's fields and those of Services form one list, so in the file they stand side
  // by side at the top level. They are read straight into the two objects, which must outlive
  // ReadFields().
  std::vector<engine::JsonField> fields;
  std::ranges::copy(engine::JsonFields(*services.environment), std::back_inserter(fields));
  std::ranges::copy(engine::JsonFields(services), std::back_inserter(fields));

  StrictReader reader(file);
  engine::ReadFields(reader, ReadServicesFile(file), fields);
  CheckEnvironment(reader, *services.environment);
  CheckOthers(reader, services);
  return services;
}

std::vector<std::string> Services::Remarks() const {
  const std::pair<const char*, const std::string&> all[] = {
      {"the content host", content.BaseURL},
      {"rooms", cloud.playApiEndpoint},
      {"voices", voice.host},
      {"the assistant", assistant.address},
      {"the web site", environment->mapBaseUrl},
      {"the partner's rewards", environment->brinElApiURL},
      {"the outside sign-in", environment->otonApiLink},
      {"the look-up of countries", environment->ipLocationUrl},
      {"exchange rates", exchangeRatesUrl}};
  std::vector<std::string> off, remarks;
  // Several empty addresses end up in a single remark, joined by commas.
  for (const auto& [service, address] : all) {
    if (address.empty()) off.emplace_back(service);
  }
  if (environment->mediaHosts.empty()) off.emplace_back("models and pages from other hosts");
  if (!off.empty()) remarks.push_back("Not in the file, and so off: " + engine::Join(off, ", "));

  const auto backend = WebAddress::Parse(environment->apiRequestBaseUrl);
  // A backend on this machine may use plain http without a warning, as nothing leaves the machine.
  if (backend->scheme == "http" && !IsThisMachine(backend->host)) {
    remarks.push_back("Warning: " + backend->authority +
                      " is spoken to by plain http, so others on the way can read your password");
  }
  return remarks;
}

void Services::Use() const {
  session::Environment::Instance().SetCurrent(*environment);
  UseContent(content, *environment);
  UseCloud(cloud);
  // Cleared first, so that a voice server from an earlier Use() doesn't remain when these services
  // have none.
  voice::rtc::VoiceServer::Current() = {};
  if (!voice.host.empty()) voice::rtc::VoiceServer::Current() = {voice.host, voice.port};
  assistant::AssistantServer::Current() = assistant;
  avatar::ClothesKeeper::accountPath = isSmallWorld ? "/api/v1/avatar/look" : "";
  rooms::presentations::PresentationCanvas::pathOfPages = isSmallWorld ? "/spaces/" : "";
  commerce::wallet::RatioRequest::serviceAddress = exchangeRatesUrl;
  games::campaigns::BrinelPost::signingSecret = brinelSigningSecret;
  // Without a first space the default scene's name stays as it was.
  if (!firstSpace.empty()) session::ZevConfig::defaultSceneName = firstSpace;

  const auto takes = [this](commerce::PaymentType type) {
    // The small world takes each kind of payment; elsewhere it has to be listed in payments.
    return isSmallWorld || std::ranges::count(payments, type) > 0;
  };
  // Replaces the whole map, so nothing remains from services used before.
  WhichAreOn() = {{Service::WebSite, !environment->mapBaseUrl.empty()},
                  {Service::Transak, takes(commerce::PaymentType::Transak)},
                  {Service::Crypto, takes(commerce::PaymentType::Crypto)},
                  {Service::SmallWorld, isSmallWorld},
                  {Service::Mail, !isSmallWorld},
                  {Service::Portraits, true},
                  {Service::Terms, !environment->termsOfSaleLink.empty() ||
                                       !environment->privacyPolicyLink.empty()},
                  {Service::Money, true},
                  {Service::Land, true},
                  {Service::Rooms, !cloud.playApiEndpoint.empty()},
                  {Service::Voice, !voice.host.empty()},
                  {Service::Assistant, !assistant.address.empty()}};
  // Comes last, so it also switches off what was set to true above.
  for (const Service service : without) WhichAreOn()[service] = false;
}

bool Services::IsOn(Service service) {
  // at() throws for a service that the map lacks, so a new Service needs an entry in Use().
  return WhichAreOn().empty() || WhichAreOn().at(service);
}

/// Upper and lower case of the host don't count. A folder from before that was so is found again.
void Services::KeepApart() const {
  const auto withPlainHost = [](const std::string& address) {
    // Without a slash the whole text is the host, as find() gives npos and the size is smaller.
    const auto path = std::min(address.find('/'), address.size());
    return engine::ToLower(address.substr(0, path)) + address.substr(path);
  };
  const auto worlds = std::filesystem::path(engine::Folders::Persistent()) / "worlds";
  const std::string backend =
      withPlainHost(engine::Replace(environment->apiRequestBaseUrl, "://", "_"));
  // Encoding the slashes makes the address a single folder name instead of nested folders.
  std::string folder = engine::PercentEncode(backend);
  // Takes the error if there is no worlds folder yet; the loop then finds no entries and the new
  // name is used.
  std::error_code none;
  if (!std::filesystem::exists(worlds / folder, none)) {
    for (const auto& entry : std::filesystem::directory_iterator(worlds, none)) {
      const std::string name = entry.path().filename();
      if (withPlainHost(engine::PercentDecode(name)) == backend) folder = name;
    }
  }
  // The new folder lies below the present persistent one, so a second call would nest another
  // worlds folder inside the first choice.
  engine::Folders::SetPersistent(worlds / folder);
}

void NeedsService::WhenEnabled() {
  // The object stays if its service is on or at least one of orElse is. OnMissing is raised while
  // the object is still active, before it is switched off.
  if (!Services::IsOn(service) && std::ranges::none_of(orElse, &Services::IsOn)) {
    OnMissing.Raise();
    Owner().SetActive(false);
  }
}

}  // namespace zevrin::app
