/*
 * Keeps commands in a queue until they have arrived, and sends waiting ones within the window.
 * Write marks what it wrote as on its way; Settle marks it as arrived, or as waiting again if the
 * packet was lost. A command's id is first_ plus its place in the queue.
 */
#include "local/replication/OrderedChannel.h"

#include <algorithm>

namespace zevrin::local {

using namespace quellin::wire;

namespace {

constexpr std::size_t kWindow = 512;  // a client takes no command that lies further ahead

}  // namespace

void OrderedChannel::Add(quellin::MessageType, SerializedEntityMessage message) {
  commands_.push_back({std::move(message)});
}

bool OrderedChannel::Write(PacketDraft& packet) {
  std::vector<OrderedMessage> waiting;
  for (std::size_t i = 0; i < std::min(commands_.size(), kWindow); ++i) {
    const auto& [message, state] = commands_[i];
    if (state == State::Waiting) waiting.push_back({first_.Advance(static_cast<int>(i)), &message});
  }
  std::vector<MessageID> written;
  if (!waiting.empty()) WriteOrderedCommands(written, waiting, packet.ctx);
  if (written.empty()) return false;
  for (const MessageID id : written) commands_[first_.Distance(id)].state = State::OnItsWay;
  packet.outcomes.push_back([this, written](bool hasArrived) { Settle(written, hasArrived); });
  return true;
}

void OrderedChannel::Settle(const std::vector<MessageID>& ids, bool hasArrived) {
  for (const MessageID id : ids) {
    commands_[first_.Distance(id)].state = hasArrived ? State::Arrived : State::Waiting;
  }
  // Only the front may go, or ids would no longer match places. If 6 arrives before 5, both stay;
  // once 5 arrives, both go and first_ is 7.
  while (!commands_.empty() && commands_.front().state == State::Arrived) {
    commands_.pop_front();
    first_ = first_.Next();
  }
}

}  // namespace zevrin::local
