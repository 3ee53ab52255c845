/*
 * Fills and empties the panels' lists of players and connects the controls in each line. A panel
 * copies its template for a new id, keeps the line in a map and destroys it when the player is
 * removed. A line's controls begin unusable, and each becomes usable when it first gets an action
 * that isn't empty. The two kinds of panel differ in the kind of label that their template must
 * carry, which they reach by a dynamic_cast.
 */
#include "rooms/meetups/ModeratorPanels.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "ui/ClickRelay.h"

namespace zevrin::rooms::meetups {

using engine::LogInfo;

namespace {

/// Lets a function listen to a toggle.
struct ToggleRelay : engine::Component {
  // Must be filled before the toggle can change, since an empty std::function throws when it is
  // called.
  ModeratorLabel::ToggleAction action;
  void Pass(bool isOn) { action(isOn); }
};

}  // namespace

// Asks the slots instead of switching everything off, so a control that got its action before this
// ran stays usable.
void ModeratorLabel::WhenCreated() {
  leaveButton->interactable = static_cast<bool>(leaveAction_);
  audioChatToggle->interactable = static_cast<bool>(audioChatAction_);
  LogInfo("PlayerModeratorLabel: Awake call!");
}

void ModeratorLabel::UpdateStatus(const PlayerMetaspaceSettings& settings) {
  // Set silently, so that a refresh from the settings isn't taken for somebody's press.
  audioChatToggle->SetSilently(settings.IsAudioChat);
}

void ModeratorLabel::SetActions(const Action& leaveAction, const Action& kickAction,
                                const Action& muteAction) {
  SetupButton(*leaveButton, leaveAction, leaveAction_);
  // The base has no kick or mute button and ignores these two; PlayerModeratorLabel overrides the
  // call to connect its own.
  SetMoreActions(kickAction, muteAction);
  LogInfo("PlayerModeratorLabel: SetActions call!");
}

void ModeratorLabel::SetAudioChatAction(const ToggleAction& action) {
  SetupToggle(*audioChatToggle, action, audioChatAction_);
}

void ModeratorLabel::SetupButton(engine::Button& button, const Action& action, Action& slot) {
  // A filled slot means that a relay is already on the button, and a second would make one click
  // run two actions. An empty action leaves the button as it was.
  if (slot || !action) return;
  slot = action;
  ui::ClickRelay::Add(button, this, action);
  button.interactable = true;
  LogInfo("PlayerModeratorLabel: Setup button: " + button.Owner().name + "! action equals: True ");
}

void ModeratorLabel::SetupToggle(engine::Toggle& toggle, const ToggleAction& action,
                                 ToggleAction& slot) {
  if (slot || !action) return;
  // The relay sits on the line's own object, so it goes when RemovePlayer destroys that.
  auto& relay = Owner().Add<ToggleRelay>();
  relay.action = slot = action;
  toggle.OnValueChanged.Add(&relay, &ToggleRelay::Pass);
  toggle.interactable = true;
}

void PlayerModeratorLabel::WhenCreated() {
  kickButton->interactable = static_cast<bool>(kickAction_);
  muteButton->interactable = static_cast<bool>(muteAction_);
  textChatToggle->interactable = static_cast<bool>(textChatAction_);
  ModeratorLabel::WhenCreated();
}

void PlayerModeratorLabel::UpdateStatus(const PlayerMetaspaceSettings& settings,
                                        bool isMasterClient) {
  masterClientText->Owner().SetActive(isMasterClient);
  textChatToggle->SetSilently(settings.IsTextChat);
  ModeratorLabel::UpdateStatus(settings);
}

void PlayerModeratorLabel::SetMoreActions(const Action& kickAction, const Action& muteAction) {
  SetupButton(*kickButton, kickAction, kickAction_);
  SetupButton(*muteButton, muteAction, muteAction_);
}

void PlayerModeratorLabel::SetTextChatAction(const ToggleAction& action) {
  SetupToggle(*textChatToggle, action, textChatAction_);
}

ModeratorLabel& ModeratorPanel::CreatePlayerLabel() {
  auto& copy = engine::Copy(*playerLabelTemplate, playersHolder.Get());
  // The copy takes its place from the holder, whatever position and rotation the template had.
  copy.GetTransform().SetLocalPosition({});
  copy.GetTransform().SetLocalRotation(engine::Quaternion::identity);
  // A template may be kept inactive in the scene, and its copy would be so too.
  copy.SetActive(true);
  LogInfo("ModeratorUI: CreatePlayerLabel!");
  return *engine::Ref(copy.Get<ModeratorLabel>());
}

ModeratorLabel* ModeratorPanel::Find(const std::string& id) const {
  const auto found = players_.find(id);
  return found == players_.end() ? nullptr : found->second.Get();
}

ModeratorLabel* ModeratorPanel::Add(const std::string& id, const std::string& playerName) {
  // Null tells the caller that nothing was made, and the line that is there keeps its name and
  // status.
  if (Find(id)) return nullptr;
  auto& label = CreatePlayerLabel();
  label.UpdateName(playerName);
  LogInfo("ModeratorUI: AddPlayer id:" + id + " playerName:" + playerName + "!");
  players_[id] = &label;
  return &label;
}

// An id that isn't listed changes nothing.
void ModeratorPanel::RemovePlayer(const std::string& id) {
  if (auto* label = Find(id)) engine::Destroy(&label->Owner());
  players_.erase(id);
}

// The id is copied because RemovePlayer takes it by reference and erases the entry that holds it.
void ModeratorPanel::ClearAll() {
  while (!players_.empty()) RemovePlayer(std::string(players_.begin()->first));
}

// Null also for a line whose label is of another kind.
PlayerModeratorLabel* ModeratorUI::GetPlayer(const std::string& id) const {
  return dynamic_cast<PlayerModeratorLabel*>(Find(id));
}

void ModeratorUI::AddPlayer(const std::string& id, const std::string& playerName,
                            const PlayerMetaspaceSettings& roomSettings, bool isMasterClient) {
  if (auto* label = Add(id, playerName)) {
    // The cast is to a reference, so a template with another kind of label ends in std::bad_cast,
    // after the line has been added.
    dynamic_cast<PlayerModeratorLabel&>(*label).UpdateStatus(roomSettings, isMasterClient);
  }
}

void ModeratorUI::SetMetaSpaceText(const std::string& space) {
  metaspaceText->text = "Room MetaSpace: " + space;
}

void ModeratorUI::SetAudioTypeText(voice::AudioType audioType) {
  audioTypeText->text = engine::Format("Audio: {0}", audioType);
}

NewPlayerModeratorLabel* NewModeratorUI::operator[](const std::string& id) const {
  return dynamic_cast<NewPlayerModeratorLabel*>(Find(id));
}

void NewModeratorUI::AddPlayer(const std::string& id, const std::string& playerName,
                               const PlayerMetaspaceSettings& roomSettings) {
  // This is the base's UpdateStatus, which sets the audio toggle and leaves IsTextChat unused.
  if (auto* label = Add(id, playerName)) label->UpdateStatus(roomSettings);
}

}  // namespace zevrin::rooms::meetups
