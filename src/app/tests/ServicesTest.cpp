/*
 * Reads services files, right and wrong ones, and runs the program against servers whose answers a
 * test can change or take away. Offer provides the file and UseFile applies it, so whatever a test
 * alters in the file belongs between the two. RegisterAs then makes the member, and GetsInto waits
 * for the room. TwoClientsTest adds a second process, which waits for the same file and so reaches
 * the same servers.
 */
#include "app/tests/RealServices.h"

#include <sys/prctl.h>

#include <csignal>

#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "app/tests/Outage.h"
#include "app/tests/StartedProgram.h"
#include "engine/content/Content.h"
#include "engine/loop/Clock.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/platform/Application.h"
#include "engine/platform/Options.h"
#include "engine/scene/SharedVariable.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "games/campaigns/BrinelRequests.h"
#include "local/cloud/CloudAccounts.h"
#include "local/content/ServedSpaces.h"
#include "player/SittingBehaviour.h"
#include "rooms/QuellinRoomControl.h"
#include "rooms/ZevChatGui.h"
#include "rooms/ZevPrivateMeetupConfig.h"

namespace zevrin::app {
namespace {

using engine::Json;
using player::SittingBehaviour, rooms::ZevChatGui;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

TEST_F(ServicesTest, AMistakeIsToldByFileAndField) {
  // The open beginning of a valid file. Each case that uses it adds one field and the closing
  // brace, so that only this field can be at fault.
  const std::string backend = R"({"apiRequestBaseUrl": "https://api.test", )";
  const std::pair<std::string, const char*> cases[] = {
      {"{\n\"voice\" 1}", "line 2"},
      {"[]", "expected an object"},
      {"{}", "apiRequestBaseUrl: expected the address of the backend"},
      {R"({"apiRequestBaseUrl": "api.test"})", "apiRequestBaseUrl: expected an address"},
      {backend + R"("isSmallWorld": true})", "isSmallWorld: there is no such field"},
      {backend + R"("cloud": {"project": "x"}})", "cloud.project: there is no such field"},
      {backend + R"("cloud": {"playApiEndpoint": "https://c.test"}})", "cloud.projectID"},
      {backend + R"("cloud": {"roomLimit": 200}})", "cloud.roomLimit"},
      {backend + R"("termsOfSaleLink": "club.test/terms"})",
       "termsOfSaleLink: expected an address"},
      {backend + R"("voice": {"host": "v.test", "port": 70000}})", "voice.port"},
      {backend + R"("voice": {"host": "v.test"}})", "voice: expected both host and port"},
      {backend + R"("assistant": {"address": "https://a.test"}})", "assistant.address"},
      {backend + R"("without": ["Gold"]})", "without"},
      {backend + R"("mediaHosts": "m.test"})", "mediaHosts: expected a list"},
      {backend + R"("mediaHosts": ["https://m.test"]})", "mediaHosts: expected names"},
  };
  for (const auto& [text, said] : cases) {
    // The message has to name the file as well as the place in it.
    EXPECT_THAT([&] { Read(text); }, testing::ThrowsMessage<engine::UsageError>(
                                         testing::AllOf(HasSubstr(file), HasSubstr(said))));
  }
}

TEST_F(ServicesTest, TheExampleLeavesNothingOutAndPlainHttpDrawsAWarning) {
  const std::string page = engine::ReadFile(ASSETS "/../docs/services.md");
  // Takes the first JSON block of the page, from its fence to the next. The complete example
  // therefore has to stay the first one there.
  const auto example = Read(engine::Split(engine::Split(page, "```json")[1], "```")[0]);
  EXPECT_THAT(example.Remarks(), IsEmpty());
  Start([&] { example.Use(); });
  EXPECT_EQ(games::campaigns::BrinelPost::signingSecret, "...");
  EXPECT_TRUE(session::MayLoadFrom("https://content.zevrin.example/a.png"));

  const auto near = Read(R"({"apiRequestBaseUrl": "http://127.0.0.1:80/"})");
  // The slash at the end is dropped, so that paths can be put behind the address.
  EXPECT_EQ(near.environment->apiRequestBaseUrl, "http://127.0.0.1:80");
  // ElementsAre allows this one remark and no other: plain http to the machine itself draws no
  // warning. The name 127.test below only begins like such an address and does draw one.
  EXPECT_THAT(near.Remarks(), ElementsAre(HasSubstr("rooms, voices, the assistant, the web site")));
  EXPECT_THAT(Read(R"({"apiRequestBaseUrl": "http://127.test"})").Remarks(),
              ElementsAre(HasSubstr("off"), HasSubstr("127.test is spoken to by plain http")));
}

TEST_F(ServicesTest, WhatIsLeftOutHasNoButtonsAndMakesNoNoise) {
  Enter({"cloud", "voice", "assistant"});
  // Meant to run out: with the cloud left out, no token may come by itself.
  EXPECT_FALSE(Until(session::ZevConfig::IsTokenSet, 100)) << "there are no guests";
  EXPECT_FALSE(IsSeen("GoOnAsGuest"));
  RegisterAs("ada");
  ASSERT_TRUE(Until([] { return IsSeen("Tools"); }));
  // Time for whatever would try to reach the missing services; the last line then finds any error
  // it logged.
  world.Seconds(20);
  Click("OpenMenu");
  // Shows that the menu is open, without which the missing buttons would prove nothing.
  EXPECT_TRUE(IsSeen("OpenWallet"));
  for (const char* button :
       {"Microphone", "ChooseDevices", "BeSeen", "AskAssistant", "GoToMeetup", "Map", "CutOff"}) {
    EXPECT_FALSE(IsSeen(button)) << button;
  }
  Click("OpenWallet");
  EXPECT_TRUE(Until([] { return IsSeen("ProfilePage"); }));
  EXPECT_FALSE(IsSeen("BalanceTab"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), IsEmpty());
}

TEST_F(ServicesTest, OfTheTermsOnlyThoseAreShownThatTheFileNames) {
  const std::string policy = "https://club.test/privacy";
  Start([&] {
    Offer();
    // The file is there after Offer and is read by UseFile, so the change has to come in between.
    engine::Json services = engine::ParseJson(engine::ReadFile(file));
    services.Set("privacyPolicyLink", policy);
    engine::WriteFile(file, WriteJson(services));
    UseFile();
  });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return IsSeen("Terms"); }));
  // The whole text is compared, so terms of sale, which the file doesn't name, can't appear beside
  // it.
  EXPECT_EQ(engine::Scenes::FindObject("Terms")->Need<engine::Label>().text,
            "<link=" + policy + ">Privacy policy</link>");
}

TEST_F(ServicesTest, ACloudThatAllowsOnlySmallerRoomsIsAskedForSuch) {
  Start([this] {
    Offer(), UseFile();
    // Set after UseFile, so that nothing from the file replaces it. It is more than the cloud
    // allows; the launcher has to come down to 100 and keep that for later rooms.
    rooms::QuellinRoomLauncher::usualRoomLimit = 1600;
  });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  RegisterAs("ada");
  const double begin = engine::Clock::UnscaledNow();
  EXPECT_TRUE(GetsInto("Wardrobe_"));
  EXPECT_LT(engine::Clock::UnscaledNow(), begin + 12) << "he is alone until then";
  EXPECT_EQ(rooms::QuellinRoomLauncher::usualRoomLimit, 100);
}

TEST_F(ServicesTest, WhatCannotBeReachedIsSaidAndCanBeTriedAgain) {
  // The wrong address comes last, or UseFile would put the right one over it.
  Start([this] { Offer(), UseFile(), SetBackend("http://127.0.0.1:1"); });
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return IsSeen("Unreachable"); }));
  Click("TryAgain");
  ASSERT_TRUE(Until([] { return IsSeen("Unreachable"); }));
  SetBackend(local->GetBackend().Address());
  Click("TryAgain");
  EXPECT_FALSE(IsSeen("Unreachable"));

  // The backend can be reached by now, but the content of the spaces can't. The same notice has to
  // appear, and it goes when ServedSpaces answers on that path again.
  local->GetContent().Answer("/1/**", 503);
  RegisterAs("ada");
  ASSERT_TRUE(Until([] { return IsSeen("Unreachable"); })) << "nor can his first space";
  local->GetContent().Answer("/1/**", local::ServedSpaces(ASSETS));
  Click("TryAgain");
  EXPECT_TRUE(GetsInto("Wardrobe_"));
  EXPECT_FALSE(IsSeen("Unreachable"));
}

TEST_F(ServicesTest, ACloudThatComesBackWithoutHisSessionIsFoundAgain) {
  Enter();
  RegisterAs("ada");
  ASSERT_TRUE(GetsInto("Wardrobe_"));
  // The servers are away while the lambda runs and back once it returns, so all that is said
  // during the outage is checked inside it.
  WithoutServers(*this, [&] {
    ASSERT_TRUE(Until([] { return Room().empty(); }));
    // A short break isn't worth a remark; it has to show only when the outage lasts.
    EXPECT_FALSE(IsSeen("CutOff"));
    world.Seconds(20);
    EXPECT_TRUE(IsSeen("CutOff"));
  });
  EXPECT_TRUE(GetsInto("Wardrobe_"));
  EXPECT_TRUE(world.Until([] { return !IsSeen("CutOff"); }, 1));
}

/// A server of the rooms says so to whoever comes, and a cloud to whoever connects.
TEST_F(ServicesTest, WhoeverIsInsideWhenAWorldIsRenewedReadsThatHisProgramIsTooOld) {
  // The remark may be missing from the scene, so it is looked for at each try.
  const auto reads = [](const std::string& text) {
    const auto* told = engine::Scenes::FindObject("CutOff");
    return told && told->GetDownwards<engine::Label>()->text.find(text) != std::string::npos;
  };
  Enter();
  RegisterAs("ada");
  // A copy, which changes nothing until SetInstance is called with it.
  auto settings = quellin::RuntimeSettings::Instance();
  const std::string schema = settings.schemaID;
  // Takes him through one renewal. He has to be inside first, gets the schema while the servers
  // are away, so that he comes back with it, and the change to the cloud is made once they are
  // there again.
  const auto renew = [&](const std::string& ours, const std::function<void()>& change) {
    ASSERT_TRUE(GetsInto("Wardrobe_"));
    WithoutServers(*this, [&] {
      settings.schemaID = ours;
      quellin::RuntimeSettings::SetInstance(settings);
      EXPECT_TRUE(Until([&] { return reads("Connecting"); }));
    });
    change();
    EXPECT_TRUE(Until([&] { return reads("another version"); }));
  };
  renew("5c4e3a7b", [] {});
  // With the foreign schema he couldn't get in at the start of the second round.
  settings.schemaID = schema;
  quellin::RuntimeSettings::SetInstance(settings);
  // This time his schema is the right one for the rooms. The cloud itself refuses it and admits no
  // sockets, so the answer must come from there.
  renew(schema, [this] {
    local->GetCloud().Answer(
        "/validate", [](auto&) { return local::CloudError(400, "ERR_SCHEMA_NOT_FOUND", ""); });
    local->GetCloud().AdmitSockets(false);
  });
}

TEST_F(ServicesTest, ContentThatBelongsToNoSpaceIsThereFromTheStart) {
  Start([this] {
    Offer();
    engine::Json services = engine::ParseJson(engine::ReadFile(file));
    Json content = services["content"];
    content.Set("catalogs", Json::List{Json("preload-shaders/catalog.json")});
    services.Set("content", content);
    engine::WriteFile(file, WriteJson(services));
    // Written before the catalog is made, which lists what it finds in the folder.
    engine::WriteFile(world.platform.folder + "/site/preload-shaders/all/Lit.glsl", "");
    const auto catalog =
        engine::ContentCatalog::Of(world.platform.folder + "/site", "preload-shaders");
    local->GetContent().Answer("/1/preload-shaders/catalog.json", WriteJson(ToJson(catalog)));
    UseFile();
  });
  // No scene was opened, so nothing but the start itself can have loaded it.
  EXPECT_TRUE(Until([] {
    return !engine::Content::Find("preload-shaders", engine::ContentKind::Asset).empty();
  }));
}

TEST_F(ServicesTest, ALinkStartsAMeetupWithoutAPasswordBeingTried) {
  Enter();
  // Whoever tried a password would be refused with this. That he gets into the meetup at the end
  // shows that none was tried.
  local->GetBackend().AnswerRaw("/api/v1/events/*/password", [](auto&, auto&) { return 422; });
  RegisterAs("ada");
  ASSERT_TRUE(GetsInto("Wardrobe_"));
  Click("GoToMeetup");
  Click("MeetupPlan");
  ASSERT_TRUE(Until([] { return IsSeen("PlannerSheet"); }));
  // A link to a room that doesn't exist has to be refused and must leave no meetup behind.
  Type("PlannerLink", "room=Rooftop_nothing");
  Click("PlannerStart");
  ASSERT_TRUE(Until([] { return IsSeen("PlannerRefused"); }));
  EXPECT_FALSE(rooms::ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());

  Type("PlannerLink", "");
  Click("PlannerNew");
  ASSERT_TRUE(Until([] { return TextIn("PlannerLink").find("Festival_") != std::string::npos; }));
  Click("PlannerStart");
  EXPECT_TRUE(GetsInto("Festival_meetup_"));
}

/// Each is a client in a process of its own, and the servers are in Bob's.
struct TwoClientsTest : ServicesTest {
  /// How this client sees somebody; none if it doesn't.
  static engine::SceneObject* Copy(const std::string& name) {
    const auto& people = Presence::Instance->Owner().Need<rooms::QuellinRoomControl>();
    for (const auto& person : people.RoomClientInfos()) {
      if (person.pawn && person.pawn->playerName == name) return &person.pawn->Owner();
    }
    return nullptr;
  }
  bool Sees(const std::string& name, const std::string& mesh) {
    const auto isSo = [&] {
      auto* body = Copy(name) ? Copy(name)->GetDownwards<engine::SkinnedMeshRenderer>() : nullptr;
      return body && body->sharedMesh->name == mesh;
    };
    return Until(isSo, kLong);
  }
  /// The same for both.
  void Meet(const std::string& other, const std::string& mesh) {
    // Both go through the same order: see the other's body, sit down, see the other sit, then
    // speak. Whoever speaks has thus seen the other in the room.
    ASSERT_TRUE(Sees(other, mesh));
    EXPECT_THAT(Room(), testing::StartsWith("Wardrobe_"));
    PlayerAvatar::Current->Avatar()->Owner().Need<SittingBehaviour>().SetIsSitting(
        true, player::SittingMode::SittingOnChair);
    const auto sits = [&] {
      return Copy(other) && Copy(other)->Need<SittingBehaviour>().IsSitting();
    };
    ASSERT_TRUE(Until(sits, kLong));
    ZevChatGui::OnUserMessageSent.Raise("I see you");
  }
  bool Reads(const std::string& line) {
    return Until([&] { return std::ranges::count(ZevChatGui::messages, line) > 0; }, kLong);
  }

  void BeAda() {
    // A folder of her own, so that the two don't share what a client keeps. The program started at
    // the end gets the same home and has to find her there.
    engine::Folders::SetRoot(adasHome + "/zevrin");
    Start([this] {
      while (!std::filesystem::exists(file)) usleep(10'000);
      UseFile();
    });
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    RegisterAs("ada");
    ASSERT_TRUE(GetsInto("Wardrobe_"));
    Click("ChangeClothes");
    Click("Man");
    Close("Clothes");
    Meet("bob", "Face");
    EXPECT_TRUE(Reads("bob: I see you"));
    EXPECT_TRUE(Reads("bob: Bye"));
  }
  void BeBob() {
    Enter();
    // The model has to be served before the link to it is set.
    models->Answer("/bob.glb", engine::SampleModel());
    RegisterAs("bob");
    ASSERT_TRUE(GetsInto("Wardrobe_"));
    engine::Assets::Load<engine::SharedText>("variables/ReadyPlayerMeLink")
        ->Set(models->Address() + "/bob.glb");
    engine::Assets::Load<engine::SharedInt>("variables/BodyVariant")->Set(2);
    Meet("ada", "Man");
    ASSERT_TRUE(Reads("ada: I see you"));
    // Said only after Ada's line has arrived. She leaves when she has read it, so neither goes
    // while the other still waits for a word.
    ZevChatGui::OnUserMessageSent.Raise("Bye");
  }

  static constexpr int kLong = 100'000;  // frames, for what the other has to do first
  const std::string adasHome = world.platform.folder + "/ada";
};

TEST_F(TwoClientsTest, RegisterMeetInTheCloudAndAreRemembered) {
  const pid_t ada = fork();
  if (ada == 0) {
    // If the test's process dies, hers goes with it and isn't left waiting for the file.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    BeAda();
    engine::Application::End();
    // Ends the copied process here; its result reaches the parent as the exit status.
    _exit(HasFailure());
  }
  ASSERT_NO_FATAL_FAILURE(BeBob());
  int status = -1;
  // Frames go on while she finishes, as her servers run in this process.
  ASSERT_TRUE(Until([&] { return status != -1 || waitpid(ada, &status, WNOHANG) == ada; }, kLong));
  ASSERT_EQ(status, 0);
  // Her old copy has to be gone, or the check of her clothes below could pass with it.
  ASSERT_TRUE(Until([] { return !Copy("ada"); }, kLong));

  // Now the program itself, with nobody to register: name and clothes have to come from her folder
  // and the servers.
  StartedProgram again("zevrin", {"--services", file, "--headless"}, adasHome);
  EXPECT_TRUE(Until([&] { return again.HasSaid("bob is here"); }, kLong)) << again.output;
  EXPECT_TRUE(again.HasSaid("You are ada"));
  EXPECT_TRUE(Sees("ada", "Man"));
  EXPECT_EQ(again.errors, "");
  // Ada and Bob only: starting again has made no further account.
  local->GetBackend().Change([](auto& data) { EXPECT_EQ(data.people.size(), 2u) << "no guests"; });
}

}  // namespace
}  // namespace zevrin::app
