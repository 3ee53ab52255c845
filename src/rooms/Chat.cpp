#include "rooms/Chat.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/Texts.h"
#include "rooms/PlainLine.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::rooms {

using engine::LogInfo;

namespace {

/// As many whole characters as fit.
std::string_view Cut(std::string_view text, std::size_t octets) {
  if (text.size() <= octets) return text;
  const auto continuesCharacter = [](char octet) { return (octet & 0xC0) == 0x80; };
  while (octets > 0 && continuesCharacter(text[octets])) --octets;
  return text.substr(0, octets);
}

}  // namespace

void Chat::WhenCreated() {
  if (!sync) sync = Owner().Get<quellin::sync::QuellinSync>();
  sync->OnInputAuthority.Add(this, &Chat::CheckAuthority);
  sync->OnInputRemote.Add(this, &Chat::CheckAuthority);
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
  if (line.empty()) return;
  const std::string_view text = Cut(line, kMostOctets);
  const Bytes encoded(text.begin(), text.end());
  SendChatMessage(encoded);
  sync->commands.SendCommand(&Chat::SendChatMessage, quellin::MessageTarget::Other, encoded);
}

/// Whoever writes without a pause doesn't push out what others say.
bool Chat::MayShowLine() {
  constexpr std::size_t kMostLines = 5;
  constexpr double kSeconds = 5;
  const double now = engine::Clock::UnscaledNow();
  while (!shownAt_.empty() && shownAt_.front() <= now - kSeconds) shownAt_.pop_front();
  if (shownAt_.size() == kMostLines) return false;
  shownAt_.push_back(now);
  return true;
}

void Chat::SendChatMessage(const Bytes& encodedMessage) {
  if (!MayShowLine()) return;
  const std::string text =
      PlainLine(engine::ToValidUtf8(std::string(encodedMessage.begin(), encodedMessage.end())));
  LogInfo("Received chat message: " + text);
  OnChatMessageReceived.Raise(text);
  ZevChatGui::AddMessageFromOther(playerName, text);
}

}  // namespace zevrin::rooms
