#include "rooms/Chat.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/Texts.h"
#include "rooms/PlainLine.h"
#include "rooms/QuellinPawn.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::rooms {

using engine::Clock, engine::LogInfo;
using quellin::bridge::QuellinBridge;

void LinePace::Take(double now) {
  if (times_.size() == most_) times_.pop_front();
  times_.push_back(now);
}

void Chat::WhenCreated() {
  if (!sync) sync = Owner().Get<quellin::sync::QuellinSync>();
  sync->OnInputAuthority.Add(this, &Chat::CheckAuthority);
  sync->OnInputRemote.Add(this, &Chat::CheckAuthority);
  if (auto* bridge = dynamic_cast<QuellinBridge*>(sync->QuellinBridge())) {
    bridge->onDisconnected.Add(this, &Chat::OnDisconnected);
  }
  if (auto* pawn = Owner().Get<QuellinPawn>()) pawn->OnKnown.Add(this, &Chat::Return);
  came_ = lastShown_ = Clock::UnscaledNow();  // a new avatar doesn't go first
}

void Chat::EachFrame() {
  if (conversation_) conversation_->EachFrame();
  if (isBack_ && HasName()) {
    isBack_ = false;
    if (auto* own = Own()) own->conversation_->Welcome(*this);
  }
  ShowWaiting();
}

void Chat::WhenDisabled() {
  auto* own = Own();
  if (own && own != this) own->conversation_->LetGo(playerName);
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
    conversation_ = std::make_unique<Conversation>(*this);
    ZevChatGui::OnUserMessageSent.Add(this, &Chat::SendText);
    LogInfo("Chat Connected", this);
  } else {
    conversation_.reset();
    ZevChatGui::OnUserMessageSent.Remove(this, &Chat::SendText);
    LogInfo("Chat Disconnected", this);
  }
}

void Chat::OnDisconnected(engine::Ref<QuellinBridge>, quellin::ConnectionCloseReason reason) {
  const bool isCutOff = reason != quellin::ConnectionCloseReason::GracefulClose;
  if (conversation_) conversation_->LoseConnection(isCutOff);
}

Chat* Chat::Own() const {
  const auto isOwn = [this](const Chat* chat) {
    return chat->conversation_ && chat->sync->QuellinBridge() == sync->QuellinBridge();
  };
  const auto own = std::ranges::find_if(All(), isOwn);
  return own == All().end() ? nullptr : *own;
}

bool Chat::CanGoOn(double now) const {
  return !waiting_.empty() && pace_.HasRoom(now) && HasName() && !IsAheadOfMissed();
}

/// What was missed comes a moment later, and was written before.
bool Chat::IsAheadOfMissed() const {
  const auto* own = hasInputAuthority_ ? nullptr : Own();
  if (!own) return false;
  const auto& missed = own->waiting_;
  return own->conversation_->IsCatchingUp() ||
         std::ranges::count(missed, playerName, &Line::first) > 0;
}

/// What somebody does at once arrives before his name.
bool Chat::HasName() const {
  constexpr double kPatience = 1;  // seconds; he may have none
  return !playerName.empty() || Clock::UnscaledNow() > came_ + kPatience;
}

void Chat::SendText(const std::string& line) {
  const std::string text = PlainLine(line, kLongest);
  if (text.empty()) return;
  Show(text);
  conversation_->Write(text);
}

void Chat::SendChatMessage(const Bytes& encodedMessage) {
  constexpr std::size_t kMostWaiting = 5;  // after a gap in the connection some come at once
  const std::string text =
      engine::ToValidUtf8(std::string(encodedMessage.begin(), encodedMessage.end()));
  if (hasInputAuthority_ && sync->EntityState()) return TakeMissed(text);
  const std::string line = PlainLine(text, kLongest);
  if (line.empty() || waiting_.size() == kMostWaiting) return;
  waiting_.emplace_back("", line);
  ShowWaiting();
}

void Chat::TakeMissed(const std::string& text) {
  constexpr std::size_t kMostWaiting = 50;
  const auto end = text.find('\n');
  if (end == text.npos || waiting_.size() == kMostWaiting) return;
  const std::string author = PlainLine(text.substr(0, end), QuellinPawn::kLongestName);
  const std::string line = PlainLine(text.substr(end + 1), kLongest);
  const auto hasJustCome = [&](const Chat* chat) {
    return chat->playerName == author &&
           std::ranges::count(chat->waiting_, line, &Line::second) > 0;
  };
  if (line.empty() || !conversation_->HasMissed(author, line)) return;
  if (std::ranges::any_of(All(), hasJustCome)) return;
  waiting_.emplace_back(author, line);
  ShowWaiting();
}

void Chat::ShowWaiting() {
  const double now = Clock::UnscaledNow();
  const auto goesFirst = [&](const Chat* other) {
    return other->lastShown_ < lastShown_ && other->CanGoOn(now);
  };
  while (CanGoOn(now) && paceOfAll_.HasRoom(now) && std::ranges::none_of(All(), goesFirst)) {
    const auto [author, line] = std::move(waiting_.front());
    waiting_.pop_front();
    pace_.Take(now);
    paceOfAll_.Take(now);
    lastShown_ = now;
    if (!author.empty()) {
      ZevChatGui::AddMessageFromOther(author, line);
      continue;
    }
    if (auto* own = Own()) own->conversation_->Hear(playerName, line);
    Show(line);
  }
}

void Chat::Show(const std::string& line) {
  LogInfo("Received chat message: " + line);
  OnChatMessageReceived.Raise(line);
  ZevChatGui::AddMessageFromOther(playerName, line);
}

}  // namespace zevrin::rooms
