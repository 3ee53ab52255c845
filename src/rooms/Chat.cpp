/*
 * Takes chat lines two ways: SendText shows what the local player writes at once and hands it to
 * the outbox, while SendChatMessage queues what arrives in waiting_, from where ShowWaiting puts
 * it into the window as the paces allow. A chat with input authority owns a conversation_, made
 * and dropped in SetInputAuthority together with the subscriptions whose handlers use it
 * unchecked. Other chats on the same bridge reach it through Own() to learn what was missed or
 * already read.
 */
#include "rooms/Chat.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/Texts.h"
#include "rooms/ChatTimes.h"
#include "rooms/PlainLine.h"
#include "rooms/QuellinPawn.h"
#include "rooms/ZevChatGui.h"
#include "rooms/ZevRoomLauncher.h"

namespace zevrin::rooms {

using engine::Clock, engine::LogInfo;
using quellin::bridge::QuellinBridge;

void Chat::WhenCreated() {
  if (!sync) sync = Owner().Get<quellin::sync::QuellinSync>();
  sync->OnInputAuthority.Add(this, &Chat::CheckAuthority);
  sync->OnInputRemote.Add(this, &Chat::CheckAuthority);
  if (auto* bridge = dynamic_cast<QuellinBridge*>(sync->QuellinBridge())) {
    bridge->onDisconnected.Add(this, &Chat::OnDisconnected);
    bridge->onConnectionError.Add(this, &Chat::OnConnectionError);
  }
  came_ = lastShown_ = Clock::UnscaledNow();  // a new avatar doesn't go first
}

void Chat::EachFrame() {
  if (conversation_) conversation_->EachFrame();
  ShowWaiting();
}

void Chat::WhenDisabled() {
  auto* own = Own();
  if (own && own != this) {
    if (own->conversation_->missed.MissedFor() == 0) ShowWaiting();  // else he is told it again
    own->conversation_->others.LetGo(*this);
  }
  SetInputAuthority(false);
  waiting_.clear();
}

void Chat::CheckAuthority() {
  SetInputAuthority(IsActiveAndEnabled() && sync->HasInputAuthority());
}

void Chat::SetInputAuthority(bool has) {
  // Both authority events and WhenEnabled lead here, so repeats must do nothing: a second true
  // would replace the running conversation and subscribe again.
  if (has == hasInputAuthority_) return;
  hasInputAuthority_ = has;
  if (has) {
    conversation_ = std::make_unique<Conversation>(*this);
    ZevChatGui::OnUserMessageSent.Add(this, &Chat::SendText);
    QuellinPawn::OnRemoved.Add(this, &Chat::Leave);
    ZevRoomLauncher::OnLead.Add(this, &Chat::BeLed);
    LogInfo("Chat Connected", this);
  } else {
    // End() notes when he left, so it has to run before the conversation is destroyed.
    conversation_->End();
    conversation_.reset();
    ZevChatGui::OnUserMessageSent.Remove(this, &Chat::SendText);
    QuellinPawn::OnRemoved.Remove(this, &Chat::Leave);
    ZevRoomLauncher::OnLead.Remove(this, &Chat::BeLed);
    LogInfo("Chat Disconnected", this);
  }
}

void Chat::OnDisconnected(engine::Ref<QuellinBridge>, quellin::ConnectionCloseReason) {
  if (conversation_) conversation_->LoseConnection(false);
}

/// Comes first if he doesn't leave by himself.
void Chat::OnConnectionError(engine::Ref<QuellinBridge>, const quellin::ConnectionException&) {
  if (conversation_) conversation_->LoseConnection(true);
}

void Chat::BeLed(engine::Ref<QuellinBridge> bridge) {
  // The event is static and names a bridge; a chat on another one ignores it.
  if (bridge.Get() == sync->QuellinBridge()) conversation_->LoseConnection(true);
}

std::optional<quellin::ClientID> Chat::Client() const {
  const auto* pawn = Owner().Get<QuellinPawn>();
  return pawn ? pawn->Client() : std::nullopt;
}

void Chat::Leave() {
  conversation_->missed.Leave();
}

Chat* Chat::Own() const {
  const auto isOwn = [this](const Chat* chat) {
    return chat->conversation_ && chat->sync->QuellinBridge() == sync->QuellinBridge();
  };
  const auto own = std::ranges::find_if(All(), isOwn);
  return own == All().end() ? nullptr : *own;
}

bool Chat::CanGoOn(double now) const {
  if (waiting_.empty() || !pace_.HasRoom(now) || !HasName()) return false;
  const auto* own = IsActiveAndEnabled() ? Own() : nullptr;
  return !own || !own->conversation_->missed.ExpectsMoreFrom(*this);
}

/// What somebody does at once arrives before his name.
bool Chat::HasName() const {
  return !playerName.empty() || Clock::UnscaledNow() > came_ + ChatTimes::kName;
}

void Chat::SendText(const std::string& line) {
  const std::string text = PlainLine(line, kLongest);
  if (text.empty()) return;
  Announce(text);
  ZevChatGui::AddMessageFromOther(playerName, text);
  conversation_->outbox.Write(text);
}

void Chat::SendChatMessage(const Bytes& encodedMessage) {
  constexpr std::size_t kMostWaiting = 10;  // after a gap in the connection many come at once
  const std::string text =
      engine::ToValidUtf8(std::string(encodedMessage.begin(), encodedMessage.end()));
  // Comes before cleaning and queueing, so that an aside is read unchanged and takes none of the
  // ten places.
  if (hasInputAuthority_ && conversation_->TakeAside(text)) return;
  const std::string line = PlainLine(text, kLongest);
  if (line.empty() || waiting_.size() == kMostWaiting) return;
  const auto& meta = quellin::sync::CommandsHandler::TryGetCurrentCommandMeta();
  // Without command data the number is 0, which Missed::IsNew matches with no earlier line, so
  // such a line counts as new.
  waiting_.push_back({line, meta ? meta->frame.frame : 0});
  if (sync) ShowWaiting();  // it may arrive before WhenCreated, too
}

void Chat::ShowWaiting() {
  const double now = Clock::UnscaledNow();
  // The comparison is strict, so chats last shown at the same time don't block each other. If A
  // was shown at 12 and B at 15 and both can go on, B stops until A has had its turn.
  const auto goesFirst = [&](const Chat* other) {
    return other->lastShown_ < lastShown_ && other->CanGoOn(now);
  };
  while (CanGoOn(now) && paceOfAll_.HasRoom(now) && std::ranges::none_of(All(), goesFirst)) {
    const auto [line, number] = std::move(waiting_.front());
    waiting_.pop_front();
    const auto* own = Own();
    if (own) own->conversation_->missed.Show();  // what was told before goes first
    // A line he has read already is dropped before the paces are charged, so repeats use up no
    // room.
    if (own && !own->conversation_->missed.IsNew({playerName, line, number, now})) continue;
    // After five lines at 0, 1, 2, 3 and 4 seconds, this avatar's next one waits until 5.
    pace_.Take(now);
    paceOfAll_.Take(now);
    lastShown_ = now;
    Announce(line);
    own ? own->ShowOthers(playerName, line, Client())
        : ZevChatGui::AddMessageFromOther(playerName, line);
  }
}

void Chat::Announce(const std::string& line) {
  LogInfo("Received chat message: " + line);
  OnChatMessageReceived.Raise(line);
}

/// Other servers than ours may let anybody write through his avatar, and anybody can take his name.
void Chat::ShowOthers(const std::string& author, const std::string& line,
                      std::optional<quellin::ClientID> writer) const {
  // This runs on the local player's chat, so playerName is the reader's own name: a line under it
  // gets the mark unless it comes from one of his windows.
  const bool isForged = author == playerName && !conversation_->others.IsOwnWindow(writer);
  const std::string mark = isForged ? ' ' + forgedMark.Text() : "";
  ZevChatGui::AddMessageFromOther(author, line + mark);
}

}  // namespace zevrin::rooms
