#include "rooms/Conversation.h"

#include <algorithm>
#include <utility>

#include "engine/loop/Clock.h"
#include "quellin/core/IDelivery.h"
#include "rooms/Chat.h"
#include "rooms/QuellinPawn.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::rooms {

using engine::Clock;
using quellin::ChannelID, quellin::MessageTarget;

namespace {

constexpr double kNews = 10;  // seconds after somebody's return

Bytes ToBytes(const std::string& text) {
  return {text.begin(), text.end()};
}

}  // namespace

// What he writes.

bool Conversation::IsConnected() const {
  const auto* bridge = own_.sync->QuellinBridge();
  return bridge && bridge->IsConnected() && own_.sync->EntityState();
}

/// What was meant for those who were there is not for strangers.
bool Conversation::IsCompanyHere() const {
  const auto isGone = [](const auto& person) { return person.second.heardUntil > 0; };
  const bool hadCompany = std::ranges::any_of(people_, isGone);
  return std::ranges::any_of(Chat::All(), [&](const Chat* other) {
    if (other == &own_ || other->sync->QuellinBridge() != own_.sync->QuellinBridge()) return false;
    const auto known = people_.find(other->playerName);
    return !hadCompany || (known != people_.end() && isGone(*known));
  });
}

bool Conversation::IsAnyWaiting() const {
  return std::ranges::count(lines_, Stage::Waiting, &Line::stage) > 0;
}

void Conversation::Change(Stage from, Stage to) {
  for (Line& line : lines_) {
    if (line.stage == from) line.stage = to;
  }
}

void Conversation::Write(const std::string& line) {
  constexpr std::size_t kMost = 50;
  const bool mustQueue = IsAnyWaiting() && IsCompanyHere();
  if (lines_.size() == kMost) lines_.pop_front();
  lines_.push_back({line});
  if (!mustQueue && IsConnected()) Send(lines_.back());
  ShowWhatWaits();
}

void Conversation::Send(Line& line) {
  line.time = Clock::UnscaledNow();
  const bool isSent = own_.sync->commands.SendCommand(
      &Chat::SendChatMessage, {MessageTarget::Other, ChannelID::Ordered}, ToBytes(line.text));
  if (isSent) line.stage = Stage::OnItsWay;
}

void Conversation::LoseConnection(bool isCutOff) {
  wasCutOff_ |= isCutOff;
  Change(Stage::OnItsWay, Stage::Waiting);
  ShowWhatWaits();
}

void Conversation::EachFrame() {
  if (!IsConnected()) return;
  if (std::exchange(wasCutOff_, false)) {
    back_ = Clock::UnscaledNow();
    own_.Owner().Need<QuellinPawn>().SayThisIsMe();
  }
  if (lines_.empty()) return;
  const auto* delivery =
      dynamic_cast<const quellin::core::IDelivery*>(own_.sync->QuellinBridge()->Client());
  if (!delivery || delivery->HasArrived(ChannelID::Ordered)) Change(Stage::OnItsWay, Stage::There);
  SendWaiting();
}

void Conversation::SendWaiting() {
  constexpr double kPause = 1;  // seconds; of what comes more quickly the others drop some
  const auto first = std::ranges::find(lines_, Stage::Waiting, &Line::stage);
  const double now = Clock::UnscaledNow();
  if (first == lines_.end() || now < nextWaiting_ || !IsCompanyHere()) return;
  nextWaiting_ = now + kPause;
  Send(*first);
  ShowWhatWaits();
}

void Conversation::ShowWhatWaits() const {
  std::vector<std::string> waiting;
  for (const Line& line : lines_) {
    if (line.stage == Stage::Waiting) waiting.push_back(line.text);
  }
  ZevChatGui::SetUnsent(own_.playerName, waiting);
}

// What the others have missed.

/// The server waits for a while before it takes away somebody whose line is away. Who goes because
/// the own connection has ended has heard everything.
void Conversation::LetGo(const std::string& name) {
  constexpr double kMore = 2;  // seconds, for the ways there and its own pace
  const double silence = quellin::ConnectionSettings().DisconnectTimeoutMilliseconds() / 1000;
  people_[name].heardUntil = Clock::UnscaledNow() - (IsConnected() ? silence + kMore : 0);
}

void Conversation::Welcome(const Chat& person) {
  const auto known = people_.find(person.playerName);
  if (known == people_.end() || Clock::UnscaledNow() > person.Came() + kNews) return;
  const double from = std::exchange(known->second.heardUntil, person.Came());
  for (const Line& line : lines_) {
    if (line.stage != Stage::There || line.time < from || line.time > person.Came()) continue;
    person.sync->commands.SendCommand(&Chat::SendChatMessage,
                                      {MessageTarget::StateAuthorityOnly, ChannelID::Ordered},
                                      ToBytes(own_.playerName + '\n' + line.text));
  }
}

void Conversation::Hear(const std::string& name, const std::string& line) {
  constexpr std::size_t kMost = 3;
  auto& lines = people_[name].lastLines;
  if (lines.size() == kMost) lines.pop_front();
  lines.push_back(line);
}

bool Conversation::IsCatchingUp() const {
  constexpr double kPatience = 2;  // seconds
  return back_ > 0 && Clock::UnscaledNow() < back_ + kPatience;
}

bool Conversation::HasMissed(const std::string& name, const std::string& line) {
  const bool isNews = back_ > 0 && Clock::UnscaledNow() < back_ + kNews;
  return isNews && std::ranges::count(people_[name].lastLines, line) == 0;
}

}  // namespace zevrin::rooms
