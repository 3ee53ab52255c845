/*
 * Makes the voice components known to the engine's Types, together with the properties and methods
 * that can be reached by name. RegisterVoiceTypes() does it in one pass: first the types that bear
 * on who is heard and seen, then the keys of the player's choices and the frame step of the voice
 * engine, and last the types added while a ForSpaces object exists. The order therefore matters,
 * as the place of a type decides in which of the two groups it is added.
 */
#include "voice/VoiceTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraPlaybackBehaviour.h"
#include "voice/AgoraPlaybackFrameReceiver.h"
#include "voice/AgoraSpatialAudioChat.h"
#include "voice/AgoraSpatialSpeaker.h"
#include "voice/AudioSettingDropdowns.h"
#include "voice/AudioSourceSender.h"
#include "voice/Choices.h"
#include "voice/DeviceSelector.h"
#include "voice/MicUI.h"
#include "voice/StreamingUI.h"
#include "voice/WaveformVisualizer.h"
#include "voice/ZevAgoraChannelName.h"
#include "voice/ZevAgoraManager.h"
#include "voice/ZevAgoraPersonalVideoManager.h"
#include "voice/ZevAgoraRemoteClientListener.h"
#include "voice/ZevAgoraSingleVideoManager.h"
#include "voice/ZevAgoraSpatialChatZone.h"
#include "voice/ZevAgoraSpeakerUID.h"
#include "voice/ZevAgoraVideoManager.h"

namespace zevrin::voice {

using engine::Types;

namespace {

// JoinChannel, LeaveChannel and SetCurrentRecordingDevice are overloaded, so a bare pointer to one
// of them would be ambiguous. The aliases name the signatures, and the casts below pick one
// overload each.
void RegisterEngineOwner() {
  using Main = AgoraMainBehaviour;
  using Plain = void (Main::*)();
  using ByText = void (Main::*)(const std::string&);
  using ByIndex = void (Main::*)(int);
  // Both overloads of a method are added under one name, once for each signature. The strings
  // stand apart from the C++ names: renaming a member here leaves its string as it was, while
  // changing a string breaks whoever uses it. devicesManager is given without a setter, whereas
  // enableAudioStreamOnJoin is written through SetEnableAudioStreamOnJoin().
  Types::Add<Main>()
      .Property<&Main::devicesManager>("devicesManager")
      .Property<&Main::EnableAudioStreamOnJoin, &Main::SetEnableAudioStreamOnJoin>(
          "enableAudioStreamOnJoin")
      .Method<static_cast<Plain>(&Main::JoinChannel)>("JoinChannel")
      .Method<static_cast<ByText>(&Main::JoinChannel)>("JoinChannel")
      .Method<static_cast<Plain>(&Main::LeaveChannel)>("LeaveChannel")
      .Method<static_cast<ByText>(&Main::LeaveChannel)>("LeaveChannel")
      .Method<static_cast<ByText>(&Main::SetCurrentRecordingDevice)>("SetCurrentRecordingDevice")
      .Method<static_cast<ByIndex>(&Main::SetCurrentRecordingDevice)>("SetCurrentRecordingDevice")
      .Method<&Main::JoinChannelByName>("JoinChannelByName", {"name", "forceBroadcasting"}, {true})
      .Method<&Main::CreateChannelByName>("CreateChannelByName")
      .Method<&Main::GetOrCreateChannelByName>("GetOrCreateChannelByName")
      .Method<&Main::SetChannelName>("SetChannelName")
      .Method<&Main::ChangeBroadcastingChannel>("ChangeBroadcastingChannel")
      .Method<&Main::UpdateAudioBroadcastingChannelMute>("UpdateAudioBroadcastingChannelMute")
      .Method<&Main::IsConnected>("IsConnected")
      .Method<&Main::GetCurrentUID>("GetCurrentUID")
      .Method<&Main::IsMine>("IsMine")
      .Method<&Main::IsStreamingAudioToAnyChannel>("IsStreamingAudioToAnyChannel")
      .Method<&Main::IsPublishingToAnyChannel>("IsPublishingToAnyChannel");
}

}  // namespace

void RegisterVoiceTypes() {
  // Whoever has one of these decides who is heard and seen.
  Types::Add<AudioSourceSender>();
  // Types without further calls add no properties or methods in this place; whatever is to be
  // reached by name has to be chained on, as for the channel manager below.
  Types::Add<ZevAgoraRemoteClient>();
  Types::Add<ZevAgoraRemoteClientListener>();
  Types::Add<AgoraPlaybackBehaviour>();
  Types::Add<AgoraPlaybackFrameReceiver>();
  Types::Add<ZevAgoraChannelName>();
  Types::Add<ZevAgoraSpeakerUID>();
  Types::Add<ZevAgoraSingleVideoManager>();
  Types::Add<ZevAgoraVideoManager>();
  RegisterEngineOwner();
  using Channel = ZevAgoraChannelManager;
  // Writing either property calls a method of the channel: WantsToShareScreen goes through
  // EnableScreenSharing(), and publishScreenCaptureAudio through SetPublishScreenCaptureAudio().
  Types::Add<Channel>()
      .Property<&Channel::WantsToShareScreen, &Channel::EnableScreenSharing>("WantsToShareScreen")
      .Property<&Channel::PublishScreenCaptureAudio, &Channel::SetPublishScreenCaptureAudio>(
          "publishScreenCaptureAudio");
  Types::Add<AgoraSpatialAudioChat>();
  using Track = AgoraCustomAudioTrackController;
  // The method's name differs from its string: a call of SendPcmAudio ends up in SendSamples(), so
  // a search for the former finds no such method here.
  Types::Add<Track>()
      .Property<&Track::PushingInMainThread, &Track::SetPushingInMainThread>("PushingInMainThread")
      .Method<&Track::SendSamples>("SendPcmAudio");
  Types::Add<AgoraAudioFrameObserver>();
  Types::Add<AgoraMicrophone>();
  Types::Add<MicUI>();
  Types::Add<StreamingUI>();
  Types::Add<AgoraDevicesManager>();
  Types::Add<AgoraAudioDeviceSelector>();
  Types::Add<AgoraVideoDeviceSelector>();
  Types::Add<AgoraAudioProfileDropdown>();
  Types::Add<AgoraAudioScenarioDropdown>();
  Types::Add<ZevAgoraManager>();
  // These are the keys under which the player's choices are kept. The list is written out by hand,
  // so a key added to choices has to be added here as well to be reserved.
  for (const auto* choice :
       {choices::kMicrophone, choices::kCamera, choices::kProfile, choices::kScenario}) {
    engine::Preferences::Reserve(choice);
  }
  rtc::RtcEngineEx::AddFrameStep();

  // It lives until the function returns, so each type from here on is added while it exists.
  // Moving a type across this line, or this line itself, changes what is added under it; a new
  // type that decides who is heard or seen belongs above.
  const engine::ForSpaces rest;
  // The only type in this function that is marked OnlyLent(). Its three properties are written
  // through setters, so that a change by name takes the same way as one in C++.
  Types::Add<AgoraSpatialSpeaker>()
      .OnlyLent()
      .Property<&AgoraSpatialSpeaker::IsMine, &AgoraSpatialSpeaker::SetIsMine>("isMine")
      .Property<&AgoraSpatialSpeaker::IsAllowedToJoinPersonalChannel,
                &AgoraSpatialSpeaker::AllowJoinPersonalChannel>("isAllowedToJoinPersonalChannel")
      .Property<&AgoraSpatialSpeaker::GainMultiplier, &AgoraSpatialSpeaker::SetGainMultiplier>(
          "gainMultiplier");
  Types::Add<ZevAgoraSpatialChatZone>();
  Types::Add<WaveformAnalyzer>()
      .Property<&WaveformAnalyzer::SampleRate, &WaveformAnalyzer::SetSampleRate>("sampleRate");
  Types::Add<WaveformVisualizer>();
  Types::Add<VideoSurface>();
  Types::Add<VideoSurfaceExt>();
  using Personal = ZevAgoraPersonalVideoManager;
  // SetupForChannel() takes either a number or a text. Each cast picks one overload, and both
  // share one name, so a caller by name can use either kind of argument.
  Types::Add<Personal>()
      .Method<static_cast<void (Personal::*)(std::uint32_t)>(&Personal::SetupForChannel)>(
          "SetupForChannel")
      .Method<static_cast<void (Personal::*)(const std::string&)>(&Personal::SetupForChannel)>(
          "SetupForChannel");
}

}  // namespace zevrin::voice
