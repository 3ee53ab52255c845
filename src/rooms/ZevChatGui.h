#pragma once
#include <boost/describe/class.hpp>
#include <deque>
#include <string>

#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/StringTable.h"
#include "engine/ui/Toggle.h"
#include "rooms/QuellinRoomLauncher.h"
#include "ui/BasePanelUI.h"

namespace zevrin::rooms {

/// The chat window: takes lines that the user types and shows what was written last. A line that
/// begins with a slash is a command to this client:
///
///   /emote 5   /bodytypeid 1   /bodysubtypeid 1   /topid 2   /bottomid 3   /moderatormenu
class ZevChatGui : public engine::Component {
 public:
  // What was said belongs to all windows.
  static constexpr std::size_t kMostMessages = 11;
  inline static std::deque<std::string> messages;
  inline static engine::Event<std::string, std::string> OnMessageReceived;  // author, message
  inline static engine::Event<std::string> OnUserMessageSent;
  static void AddMessageFromOther(const std::string& author, const std::string& message);
  /// Of the user's own lines these haven't reached anybody yet, which their windows show.
  static void SetUnsent(const std::string& author, const std::vector<std::string>& lines);

  engine::Ref<QuellinRoomLauncher> quellinRoomLauncher;  // none: the program's
  engine::Ref<engine::SceneObject> ConnectingLabel, UserIdFormPanel, Title;
  engine::Ref<ui::BasePanelUI> ChatPanel;
  engine::Ref<engine::InputField> InputFieldChat;
  engine::Ref<engine::Label> CurrentChannelText, StateText, UserIdText;
  engine::Ref<engine::Toggle> ChannelToggleToInstantiate;
  bool ShowState = true;     // the state label is seen
  bool listenInput = false;  // Enter opens the text field
  bool isBlocked = false;    // what is no command goes nowhere
  /// So long a line is seen, in seconds; all are while the user writes. 0: for good.
  float lineSeconds = 0;
  /// Of long lines only the last are seen, so that they don't hide the space. 0: all.
  int mostCharacters = 0;

  engine::LocalizedString unsentMark;  // behind such a line

  engine::Event<int> chatActionID, changeBodyType, changeBodySubtype, changeTop, changeBottom;
  engine::Event<> modAction;
  engine::Event<std::string> OnChatMessageSent;

  /// Does what a typed line says.
  void SendChatMessage(const std::string& inputLine);
  void OnClickSend();
  void EnableInputField();
  void DisableInputField();
  void SetInactive(bool inactive) { SetEnabled(!inactive); }
  void SetInputInactive(bool inputInactive) { listenInput = !inputInactive; }
  void Block(bool isBlock) { isBlocked = isBlock; }
  void UpdateMessages();
  void ForgetMessages();  // for the next user
  void AddMessageToSelectedChannel(const std::string& author, const std::string& message) {
    AddMessageFromOther(author, message);
  }

  /// Shows whether there is anybody to talk to. To be called again when that changes.
  void Connect();
  void OnConnected();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;
  void WhenDestroyed() override { messages.clear(); }

 private:
  void RunCommand(const std::string& line);
  bool IsWriting() const;
  std::size_t CountSeen() const;
  std::size_t CountFitting(std::size_t most) const;

  inline static std::deque<double> times_;  // of the last messages
  inline static std::vector<std::string> unsent_;
  inline static engine::Event<> OnUnsentChanged_;
  std::size_t seen_ = 0;
};
BOOST_DESCRIBE_STRUCT(ZevChatGui, (),
                      (quellinRoomLauncher, ConnectingLabel, UserIdFormPanel, Title, ChatPanel,
                       InputFieldChat, CurrentChannelText, StateText, UserIdText,
                       ChannelToggleToInstantiate, ShowState, listenInput, isBlocked, lineSeconds,
                       mostCharacters, unsentMark, chatActionID, changeBodyType, changeBodySubtype,
                       changeTop, changeBottom, modAction, OnChatMessageSent, SendChatMessage,
                       OnClickSend, EnableInputField, DisableInputField, SetInactive,
                       SetInputInactive, Block, UpdateMessages, ForgetMessages,
                       AddMessageToSelectedChannel, Connect, OnConnected))

/// Tells a scene what the local user writes.
class ZevChatListener : public engine::Component {
 public:
  engine::Event<std::string> OnLocalUserMessageSent;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void HandleMessage(const std::string& line);
};
BOOST_DESCRIBE_STRUCT(ZevChatListener, (), (OnLocalUserMessageSent))

}  // namespace zevrin::rooms
