/*
 * Keeps the local player's lines in one queue and moves each through its stages. Write puts a line
 * in and tries Send at once; EachFrame first settles what has arrived, then sends what still
 * waits. Lines for the whole room go out through Send, those for certain people through Tell when
 * one of them asks. Leave keeps what is still untold under the current place and ComeTo brings it
 * back, so a place has to be set by ComeTo before Leave can keep anything.
 */
#include "rooms/Outbox.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "engine/loop/Clock.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/core/IDelivery.h"
#include "rooms/Chat.h"
#include "rooms/ChatTimes.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::rooms {

using engine::Clock;
using quellin::ChannelID;

/// Who has met nobody yet doesn't know who is in the space: others may be in another room. Each
/// whom he meets is told what he has written, and knows whether he was there.
constexpr auto kAnybody = "anybody";

void Outbox::Write(const std::string& text) {
  constexpr std::size_t kMost = 300;
  const double now = Clock::UnscaledNow();
  if (lines_.size() == kMost) lines_.pop_front();
  // The number is negative until Send puts a frame there, so it can't be taken for one: at 12.5 s
  // it is -12500000.
  Line& line = lines_.emplace_back(text, -std::llround(now * 1e6), now);
  if (!others_.IsInRoom() || !others_.HasMetAnybody()) KeepForFriends(line);
  Send();
  ShowWhatWaits();
}

void Outbox::LoseConnection() {
  for (Line& line : lines_) {
    if (others_.Company()) line.friends.erase(kAnybody);  // now he knows who was there
    if (line.stage == Stage::There) continue;
    line.stage = Stage::Waiting;
    // Erasing kAnybody may just have emptied the set; then the people who were there take its
    // place.
    if (line.friends.empty()) KeepForFriends(line);
  }
  ShowWhatWaits();
}

void Outbox::KeepForFriends(Line& line) const {
  line.friends = others_.Company().value_or(Identities{kAnybody});
  if (line.friends.empty()) line.stage = Stage::There;  // he was alone
}

void Outbox::ComeTo(const std::string& place) {
  if (std::exchange(place_, place) == place) return;
  if (const auto left = left_.extract(place)) {
    // What was left here is older, so it goes before what has been written since.
    lines_.insert(lines_.begin(), left.mapped().begin(), left.mapped().end());
  }
}

void Outbox::Leave() {
  std::erase_if(lines_, [](const Line& line) { return line.friends.empty(); });
  if (!place_.empty() && !lines_.empty()) left_[place_] = std::move(lines_);
}

void Outbox::EachFrame() {
  if (lines_.empty() || !others_.IsInRoom()) return;
  const auto* delivery =
      dynamic_cast<const quellin::core::IDelivery*>(own_.sync->QuellinBridge()->Client());
  // A client that can't tell about delivery counts as having delivered, or its lines would stay
  // OnWay.
  if (!delivery || delivery->HasArrived(ChannelID::Ordered)) HaveArrived();
  if (std::ranges::find(lines_, Stage::Waiting, &Line::stage) == lines_.end()) return;
  Send();
  ShowWhatWaits();
}

void Outbox::HaveArrived() {
  for (Line& line : lines_) {
    if (line.stage != Stage::OnWay) continue;
    line.stage = Stage::There;
    for (const Chat* person : others_.Here()) {
      if (others_.HasCard(*person)) std::erase_if(line.friends, others_.IsHe(*person));
    }
  }
}

/// One for whom a line is meant can't be told it alone if he has no card.
bool Outbox::GoesToAll(const Line& line, const Identities& withoutCard) {
  const auto isMeant = [&](const auto& person) { return line.friends.contains(person); };
  return line.friends.empty() || isMeant(kAnybody) || std::ranges::any_of(withoutCard, isMeant);
}

void Outbox::Send() {
  if (!others_.IsInRoom()) return;
  const double now = Clock::UnscaledNow();
  const std::int64_t frame = own_.sync->QuellinBridge()->ClientSimulationFrame();
  const Identities withoutCard = others_.WithoutCard();
  for (Line& line : lines_) {
    if (line.stage != Stage::Waiting || !GoesToAll(line, withoutCard)) continue;
    const bool isTaken =
        frame <= 0 || std::ranges::find(lines_, frame, &Line::number) != lines_.end();
    // One line to all per simulation frame, as the frame is its number: of two written in frame
    // 500 the second waits until the count moves on. Returning, rather than trying later lines,
    // keeps their order.
    if (isTaken || !pace_.HasRoom(now)) return;
    const bool isSent = own_.sync->commands.SendCommand(
        &Chat::SendChatMessage, {quellin::MessageTarget::Other, ChannelID::Ordered},
        Bytes(line.text.begin(), line.text.end()));
    if (!isSent) return;
    pace_.Take(now);
    // Has to be read first: the assignment below empties friends.
    const bool isForAnybody = line.friends.contains(kAnybody);
    line = {line.text, frame, now, Stage::OnWay};
    if (isForAnybody) line.friends = {kAnybody};  // also for those who are still on their way
  }
}

void Outbox::Tell(const Acquaintances::Asker& asker) {
  const double now = Clock::UnscaledNow();
  // The later bound counts: with now 100, missedFor 30 and Since 80 it is 80, not 70, if kMemory
  // is at least 30.
  const double missedSince =
      std::max(others_.Since(*asker.person), now - std::min(asker.missedFor, ChatTimes::kMemory));
  const bool isArriving = now < others_.Joined() + ChatTimes::kArriving;
  const auto isHe = others_.IsHe(*asker.person);
  const Identities withoutCard = others_.WithoutCard();
  for (Line& line : lines_) {
    if (line.stage == Stage::Waiting && GoesToAll(line, withoutCard)) continue;  // he will read it
    const bool isForAnybody = isArriving && line.friends.contains(kAnybody);
    const bool isForHim = isForAnybody || std::ranges::any_of(line.friends, isHe);
    if (line.time < missedSince && !isForHim) continue;
    const Aside aside{line.number, std::llround((now - line.time) * 1000), line.text};
    // OnWay again, even if it was There, so that HaveArrived can cross him off friends.
    if (aside.SendTo(*asker.person) && !line.friends.empty()) line.stage = Stage::OnWay;
  }
  Aside::Ending().SendTo(*asker.person);
  ShowWhatWaits();
}

void Outbox::ShowWhatWaits() const {
  std::vector<std::string> waiting;
  for (const Line& line : lines_) {
    if (line.stage == Stage::Waiting) waiting.push_back(line.text);
  }
  ZevChatGui::SetUnsent(own_.playerName, waiting);
}

}  // namespace zevrin::rooms
