/*
 * Writes a services file that names the servers the base fixture has started, then has the program
 * read its addresses from there. Enter() does this between the opening of the local world and the
 * first scene, and then adds the visit scene on top. Requests to a few paths are counted along the
 * way, and the count must still be zero at the end.
 */
#pragma once
#include <atomic>

#include "app/Services.h"
#include "app/tests/ProgramTest.h"
#include "engine/platform/Files.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

/// The local servers, taken for real ones: they are named by a file, and answer nothing that only
/// a small world would.
struct ServicesTest : ProgramTest {
  Services Read(const std::string& text) {
    engine::WriteFile(file, text);
    return Services::Read(file);
  }

  /// All but what is named.
  void Offer(const std::vector<std::string>& leftOut = {}) {
    using engine::Json;
    // Comes first, since its port goes into mediaHosts below.
    models.emplace();
    const auto ports = local->Ports();
    const auto at = [](const std::string& start, int port) { return start + std::to_string(port); };
    Json::Object services{
        {"apiRequestBaseUrl", at("http://127.0.0.1:", ports.backend)},
        {"content", Json::Object{{"BaseURL", at("http://127.0.0.1:", ports.content)}}},
        {"cloud", Json::Object{{"playApiEndpoint", at("http://localhost:", ports.cloud)},
                               {"projectID", "real"},
                               {"runtimeKey", "key"}}},
        {"voice", Json::Object{{"host", "127.0.0.1"}, {"port", int{ports.voice}}}},
        {"assistant", Json::Object{{"address", at("ws://127.0.0.1:", ports.assistant)}}},
        {"mediaHosts", Json::List{Json(at("127.0.0.1:", models->Port()))}},
        {"without", Json::List{Json("Money"), Json("Land")}}};
    // Matches outer names only: "voice" drops that whole block, while "port" drops nothing.
    std::erase_if(services,
                  [&](const auto& field) { return std::ranges::count(leftOut, field.name); });
    for (const char* path : {"/local/**", "/api/v1/avatar/look**", "/api/v1/events/mine"}) {
      // The comma counts the request, then answers 404.
      local->GetBackend().AnswerRaw(path, [this](auto&, auto&) { return ++ownPathsAsked, 404; });
    }
    engine::WriteFile(file, engine::WriteJson(Json(services)));
  }
  void UseFile() {
    const auto services = Services::Read(file);
    services.Use();
    services.KeepApart();
  }
  void Enter(const std::vector<std::string>& leftOut = {}) {
    // Offer() needs the ports of local, which exists only once Start() has prepared the world.
    Start([&] { Offer(leftOut), UseFile(); });
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  }
  void RegisterAs(const std::string& name) {
    // With the address given here, SayWho() finds NewPassword already showing and does not type
    // kEmail.
    Type("Email", name + "@home.test");
    Click("Next");
    EXPECT_TRUE(Until([] { return IsSeen("NewPassword"); }));
    world.Frames();
    AskForAccount();
    EXPECT_TRUE(Until(session::ZevConfig::IsLoggedIn));
  }

  /// The room of the cloud that he is in; none if there is none.
  static std::string Room() {
    // Hides the base's Room(): a room in a region other than "eu" counts as none.
    const auto& launcher = rooms::QuellinRoomLauncher::Instance;
    const bool isThere = launcher && launcher->isConnectedToRoom() &&
                         launcher->currentRoomData().host.region == "eu";
    return isThere ? launcher->currentRoomName() : "";
  }
  bool GetsInto(const std::string& room) {
    // A prefix is enough: "Park" also accepts "Park-2".
    return Until([&] { return Room().starts_with(room); });
  }

  void TearDown() override {
    // Ends the servers before the count is read, and while the counter their handlers write to
    // still lives: members of this struct are destroyed before those of the base.
    local.reset();
    EXPECT_EQ(ownPathsAsked, 0);
    ProgramTest::TearDown();
  }

  const std::string file = world.platform.folder + "/world.json";
  std::atomic<int> ownPathsAsked = 0;
  std::optional<engine::HttpServer> models;
};

}  // namespace zevrin::app
