/*
 * Takes lines from a text field and draws the end of a shared history. SendChatMessage turns a
 * typed line into a command event or a sent event, but doesn't enter it into the history; that
 * grows through AddMessageFromOther, whose event makes each enabled window redraw. The history,
 * its times and the unsent lines are static, while each window has its own limits and its own
 * number of lines seen. EachFrame redraws when that number changes, as it does when a line grows
 * too old.
 */
#include "rooms/ZevChatGui.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/loop/Clock.h"
#include "engine/text/Direction.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "engine/ui/EventSystem.h"

namespace zevrin::rooms {

using engine::LogInfo;

namespace {

void SetActive(const engine::Ref<engine::SceneObject>& object, bool active) {
  if (object) object->SetActive(active);
}

void SetActive(const engine::Ref<engine::Label>& label, bool active) {
  if (label) label->Owner().SetActive(active);
}

void SetText(const engine::Ref<engine::Label>& label, std::string text) {
  if (label) label->text = std::move(text);
}

void SetPanel(const engine::Ref<ui::BasePanelUI>& panel, bool active) {
  if (panel) panel->SetPanel(active);
}

/// What comes and goes with the field.
engine::SceneObject& FrameOf(const engine::InputField& field) {
  // The parent is switched rather than the field, so that whatever surrounds the field goes with
  // it. A field without a parent stands for itself.
  const auto* frame = field.GetTransform().Parent();
  return frame ? frame->Owner() : field.Owner();
}

std::string WholeLine(const std::string& author, const std::string& message) {
  return engine::WithOwnDirection(author) + ": " + engine::WithOwnDirection(message);
}

}  // namespace

void ZevChatGui::AddMessageFromOther(const std::string& author, const std::string& message) {
  if (messages.size() == kMostMessages) messages.pop_front();
  messages.push_back(WholeLine(author, message));
  times_.push_back(engine::Clock::UnscaledNow());
  // Trimmed apart from the messages, because ForgetMessages empties those and leaves the times.
  // Both lists are up to date before the event below makes the windows read them.
  if (times_.size() > kMostMessages) times_.pop_front();
  OnMessageReceived.Raise(author, message);
}

void ZevChatGui::SetUnsent(const std::string& author, const std::vector<std::string>& lines) {
  std::vector<std::string> unsent;
  for (const auto& line : lines) unsent.push_back(WholeLine(author, line));
  // The exchange stores a copy and returns the old list, so windows redraw only if something
  // differs.
  if (std::exchange(unsent_, unsent) != unsent) OnUnsentChanged_.Raise();
}

void ZevChatGui::UpdateMessages() {
  if (messages.empty()) return;
  seen_ = CountSeen();
  std::string text;
  for (std::size_t i = messages.size() - seen_; i < messages.size(); ++i) {
    // Compares whole lines, author included, which is why SetUnsent has to build its lines with
    // the same WholeLine as the history.
    const bool isUnsent = std::ranges::count(unsent_, messages[i]) > 0;
    text += messages[i] + (isUnsent ? ' ' + unsentMark.Text() : "") + '\n';
  }
  SetText(CurrentChannelText, text);
}

bool ZevChatGui::IsWriting() const {
  return InputFieldChat && FrameOf(*InputFieldChat).IsActive();
}

std::size_t ZevChatGui::CountSeen() const {
  if (lineSeconds <= 0 || IsWriting()) return CountFitting(messages.size());
  const double oldest = engine::Clock::UnscaledNow() - lineSeconds;
  // With lineSeconds 10 at time 100, lines from 85, 92 and 97 give 2. There can be more times than
  // messages after ForgetMessages, hence the minimum below.
  const auto count = std::ranges::count_if(times_, [=](double time) { return time > oldest; });
  return CountFitting(std::min(messages.size(), static_cast<std::size_t>(count)));
}

std::size_t ZevChatGui::CountFitting(std::size_t most) const {
  if (mostCharacters <= 0) return most;
  std::size_t count = 0, characters = 0;
  // Goes from the newest line backwards, so most must not exceed the number of messages. With a
  // limit of 100 and lengths 60, 30 and 20 the sums are 60, 90 and 110, which makes 2 lines. The
  // newest one counts even if it is too long by itself.
  for (auto line = messages.rbegin(); count < most; ++line, ++count) {
    characters += engine::LengthInUnits(*line);
    if (count > 0 && characters > static_cast<std::size_t>(mostCharacters)) break;
  }
  return count;
}

void ZevChatGui::ForgetMessages() {
  messages.clear();
  // UpdateMessages returns at once when there are no messages, so the label has to be emptied
  // here.
  SetText(CurrentChannelText, "");
}

// What the user types.

void ZevChatGui::OnClickSend() {
  if (!InputFieldChat) return;
  SendChatMessage(InputFieldChat->Text());
  InputFieldChat->SetText("");
}

void ZevChatGui::SendChatMessage(const std::string& inputLine) {
  if (inputLine.empty()) return DisableInputField();
  // Comes before the check of isBlocked, so commands still work for a blocked user.
  if (inputLine.front() == '/') return RunCommand(inputLine);
  if (isBlocked) return;
  LogInfo("[ZevChatGUI] Sending message: " + inputLine);
  OnChatMessageSent.Raise(inputLine);
  OnUserMessageSent.Raise(inputLine);
  if (InputFieldChat) InputFieldChat->SetText("");
}

void ZevChatGui::RunCommand(const std::string& line) {
  const auto blank = line.find(' ');
  const std::string word = line.substr(0, blank);
  const std::pair<std::string_view, engine::Event<int>*> commands[] = {
      {"/emote", &chatActionID},
      {"/bodytypeid", &changeBodyType},
      {"/bodysubtypeid", &changeBodySubtype},
      {"/topid", &changeTop},
      {"/bottomid", &changeBottom},
  };
  for (const auto& [name, event] : commands) {
    if (blank == line.npos || word != name) continue;
    // "/emote 5" is cut at 6 into "/emote" and " 5", so the parser gets the blank as well. "/emote
    // x" raises nothing and ends here, while a bare "/emote" has no blank and is logged as invalid
    // below.
    if (const auto number = engine::ParseNumber<int>(line.substr(blank))) event->Raise(*number);
    return;
  }
  if (word == "/moderatormenu") return modAction.Raise();
  LogInfo("The command '" + word + "' is invalid.");
}

void ZevChatGui::EnableInputField() {
  engine::SceneObject& frame = FrameOf(*InputFieldChat);
  if (frame.IsActive()) return;
  frame.SetActive(true);
  InputFieldChat->Activate();
}

void ZevChatGui::DisableInputField() {
  if (InputFieldChat) FrameOf(*InputFieldChat).SetActive(false);
}

// The window.

void ZevChatGui::WhenEnabled() {
  SetText(UserIdText, "");
  SetText(StateText, "");
  SetActive(StateText, true);
  SetActive(UserIdText, true);
  SetActive(Title, true);
  // Has to precede Connect, which opens the panel again if there is a connection and otherwise
  // leaves it as it is.
  SetPanel(ChatPanel, false);
  SetActive(ConnectingLabel, false);
  OnMessageReceived.Add(this, &ZevChatGui::UpdateMessages);
  OnUnsentChanged_.Add(this, &ZevChatGui::UpdateMessages);
  Connect();
}

void ZevChatGui::WhenDisabled() {
  // The events are static and outlive the window, so each Add in WhenEnabled needs its Remove
  // here.
  OnMessageReceived.Remove(this, &ZevChatGui::UpdateMessages);
  OnUnsentChanged_.Remove(this, &ZevChatGui::UpdateMessages);
}

void ZevChatGui::Connect() {
  SetActive(UserIdFormPanel, false);
  if (ChannelToggleToInstantiate) ChannelToggleToInstantiate->Owner().SetActive(false);
  SetActive(ConnectingLabel, true);
  OnConnected();
}

void ZevChatGui::OnConnected() {
  const auto launcher = quellinRoomLauncher ? quellinRoomLauncher : QuellinRoomLauncher::Instance;
  const bool isConnected = launcher && launcher->IsBridgeConnected();
  SetActive(ConnectingLabel, false);
  SetText(UserIdText, isConnected ? "You" : "Offline mode");
  if (isConnected) SetPanel(ChatPanel, true);
}

void ZevChatGui::EachFrame() {
  if (!StateText) {
    engine::Destroy(&Owner());
    return;
  }
  // He has turned to something else before he wrote anything.
  if (IsWriting() && InputFieldChat->Text().empty() && !engine::EventSystem::Selected()) {
    DisableInputField();
  }
  const auto* keyboard = engine::Input::Current<engine::Keyboard>();
  // Enter in another text field must not open the chat. Without a keyboard this is false, which
  // also keeps the null pointer from being used below.
  const bool isFree = keyboard && !engine::InputField::Focused();
  if (listenInput && isFree && keyboard->WasPressed(engine::Key::Enter)) {
    LogInfo("[ZevChatGui] KeyCode.Return");
    SetPanel(ChatPanel, true);
    EnableInputField();
  }
  SetActive(StateText, ShowState);
  if (seen_ != CountSeen()) UpdateMessages();
}

void ZevChatListener::WhenEnabled() {
  // The event is static, so this hears all windows without a reference to one. Commands and
  // blocked lines don't raise it.
  ZevChatGui::OnUserMessageSent.Add(this, &ZevChatListener::HandleMessage);
}

void ZevChatListener::WhenDisabled() {
  ZevChatGui::OnUserMessageSent.Remove(this, &ZevChatListener::HandleMessage);
}

void ZevChatListener::HandleMessage(const std::string& line) {
  LogInfo("User message sent: " + line);
  OnLocalUserMessageSent.Raise(line);
}

}  // namespace zevrin::rooms
