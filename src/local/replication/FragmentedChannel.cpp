/*
 * Sends one body at a time in sections that may be spread over several packets. Write takes
 * sections out of pending, and the packet's outcome leads to Settle, which puts lost ones back or
 * counts arrived ones off missing. At zero the body is dropped, the id moves on, and the next
 * Write asks whole_ for a new body.
 */
#include "local/replication/FragmentedChannel.h"

#include <algorithm>

namespace zevrin::local {

using namespace quellin::wire;

bool FragmentedChannel::Write(PacketDraft& packet) {
  if (!body_) body_ = NextBody(packet);
  if (!body_ || body_->pending.empty()) return false;

  // Pieces fill a packet only up to the size that it should have.
  SerializerContext& ctx = packet.ctx;
  const std::uint32_t wanted = std::max(ctx.preferredMaxBitCount, ctx.bitStream.Position());
  const std::uint32_t room = ctx.bitStream.Position() + ctx.bitStream.RemainingBitCount();
  // With 10000 bits of room and 8000 wanted, 2000 are reserved, so the serializer stops at 8000.
  const auto beyond = ctx.NewReservationScope(room - std::min(wanted, room));
  const auto endOfBodies = fragments_.NewEndOfChannelPacketsReservationScope(ctx);
  ChannelPacketReference reference;
  // A body may go out in later packets than the one it was begun for, so it names its own frame
  // where they differ.
  if (body_->frame != packet.frame) reference.simulationFrame = body_->frame;
  if (!body_->floatingOrigin.Equals(packet.floatingOrigin)) {
    reference.floatingOrigin = body_->floatingOrigin;
  }
  Sections written;
  fragments_.SerializeChannelPacketFragments(written, id_, body_->octets.Octets(), reference,
                                             body_->pending, ctx);
  if (written.empty()) return false;
  fragments_.WriteEndOfChannelPackets(ctx);

  // All that were written are whole, but for the last one perhaps.
  auto& pending = body_->pending;
  const FragmentSection cut = pending[written.size() - 1];
  // If a section of 10 was cut after 6, the other 4 stay at the front of pending, from the next
  // index on.
  const std::uint32_t rest = cut.Count() - written.back().Count();
  pending.erase(pending.begin(), pending.begin() + static_cast<std::ptrdiff_t>(written.size()));
  if (rest > 0) pending.insert(pending.begin(), {written.back().LastIndex() + 1, rest});
  packet.outcomes.push_back([this, written](bool hasArrived) { Settle(written, hasArrived); });
  return true;
}

std::unique_ptr<FragmentedChannel::Body> FragmentedChannel::NextBody(const PacketDraft& packet) {
  auto body = std::make_unique<Body>();
  body->frame = packet.frame;
  body->floatingOrigin = packet.floatingOrigin;
  OutBitStream bits(body->octets);
  SerializerContext ctx(bits, packet.ctx.logger);
  ctx.preferredMaxBitCount = packet.ctx.RemainingBitCount();
  // The draft collects outcomes in the body, not the packet: whole_ hears of success only when
  // every piece has arrived, and of no loss before.
  PacketDraft draft{ctx, packet.frame, packet.floatingOrigin, body->outcomes};
  if (!whole_->Write(draft)) return nullptr;
  bits.Flush();
  body->missing = body->octets.Position();
  body->pending.emplace_back(0, body->missing);
  return body;
}

void FragmentedChannel::Settle(const Sections& sections, bool hasArrived) {
  if (!hasArrived) {
    body_->pending.insert(body_->pending.end(), sections.begin(), sections.end());
    return;
  }
  for (const FragmentSection& section : sections) body_->missing -= section.Count();
  if (body_->missing > 0) return;
  // The body is moved out first, so that body_ is already empty when the outcomes run.
  const auto arrived = std::move(body_);
  id_ = id_.Next();
  for (const auto& outcome : arrived->outcomes) outcome(true);
}

}  // namespace zevrin::local
