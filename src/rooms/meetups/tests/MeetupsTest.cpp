/*
 * Tests the meetup pages, links, moderation, storage, stream screen and message desk against a
 * test world and a fake web. Most tests prepare an inactive object, set its references, activate
 * it, and compare what a recorder has heard with the expected order. The two moderation tests that
 * need several people or a connection use a Meeting instead of the fixture.
 */
#include "content/objects/Placing.h"
#include "engine/web/FakeWeb.h"
#include "rooms/MeetupLink.h"
#include "rooms/ZevMeetupDateCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "rooms/meetups/MeetupCreation.h"
#include "rooms/meetups/MeetupTypes.h"
#include "rooms/meetups/MessageDesk.h"
#include "rooms/meetups/ModerationHandler.h"
#include "rooms/meetups/PlaceableJsonRequests.h"
#include "rooms/meetups/StreamControls.h"
#include "rooms/tests/Meeting.h"
#include "session/ProfileGates.h"

namespace zevrin::rooms::meetups {
namespace {

using engine::Ref, engine::SceneObject;
using quellin::sync::QuellinSync;
using testing::Contains, testing::ElementsAre, testing::EndsWith;

// Listens to events of several kinds. Flags and plain calls end up as text in one list, so a
// single comparison checks both what came and in which order.
struct Ears : engine::Component {
  std::vector<std::string> heard;
  std::vector<Ref<SceneObject>> objects;
  void Text(std::string text) { heard.push_back(text); }
  void Flag(bool flag) { Text(engine::ToText(flag)); }
  void On() { Text("on"); }
  void Off() { Text("off"); }
  void Thing(Ref<SceneObject> object) { objects.push_back(object); }
};

/// On an object that is still inactive.
template <class T>
T& Prepare() {
  // Components that use their references in WhenCreated or WhenEnabled need them set first, so the
  // caller activates the object when it is ready.
  auto& object = SceneObject::Make("Prepared");
  object.SetActive(false);
  return object.Add<T>();
}

// Puts the part on a child object, where a search below the parent can find it.
template <class T>
T* Below(engine::Component& parent) {
  return &SceneObject::Make("Part", &parent.GetTransform()).Add<T>();
}

struct MeetupsTest : testing::Test {
  MeetupsTest() {
    Meeting::RegisterTypes();
    RegisterMeetupTypes();
    quellin::RuntimeSettings::SetInstance({});
    engine::Assets::AddFolder(TEST_ASSETS);
  }

  ZevMeetupCreater& AddCreater() {
    // The timed event and the input field are in place before the creater wakes.
    auto& creater = Prepare<ZevMeetupCreater>();
    creater._zevMeetupCreateTimedEvent = Below<ZevMeetupCreateTimedEvent>(creater);
    creater._inputField = &Prepare<engine::InputField>();
    creater.Owner().SetActive(true);
    return creater;
  }

  // Stays the first member: members are built in order, and ears is added to this world.
  engine::TestWorld world;
  engine::FakeWeb web;
  Ears& ears = world.Add<Ears>();
};

TEST_F(MeetupsTest, ThePagesGoRound) {
  auto& pages = Prepare<MeetupPagesHandler>();
  pages._meetupSpaces = {{"The hall", "Hall"}, {"Roof", "Rooftop"}, {"A rock", "BigAsteroid"}};
  for (int i = 0; i < 3; ++i) pages._indicatorsList.push_back(Below<engine::Image>(pages));
  pages._spaceImage = Below<engine::Image>(pages);
  pages._spaceName = Below<engine::Label>(pages);
  pages.OnCurrentPageNumberChangedEvent.Add(&ears, &Ears::Text);
  pages.OnSpaceCheckIfAvailableEvent.Add(&ears, &Ears::Flag);
  pages.Owner().SetActive(true);
  // There are three pages, so 3 is no index. The list at the end shows that this call raised
  // nothing.
  pages.SetCurrentPageNumber(3);
  pages.DecreasePageNumber();
  EXPECT_EQ(pages._spaceName->text, "A rock");
  // The indicator of the current page is enlarged; after the next step it has its base colour
  // again.
  EXPECT_EQ(pages._indicatorsList[2]->GetTransform().LocalScale().x, 3);
  pages.IncreasePageNumber();
  EXPECT_EQ(pages._indicatorsList[2]->color, pages._baseIndicatorsColor);
  // One step back leads to the last page and one forward from there to the first, each with its
  // name and then its flag.
  EXPECT_THAT(ears.heard, ElementsAre("BigAsteroid", "True", "Hall", "False"));
}

TEST_F(MeetupsTest, TheLinkIsRenewedEveryHalfMinuteHoweverOftenItWasAskedFor) {
  web.Answer("POST /api/v1/events/createTimedEvent", R"({"data": {"name": "Hall_ab12"}})");
  auto& creater = AddCreater();
  creater.SetLocationName("Hall");
  // Presses come at 0, 2 and 4 seconds, and the loop ends at 6.
  for (int i = 0; i < 3; ++i) {
    creater.StartupCheck();
    world.Seconds(2);
  }
  EXPECT_EQ(web.Requests().size(), 3) << "each press makes one";
  EXPECT_THAT(creater._inputField->Text(), EndsWith("/en/try-demo?room=Hall_ab12"));
  EXPECT_EQ(web.Requests().back().Form().Get("prefix"), "Hall");
  const auto before = web.Requests().size();
  world.Seconds(61);
  // With a renewal each 30 seconds after the last press, those at 34 and 64 fall before 67, when
  // the wait ends. If each press had kept a timer of its own, there would be six.
  EXPECT_EQ(web.Requests().size(), before + 2);
}

TEST_F(MeetupsTest, ALinkStartsItsMeetupIfThatIsOpen) {
  web.Answer("GET /api/v1/events/byname/Hall_ab12",
             R"({"data": {"name": "Hall_ab12", "event_end": "2999-01-01 00:00:00"}})");
  auto& creater = AddCreater();
  const auto start = [&](const std::string& link) {
    // Set silently, so that just StartMeet acts on the link.
    creater._inputField->SetSilently(link);
    creater.StartMeet();
    world.Frames(3);
    auto reasons = world.lines.Texts();
    std::erase_if(reasons,
                  [](const auto& line) { return !line.starts_with("Can't start meetup"); });
    // The lines pile up over the test, so this is the newest refusal. After a start that isn't
    // refused it is still an older one, which is why the loop over good links ignores it.
    return reasons.back();
  };
  // The bare name isn't enough; the link needs its "room=" part. Each of the next checks gets one
  // step further, as another missing piece is added.
  EXPECT_THAT(start("Hall_ab12"), EndsWith("'Hall_ab12' ContainsError"));
  EXPECT_THAT(start("room=Hall_ab12"), EndsWith("ZevPrivateMeetupConfig is not found"));
  auto& config = world.Add<ZevPrivateMeetupConfig>();
  config.Owner().Add<ZevMeetupDateCheck>();
  EXPECT_THAT(start("room=Hall_ab12"), EndsWith("not found in ZevPrivateMeetupConfig"));
  Below<session::ZevProfileCheck>(config)->onNoProfile.Add(&ears, &Ears::On);
  // The fake web has an answer for Hall_ab12 and none for this name.
  EXPECT_THAT(start("room=Hall_none"), EndsWith("meetId is not valid"));
  // The name must end before a second "=" and before a bracket or full stop of the text around it.
  for (const char* link : {"room=Hall_ab12=more", "Come (room=Hall_ab12). At eight!"}) {
    start(link);
    EXPECT_EQ(ZevPrivateMeetupConfig::Wanted(), "Hall_ab12") << link;
  }
  // Once for each of the two good links, and not for the refused Hall_none.
  EXPECT_THAT(ears.heard, ElementsAre("on", "on"));
  // Spaces and an exclamation mark must survive the way into a link and back.
  for (const char* meetup : {"My Hall_ab12", "Hall_tea time", "Hall_party!"}) {
    EXPECT_EQ(MeetupOfLink(MeetupLink(meetup)), meetup);
  }
}

// Copies a template from the test assets, so that folder must have been added before.
ModerationHandler& AddModeration() {
  return *engine::Copy(*engine::Template("templates/ModeratorPanel")).Get<ModerationHandler>();
}

TEST_F(MeetupsTest, TheModeratorsPanelIsNotForParticipants) {
  auto& handler = AddModeration();
  handler.onMenuON.Add(&ears, &Ears::On);
  handler.onMenuOFF.Add(&ears, &Ears::Off);
  // Refused while both the handler and the static stand at participant, so neither event is heard.
  handler.SwitchModeratorUI();
  EXPECT_THAT(world.lines.Texts(), Contains("ModerationHandler: not enough rights: PARTICIPANT"));
  handler.SetRights(MeetupRights::ADMIN);
  for (const bool isOpen : {true, false}) {
    handler.SwitchModeratorUI();
    EXPECT_EQ(handler.moderatorUI->Owner().IsActive(), isOpen);
  }
  EXPECT_THAT(ears.heard, ElementsAre("on", "off"));
  // Nobody has set this: it comes from the default settings, shown when the handler was enabled.
  EXPECT_EQ(handler.moderatorUI->audioTypeText->text, "Audio: Audio3D");

  // The handler's own rights are taken back, so the panel can open by the static alone.
  handler.SetRights(MeetupRights::PARTICIPANT);
  MeetupRightsCheck::currRights = MeetupRights::ADMIN;  // in a space, which nobody tells
  handler.SwitchModeratorUI();
  EXPECT_TRUE(handler.moderatorUI->Owner().IsActive());
  handler.UpdatePlayerUI("Ann");
  auto& line = *handler.moderatorUI->GetPlayer("Ann");
  // The line has been made, but no action has been given yet.
  EXPECT_FALSE(line.kickButton->interactable);
  ears.heard.clear();
  for (const std::string name : {"first", "second"}) {
    // The empty leave and mute actions are skipped, and the second round finds the kick slot
    // taken.
    line.SetActions({}, [=, this] { ears.Text(name); }, {});
    line.SetTextChatAction([=, this](bool) { ears.Text(name); });
  }
  line.kickButton->OnSubmit();
  line.textChatToggle->OnSubmit();
  // One "first" from the button and one from the toggle; "second" was not connected to either.
  EXPECT_THAT(ears.heard, ElementsAre("first", "first"));
}

TEST(Moderation, ListsTheOthersWhileTheyAreHere) {
  Meeting meeting;
  RegisterMeetupTypes();
  engine::Assets::AddFolder(TEST_ASSETS);
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  const auto namesake = meeting.Enter("Ben");
  // The handler starts without a launcher, so its routine has to wait over several frames.
  QuellinRoomLauncher::Instance = nullptr;
  auto& handler = AddModeration();
  meeting.Pass(0.1);
  QuellinRoomLauncher::Instance = ann.launcher;  // comes later than a space's own things
  const auto& lines = handler.moderatorUI->playersHolder->Children();
  // Two lines for two people of one name: the later gets an id with its entity index. Ann's own
  // avatar isn't counted, as she has authority over it.
  EXPECT_TRUE(meeting.Until([&] { return lines.size() == 2; }));
  EXPECT_EQ(handler.moderatorUI->GetPlayer("Ben")->playerNameText->text, "Ben");
  // Ann stays connected, so her poll goes on and drops the two lines.
  for (const auto& gone : {ben, namesake}) gone.launcher->Disconnect();
  EXPECT_TRUE(meeting.Until([&] { return lines.size() == 0; }));
}

TEST(Moderation, ListsEachConnectionWithAnObjectOnce) {
  Meeting meeting;
  RegisterMeetupTypes();
  engine::Assets::AddFolder(TEST_ASSETS);
  const auto ann = meeting.Open("Rooftop");
  // Added before the room is joined, so here the list starts by the event and not by the check for
  // an existing connection.
  auto& handler = AddModeration();
  ann.launcher->CreateOrJoinCurrentSceneRoom();
  const auto& connections = *ann.bridge->ClientConnections();
  ASSERT_TRUE(meeting.Until([&] { return connections.GetMine() != nullptr; }));
  const auto& lines = handler.moderatorUI->playersHolder->Children();
  meeting.Pass(2);
  // The connection is there, but without an object it has no name to be listed by.
  EXPECT_EQ(lines.size(), 0);

  // The object made by Prepare is called "Prepared", which becomes the player's id.
  connections.GetMine()->sync = &Prepare<QuellinSync>();
  // Long enough for more than one update, which must refresh the line and not add another.
  meeting.Pass(3);
  EXPECT_EQ(lines.size(), 1);
  EXPECT_TRUE(handler.moderatorUI->GetPlayer("Prepared"));
  ann.launcher->Disconnect();
  // Called by hand, as the handler itself subscribes just to the connecting.
  handler.OnDisconnectedListener();
  // The poll has ended with the connection, so the cleared line must not come back.
  meeting.Pass(2);
  EXPECT_EQ(lines.size(), 0);
}

TEST_F(MeetupsTest, OnlyAListedAddressToTheLetterIsAModerators) {
  auto& handler = Prepare<ModerationProfileHandler>();
  // Needed before the activation below, because WhenEnabled subscribes to it without a check.
  handler._getProfileApiRequest = Below<session::GetProfileApiRequest>(handler);
  handler._onStartMobilePlatformTrigger =
      &Prepare<content::scripting::OnStartMobilePlatformTrigger>();
  handler._onStartMobilePlatformTrigger->OnMobilePlatform.Add(&ears, &Ears::Off);
  handler._isProfileYasModerationRights.Add(&ears, &Ears::On);
  handler.moderatorEmails = {"ada@home.test"};
  handler.Owner().SetActive(true);
  // The two differ in one capital, and just the second is in the list.
  for (const auto* email : {"Ada@home.test", "ada@home.test"}) {
    session::ProfileResponse profile;
    profile.data.email = email;
    handler._getProfileApiRequest->onSuccess.Raise(profile);
  }
  // One pair for two profiles; the event for rights comes before the one for phones.
  EXPECT_THAT(ears.heard, ElementsAre("on", "off"));
}

TEST_F(MeetupsTest, WhatIsPlacedIsReadByAnybodyAndStoredByAMember) {
  world.Add<GetPlaceableJson>().Send();
  auto& store = world.Add<StorePlaceableJsonRequest>();
  store.ID = "7";
  store.Send();
  world.Frames(2);
  ASSERT_EQ(web.Requests().size(), 2);
  // The ID was not set, so its default of 0 goes into the address.
  EXPECT_THAT(web.Requests()[0].address, EndsWith("/constructor/?virtual_space_id=0"));
  // Reading sends no authorization, so it works for somebody who isn't logged in.
  EXPECT_EQ(web.Requests()[0].headers.Get("Authorization"), "");
  // An empty text is sent as well, with its field present.
  EXPECT_EQ(web.Requests()[1].body, "virtual_space_id=7&objects_json=");

  // Holds to the end of the test. For a stranger, space 7 isn't the open one, so the request must
  // refuse to be sent.
  const engine::Acting anotherSpace(engine::Actor::Stranger);
  EXPECT_THROW(store.Send(), std::invalid_argument);
}

TEST_F(MeetupsTest, TheStreamScreenMovesForWhoeverMayStreamAndCanBePutBack) {
  auto& mayStream = engine::Assets::Make<engine::SharedFlag>("MayStream");
  auto& panel = Prepare<AgoraVideoStreamPanel>();
  panel._hasStreamingRights = &mayStream;
  panel._placeableObject = &Prepare<player::building::PlaceableObject>();
  panel.onReceivedStreamingRights.Add(&ears, &Ears::On);
  // Moved before the activation, since WhenCreated remembers this place as the first.
  panel.GetTransform().SetPosition({1, 2, 3});
  panel.Owner().SetActive(true);
  for (const bool may : {true, false}) {
    mayStream.Set(may);
    EXPECT_EQ(panel._placeableObject->IsEnabled(), may);
  }
  // Losing the right disables the placing but raises no event.
  EXPECT_THAT(ears.heard, ElementsAre("on"));

  panel.GetTransform().SetPosition({});
  panel.GetTransform().SetLocalScale({2, 2, 2});
  // The helper has no reference to the panel and finds it through Instance.
  world.Add<AgoraVideoStreamHelper>().ReturnToInitials();
  EXPECT_EQ(panel.GetTransform().Position(), (engine::Vector3{1, 2, 3}));
  EXPECT_EQ(panel.GetTransform().LocalScale(), engine::Vector3::one);

  // The first panel hears this and adds the second "on". The panel made next has missed the change
  // and must notice the flag when it starts.
  mayStream.Set(true);
  auto& later = Prepare<AgoraVideoStreamPanel>();
  later._hasStreamingRights = &mayStream;
  later.onReceivedStreamingRights.Add(&ears, &Ears::Off);
  later.Owner().SetActive(true);
  // WhenStarted needs a frame to run.
  world.Frames();
  EXPECT_THAT(ears.heard, ElementsAre("on", "on", "off")) << "the right was there before it";
}

TEST_F(MeetupsTest, TheDeskOpensTheOwnMessageAgainAndRefusesWhenItIsFull) {
  auto& desk = world.Add<DeskController>();
  desk.GetTransform().SetPosition({4, 0, 2});
  desk.parent = &desk.GetTransform();
  desk.onInstantiated.Add(&ears, &Ears::Thing);
  desk.onDeskInput.Add(&ears, &Ears::Flag);
  // Returns what this one press led to: a message, an empty reference if making failed, or nothing
  // if it was refused.
  const auto interact = [&] {
    ears.objects.clear();
    desk.Interact();
    world.Frames(3);
    return ears.objects;
  };
  desk.messageTemplateReference = engine::ContentReference("templates/Nothing");
  // A template that doesn't exist still raises the event, with an empty reference.
  EXPECT_THAT(interact(), ElementsAre(Ref<SceneObject>()));

  desk.messageTemplateReference = engine::ContentReference("templates/DeskMessage");
  const auto message = interact().at(0);
  EXPECT_EQ(message->GetTransform().Position(), desk.GetTransform().Position());
  // Closes the message by disabling its input, which the desk hears as False; opening it again
  // gives the second True.
  message->GetTransform().Find("Input")->Owner().SetActive(false);
  // With the default of one message for each player, the second press must give back the same
  // object.
  EXPECT_THAT(interact(), ElementsAre(message));
  EXPECT_THAT(ears.heard, ElementsAre("True", "False", "True"));

  desk.maxMyMessages = 5;
  // The desk refuses when it has more than this. With one message lying there, 1 is not above 1
  // and a second is made; then 2 is above 1 and the next press gets nothing.
  desk.maxMessages = 1;
  EXPECT_EQ(interact().size(), 1);
  EXPECT_EQ(interact().size(), 0);
  EXPECT_THAT(world.lines.Texts(), Contains("[DeskController] too many messages on the desk: 2"));
}

}  // namespace
}  // namespace zevrin::rooms::meetups
