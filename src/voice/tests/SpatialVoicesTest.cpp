/*
 * Checks voices that belong to avatars in a scene: how they fade, which avatar gets a voice when
 * several claim one UID, what the player himself sends, and the controls for microphone and
 * quality. An avatar's voice comes over a channel named after its UID, so the other client joins
 * "7" to be heard, or the channel named after the player's DeviceProcessUID to hear him. Loudness
 * measures what reaches the player's ears, while IsPlayerHeard and TakePeak tell what reaches the
 * other. Loudness and IsPlayerHeard let time pass themselves, so a change made just before them
 * can take effect.
 */
#include <gmock/gmock.h>

#include "engine/input/TestDevices.h"
#include "engine/media/AudioSource.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Types.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"
#include "voice/AudioSettingDropdowns.h"
#include "voice/AudioSourceSender.h"
#include "voice/DeviceSelector.h"
#include "voice/MicUI.h"
#include "voice/ZevAgoraChannelName.h"
#include "voice/ZevAgoraManager.h"
#include "voice/ZevAgoraSpatialChatZone.h"
#include "voice/ZevAgoraSpeakerUID.h"
#include "voice/tests/SpatialVoices.h"

namespace zevrin::voice {
namespace {

using engine::SceneObject;

TEST_F(SpatialVoices, FadeWithDistanceAndEndAtTheBordersOfZones) {
  // Channel name, the other's own uid and the avatar's UID below must all be 7, or the voice and
  // the avatar do not find each other.
  const RtcConnection channel{"7", 7};
  other.engine.JoinChannelEx("", channel, kSpeaking);
  AddAvatar("Me", true);
  auto& avatar = AddAvatar("Other", false);
  avatar.UID = 7;  // as replication writes it
  auto& place = avatar.GetTransform();

  struct Label : engine::Component {
    std::vector<std::string> texts;
    void Show(std::string text) { texts.push_back(std::move(text)); }
  };
  auto& label = world.Add<Label>();
  // Channel() is dereferenced next, so a frame has to run first in which the avatar takes up its
  // UID.
  world.Frames();
  avatar.Channel()->Owner().Add<ZevAgoraChannelName>().ChannelNameChangedEvent.Add(&label,
                                                                                   &Label::Show);

  place.SetPosition({1.5f, 0, 0});
  // The loudness at distance 1.5 is the measure for all that follow. Ratios keep the test
  // independent of how loud the sentence itself is.
  const float full = Loudness();
  EXPECT_GT(full, 0.1f);
  EXPECT_THAT(label.texts, testing::ElementsAre("7", "7")) << "at first, and when it connected";
  place.SetPosition({10.75f, 0, 0});
  // The distances fit a straight fall from full at 1.5 to silence at 20: (20 - 10.75) / (20 - 1.5)
  // = 0.5.
  EXPECT_NEAR(Loudness() / full, 0.5, 0.05);
  place.SetPosition({0, 0, 20});
  EXPECT_EQ(Loudness(), 0);

  place.SetPosition({0, 0, 1.5f});
  avatar.SetGainMultiplier(2);
  EXPECT_NEAR(Loudness() / full, 2, 0.2);
  avatar.SetGainMultiplier(1);

  auto& zone = SceneObject::Make("Room");
  zone.GetTransform().SetPosition({50, 0, 0});
  zone.Add<engine::BoxCollider>().SetTrigger(true);
  zone.Add<ZevAgoraSpatialChatZone>();
  place.SetPosition({50, 0, 0});
  Live(0.5);
  EXPECT_EQ(avatar.chatZone, zone.Get<ZevAgoraSpatialChatZone>());
  // At 50 the distance alone would silence him. With that control off, the silence can only come
  // from the zone, and at 60, outside the room, he is as loud as close by.
  avatar.controlGainByDistance = false;
  EXPECT_EQ(Loudness(), 0) << "he stands in a room";
  place.SetPosition({60, 0, 0});
  EXPECT_NEAR(Loudness() / full, 1, 0.1) << "he has left it";
}

TEST_F(SpatialVoices, CarryThePlayersOwnWhileHeWantsAndMay) {
  auto& main = *AgoraMainBehaviour::instance;
  auto& me = AddAvatar("Me", true);
  // The channel bears the player's number, but 7 is the uid under which the other joins it.
  const RtcConnection mine{std::to_string(AgoraMainBehaviour::DeviceProcessUID()), 7};
  other.engine.JoinChannelEx("", mine, kListening);
  struct Indicator : engine::Component {
    bool isOn = false;
    void Show(bool speaks) { isOn = speaks; }
  };
  auto& indicator = world.Add<Indicator>();
  me.onVolumeThresholdReached.Add(&indicator, &Indicator::Show);
  EXPECT_FALSE(IsPlayerHeard()) << "the microphone is off at first";
  EXPECT_FALSE(indicator.isOn);
  main.EnableAudioStream(true);
  EXPECT_TRUE(IsPlayerHeard());
  EXPECT_TRUE(indicator.isOn);
  EXPECT_EQ(main.BroadcastingChannel(), me.Channel());
  me.Block(true);
  EXPECT_FALSE(IsPlayerHeard());
  // Asking for the microphone while blocked must not lift the block. After Block(false) the player
  // is heard with no further call, so the wish outlasts the block.
  main.EnableAudioStream(true);
  EXPECT_FALSE(IsPlayerHeard()) << "he may not";
  me.Block(false);
  EXPECT_TRUE(IsPlayerHeard());
  me.Channel()->Rejoin();
  EXPECT_TRUE(IsPlayerHeard()) << "after he has come back";
  // An inactive avatar carries no voice. Activating it again is enough to bring the voice back.
  me.Owner().SetActive(false);
  EXPECT_FALSE(IsPlayerHeard());
  me.Owner().SetActive(true);
  EXPECT_TRUE(IsPlayerHeard());
}

TEST_F(SpatialVoices, AnAvatarOfAnotherThatClaimsToSpeakAsThePlayerDoesNotSilenceHim) {
  AddAvatar("Me", true);
  const auto mine = AgoraMainBehaviour::DeviceProcessUID();
  other.engine.JoinChannelEx("", {std::to_string(mine), 7}, kListening);
  AgoraMainBehaviour::instance->EnableAudioStream(true);
  // An assertion, since the checks with the ghost mean nothing if the player was not heard before
  // it.
  ASSERT_TRUE(IsPlayerHeard());
  auto& ghost = AddAvatar("Me before the connection was lost", false);
  // An avatar that is not his now has the player's own number. Neither its presence nor its
  // destruction may close the channel over which he speaks.
  ghost.UID = mine;
  EXPECT_TRUE(IsPlayerHeard());
  engine::Destroy(&ghost.Owner());
  EXPECT_TRUE(IsPlayerHeard());
}

TEST_F(SpatialVoices, WhoComesBackBeforeHisOldAvatarHasGoneIsHeard) {
  other.engine.JoinChannelEx("", {"7", 7}, kSpeaking);
  auto& before = AddAvatar("Other", false);
  before.UID = 7;
  Live(1);
  auto& again = AddAvatar("Other again", false);
  again.UID = 7;
  Live(1);
  // The older of two avatars with the same UID goes. The channel has to stay open for the newer
  // one, which must also be the one found by UID from now on.
  engine::Destroy(&before.Owner());
  EXPECT_GT(Loudness(), 0.1f);
  EXPECT_EQ(AgoraSpatialAudioChat::instance->GetSpeakerByUID(7), &again);
}

TEST_F(SpatialVoices, AnAvatarThatClaimsToSpeakAsAThirdDoesNotSilenceHim) {
  other.engine.JoinChannelEx("", {"7", 7}, kSpeaking);
  auto& third = AddAvatar("Third", false);
  third.UID = 7;
  Live(1);
  // A Ref and not a plain pointer, so that the check at the end can tell whether the channel still
  // exists.
  const engine::Ref channel = third.Channel();
  auto& claimant = AddAvatar("Claimant", false);
  // So far away, the claimant would make the voice inaudible if it were placed there. Hearing it
  // proves that it still comes from the third, who stands at the origin with the listener.
  claimant.GetTransform().SetPosition({100, 0, 0});
  claimant.UID = 7;
  EXPECT_GT(Loudness(), 0.1f);
  claimant.UID = 8;
  EXPECT_GT(Loudness(), 0.1f) << "when it gives the claim up";
  claimant.UID = 7;
  // Six frames or so, so that the claim has taken effect before its avatar is destroyed.
  Live(0.1);
  engine::Destroy(&claimant.Owner());
  Live(0.1);
  EXPECT_TRUE(channel && channel->InChannel()) << "nor when it goes";
  EXPECT_EQ(AgoraSpatialAudioChat::instance->GetSpeakerByUID(7), &third);
  // The claimant had 8 only for a while, so nothing may be left under that number.
  EXPECT_EQ(AgoraSpatialAudioChat::instance->GetSpeakerByUID(8), nullptr);
}

TEST_F(SpatialVoices, AnAvatarThatClaimedToSpeakAsAThirdBeforeHeCameDoesNotSilenceHim) {
  other.engine.JoinChannelEx("", {"7", 7}, kSpeaking);
  auto& claimant = AddAvatar("Claimant", false);
  claimant.GetTransform().SetPosition({100, 0, 0});
  claimant.UID = 7;
  // The claimant is the only avatar with this UID so far, and the voice is placed with it, out of
  // earshot.
  EXPECT_EQ(Loudness(), 0);
  auto& third = AddAvatar("Third", false);
  third.UID = 7;
  EXPECT_GT(Loudness(), 0.1f);
  // Moving the third away silences the voice, which shows that it follows him and is not merely
  // played without regard to place.
  third.GetTransform().SetPosition({100, 0, 0});
  EXPECT_EQ(Loudness(), 0) << "he has gone away";
}

TEST_F(SpatialVoices, AnAvatarThatVanishesWhileItJoinsLeavesNoVoiceBehind) {
  other.engine.JoinChannelEx("", {"7", 7}, kSpeaking);
  auto& avatar = AddAvatar("Other", false);
  avatar.UID = 7;
  // Two frames bring the channel to joining but not yet to joined. The assertion makes sure that
  // the avatar vanishes in just that gap.
  world.Frames(2);
  ASSERT_TRUE(avatar.Channel()->IsJoining());
  engine::Destroy(&avatar.Owner());
  Live(1);
  EXPECT_EQ(Loudness(), 0);
  EXPECT_EQ(ZevAgoraChannelManager::Find("7"), nullptr);
}

TEST_F(SpatialVoices, CarrySoundOfTheProgramsOwnThoughTheMicrophoneIsOff) {
  auto& main = *AgoraMainBehaviour::instance;
  auto& track = main.Owner().Add<AgoraCustomAudioTrackController>();
  // Put in the place of the template's own controller before the avatar is added.
  main.customAudioTrackController = &track;
  AddAvatar("Me", true);
  const RtcConnection mine{std::to_string(AgoraMainBehaviour::DeviceProcessUID()), 7};
  other.engine.JoinChannelEx("", mine, kListening);
  Live(2);
  other.TakePeak();

  // Spins in real time without running frames, so it ends only if another thread empties the
  // queue. What is left below 4800 bytes goes out during the Live that follows.
  const auto untilPushed = [&] {  // by a thread of its own
    while (track.WaitingOctets() >= 4800) std::this_thread::yield();
  };

  auto said = Sentence(24000).samples;
  // 20000 samples at 24000 a second are 0.83 s, so the sound is over well before the silence is
  // checked.
  said.resize(20000);
  track.SendPcmAudio(engine::PcmEncoder::Encode(said), 24000, 1);
  untilPushed();
  Live(1);
  EXPECT_GT(other.TakePeak(), 0.1f);
  // The half second lets the tail arrive, and its peak is discarded. After that the silence must
  // be exact.
  Live(0.5);
  other.TakePeak();
  Live(0.5);
  EXPECT_EQ(other.TakePeak(), 0);

  // Now frames do the pushing, so Live is used in place of untilPushed, which runs no frame and
  // would wait for ever.
  track.SetPushingInMainThread(true);
  track.SendPcmAudio(engine::PcmEncoder::Encode(said), 24000, 1);
  Live(1);
  EXPECT_GT(other.TakePeak(), 0.1f);
  track.SetPushingInMainThread(false);
  Live(0.5);
  other.TakePeak();

  auto& player = SceneObject::Make("Player");
  auto& source = player.Add<engine::AudioSource>();
  // The sender sits on the same object as the source, and what the source plays goes to the other
  // through the track.
  player.Add<AudioSourceSender>();
  Live(0.1);
  source.PlayOneShot(&engine::AudioClip::Make("Sentence", Sentence()));
  Live(0.5);
  untilPushed();
  Live(0.5);
  EXPECT_GT(other.TakePeak(), 0.1f);

  track.SetEnabled(false);
  EXPECT_EQ(track.GetCustomAudioTrackId(), 0);
  track.SendPcmAudio(std::string(96000, 'x'), 48000, 1);
  track.SetEnabled(true);
  EXPECT_EQ(track.WaitingOctets(), 0) << "what comes while it is off is lost";
  // The queue is empty and takes 96000 bytes, a second of 48000 samples of two bytes. Of 100000,
  // the last 4000 are dropped with a warning.
  track.SendPcmAudio(std::string(100000, 'x'), 48000, 1);
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              testing::Contains(testing::HasSubstr("dropping 4000 bytes")));
}

TEST_F(SpatialVoices, CarryThePlayersAssistantUnlessThatOfTheSpaceSpeaksOrHeIsMuted) {
  auto& main = *AgoraMainBehaviour::instance;
  AddAvatar("Me", true);
  const std::string mine = std::to_string(AgoraMainBehaviour::DeviceProcessUID());
  other.engine.JoinChannelEx("", {mine, 7}, kListening);
  // Both senders feed the player's one track. Only isOfSpace tells them apart.
  auto& own = world.Add<AudioSourceSender>("Own");
  auto& ofSpace = world.Add<AudioSourceSender>("Guide");
  ofSpace.isOfSpace = true;
  Live(2);
  const auto say = [](AudioSourceSender& sender, float loudness) {
    // 6000 samples at 24000 a second last 0.25 s, just the time that passes between pieces, so the
    // sound neither breaks off nor piles up.
    sender.SendPCMAudio(engine::PcmEncoder::Encode(std::vector<float>(6000, loudness)), 24000, 1);
  };
  const auto heard = [&](std::initializer_list<AudioSourceSender*> senders) {
    other.TakePeak();
    for (int piece = 0; piece < 6; ++piece) {
      // The loudness marks the sender: a peak near 0.2 is read as "own", one near 0.8 as
      // "space's", with the borders at 0.1 and 0.5.
      for (auto* sender : senders) say(*sender, sender == &own ? 0.2f : 0.8f);
      Live(0.25);
    }
    const float peak = other.TakePeak();
    // Lets the sound run out after the peak is taken, so that the next round does not hear this
    // one.
    Live(1);
    return peak < 0.1f ? "nobody" : peak < 0.5f ? "own" : "space's";
  };
  EXPECT_STREQ(heard({&own}), "own");
  EXPECT_STREQ(heard({&ofSpace}), "space's") << "though the other is still there";
  EXPECT_STREQ(heard({&own}), "own");
  EXPECT_STREQ(heard({&own, &ofSpace}), "space's");
  // The block holds for the player's own assistant and not for that of the space, which goes on
  // through the same channel.
  main.BlockLocalAudioStream(true);
  Live(0.1);
  EXPECT_STREQ(heard({&own}), "nobody");
  EXPECT_STREQ(heard({&ofSpace}), "space's");
  main.BlockLocalAudioStream(false);
  Live(0.1);
  EXPECT_STREQ(heard({&own}), "own");
}

TEST_F(SpatialVoices, WhatBeginsAfterAPauseIsHeardAtOnceHoweverManySourcesAreSent) {
  AddAvatar("Me", true);
  const std::string mine = std::to_string(AgoraMainBehaviour::DeviceProcessUID());
  other.engine.JoinChannelEx("", {mine, 7}, kListening);
  std::vector<engine::AudioSource*> radios;
  for (int i = 0; i < 3; ++i) {
    radios.push_back(&world.Add<engine::AudioSource>("Radio"));
    radios.back()->Owner().Add<AudioSourceSender>();
  }
  // A long pause with three idle senders. None of them may build up a delay that would push the
  // sentence out of the second in which it is looked for.
  Live(6);
  for (auto* radio : radios) {
    other.TakePeak();
    radio->PlayOneShot(&engine::AudioClip::Make("Sentence", Sentence()));
    Live(1);
    EXPECT_GT(other.TakePeak(), 0.1f);
    // Lets the sentence end, so that the next radio too begins after a pause.
    Live(2);
  }
}

TEST_F(SpatialVoices, TheProgramsOwnSoundTellsWhatItLeavesOut) {
  auto& track = *AgoraMainBehaviour::instance->customAudioTrackController;
  Call(track, "debugLog", true);
  // Without a thread that empties the queue, nothing is taken from it between calls, and the
  // checks on the full queue do not depend on timing.
  track.SetPushingInMainThread(true);
  AddAvatar("Me", true);
  Live(0.5);
  constexpr int kMost = std::numeric_limits<int>::max();
  // Formats that can't be used, two of them with a size for a second that overflows an int. Each
  // must be refused without leaving a byte in the queue.
  for (const auto& [rate, channels] : {std::pair{kMost, kMost}, {48000, kMost}, {1, 1}, {-1, 0}}) {
    track.SetAudioParams(rate, channels);
    track.SendPcmAudio(std::string(96000, 'x'), rate, channels);
    EXPECT_EQ(track.WaitingOctets(), 0);
  }
  track.SendPcmAudio(std::string(96000, 'x'), 48000, 1);
  // The line before has filled the queue to its 96000 bytes, so these two no longer fit and cause
  // "Audio buffer full".
  track.SendPcmAudio("xx", 48000, 1);
  Live(0.5);
  for (const char* line : {"Audio buffer full", "Pushed 1 second of audio with 48000Hz, 1 chan"}) {
    EXPECT_THAT(world.lines.Texts(), testing::Contains(testing::HasSubstr(line)).Times(1));
  }
}

TEST_F(SpatialVoices, ANewOwnerTakesOverTheEngine) {
  // The variable does not get in the way of the namespace: before "::" only namespaces, types and
  // templates are looked up.
  auto* engine = AgoraMainBehaviour::RtcEngine();
  auto& next = world.Add<AgoraMainBehaviour>("Next");
  Live(0.1);
  EXPECT_EQ(AgoraMainBehaviour::instance, &next);
  // The same engine as before, taken over and not made anew. It ends with the owner that has it
  // now.
  EXPECT_EQ(AgoraMainBehaviour::RtcEngine(), engine);
  engine::DestroyNow(&next.Owner());
  EXPECT_EQ(AgoraMainBehaviour::RtcEngine(), nullptr);
  // The fixture's destructor destroys the owner of AgoraMainBehaviour::instance, so there has to
  // be one again.
  world.Add<AgoraMainBehaviour>("Last");
}

TEST_F(SpatialVoices, AControlSwitchesTheMicrophoneAndShowsWhetherItIsOn) {
  auto& main = *AgoraMainBehaviour::instance;
  auto& control = world.Add<MicUI>();
  control.agoraMainBehaviour = &main;
  control.redMute = &SceneObject::Make("Muted");
  control.button = &SceneObject::Make("Button", nullptr).Add<engine::Button>();
  main.OnLocalAudioEnabled.Add(&control, &MicUI::UpdateMicUseState);
  main.OnLocalAudioStreamBlocked.Add(&control, &MicUI::UpdateMicBlockState);

  control.ToggleAgoraMic();
  EXPECT_FALSE(main.IsLocalAudioMuted());
  EXPECT_FALSE(control.redMute->IsActive());
  // Blocking shows the mark and takes the button away. Lifting the block gives back only the
  // button, and the microphone stays off until it is pressed.
  main.BlockLocalAudioStream(true);
  EXPECT_TRUE(control.redMute->IsActive());
  EXPECT_FALSE(control.button->interactable);
  main.BlockLocalAudioStream(false);
  EXPECT_TRUE(control.button->interactable);
  EXPECT_TRUE(control.redMute->IsActive()) << "he has not pressed it since";

  control.missing = &SceneObject::Make("Missing");
  control.missing->SetActive(false);
  main.onLocalAudioFailed.Add(&control, &MicUI::UpdateMicMissingState);
  AddAvatar("Me", true);
  // Switches the microphone on again, so that it is in use while its device comes and goes.
  control.ToggleAgoraMic();
  for (const bool isThere : {true, false, true}) {
    // Taking the device away first makes each round a real change, even the first, in which it is
    // only replaced.
    engine::Microphone::RemoveStandIn("Sentence");
    if (isThere) engine::Microphone::AddStandIn("Sentence", Sentence());
    Live(2);
    EXPECT_EQ(control.missing->IsActive(), !isThere);
  }
}

TEST_F(SpatialVoices, ThePlayerChoosesHisMicrophoneAndHowGoodVoicesAre) {
  engine::RegisterUiTypes();
  engine::Microphone::AddStandIn("Another", Sentence());
  engine::Copy(*engine::Template("templates/Devices")).SetActive(true);
  world.Frames();
  const auto choice = [](const char* name) {
    return engine::Scenes::FindObject(name)->Get<engine::Dropdown>();
  };
  EXPECT_EQ(choice("ChooseMicrophone")->options[1], "Another");
  choice("ChooseMicrophone")->SetValue(1);
  choice("ChooseProfile")->SetValue(AUDIO_PROFILE_IOT);
  // A position in the list. The call that it must lead to is AUDIO_SCENARIO_CHORUS, as the log
  // shows below.
  choice("ChooseScenario")->SetValue(3);
  const auto lines = world.lines.Texts();
  for (const char* call : {"SetRecordingDevice(Another)", "SetAudioProfile(AUDIO_PROFILE_IOT)",
                           "SetAudioScenario(AUDIO_SCENARIO_CHORUS)"}) {
    EXPECT_THAT(lines, testing::Contains(testing::HasSubstr(call)));
  }
  AddAvatar("Me", true);
  other.engine.JoinChannelEx("", {std::to_string(AgoraMainBehaviour::DeviceProcessUID()), 7},
                             kListening);
  AgoraMainBehaviour::instance->EnableAudioStream(true);
  Live(2);
  EXPECT_GT(other.TakePeak(), 0.05f);

  // The choices have to outlive the owner for whom they were made. The next one starts with the
  // same profile and scenario and sets the microphone itself, hence the second identical line in
  // the log.
  engine::DestroyNow(&AgoraMainBehaviour::instance->Owner());
  const auto& inNextSpace = world.Add<AgoraMainBehaviour>();
  EXPECT_EQ(inNextSpace.defaultAudioProfile, AUDIO_PROFILE_IOT);
  EXPECT_EQ(inNextSpace.defaultAudioScenario, AUDIO_SCENARIO_CHORUS);
  EXPECT_EQ(std::ranges::count(world.lines.Texts(), "[RtcEngineEx] SetRecordingDevice(Another)"),
            2);
}

TEST_F(SpatialVoices, ChoicesOfDevicesWaitForTheOwnerAndSayWhenThereIsNone) {
  engine::RegisterUiTypes();
  // The dropdowns are made while there is no owner, so they have to wait for one. Until then the
  // list says that there is no microphone, though "Sentence" exists.
  engine::DestroyNow(&AgoraMainBehaviour::instance->Owner());
  engine::Copy(*engine::Template("templates/Devices")).SetActive(true);
  Build(R"([{"name": "Bare", "components": [
    {"type": "Dropdown"}, {"type": "AgoraAudioScenarioDropdown"}]}])");
  world.Frames(2);
  auto& microphones = On<engine::Dropdown>("ChooseMicrophone");
  EXPECT_EQ(microphones.caption->text, "There is no microphone");
  EXPECT_EQ(On<engine::Dropdown>("Bare").options.size(), 6);

  auto& main = world.Add<AgoraMainBehaviour>();
  world.Frames(2);
  EXPECT_EQ(microphones.caption->text, "Sentence");
  engine::Microphone::AddStandIn("Another", Sentence());
  engine::Microphone::AddStandIn("Monitor of the loudspeakers", Sentence());
  // Both devices came after the list was filled. UpdateDevices fills it again and leaves out the
  // monitor, which is no microphone.
  Call(On<DeviceSelector>("ChooseMicrophone"), "UpdateDevices");
  EXPECT_THAT(microphones.options, testing::Not(testing::Contains(testing::HasSubstr("Monitor"))));
  // The same operation takes a position or a name when called by name.
  Call(main, "SetCurrentRecordingDevice", 1);
  EXPECT_EQ(main.devicesManager()->AudioDevices.currentName, "Another");
  Call(main, "SetCurrentRecordingDevice", "Sentence");
  EXPECT_EQ(main.devicesManager()->AudioDevices.currentName, "Sentence");

  Call(On<AgoraAudioScenarioDropdown>("Bare"), "SetAudioScenario", 1);
  On<engine::Dropdown>("Bare").SetValue(5);
  // Exactly these two errors in this order, so anything else that the test logs as an error fails
  // it too.
  EXPECT_THAT(
      world.lines.Texts(engine::LogLevel::Error),
      testing::ElementsAre("[AgoraAudioScenarioDropdown] SetAudioScenario invalid scenarioIndex 1",
                           "[AgoraAudioScenarioDropdown] SetAudioScenario failed"));
}

TEST_F(SpatialVoices, AnObjectLearnsWhoThePlayerIsInTheRoom) {
  auto& object = world.Add<ZevAgoraSpeakerUID>();
  // Called once, before the room is joined. The number is 0 until then and has to arrive later
  // without another call.
  object.UpdateUID();
  Live(0.5);
  EXPECT_EQ(object.UID, 0);
  AgoraMainBehaviour::instance->Owner().Get<ZevAgoraManager>()->roomInstanceChannel->JoinChannel();
  Live(1.5);
  EXPECT_EQ(object.UID, AgoraMainBehaviour::DeviceProcessUID());
}

TEST_F(SpatialVoices, DevelopersSeeWhatHappensInTheChannels) {
  engine::RegisterUiTypes();
  engine::Screen::Set(1000, 500);
  engine::TestDevices devices;
  auto& main = *AgoraMainBehaviour::instance;
  other.engine.JoinChannelEx("", other.hall, kSpeaking);
  engine::Types::Call(main, "JoinChannelByName", {std::string("hall"), false});
  Live(0.5);
  // Joins the texts of all labels on all canvases with "|", which lets a check also say which
  // labels follow one another.
  const auto shown = [&] {
    world.Frames(2);
    std::string all;
    for (const auto* canvas : engine::Canvas::All()) {
      for (const auto& each : canvas->Graphics()) {
        if (const auto* label = dynamic_cast<engine::Label*>(each.graphic))
          all += label->text + "|";
      }
    }
    return all;
  };
  EXPECT_EQ(shown(), "");
  main.Owner().Get<ZevAgoraManager>()->ToggleDebug();
  EXPECT_THAT(shown(), testing::HasSubstr("► hall [Connected] 2 users|"));
  // Clicks downwards in steps of 8, at most 25 times from 500 to 308, until the entry opens. It
  // must stop right then, as another click on it could close it.
  for (float y = 500; y > 300 && !testing::Value(shown(), testing::HasSubstr("▼ hall")); y -= 8) {
    devices.mouse.MoveTo({100, y});
    devices.mouse.Press(engine::MouseButton::Left);
    world.Frames();
    devices.mouse.Release(engine::MouseButton::Left);
  }
  EXPECT_THAT(shown(),
              testing::HasSubstr(
                  "[YOU]  NotPublishing CLIENT_ROLE_AUDIENCE|   * 7 CONNECTION_STATE_CONNECTED|"));
  main.devicesManager()->UpdateAudioRecordingDevices();
  main.SetCurrentRecordingDevice(0);
  EXPECT_THAT(shown(), testing::HasSubstr("|Sentence default|"));
}

}  // namespace
}  // namespace zevrin::voice
