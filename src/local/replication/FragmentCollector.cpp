/*
 * Gathers the pieces of numbered bodies and hands each body over once its fragments have come in.
 * Read looks up the body by id through Find, lets the serializer fill it, and moves last_ forward
 * when one is whole, so ids up to it no longer count.
 */
#include "local/replication/FragmentCollector.h"

namespace zevrin::local {

using namespace quellin;
using namespace quellin::wire;

void FragmentCollector::Read(InBitStream& stream, AbsoluteSimulationFrame frame,
                             const Vector3d& floatingOrigin, const Handler& handle) {
  while (const auto id = fragments_.ReadChannelPacketID(stream)) {
    Body* const body = Find(id);
    const auto [section, isLast, reference] =
        fragments_.DeserializeChannelPacketFragments(stream, body ? &body->octets : nullptr);
    // The pieces of an old body still had to be read, to get the stream to the next id.
    if (!body) continue;
    if (section.Index() == 0) {
      body->frame = reference.simulationFrame.value_or(frame);
      body->floatingOrigin = reference.floatingOrigin.value_or(floatingOrigin);
    }
    body->received += section.Count();
    if (isLast) body->length = section.LastIndex() + 1;
    if (body->received != body->length) continue;

    // If last_ is 5 and body 7 is whole, its distance is 2: it lies in slot 1, and the unfinished
    // 6 is erased with it.
    const auto whole = std::move(bodies_[last_.Distance(id) - 1]);
    bodies_.erase(bodies_.begin(), bodies_.begin() + last_.Distance(id));
    last_ = id;
    whole->octets.Seek(*whole->length);
    InBitStream bits(whole->octets.Octets(), stream.HasTags() ? BitTags::Debug : BitTags::None);
    handle(bits, whole->frame, whole->floatingOrigin);
  }
}

FragmentCollector::Body* FragmentCollector::Find(ChannelPacketID id) {
  if (!last_.IsValidSuccessor(id)) return nullptr;
  while (bodies_.size() < last_.Distance(id)) bodies_.push_back(std::make_unique<Body>());
  return bodies_[last_.Distance(id) - 1].get();
}

}  // namespace zevrin::local
