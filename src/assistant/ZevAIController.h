#pragma once
#include <optional>
#include <string>
#include <vector>

#include "assistant/ZevAIBehaviour.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"

namespace zevrin::assistant {

/// The assistant's panel: signs in to its service, lists the bots there, and keeps a conversation
/// connected for as long as that is wanted. A panel may leave out any of the controls.
class ZevAIController : public engine::Component {
 public:
  engine::Ref<ZevAIBehaviour> aIRealtimeProxy;
  /// The microphone is to stop, or to begin, feeding the assistant.
  engine::Event<> onMicrophoneMuted, onMicrophoneUnMuted;

  /// Host and port of the service. Empty: the program's AssistantServer, with its bot and its key.
  std::string backendUrl;
  std::string protocol = "https";  // of requests to `backendUrl`
  bool connectOnEnable = true;

  engine::Ref<engine::InputField> emailInput, passwordInput, botIdInput, messageInput;
  engine::Ref<engine::Button> loginButton, connectButton, disconnectButton, sendTextButton;
  engine::Ref<engine::Label> statusText, logText;
  engine::Ref<engine::Dropdown> botDropdown;  // a choice goes to `botIdInput`, which decides

  bool microphoneAllowed = false;       // by the user
  bool wantsMicrophoneEnabled = false;  // by the application

  /// Until Disconnect(), a lost connection is made anew: at once, then after growing pauses, but
  /// not while `botIdInput` is on the screen, where somebody may be choosing another bot.
  void Connect();
  void Disconnect();
  void Login() { StartRoutine(SignIn()); }
  std::string currentBotId() const;

  /// Interrupts whatever the assistant is saying.
  void SendUserMessage(const std::string& message);
  void SendInputMessage() { SendUserMessage(messageInput->Text()); }
  /// It says no more aloud until it has ended, or is asked something else.
  void Silence();
  void UpdateLogText(const std::string& text);
  void UpdateUI();

  void AllowMicrophone(bool allow);
  void EnableMicrophone() { wantsMicrophoneEnabled = true; }
  void DisableMicrophone() { wantsMicrophoneEnabled = false; }
  bool wantsToUseMicrophone() const { return wantsMicrophoneEnabled && microphoneAllowed; }
  void UpdateMicrophoneState(bool wantsToUse);

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override { Disconnect(); }

 private:
  void Interrupt(bool isToBeHeardAgain);

  std::string SocketAddress() const;
  std::string WebAddress() const;
  engine::Routine SignIn();
  engine::Routine LoadBots();
  void ChooseBot(int number);

  void OnConnected();
  void OnDisconnected();
  void ShowConnected(bool isConnected);

  std::string userToken_;
  std::vector<std::string> botIds_;  // as the list shows them
  bool wantsToBeConnected_ = false;
  bool wantedToUseMicrophone_ = false;  // as last told

  // In unscaled seconds.
  std::optional<double> connectedAt_, reconnectAt_;
  double nextPause_ = 0;
};
BOOST_DESCRIBE_STRUCT(ZevAIController, (),
                      (aIRealtimeProxy, onMicrophoneMuted, onMicrophoneUnMuted, backendUrl,
                       protocol, connectOnEnable, emailInput, passwordInput, botIdInput,
                       messageInput, loginButton, connectButton, disconnectButton, sendTextButton,
                       statusText, logText, botDropdown, microphoneAllowed, wantsMicrophoneEnabled,
                       Connect, Disconnect, Login, SendInputMessage, SendUserMessage, Silence,
                       UpdateLogText, UpdateUI, AllowMicrophone, EnableMicrophone,
                       DisableMicrophone, UpdateMicrophoneState))

}  // namespace zevrin::assistant
