#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "rooms/QuellinRoomControl.h"

namespace zevrin::rooms {

/// A player in the moderators' list, with what can be done to him.
class PlayerLabel : public engine::Component {
 public:
  engine::Ref<engine::Label> playerNameText;
  engine::Ref<engine::Toggle> muteToggle;  // shows whether he is muted
  engine::Ref<engine::Button> muteButton, kickButton;
  engine::Ref<QuellinPawn> quellinPawn;
  std::string playerName;

  void SetPlayerName(const std::string& name);
  void Kick();
  void MuteToggle();
  void Mute(bool newValue);

 protected:
  void WhenCreated() override;
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(PlayerLabel, (),
                      (playerNameText, muteToggle, muteButton, kickButton, quellinPawn, playerName,
                       SetPlayerName, Kick, MuteToggle, Mute))

/// The moderators' list of players: a copy of the template for each.
class QuellinRoomControlUI : public engine::Component {
 public:
  engine::Ref<QuellinRoomControl> roomControl;  // none: the nearest from its object upwards
  engine::Ref<engine::SceneObject> playerLabelTemplate;
  engine::Event<bool> OnAlone;    // whether there is nobody to list
  engine::Event<bool> OnAudible;  // whether somebody is listed who can be muted
  engine::Event<bool> OnMuted;    // whether somebody is listed who is muted

  void MuteAll(bool isMuted);
  void KickAll();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void ShowPlayers(const QuellinRoomControl::Infos& players);
  bool IsAnyMuted(bool isMuted) const;
  PlayerLabel& AddLabel();
  std::vector<engine::Ref<QuellinPawn>> Pawns() const;

  engine::OrderedMap<std::uint32_t, engine::Ref<PlayerLabel>> playerLabels_;  // by clientId
};
BOOST_DESCRIBE_STRUCT(QuellinRoomControlUI, (),
                      (roomControl, playerLabelTemplate, OnAlone, OnAudible, OnMuted, MuteAll,
                       KickAll))

}  // namespace zevrin::rooms
