/*
 * Declares the panels, the lines in them, and the settings that a line shows. ModeratorPanel owns
 * the map from ids to lines and does the adding and removing, while its two subclasses add typed
 * access and their own global controls. ModeratorLabel likewise holds what the lines share, and
 * leaves kick and mute to a virtual hook. Callers look up or add a player first, and then give his
 * line its actions. The references are set in the scene and are mostly used without a check.
 */
#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "ui/BasePanelUI.h"
#include "voice/AgoraSpatialAudioChat.h"

// Panels that show a moderator who is in the room: one with everything, and a slimmer, "New" one.

namespace zevrin::rooms::meetups {

// Both chats are off unless the caller says otherwise.
struct PlayerMetaspaceSettings {
  bool IsTextChat = false;
  bool IsAudioChat = false;
};

/// What the lines of both panels have. A control can be used once it has been given an action, and
/// keeps the first that it gets.
class ModeratorLabel : public ui::BasePanelUI {
 public:
  using Action = std::function<void()>;
  using ToggleAction = std::function<void(bool)>;

  // These three are needed in both kinds of line: WhenCreated uses the button and the toggle at
  // once, UpdateName the text.
  engine::Ref<engine::Label> playerNameText;
  engine::Ref<engine::Button> leaveButton;
  engine::Ref<engine::Toggle> audioChatToggle;

  void UpdateName(const std::string& playerName) { playerNameText->text = playerName; }
  void UpdateStatus(const PlayerMetaspaceSettings& settings);
  // An empty action is passed over, so a caller can give just the ones it has and add others in a
  // later call.
  void SetActions(const Action& leaveAction, const Action& kickAction, const Action& muteAction);
  void SetAudioChatAction(const ToggleAction& action);

  // The slot is the member that remembers the action; it must be the one that belongs to this
  // control, as it decides whether the control is taken.
  void SetupButton(engine::Button& button, const Action& action, Action& slot);
  void SetupToggle(engine::Toggle& toggle, const ToggleAction& action, ToggleAction& slot);

 protected:
  void WhenCreated() override;
  // Called by SetActions, so that a subclass with more buttons can connect them without the base
  // knowing of them.
  virtual void SetMoreActions(const Action& /*kickAction*/, const Action& /*muteAction*/) {}

 private:
  // Empty until an action has been set, and never replaced after that.
  Action leaveAction_;
  ToggleAction audioChatAction_;
};
// The calls that take a std::function are left out of this list; code has to make them.
BOOST_DESCRIBE_STRUCT(ModeratorLabel, (ui::BasePanelUI),
                      (playerNameText, leaveButton, audioChatToggle, UpdateName))

class NewPlayerModeratorLabel : public ModeratorLabel {};
BOOST_DESCRIBE_STRUCT(NewPlayerModeratorLabel, (ModeratorLabel), ())

class PlayerModeratorLabel : public ModeratorLabel {
 public:
  // UpdateStatus switches the object of masterClientText on or off, and doesn't change its words.
  engine::Ref<engine::Label> photonIdText, agoraIdText, masterClientText;
  engine::Ref<engine::Button> kickButton, muteButton;
  engine::Ref<engine::Toggle> textChatToggle;

  // Hides the base's version rather than overriding it: through a ModeratorLabel reference just
  // the audio toggle is set. ModeratorUI casts to this class for that reason.
  void UpdateStatus(const PlayerMetaspaceSettings& settings, bool isMasterClient);
  void SetAgoraIdText(const std::string& id) { agoraIdText->text = id; }
  void SetPhotonIdText(const std::string& id) { photonIdText->text = id; }
  void SetTextChatAction(const ToggleAction& action);

 protected:
  // Must call the base's version too, or the leave button and the audio toggle would not be set to
  // match their slots.
  void WhenCreated() override;
  void SetMoreActions(const Action& kickAction, const Action& muteAction) override;

 private:
  Action kickAction_, muteAction_;
  ToggleAction textChatAction_;
};
BOOST_DESCRIBE_STRUCT(PlayerModeratorLabel, (ModeratorLabel),
                      (photonIdText, agoraIdText, masterClientText, kickButton, muteButton,
                       textChatToggle, SetAgoraIdText, SetPhotonIdText))

/// What both panels have: a line for each player, by his id.
class ModeratorPanel : public ui::BasePanelUI {
 public:
  // New lines become children of this.
  engine::Ref<engine::Transform> playersHolder;
  // Needs a label of the kind that the panel casts to: PlayerModeratorLabel for ModeratorUI,
  // NewPlayerModeratorLabel for NewModeratorUI.
  engine::Ref<engine::SceneObject> playerLabelTemplate;

  /// A line that is nobody's yet.
  ModeratorLabel& CreatePlayerLabel();
  void RemovePlayer(const std::string& id);
  void ClearAll();

 protected:
  // Protected because it gives the base type; the subclasses offer it as their own kind of label.
  ModeratorLabel* Find(const std::string& id) const;
  /// None where he has one already.
  ModeratorLabel* Add(const std::string& id, const std::string& playerName);

 private:
  // Holds the lines made by Add. One that comes straight from CreatePlayerLabel isn't in it, so
  // RemovePlayer and ClearAll don't reach it.
  std::map<std::string, engine::Ref<ModeratorLabel>> players_;
};
BOOST_DESCRIBE_STRUCT(ModeratorPanel, (ui::BasePanelUI),
                      (playersHolder, playerLabelTemplate, RemovePlayer, ClearAll))

class ModeratorUI : public ModeratorPanel {
 public:
  engine::Ref<engine::Label> metaspaceText, audioTypeText;
  engine::Ref<engine::Toggle> globalAudioToggle, globalTextToggle;

  /// None for somebody who isn't listed.
  PlayerModeratorLabel* GetPlayer(const std::string& id) const;
  // Does nothing for an id that is listed, not even a change of name; to change a line, get it
  // with GetPlayer and update it.
  void AddPlayer(const std::string& id, const std::string& playerName,
                 const PlayerMetaspaceSettings& roomSettings, bool isMasterClient);

  void SetMetaSpaceText(const std::string& space);
  void SetAudioTypeText(voice::AudioType audioType);
  // Silent like the toggles in the lines, since it shows a setting and isn't a person's choice.
  void SetGlobalAudioToggle(bool isEnabled) { globalAudioToggle->SetSilently(isEnabled); }
  void SetGlobalTextToggle(bool isEnabled) { globalTextToggle->SetSilently(isEnabled); }
};
BOOST_DESCRIBE_STRUCT(ModeratorUI, (ModeratorPanel),
                      (metaspaceText, audioTypeText, globalAudioToggle, globalTextToggle,
                       SetMetaSpaceText, SetAudioTypeText, SetGlobalAudioToggle,
                       SetGlobalTextToggle))

class NewModeratorUI : public ModeratorPanel {
 public:
  engine::Ref<engine::Button> globalAudioButton;

  /// None for somebody who isn't listed.
  NewPlayerModeratorLabel* operator[](const std::string& id) const;
  // There is no flag for the master client, as these lines have nothing to show it with.
  void AddPlayer(const std::string& id, const std::string& playerName,
                 const PlayerMetaspaceSettings& roomSettings);
  void SetGlobalAudioToggle(bool) {}  // it has no such toggle
};
BOOST_DESCRIBE_STRUCT(NewModeratorUI, (ModeratorPanel), (globalAudioButton, SetGlobalAudioToggle))

/// The controls in a player's line.
class KickSoundOnOffToggleHolder : public engine::Component {
 public:
  engine::Ref<engine::Toggle> SoundOnOff;
  engine::Ref<engine::Button> Kick;

  // The toggle is on for a muted player. It is set with SetIsOn, not silently as in the labels
  // above.
  void SetToggleStateByIsMuted(bool isMuted) { SoundOnOff->SetIsOn(isMuted); }
};
BOOST_DESCRIBE_STRUCT(KickSoundOnOffToggleHolder, (), (SoundOnOff, Kick, SetToggleStateByIsMuted))

}  // namespace zevrin::rooms::meetups
