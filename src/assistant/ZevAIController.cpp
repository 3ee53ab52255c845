/*
 * Ties the panel's controls to the conversation held by aIRealtimeProxy. Connect() builds the
 * address and hands it to the proxy, whose onConnected and onDisconnected come back here to set
 * the controls and, after a loss, to put a time into reconnectAt_ that EachFrame() waits for.
 * SignIn() gets a token by web request and then runs LoadBots() with it; neither calls Connect(),
 * so the token reaches the conversation's address only with the next connection. The microphone's
 * two flags are polled each frame and passed on as events.
 */
#include "assistant/ZevAIController.h"

#include <algorithm>

#include "assistant/AssistantServer.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Shown.h"
#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "engine/web/WebRequest.h"

namespace zevrin::assistant {

using namespace engine;

namespace {

// In seconds.
constexpr double kShortestPause = 1, kLongestPause = 30;
constexpr double kSteady = 1;  // a connection that ends sooner counts as a failed attempt

struct LoginResponse {
  std::string token;
};
struct Bot {
  std::string id, title;
};
struct BotList {
  std::vector<Bot> bots;
};
BOOST_DESCRIBE_STRUCT(LoginResponse, (), (token))
BOOST_DESCRIBE_STRUCT(Bot, (), (id, title))
BOOST_DESCRIBE_STRUCT(BotList, (), (bots))

/// None after a failure, which is logged behind the given words.
template <class Answer>
std::optional<Answer> AnswerOf(const WebRequest& request, const std::string& failed) {
  // Parsing stays inside the try, so a malformed body ends as nullopt, like a failed request, and
  // the waiting routine needs only one check.
  try {
    if (request.Result() == WebResult::Success) return FromJson<Answer>(ParseJson(request.Body()));
    LogInfo(failed + request.Error());
  } catch (const std::exception&) {
    LogInfo(failed + "the answer can't be read");
  }
  return std::nullopt;
}

void SetInteractable(std::initializer_list<Selectable*> controls, bool interactable) {
  for (Selectable* control : controls) {
    if (control) control->interactable = interactable;
  }
}

}  // namespace

/// Not as late as the start: a service on this machine may have answered by then.
void ZevAIController::WhenCreated() {
  if (loginButton) loginButton->OnClick.Add(this, &ZevAIController::Login);
  if (connectButton) connectButton->OnClick.Add(this, &ZevAIController::Connect);
  if (disconnectButton) disconnectButton->OnClick.Add(this, &ZevAIController::Disconnect);
  if (sendTextButton) sendTextButton->OnClick.Add(this, &ZevAIController::SendInputMessage);
  if (botDropdown) botDropdown->OnValueChanged.Add(this, &ZevAIController::ChooseBot);
  // A text already in the field is kept, and with a `backendUrl` the field stays empty, since the
  // bot of AssistantServer belongs to the other service.
  if (botIdInput && botIdInput->Text().empty() && backendUrl.empty()) {
    botIdInput->SetText(AssistantServer::Current().botId);
  }
  aIRealtimeProxy->onConnected.Add(this, &ZevAIController::OnConnected);
  aIRealtimeProxy->onDisconnected.Add(this, &ZevAIController::OnDisconnected);
  aIRealtimeProxy->onLogTextChanged.Add(this, &ZevAIController::UpdateLogText);
}

void ZevAIController::WhenEnabled() {
  if (connectOnEnable) {
    // So it takes the keyboard as it appears. If nobody answers, that will be seen.
    SetInteractable({messageInput.Get()}, true);
    Connect();
  }
  // Raised even if nothing has changed, so that listeners learn the state each time the panel is
  // enabled.
  UpdateMicrophoneState(wantsToUseMicrophone());
}

void ZevAIController::EachFrame() {
  UpdateUI();
  // The setters and the public flags only store a value; this comparison is what turns a change of
  // either into an event, at most one a frame.
  if (wantsToUseMicrophone() != wantedToUseMicrophone_) {
    UpdateMicrophoneState(wantsToUseMicrophone());
  }
  const bool isChoosing = botIdInput && botIdInput->IsActiveAndEnabled();
  // While somebody is choosing, the time is kept, not cleared: an attempt that fell due meanwhile
  // is made in the first frame after the field has gone.
  if (reconnectAt_ && Clock::UnscaledNow() >= *reconnectAt_ && !isChoosing) Connect();
}

// The service.

std::string ZevAIController::SocketAddress() const {
  return backendUrl.empty() ? AssistantServer::Current().address : "wss://" + backendUrl;
}

std::string ZevAIController::WebAddress() const {
  if (!backendUrl.empty()) return protocol + "://" + backendUrl;
  const std::string address = SocketAddress();
  return address.starts_with("ws") ? "http" + address.substr(2) : address;
}

std::string ZevAIController::currentBotId() const {
  // Where there is a field it decides even when empty; AssistantServer's bot is no fallback then.
  if (botIdInput) return Trim(botIdInput->Text());
  return backendUrl.empty() ? AssistantServer::Current().botId : "";
}

void ZevAIController::Connect() {
  wantsToBeConnected_ = true;
  // Without this EachFrame() would connect again every frame. `nextPause_` stays, so that repeated
  // failures go on lengthening the pauses.
  reconnectAt_.reset();
  std::string address =
      SocketAddress() + "/api/realtime/backend-proxy?botId=" + PercentEncode(currentBotId());
  // Logged before the token is appended, which keeps the token out of the log. Keep this order.
  LogInfo("[ZevAIController] Connecting to backend at " + address);
  const bool usesKey = userToken_.empty() && backendUrl.empty();
  const std::string& token = usesKey ? AssistantServer::Current().key : userToken_;
  if (!token.empty()) address += "&token=" + PercentEncode(token);
  aIRealtimeProxy->ConnectToBackend(address);
}

void ZevAIController::Disconnect() {
  // Cleared before the proxy is told, so that an onDisconnected raised by that call can't plan a
  // new attempt.
  wantsToBeConnected_ = false;
  reconnectAt_.reset();
  nextPause_ = 0;
  if (aIRealtimeProxy) aIRealtimeProxy->DisconnectFromBackend();
}

void ZevAIController::OnConnected() {
  LogInfo("[ZevAIController] Connected to backend");
  connectedAt_ = Clock::UnscaledNow();
  ShowConnected(true);
}

void ZevAIController::OnDisconnected() {
  LogInfo("[ZevAIController] Disconnected from backend");
  ShowConnected(false);
  const double now = Clock::UnscaledNow();
  // An attempt that never opened has no `connectedAt_` and counts as having lasted 0 seconds, so
  // the pause keeps growing. The exchange empties the field for the next attempt.
  if (now - std::exchange(connectedAt_, std::nullopt).value_or(now) >= kSteady) nextPause_ = 0;
  if (!wantsToBeConnected_) return;
  LogInfo("[ZevAIController] Reconnecting to backend...");
  reconnectAt_ = now + nextPause_;
  // From 0 the clamp gives 1, then 2, 4, 8, 16, and 30 in place of 32. The first attempt after a
  // steady connection thus waits 0 seconds, the next one 1.
  nextPause_ = std::clamp(2 * nextPause_, kShortestPause, kLongestPause);
}

Routine ZevAIController::SignIn() {
  const Json body =
      Json::Object{{"email", emailInput->Text()}, {"password", passwordInput->Text()}};
  WebRequest request("POST", WebAddress() + "/login");
  request.SetBody(WriteJson(body), "application/json");
  request.Send();
  co_await request.Completion();
  const auto answer = AnswerOf<LoginResponse>(request, "[ZevAIController] Login failed: ");
  if (!answer) {
    if (statusText) statusText->text = "Signing in has failed";
    if (passwordInput) passwordInput->TypeAgain();
    co_return;
  }
  userToken_ = answer->token;
  LogInfo("[ZevAIController] Login successful!");
  if (statusText) statusText->text = "Signed in";
  UpdateUI();
  co_await LoadBots();
}

Routine ZevAIController::LoadBots() {
  WebRequest request("GET", WebAddress() + "/api/bot");
  request.SetHeader("Authorization", "Bearer " + userToken_);
  request.Send();
  co_await request.Completion();
  const auto list = AnswerOf<BotList>(request, "[ZevAIController] Failed to load bots: ");
  if (!list || !botDropdown) co_return;
  std::vector<std::string> options;
  botIds_.clear();
  for (const Bot& bot : list->bots) {
    // Both lists must grow together: ChooseBot() uses the position in the dropdown as an index
    // into `botIds_`.
    botIds_.push_back(bot.id);
    options.push_back(bot.title + " (" + PartInUnits(bot.id, 0, 8) + "...)");
  }
  if (botIdInput && currentBotId().empty() && !botIds_.empty()) {
    botIdInput->SetText(botIds_.front());
  }
  // The list shows whom the field names, or the one that it shows couldn't be chosen.
  auto current = std::ranges::find(botIds_, currentBotId());
  if (current == botIds_.end() && !currentBotId().empty()) {
    // Inserting may move the elements, so the position is taken from the result. As it is the end,
    // the option added next gets the same index.
    current = botIds_.insert(current, currentBotId());
    options.push_back(currentBotId());
  }
  botDropdown->ClearOptions();
  botDropdown->AddOptions(options);
  // Were OnValueChanged raised here, ChooseBot() would connect anew just because the list was
  // filled.
  botDropdown->SetSilently(static_cast<int>(current - botIds_.begin()));
  SetShown(botDropdown, true);
}

void ZevAIController::ChooseBot(int number) {
  if (!botIdInput || number < 0 || number >= std::ssize(botIds_)) return;
  botIdInput->SetText(botIds_[static_cast<std::size_t>(number)]);
  Connect();
}

// The panel.

void ZevAIController::SendUserMessage(const std::string& message) {
  // Comes before the message is sent, so that a source switched off by Silence() is on again when
  // the answer arrives.
  Interrupt(true);
  aIRealtimeProxy->SendTextMessage(message);
}

void ZevAIController::Silence() {
  Interrupt(false);
}

/// The rest of an answer may still be on its way; it is lost while the source is off.
void ZevAIController::Interrupt(bool isToBeHeardAgain) {
  aIRealtimeProxy->StopAudioResponseStreaming();
  if (aIRealtimeProxy->streamingSource) {
    aIRealtimeProxy->streamingSource->SetEnabled(isToBeHeardAgain);
  }
  // What he types next is meant for the assistant, though he has pressed a button. But a phone's
  // keyboard would cover the answer.
  if (messageInput && !Device::IsPhone()) messageInput->Activate();
}

void ZevAIController::ShowConnected(bool isConnected) {
  if (statusText) statusText->text = isConnected ? "Connected" : "Disconnected";
  SetShown(disconnectButton, isConnected);
  SetShown(connectButton, !isConnected);
  SetInteractable({sendTextButton.Get(), messageInput.Get()}, isConnected);
  // The account and the bot go into the address when connecting, so these can be edited only while
  // disconnected.
  SetInteractable({emailInput.Get(), passwordInput.Get(), botIdInput.Get(), loginButton.Get()},
                  !isConnected);
}

void ZevAIController::UpdateLogText(const std::string& text) {
  if (logText) logText->text = text;
}

void ZevAIController::UpdateUI() {
  // Without the field the button is left alone, as the bot then comes from elsewhere.
  if (botIdInput) SetInteractable({connectButton.Get()}, !botIdInput->Text().empty());
}

void ZevAIController::AllowMicrophone(bool allow) {
  LogInfo("[ZevAIController] Microphone allowed: " + ToText(allow));
  microphoneAllowed = allow;
}

void ZevAIController::UpdateMicrophoneState(bool wantsToUse) {
  // Stored for the comparison in EachFrame(). A value passed in that differs from
  // wantsToUseMicrophone() is therefore answered by the opposite event in the next frame.
  wantedToUseMicrophone_ = wantsToUse;
  (wantsToUse ? onMicrophoneUnMuted : onMicrophoneMuted).Raise();
}

}  // namespace zevrin::assistant
