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
    bridge->onConnectionError.Add(this, &Chat::OnConnectionError);
  }
  if (auto* pawn = Owner().Get<QuellinPawn>()) pawn->OnKnown.Add(this, &Chat::BecomeKnown);
  came_ = lastShown_ = Clock::UnscaledNow();  // a new avatar doesn't go first
}

void Chat::EachFrame() {
  if (conversation_) conversation_->EachFrame();
  ShowWaiting();
}

void Chat::WhenDisabled() {
  auto* own = Own();
  if (own && own != this) {
    own->conversation_->LetGo(*this);
    for (const Line& line : waiting_) own->conversation_->Forget(playerName, line.text);
  }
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
    QuellinPawn::OnRemoved.Add(this, &Chat::Leave);
    LogInfo("Chat Connected", this);
  } else {
    conversation_.reset();
    ZevChatGui::OnUserMessageSent.Remove(this, &Chat::SendText);
    QuellinPawn::OnRemoved.Remove(this, &Chat::Leave);
    LogInfo("Chat Disconnected", this);
  }
}

void Chat::OnDisconnected(engine::Ref<QuellinBridge>, quellin::ConnectionCloseReason reason) {
  const bool isCutOff = reason != quellin::ConnectionCloseReason::GracefulClose;
  if (conversation_) conversation_->LoseConnection(isCutOff);
}

/// A server that ends closes gracefully, too.
void Chat::OnConnectionError(engine::Ref<QuellinBridge>, const quellin::ConnectionException&) {
  if (conversation_) conversation_->LoseConnection(true);
}

/// By that he also asks what he has missed. He is told once, however often he asks.
void Chat::BecomeKnown() {
  const auto& meta = quellin::sync::CommandsHandler::TryGetCurrentCommandMeta();
  if (meta) client_ = meta->sender;
  if (question_ == Question::None) question_ = Question::Asked;
}

void Chat::Leave() {
  conversation_->Leave();
}

Chat* Chat::Own() const {
  const auto isOwn = [this](const Chat* chat) {
    return chat->conversation_ && chat->sync->QuellinBridge() == sync->QuellinBridge();
  };
  const auto own = std::ranges::find_if(All(), isOwn);
  return own == All().end() ? nullptr : *own;
}

/// Lets the local player's conversation know who is here, and what he says and asks.
void Chat::TakePart() {
  const bool isNews = !isMet_ || question_ == Question::Asked || !waiting_.empty();
  auto* own = isNews && !hasInputAuthority_ && HasName() ? Own() : nullptr;
  if (!own) return;
  auto& conversation = *own->conversation_;
  if (!std::exchange(isMet_, true)) conversation.Meet(*this);
  if (question_ == Question::Asked) {
    question_ = Question::Answered;
    conversation.Tell(*this);
  }
  for (Line& line : waiting_) {
    if (!std::exchange(line.isHeard, true)) conversation.Hear(playerName, line.text);
  }
}

/// What was missed comes a moment later, and was written before.
bool Chat::CanGoOn(double now) const {
  if (waiting_.empty() || !pace_.HasRoom(now) || !HasName()) return false;
  const auto* own = Own();
  return !own || !own->conversation_->IsCatchingUp();
}

/// What somebody does at once arrives before his name.
bool Chat::HasName() const {
  constexpr double kPatience = 1;  // seconds; he may have none
  return !playerName.empty() || Clock::UnscaledNow() > came_ + kPatience;
}

void Chat::SendText(const std::string& line) {
  const std::string text = PlainLine(line, kLongest);
  if (text.empty()) return;
  Announce(text);
  ZevChatGui::AddMessageFromOther(playerName, text);
  conversation_->Write(text);
}

void Chat::SendChatMessage(const Bytes& encodedMessage) {
  constexpr std::size_t kMostWaiting = 5;  // after a gap in the connection some come at once
  const std::string text =
      engine::ToValidUtf8(std::string(encodedMessage.begin(), encodedMessage.end()));
  if (hasInputAuthority_ && conversation_->TakeTold(text)) return;
  const std::string line = PlainLine(text, kLongest);
  if (line.empty() || waiting_.size() == kMostWaiting) return;
  waiting_.push_back({line});
  ShowWaiting();
}

void Chat::ShowWaiting() {
  TakePart();
  const double now = Clock::UnscaledNow();
  const auto goesFirst = [&](const Chat* other) {
    return other->lastShown_ < lastShown_ && other->CanGoOn(now);
  };
  while (CanGoOn(now) && paceOfAll_.HasRoom(now) && std::ranges::none_of(All(), goesFirst)) {
    const std::string line = std::move(waiting_.front().text);
    waiting_.pop_front();
    pace_.Take(now);
    paceOfAll_.Take(now);
    lastShown_ = now;
    Announce(line);
    const auto* own = Own();
    own ? own->ShowOthers(playerName, line) : ZevChatGui::AddMessageFromOther(playerName, line);
  }
}

void Chat::Announce(const std::string& line) {
  LogInfo("Received chat message: " + line);
  OnChatMessageReceived.Raise(line);
}

/// Other servers than ours may let anybody write through his avatar, and anybody can take his name.
void Chat::ShowOthers(const std::string& author, const std::string& line) const {
  const std::string mark = author == playerName ? ' ' + forgedMark.Text() : "";
  ZevChatGui::AddMessageFromOther(author, line + mark);
}

}  // namespace zevrin::rooms
