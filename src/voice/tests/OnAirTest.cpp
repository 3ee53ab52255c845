/*
 * Checks that others hear and see of the player what his presses should give them, whatever their
 * order. A Story is a small model of the situation, an Act changes both the model and the real
 * program, and an Effect is what others get, either foretold by Story::Now or observed by Notice.
 * The main test walks through the model with FindWay until each act has been tried in each story
 * that can be reached, and Expect compares the two after each step. The other tests cover an
 * interrupted stage and a player whose connection is cut.
 */
#include <gmock/gmock.h>

#include <numbers>

#include "engine/ui/UiTypes.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewTypes.h"
#include "engine/web/DatagramSocket.h"
#include "voice/MicUI.h"
#include "voice/ZevAgoraManager.h"
#include "voice/rtc/tests/Flags.h"
#include "voice/tests/SpatialVoices.h"

namespace zevrin::voice {
namespace {

/// What others have of the player.
struct Effect {
  bool isHeard = false;
  std::string aboveHim = "nothing", onStage = "nothing";

  bool operator==(const Effect&) const = default;
  friend std::ostream& operator<<(std::ostream& out, const Effect& effect) {
    return out << (effect.isHeard ? "heard" : "silent") << ", above him " << effect.aboveHim
               << ", on the stage " << effect.onStage;
  }
};

/// What everybody has done so far, as the player would tell it.
struct Story {
  bool speaks = false;
  std::string shows = "nothing";
  bool wantsStage = false;
  // The last two matter only during a mute: whether he was speaking when it began, and whether he
  // has since asked for his voice by turning the camera on.
  bool isMuted = false, spokeBefore = false, hasAsked = false;  // by a moderator
  bool isStageTaken = false;

  // The ordering is needed because stories are keys in the sets of FindWay and of the test that
  // walks through them.
  auto operator<=>(const Story&) const = default;

  // A picture is in one place at a time: with the camera on and the stage wanted, it is on the
  // stage and nothing is above him.
  Effect Now() const {
    return {.isHeard = speaks,
            .aboveHim = wantsStage ? "nothing" : shows,
            .onStage = wantsStage ? shows : "nothing"};
  }
};

// The function tell must foretell exactly what act does, for the walk goes on from the told story
// and not from an observed one.
struct Act {
  const char* name;
  std::function<bool(const Story&)> isPossible;
  std::function<void(Story&)> tell;
  std::function<void()> act;
};

/// The player, somebody who hears and sees him, and somebody else who wants to be on the stage.
class OnAirTest : public SpatialVoices {
 protected:
  OnAirTest() {
    engine::RegisterUiTypes();
    engine::RegisterViewTypes();
    ShowFlags(world.platform.folder);
    engine::Microphone::RemoveStandIn("Sentence");
    engine::Microphone::AddStandIn("Whistle", Whistle());
    auto& stage = engine::SceneObject::Make("Stage");
    stage.Add<engine::MeshRenderer>();
    stage.Add<VideoSurface>();
    control.agoraMainBehaviour = &main;
    room.JoinChannel();
    // The other joins both places where a picture can appear, the player's own channel and the
    // room, so that Notice can look into both.
    for (const auto& name : {own, std::string("Room")}) {
      other.engine.JoinChannelEx("", {name, 7},
                                 {.autoSubscribeAudio = true, .autoSubscribeVideo = true});
    }
    rival.engine.EnableLocalVideo(true);
    Live(1);
  }

  /// Without the pauses of speech.
  static engine::Sound Whistle() {
    engine::Sound sound{std::vector<float>(kVoiceRate), 1, kVoiceRate};
    for (std::size_t i = 0; i < sound.samples.size(); ++i) {
      // One second holds exactly 440 waves, so the sound ends where it began. Its amplitude of 0.5
      // is ten times what Notice takes for silence.
      sound.samples[i] =
          0.5f * std::sin(static_cast<float>(i) * 440 * 2 * std::numbers::pi_v<float> / kVoiceRate);
    }
    return sound;
  }

  /// What reaches the other in the next moments.
  Effect Notice() {
    const auto see = [&](const std::string& channel) {
      return ShownBy(
          other.engine.See(AgoraMainBehaviour::DeviceProcessUID(), channel, VIDEO_SOURCE_REMOTE)
              .get());
    };
    // Drops the peak of earlier moments; otherwise a player who has just been silenced would still
    // count as heard.
    other.TakePeak();
    Live(0.05);
    return {.isHeard = other.TakePeak() > 0.05f, .aboveHim = see(own), .onStage = see("Room")};
  }
  /// Whether others soon have of him what they should, and meanwhile nothing that they neither had
  /// before nor should have.
  void Expect(const Effect& before, const Effect& now) {
    const auto isFine = [](const std::string& seen, const std::string& was, const std::string& is) {
      // A picture may vanish for a while during a change, but a wrong one may not appear: from
      // camera to screen, "nothing", "camera" and "screen" all pass.
      return seen == "nothing" || seen == was || seen == is;
    };
    Effect noticed;
    // Two matching looks in a row end the wait, so a state that is only passed through isn't taken
    // for the result. At 0.05 seconds a look, 80 looks give it about four seconds.
    for (int times = 0, right = 0; times < 80 && right < 2; ++times) {
      noticed = Notice();
      right = noticed == now ? right + 1 : 0;
      // An ASSERT leaves only this function, so a caller who wants to stop as well has to ask
      // HasFatalFailure.
      ASSERT_TRUE(!noticed.isHeard || before.isHeard || now.isHeard) << "meanwhile";
      ASSERT_TRUE(isFine(noticed.aboveHim, before.aboveHim, now.aboveHim)) << noticed;
      ASSERT_TRUE(isFine(noticed.onStage, before.onStage, now.onStage)) << noticed;
    }
    ASSERT_EQ(noticed, now);
  }

  // The lambdas use members that are declared further down. That works because they run only after
  // the whole fixture has been built.
  const std::vector<Act> acts{
      {"the microphone", [](const Story& story) { return !story.isMuted; },
       [](Story& story) { story.speaks = !story.speaks; }, [&] { control.ToggleAgoraMic(); }},
      {"Camera + voice", [](const Story&) { return true; },
       [](Story& story) {
         // Turning the camera on also turns the voice on, but turning it off leaves the voice as
         // it is. While he is muted, the wish is only remembered, and only if he spoke before:
         // spokeBefore true sets hasAsked, spokeBefore false leaves him silent after the mute.
         const bool begins = story.shows == "nothing";
         story.shows = begins ? "camera" : "nothing";
         if (begins)
           (story.isMuted ? story.hasAsked : story.speaks) = !story.isMuted || story.spokeBefore;
       },
       [&] { manager.ToggleCamera(); }},
      {"My screen", [](const Story&) { return true; }, [](Story& story) { story.shows = "screen"; },
       [&] { manager.StreamScreen(); }},
      {"My camera", [](const Story& story) { return story.shows == "screen"; },
       [](Story& story) { story.shows = "camera"; }, [&] { manager.SetCameraMode(); }},
      {"the red camera's sign", [](const Story& story) { return story.shows != "nothing"; },
       [](Story& story) { story.shows = "nothing"; },
       [&] {
         // The story is told for both calls together: after the second one nothing may be shown,
         // so it must not start anything again.
         manager.StopStreaming();
         Live(0.1);
         manager.StopStreaming();
       }},
      {"On the stage", [](const Story& story) { return !story.wantsStage; },
       [](Story& story) { story.wantsStage = true; }, [&] { manager.SetStreamingToThisRoom(); }},
      {"Above me", [](const Story& story) { return story.wantsStage; },
       [](Story& story) { story.wantsStage = false; }, [&] { manager.SetStreamingToPersonal(); }},
      {"a moderator mutes him", [](const Story& story) { return !story.isMuted; },
       [](Story& story) {
         story.spokeBefore = std::exchange(story.speaks, false);
         story.isMuted = true;
       },
       [&] { me.Block(true); }},
      {"and lets him speak again", [](const Story& story) { return story.isMuted; },
       [](Story& story) {
         // His voice returns only if he spoke before the mute and turned the camera on during it.
         // Either one alone leaves him silent.
         story.speaks = story.spokeBefore && story.hasAsked;
         // Clearing all three makes this story equal to one without any mute, which keeps the
         // number of stories to try small.
         story.isMuted = story.spokeBefore = story.hasAsked = false;
       },
       [&] { me.Block(false); }},
      {"another takes the stage",
       [](const Story& story) { return !story.isStageTaken && story.Now().onStage == "nothing"; },
       [](Story& story) { story.isStageTaken = true; },
       [&] {
         rival.engine.JoinChannelEx("", {"Room", rival.hall.localUid}, kShowing);
       }},
      {"and leaves it", [](const Story& story) { return story.isStageTaken; },
       [](Story& story) { story.isStageTaken = false; },
       [&] {
         rival.engine.LeaveChannelEx({"Room", rival.hall.localUid});
       }},
  };

  static Story After(const Act& act, Story story) {
    act.tell(story);
    // Whoever shows something while another has the stage loses his wish for it. If he wants the
    // stage, shows nothing and then starts the camera, wantsStage becomes false and the camera is
    // expected above him.
    if (story.isStageTaken && story.shows != "nothing") story.wantsStage = false;
    return story;
  }

  // The order of these members counts: the manager is found through main, and the room through the
  // manager.
  AgoraMainBehaviour& main = *AgoraMainBehaviour::instance;
  ZevAgoraManager& manager = *main.Owner().Get<ZevAgoraManager>();
  ZevAgoraChannelManager& room = *manager.roomInstanceChannel;
  AgoraSpatialSpeaker& me = AddAvatar("Me", true);
  const std::string own = std::to_string(AgoraMainBehaviour::DeviceProcessUID());
  MicUI& control = world.Add<MicUI>();
  Client rival{0xffffffff, *relay, AppId()};
};

/// The shortest way to something that hasn't been tried yet.
std::vector<const Act*> FindWay(const std::vector<Act>& acts, const Story& from,
                                const std::set<std::pair<Story, const Act*>>& tried,
                                Story (*after)(const Act&, Story)) {
  std::vector<std::pair<Story, std::vector<const Act*>>> ways{{from, {}}};
  std::set<Story> seen{from};
  for (std::size_t i = 0; i < ways.size(); ++i) {
    for (const Act& act : acts) {
      // A copy, because the emplace_back below may move the elements of ways while this one is
      // still in use.
      const auto [story, way] = ways[i];
      if (!act.isPossible(story)) continue;
      auto longer = way;
      longer.push_back(&act);
      if (!tried.contains({story, &act})) return longer;
      const Story next = after(act, story);
      // Each story is entered once, by the first and so shortest way to it; this also ends the
      // search when acts lead in circles.
      if (seen.insert(next).second) ways.emplace_back(next, std::move(longer));
    }
  }
  return {};
}

TEST_F(OnAirTest, OthersHaveOfThePlayerWhatHeHasPressedAndMayInAnyOrder) {
  Story story;
  std::set<std::pair<Story, const Act*>> tried;
  std::string told = "at first";
  for (;;) {
    // At first the way is just the microphone. Once it has been tried both off and on, the story
    // is the first one again, and the camera is next.
    const auto way = FindWay(acts, story, tried, After);
    if (way.empty()) break;
    for (const Act* act : way) {
      const Effect before = story.Now();
      // Noted under the story before the act, because the pair means "this act in this situation".
      tried.insert({story, act});
      story = After(*act, story);
      act->act();
      told += std::string(", ") + act->name;
      Expect(before, story.Now());
      // The whole history of presses is printed, since a failure may depend on more than the last
      // one.
      if (HasFatalFailure()) FAIL() << told;
    }
  }
  // Guards against a model that lets the walk end early and pass with little tried.
  EXPECT_GT(tried.size(), 200);
}

TEST_F(OnAirTest, WhatWasOnTheStageIsThereAgainAfterAnOutage) {
  main.SetCurrentVideoDevice("The camera at work");  // another one takes its place here
  manager.StreamToRoomInstance();
  Effect before;
  for (const auto& [source, picture] : {std::pair(StreamingVideoSource::Camera, "camera"),
                                        std::pair(StreamingVideoSource::Screen, "screen")}) {
    manager.SetStreamingMode(source);
    const Effect onStage{.isHeard = true, .onStage = picture};
    // The old effect is handed over as the new one is stored: in the second round the camera may
    // still be seen until the screen replaces it.
    Expect(std::exchange(before, onStage), onStage);
    room.LeaveChannel();
    // Leaving the room takes only the picture away; he must still be heard in his own channel.
    Expect(onStage, {.isHeard = true});
    room.JoinChannel();
    Expect({.isHeard = true}, onStage);
  }
}

/// The player's way to the relay, which can be cut.
class Line {
 public:
  explicit Line(std::uint16_t relay)
      : relay_("127.0.0.1", relay),
        there_([this](const auto&, std::string_view octets) { Pass(here_, player_, octets); }),
        here_([this](const auto& from, std::string_view octets) {
          // Replies go to whoever sent last, so a Line serves one player. The address is noted
          // even while the line is cut.
          player_ = from;
          Pass(there_, relay_, octets);
        }) {}

  std::uint16_t Port() const { return here_.Port(); }

  std::atomic<bool> isCut = false;

 private:
  void Pass(const engine::DatagramSocket& through, const engine::DatagramAddress& to,
            std::string_view octets) const {
    // A cut drops datagrams in both directions without closing a socket, so neither end is told of
    // it.
    if (!isCut) through.Send(to, octets);
  }

  const engine::DatagramAddress relay_;
  engine::DatagramAddress player_;
  engine::DatagramSocket there_, here_;
};

TEST_F(SpatialVoices, WhoeverComesBackToTheStageLeavesItToWhoHasTakenItMeanwhile) {
  ShowFlags(world.platform.folder);
  Line line(relay->Port());
  // The port has to change before the voice objects are made anew from the template, so that the
  // new ones go through the line. The manager is fetched after that, as the old one is gone.
  VoiceServer::Current().port = line.Port();
  engine::DestroyNow(&AgoraMainBehaviour::instance->Owner());
  engine::Copy(*engine::Template("templates/Voice"));
  auto& manager = *AgoraMainBehaviour::instance->Owner().Get<ZevAgoraManager>();
  AddAvatar("Me", true);
  manager.roomInstanceChannel->JoinChannel();
  Client next{0xffffffff, *relay, AppId()};  // of two at the same moment, he would give way
  next.engine.EnableLocalVideo(true);
  next.engine.JoinChannelEx("", {"Room", next.hall.localUid}, kWatching);
  Live(1);
  // Takes three seconds of the test's time: one to join and one for each of the two. The first See
  // only asks, and the second, a second later, tells whether a picture has come. Leaving at the
  // end lets each call start afresh.
  const auto whoShows = [&] {
    other.engine.JoinChannelEx("", {"Room", 7}, kWatching);
    Live(1);
    std::vector<std::uint32_t> all;
    for (const auto uid : {AgoraMainBehaviour::DeviceProcessUID(), next.hall.localUid}) {
      other.engine.See(uid, "Room", VIDEO_SOURCE_REMOTE);
      Live(1);
      if (other.engine.See(uid, "Room", VIDEO_SOURCE_REMOTE)) all.push_back(uid);
    }
    other.engine.LeaveChannelEx({"Room", 7});
    return all;
  };
  manager.StreamToRoomInstance();
  Live(1);
  EXPECT_THAT(whoShows(), testing::ElementsAre(AgoraMainBehaviour::DeviceProcessUID()));
  line.isCut = true;
  Live(7);
  auto showing = kShowing;
  // He has to keep watching while he shows, or he couldn't notice the player's picture coming
  // back.
  showing.autoSubscribeVideo = true;
  next.engine.UpdateChannelMediaOptionsEx(showing, {"Room", next.hall.localUid});
  Live(1);
  // Pictures from before the cut are in the list too; dropping them leaves only what comes after
  // the line is restored.
  next.TakeEvents();
  line.isCut = false;
  Live(2);
  EXPECT_THAT(whoShows(), testing::ElementsAre(next.hall.localUid));
  EXPECT_THAT(next.TakeEvents(), testing::Not(testing::Contains(testing::StartsWith("video of"))))
      << "not for a moment";
  EXPECT_TRUE(manager.Pressed().showsSomething) << "he is seen above his avatar";
}

}  // namespace
}  // namespace zevrin::voice
