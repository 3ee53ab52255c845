/*
 * Passes packets to and from a wrapped transport and, as configured, holds, drops, alters, delays
 * or repeats them on the way. Outgoing packets go through SendConditioned() and leave by the
 * virtual Pass(); incoming ones go through ReceiveConditioned() to a callback. There is no timer:
 * delayed packets and duplicates move only when somebody sends or receives, so Receive() has to be
 * called regularly. The configuration's mutex also guards the queues, and the private helpers
 * expect it to be held already.
 */
#include "quellin/wire/TransportConditioner.h"

#include <algorithm>

namespace quellin::wire {
namespace {

TimeSpan Seconds(float seconds) {
  return std::chrono::duration_cast<TimeSpan>(std::chrono::duration<float>(seconds));
}

}  // namespace

void TransportConditioner::Configuration::SetConditions(const Condition& conditions) {
  const std::lock_guard lock(mutex_);
  conditions_ = conditions;
}

void TransportConditioner::Configuration::SetCanSend(bool canSend) {
  const std::lock_guard lock(mutex_);
  canSend_ = canSend;
}

void TransportConditioner::Configuration::HoldOutgoingPackets(bool hold) {
  const std::lock_guard lock(mutex_);
  holdsOutgoingPackets_ = hold;
}

// Asking again before a packet was dropped replaces the callback and still drops just one packet.
// While packets are held, the request stays pending.
void TransportConditioner::Configuration::DropNextOutPacket(std::function<void()> onDropped) {
  const std::lock_guard lock(mutex_);
  dropsNextOutPacket_ = true;
  onDropped_ = std::move(onDropped);
}

void TransportConditioner::Configuration::OnNextPacketSentOneShot(std::function<void()> onSent) {
  const std::lock_guard lock(mutex_);
  onSent_.push_back(std::move(onSent));
}

// Octets before a randomly drawn start are spared, and behind it each bit has its own chance to
// flip. With 10 octets and a start of 0.5, octets 0 to 4 stay as they are; a start of 1 spares the
// whole packet.
void TransportConditioner::Configuration::Tamper(OutOctetStream& packet) {
  const double start = std::clamp(
      random_->NextNormalDistribution(conditions_.tamperStart, conditions_.tamperStartDeviation),
      0.0, 1.0);
  const std::uint32_t count = packet.Position();
  std::uint8_t* octets = packet.Place(0, count);
  for (std::uint32_t i = 0; i < count; ++i) {
    if (static_cast<double>(i) / count < start) continue;
    for (int bit = 0; bit < 8; ++bit) {
      if (Happens(conditions_.tamperRate)) octets[i] ^= static_cast<std::uint8_t>(1 << bit);
    }
  }
}

TransportConditioner::TransportConditioner(std::unique_ptr<ITransport> transport,
                                           std::shared_ptr<Configuration> configuration,
                                           const IDateTimeProvider& clock)
    : transport_(std::move(transport)),
      configuration_(std::move(configuration)),
      clock_(clock),
      duplicates_(Pool<OutOctetStream>::Builder([] { return std::make_unique<OutOctetStream>(1); })
                      .Prefill(0)
                      .Concurrent()
                      .Build()) {
  // Whoever listens to this object hears the wrapped transport's events through these two links.
  transport_->OnOpen.Add(&OnOpen, &Signal<>::Raise);
  transport_->OnError.Add(&OnError, &Signal<const ConnectionException&>::Raise);
}

bool TransportConditioner::CanSend() const {
  const std::lock_guard lock(configuration_->mutex_);
  return configuration_->canSend_;
}

void TransportConditioner::Open(const EndpointData& endpoint, const ConnectionSettings& settings) {
  transport_->Open(endpoint, settings);
}

void TransportConditioner::Send(Rented<OutOctetStream> packet) {
  SendConditioned({std::move(packet)});
}

void TransportConditioner::SendConditioned(Outgoing packet) {
  auto& configuration = *configuration_;
  std::unique_lock lock(configuration.mutex_);
  const UtcTime now = clock_.UtcNow();
  // What is due goes first, so that this packet does not overtake it.
  PassDelayed(now);
  std::function<void()> onDropped;
  if (configuration.holdsOutgoingPackets_) {
    held_.push_back(std::move(packet));
  } else if (std::exchange(configuration.dropsNextOutPacket_, false)) {
    onDropped = std::exchange(configuration.onDropped_, nullptr);
  } else if (!configuration.Happens(configuration.conditions_.sendDropRate)) {
    SpoilAndPass(std::move(packet), now);
  }
  // Taken for held and dropped packets, too. The list is emptied here, which makes each callback
  // run once.
  const auto onSent = std::exchange(configuration.onSent_, {});

  // The callbacks may use the configuration, whose methods lock this same mutex; calling them
  // before the unlock would deadlock.
  lock.unlock();
  if (onDropped) onDropped();
  for (const auto& call : onSent) call();
}

// Packets with an explicit receiver are neither altered nor remembered for repeating. Altering
// comes before the delay, so a delayed packet waits in its final form.
void TransportConditioner::SpoilAndPass(Outgoing packet, UtcTime now) {
  const Condition& conditions = configuration_->conditions_;
  if (!packet.to && configuration_->Happens(conditions.packetTamperRate)) {
    configuration_->Tamper(*packet.stream);
  }
  if (conditions.sendDelaySec > 0) {
    outgoing_.push_back({std::move(packet), now + Seconds(conditions.sendDelaySec)});
    return;
  }
  // No delay applies now, but older packets may still wait from when one did. Sending them all at
  // once keeps the order.
  PassDelayed(UtcTime::max());
  if (!packet.to && conditions.sendDuplicateRateSec > 0) {
    lastSendTime_ = now;
    // Copied after the altering, so a duplicate repeats the same flipped bits, and before Pass()
    // gives the stream away.
    lastSent_.assign(packet.stream->Octets().begin(), packet.stream->Octets().end());
  }
  Pass(std::move(packet));
}

// Only the front is looked at, which keeps the order when the delay shrinks. A packet due at
// second 12 also holds back a later one that is due at 10.6.
void TransportConditioner::PassDelayed(UtcTime until) {
  while (!outgoing_.empty() && outgoing_.front().deliveryTime <= until) {
    Pass(std::move(outgoing_.front().packet));
    outgoing_.pop_front();
  }
}

// Held packets skip dropping, altering and delaying. Holding itself stays switched on, so packets
// sent after this are held again.
void TransportConditioner::ReleaseAllHeldOutgoingPackets() {
  const std::lock_guard lock(configuration_->mutex_);
  for (auto& packet : std::exchange(held_, {})) Pass(std::move(packet));
}

void TransportConditioner::Receive(std::vector<Rented<InOctetStream>>& packets) {
  streams_.clear();
  received_.clear();
  transport_->Receive(streams_);
  for (auto& stream : streams_) received_.push_back({std::move(stream), {}});
  ReceiveConditioned(received_, [&](auto packet) { packets.push_back(std::move(packet.stream)); });
}

// Delayed packets that are due are handed on before the new ones. The callback runs under the
// lock, so it must not call the configuration.
void TransportConditioner::ReceiveConditioned(std::vector<ReceivedPacket>& received,
                                              const Taker& take) {
  auto& configuration = *configuration_;
  const std::lock_guard lock(configuration.mutex_);
  const UtcTime now = clock_.UtcNow();
  PassDelayed(now);
  while (!incoming_.empty() && incoming_.front().deliveryTime <= now) {
    take(std::move(incoming_.front().packet));
    incoming_.pop_front();
  }
  const Condition& conditions = configuration.conditions_;
  for (auto& packet : received) {
    if (configuration.Happens(conditions.receiveDropRate)) continue;
    if (conditions.receiveDelaySec > 0) {
      incoming_.push_back({std::move(packet), now + Seconds(conditions.receiveDelaySec)});
    } else {
      take(std::move(packet));
    }
  }
  SendDuplicate();
}

// The setting is an interval in seconds, counted from the last remembered send or duplicate. With
// 0.5 and a send at second 10, a call at 10.3 does nothing and one at 10.5 sends. Each call sends
// one copy at most, however long the pause was.
void TransportConditioner::SendDuplicate() {
  const TimeSpan interval = Seconds(configuration_->conditions_.sendDuplicateRateSec);
  const UtcTime now = clock_.UtcNow();
  if (lastSent_.empty() || interval <= TimeSpan::zero() || !configuration_->canSend_ ||
      now - lastSendTime_ < interval) {
    return;
  }
  lastSendTime_ = now;
  auto packet = duplicates_.Rent();
  // Pooled streams start with a size of 1, so the stream must be fitted to the packet before
  // writing.
  packet->ResizeAndReset(static_cast<std::uint32_t>(lastSent_.size()));
  packet->WriteOctets(lastSent_);
  transport_->Send(std::move(packet));
}

void ListenTransportConditioner::Listen(const EndpointData& endpoint,
                                        const ConnectionSettings& settings) {
  listener_.Listen(endpoint, settings);
}

void ListenTransportConditioner::SendTo(Rented<OutOctetStream> packet, const IPEndPoint& to,
                                        SessionID session) {
  SendConditioned({std::move(packet), to, session});
}

// Held and delayed packets come through here as well, so they keep their receiver and session
// until they leave.
void ListenTransportConditioner::Pass(Outgoing packet) {
  if (!packet.to) return TransportConditioner::Pass(std::move(packet));
  listener_.SendTo(std::move(packet.stream), *packet.to, packet.session);
}

void ListenTransportConditioner::ReceiveFrom(std::vector<ReceivedPacket>& packets) {
  std::vector<ReceivedPacket> received;
  listener_.ReceiveFrom(received);
  ReceiveConditioned(received, [&](auto packet) { packets.push_back(std::move(packet)); });
}

}  // namespace quellin::wire
