#pragma once
#include <map>
#include <string>
#include <vector>

#include "content/scripting/PlatformTriggers.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/meetups/ModeratorPanels.h"
#include "session/ProfileRequests.h"
#include "voice/AgoraSpatialSpeaker.h"

// What stands behind the moderator's panels. They only inform: players are muted and removed by
// the QuellinRoomControl.

namespace zevrin::rooms::meetups {

/// What goes for a room.
struct MetaspaceSettings {
  bool IsGlobalAudioChat = true;
  bool IsGlobalTextChat = true;
  std::string RoomMetaspace = "ZevRin";
  bool Is3DSound = true;
  std::map<std::string, PlayerMetaspaceSettings> Players;  // by id
};

struct NetworkPawn {};

struct ModerationPlayerInfo {
  NetworkPawn networkPawn;
  engine::Ref<voice::AgoraSpatialSpeaker> AgoraSpeaker;
  std::string PhotonNickName = "Unknown";
  std::string PhotonUserId = "Unknown";
};

/// Keeps a ModeratorUI up to date, and opens it for those who are more than participants.
class ModerationHandler : public engine::Component {
 public:
  engine::Event<> onMenuON, onMenuOFF;
  engine::Ref<ModeratorUI> moderatorUI;

  void SetRights(MeetupRights meetupRights);
  void SwitchModeratorUI();

  /// Lists the players once a second from now on, for as long as the bridge is connected.
  void OnConnectedToRoom(const std::string& roomName);
  void OnDisconnectedListener();
  void OnJoinedRoom();

  /// Those whose connection has an object, by its name; and the others' avatars.
  void UpdatePlayersList();
  void UpdatePlayerUI(const std::string& playerId) { ShowPlayer(playerId, playerId); }
  void UpdateGlobalUI();

  // Scenes may call these; they have no effect.
  void RefreshRoomProperties() {}
  void SetupPlayerUI(const std::string& /*playerId*/) {}
  void EnableAudioChat(bool) {}
  void EnableTextChat(bool) {}
  void Set2DSound() {}
  void Set3DSound() {}
  void SetAllPlayersAudio(voice::AudioType) {}
  void EnablePlayerAudioChat(const ModerationPlayerInfo&, bool) {}
  void EnablePlayerTextChat(const ModerationPlayerInfo&, bool) {}
  void MutePlayerAudio(const ModerationPlayerInfo&, bool) {}
  void MutePlayerText(const ModerationPlayerInfo&, bool) {}
  void AskPlayerLeaveRoom(const ModerationPlayerInfo&) {}
  void KickPlayer(const ModerationPlayerInfo&) {}
  void SetSinglePlayerAudio(const ModerationPlayerInfo&, voice::AudioType) {}

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine WaitForLauncher();
  engine::Routine PollRoom();
  void ShowPlayer(const std::string& playerId, const std::string& name);

  MetaspaceSettings roomSettings_;
  std::map<std::string, std::string> listed_;  // names by id
  MeetupRights rights_ = MeetupRights::PARTICIPANT;
  bool isModeratorUIActive_ = false;
  engine::RunningRoutine wait_, poll_;
};
BOOST_DESCRIBE_STRUCT(ModerationHandler, (),
                      (onMenuON, onMenuOFF, moderatorUI, SetRights, SwitchModeratorUI,
                       OnConnectedToRoom, OnDisconnectedListener, OnJoinedRoom, UpdatePlayersList,
                       UpdatePlayerUI, UpdateGlobalUI, RefreshRoomProperties, SetupPlayerUI,
                       EnableAudioChat, EnableTextChat, Set2DSound, Set3DSound, SetAllPlayersAudio))

/// Holds the settings of the slimmer panel, and does nothing with them.
class NewModerationHandler : public engine::Component {
 public:
  engine::Event<> onMenuON, onMenuOFF;
  engine::Ref<NewModeratorUI> moderatorUI;
  MeetupRights _rights = MeetupRights::PARTICIPANT;
  bool IsKickRights = false;
  bool IsMuteRights = false;
};
BOOST_DESCRIBE_STRUCT(NewModerationHandler, (),
                      (onMenuON, onMenuOFF, moderatorUI, _rights, IsKickRights, IsMuteRights))

/// Is told what goes for a player, and does nothing with it.
class PlayerMetaspaceBehaviour : public engine::Component {
 public:
  void Setup(const MetaspaceSettings&) {}
  void SetAudioChat(bool) {}
  void SetTextChat(bool) {}
  void SetSound(bool /*is3d*/) {}
};
BOOST_DESCRIBE_STRUCT(PlayerMetaspaceBehaviour, (), (SetAudioChat, SetTextChat, SetSound))

class LauncherCheckIfAllAreMuted : public engine::Component {
 public:
  void LaunchCheckIfAllAreMuted() {
    engine::LogError("LaunchCheckIfAllAreMuted Not implemented", this);
  }
};
BOOST_DESCRIBE_STRUCT(LauncherCheckIfAllAreMuted, (), (LaunchCheckIfAllAreMuted))

/// Tells the scene when a profile arrives that is a moderator's.
class ModerationProfileHandler : public engine::Component {
 public:
  engine::Ref<session::GetProfileApiRequest> _getProfileApiRequest;
  engine::Event<> _isProfileYasModerationRights;
  /// Its event for phones is raised as well.
  engine::Ref<content::scripting::OnStartMobilePlatformTrigger> _onStartMobilePlatformTrigger;
  std::vector<std::string> moderatorEmails;  // to the letter

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnSuccess(const session::ProfileResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ModerationProfileHandler, (),
                      (_getProfileApiRequest, _isProfileYasModerationRights,
                       _onStartMobilePlatformTrigger, moderatorEmails))

}  // namespace zevrin::rooms::meetups
