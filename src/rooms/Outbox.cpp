#include "rooms/Outbox.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/loop/Clock.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/core/IDelivery.h"
#include "rooms/Chat.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::rooms {

using engine::Clock;
using quellin::ChannelID;

void Outbox::Write(const std::string& line) {
  constexpr std::size_t kMost = 300;
  const double now = Clock::UnscaledNow();
  const std::int64_t last = lines_.empty() ? 0 : std::abs(lines_.back().number);
  if (lines_.size() == kMost) lines_.pop_front();
  const std::int64_t number = std::max<std::int64_t>(std::llround(now * 1e6), last + 1);
  lines_.push_back({line, -number, now, !others_.IsInRoom()});
  Send();
  ShowWhatWaits();
}

void Outbox::LoseConnection() {
  for (Line& line : lines_) {
    if (line.stage == Stage::There) continue;
    line.stage = Stage::Waiting;
    line.isForFriends = true;
  }
  ShowWhatWaits();
}

void Outbox::EachFrame() {
  if (lines_.empty() || !others_.IsInRoom()) return;
  const auto* delivery =
      dynamic_cast<const quellin::core::IDelivery*>(own_.sync->QuellinBridge()->Client());
  if (!delivery || delivery->HasArrived(ChannelID::Ordered)) {
    for (Line& line : lines_) {
      if (line.stage == Stage::OnWay) line.stage = Stage::There;
    }
  }
  if (std::ranges::find(lines_, Stage::Waiting, &Line::stage) == lines_.end()) return;
  Send();
  ShowWhatWaits();
}

/// One for whom a line is meant can't be told it alone if he has no card. What was written when
/// nobody was there yet is for the first who come.
bool Outbox::GoesToAll(const Line& line, const Acquaintances::Company& company) {
  return company.firstWithoutCard < line.time || (company.isHere && line.time <= company.first);
}

/// Those who are in the room will be known in a moment. What they have missed goes first.
bool Outbox::IsExpectingFriends() const {
  const auto isForFriends = [](const Line& line) {
    return line.stage == Stage::Waiting && line.isForFriends;
  };
  return others_.IsGreeting() && std::ranges::any_of(lines_, isForFriends);
}

void Outbox::Send() {
  if (!others_.IsInRoom()) return;
  const double now = Clock::UnscaledNow();
  const bool isExpectingFriends = IsExpectingFriends();
  const auto company = others_.DescribeCompany();
  for (Line& line : lines_) {
    if (line.stage != Stage::Waiting) continue;
    if (line.isForFriends ? !GoesToAll(line, company) : isExpectingFriends) continue;
    if (!pace_.HasRoom(now)) return;
    const bool isSent = own_.sync->commands.SendCommand(
        &Chat::SendChatMessage, {quellin::MessageTarget::Other, ChannelID::Ordered},
        Bytes(line.text.begin(), line.text.end()));
    if (!isSent) return;
    pace_.Take(now);
    line.number = std::abs(line.number);
    line.time = now;
    line.isForFriends = false;
    line.stage = Stage::OnWay;
  }
}

void Outbox::Tell(const Acquaintances::Asker& asker) {
  constexpr double kMemory = 300;  // seconds; what is older isn't told any more
  const double now = Clock::UnscaledNow();
  const double since = others_.Since(*asker.person);
  const auto company = others_.DescribeCompany();
  const auto isHeldUp = [&](const Line& line) {
    if (!line.isForFriends || line.time < since) return false;
    return line.stage == Stage::Waiting ? !GoesToAll(line, company) : now < line.told + kMemory;
  };
  double missedSince = now - std::min(asker.missedFor, kMemory);
  for (const Line& line : lines_) {
    // He may have read it. Only beside those before it can he tell whether it is another.
    const bool isDoubtful = line.number > 0 && isHeldUp(line);
    if (isDoubtful) missedSince = std::min(missedSince, line.time - 2 * Aside::kLongestWay);
  }
  for (Line& line : lines_) {
    const bool isSaid = line.stage != Stage::Waiting && !line.isForFriends;
    if (!isHeldUp(line) && (!isSaid || line.time < std::max(since, missedSince))) continue;
    const Aside aside{line.number, std::llround((now - line.time) * 1000), line.text};
    if (!aside.SendTo(*asker.person) || line.stage != Stage::Waiting) continue;
    line.stage = Stage::OnWay;
    line.told = now;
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
