#include "rooms/Chat.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/Texts.h"
#include "rooms/PlainLine.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::rooms {

using engine::Clock, engine::LogInfo;

void LinePace::Take(double now) {
  if (times_.size() == most_) times_.pop_front();
  times_.push_back(now);
}

void Chat::WhenCreated() {
  if (!sync) sync = Owner().Get<quellin::sync::QuellinSync>();
  sync->OnInputAuthority.Add(this, &Chat::CheckAuthority);
  sync->OnInputRemote.Add(this, &Chat::CheckAuthority);
  lastShown_ = Clock::UnscaledNow();  // a new avatar doesn't go first
}

void Chat::WhenDisabled() {
  SetInputAuthority(false);
  waiting_.clear();
}

void Chat::CheckAuthority() {
  SetInputAuthority(IsActiveAndEnabled() && sync->HasInputAuthority());
}

void Chat::SetInputAuthority(bool has) {
  if (has == hasInputAuthority_) return;
  hasInputAuthority_ = has;
  if (has) {
    ZevChatGui::OnUserMessageSent.Add(this, &Chat::SendText);
    LogInfo("Chat Connected", this);
  } else {
    ZevChatGui::OnUserMessageSent.Remove(this, &Chat::SendText);
    LogInfo("Chat Disconnected", this);
  }
}

void Chat::SendText(const std::string& line) {
  using quellin::sync::CommandsHandler;
  constexpr CommandsHandler::SendOptions kInOrder{quellin::MessageTarget::Other,
                                                  quellin::ChannelID::Ordered};
  const std::string text = PlainLine(line, kLongest);
  if (text.empty()) return;
  Show(text);
  sync->commands.SendCommand(&Chat::SendChatMessage, kInOrder, Bytes(text.begin(), text.end()));
}

void Chat::SendChatMessage(const Bytes& encodedMessage) {
  constexpr std::size_t kMostWaiting = 5;  // after a gap in the connection some come at once
  const std::string text(encodedMessage.begin(), encodedMessage.end());
  const std::string line = PlainLine(engine::ToValidUtf8(text), kLongest);
  if (line.empty() || waiting_.size() == kMostWaiting) return;
  waiting_.push_back(line);
  ShowWaiting();
}

void Chat::ShowWaiting() {
  const double now = Clock::UnscaledNow();
  const auto goesFirst = [&](const Chat* other) {
    return other->lastShown_ < lastShown_ && other->CanGoOn(now);
  };
  while (CanGoOn(now) && paceOfAll_.HasRoom(now) && std::ranges::none_of(All(), goesFirst)) {
    const std::string line = std::move(waiting_.front());
    waiting_.pop_front();
    pace_.Take(now);
    paceOfAll_.Take(now);
    lastShown_ = now;
    Show(line);
  }
}

void Chat::Show(const std::string& line) {
  LogInfo("Received chat message: " + line);
  OnChatMessageReceived.Raise(line);
  ZevChatGui::AddMessageFromOther(playerName, line);
}

}  // namespace zevrin::rooms
