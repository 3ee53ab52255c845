#include "voice/VoiceTypes.h"

#include <utility>

#include "engine/loop/Frame.h"
#include "engine/scene/Types.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraPlaybackBehaviour.h"
#include "voice/AgoraPlaybackFrameReceiver.h"
#include "voice/AgoraSpatialAudioChat.h"
#include "voice/AgoraSpatialSpeaker.h"
#include "voice/AudioSettingDropdowns.h"
#include "voice/AudioSourceSender.h"
#include "voice/DeviceSelector.h"
#include "voice/MicUI.h"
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

void RegisterVoiceTypes() {
  Types::Add<AgoraMainBehaviour>().Method<&AgoraMainBehaviour::JoinChannelByName>(
      "JoinChannelByName", {"name", "forceBroadcasting"}, {true});
  Types::Add<ZevAgoraChannelManager>();
  Types::Add<AgoraSpatialAudioChat>();
  Types::Add<AgoraSpatialSpeaker>()
      .Property<&AgoraSpatialSpeaker::IsMine, &AgoraSpatialSpeaker::SetIsMine>("isMine")
      .Property<&AgoraSpatialSpeaker::IsAllowedToJoinPersonalChannel,
                &AgoraSpatialSpeaker::AllowJoinPersonalChannel>("isAllowedToJoinPersonalChannel")
      .Property<&AgoraSpatialSpeaker::GainMultiplier, &AgoraSpatialSpeaker::SetGainMultiplier>(
          "gainMultiplier");
  Types::Add<ZevAgoraSpatialChatZone>();
  using Track = AgoraCustomAudioTrackController;
  Types::Add<Track>().Property<&Track::PushingInMainThread, &Track::SetPushingInMainThread>(
      "PushingInMainThread");
  Types::Add<AudioSourceSender>();
  Types::Add<AgoraAudioFrameObserver>();
  Types::Add<AgoraMicrophone>();
  Types::Add<WaveformAnalyzer>();
  Types::Add<ZevAgoraRemoteClient>();
  Types::Add<ZevAgoraRemoteClientListener>();
  Types::Add<AgoraPlaybackBehaviour>();
  Types::Add<AgoraPlaybackFrameReceiver>();
  Types::Add<ZevAgoraChannelName>();
  Types::Add<ZevAgoraSpeakerUID>();
  Types::Add<MicUI>();
  Types::Add<AgoraDevicesManager>();
  Types::Add<AgoraAudioDeviceSelector>();
  Types::Add<AgoraVideoDeviceSelector>();
  Types::Add<AgoraAudioProfileDropdown>();
  Types::Add<AgoraAudioScenarioDropdown>();
  Types::Add<WaveformVisualizer>();
  Types::Add<ZevAgoraManager>();
  Types::Add<VideoSurface>();
  Types::Add<ZevAgoraSingleVideoManager>();
  Types::Add<ZevAgoraVideoManager>();
  using Personal = ZevAgoraPersonalVideoManager;
  Types::Add<Personal>()
      .Method<static_cast<void (Personal::*)(std::uint32_t)>(&Personal::SetupForChannel)>(
          "SetupForChannel")
      .Method<static_cast<void (Personal::*)(const std::string&)>(&Personal::SetupForChannel)>(
          "SetupForChannel");
  static bool done = false;
  if (std::exchange(done, true)) return;
  engine::Frame::InsertAfter("Render", "Sound", {"Voice", RtcEngineEx::StepAll});
}

}  // namespace zevrin::voice
