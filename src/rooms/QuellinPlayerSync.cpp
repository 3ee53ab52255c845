/*
 * Sends a pawn's movement as stamped frames and replays them at its copies. OnSerialize writes the
 * present frame; at a copy, OnDeserialize queues what arrives and thereby turns on EachFrame,
 * which moves the pawn from lastAppliedFrame_ towards newFrame_ and takes the next from the queue
 * when that one is done. Both ends reckon in network time, so controlledPawn must be set and the
 * bridge's clock shared.
 */
#include "rooms/QuellinPlayerSync.h"

#include <algorithm>

#include "engine/loop/Clock.h"
#include "rooms/Octets.h"
#include "rooms/QuellinView.h"

namespace zevrin::rooms {

using engine::Vector3;

Bytes PawnInputFrame::Write() const {
  Bytes data;
  data.reserve(kOctets);
  // Read() must take the fields in this same order. They fill kOctets: 8 for the time, 12 for each
  // of two vectors, 16 for each of two rotations, 64 in all.
  WriteAll(data, timestamp, clientMoveDir, clientLookRot, clientPosition, clientRotation);
  return data;
}

std::optional<PawnInputFrame> PawnInputFrame::Read(const Bytes& data) {
  PawnInputFrame frame;
  OctetReader reader(data);
  const bool isWhole = reader.Read(frame.timestamp) && reader.Read(frame.clientMoveDir) &&
                       reader.Read(frame.clientLookRot) && reader.Read(frame.clientPosition) &&
                       reader.Read(frame.clientRotation);
  if (!isWhole) return {};
  return frame;
}

double QuellinPlayerSync::networkTime() const {
  const auto* bridge = quellinSync() ? quellinSync()->QuellinBridge() : nullptr;
  return bridge ? bridge->NetworkTimeAsDouble() : 0;
}

PawnInputFrame QuellinPlayerSync::CurrentFrame(double timestamp) const {
  const auto& place = controlledPawn->GetTransform();
  return {timestamp, controlledPawn->MoveDirection(), controlledPawn->LookRotation(),
          place.Position(), place.Rotation()};
}

void QuellinPlayerSync::OnSerialize(Bytes& data) {
  data = CurrentFrame(networkTime()).Write();
}

void QuellinPlayerSync::OnDeserialize(const Bytes& data) {
  constexpr double kFarthestAhead = 3;  // seconds; all frames behind one wait for it
  constexpr std::size_t kMostWaiting = 100;
  isClient_ = true;
  const auto frame = PawnInputFrame::Read(data);
  // At network time 50 a frame stamped 53.5 is dropped, as it would hold up the queue until then.
  if (!frame || frame->timestamp > networkTime() + kFarthestAhead) return;
  if (lastAppliedFrame_ && lastAppliedFrame_->timestamp > frame->timestamp) return;
  // When 100 are waiting the oldest makes room, so the newest is kept.
  if (inputQueue_.size() == kMostWaiting) inputQueue_.pop_front();
  inputQueue_.push_back(*frame);
}

void QuellinPlayerSync::EachFrame() {
  if (!isClient_) return;
  // Stamped 0, the starting frame lies far back, so progress towards the first real one is close
  // to 1 from the outset.
  if (!lastAppliedFrame_) lastAppliedFrame_ = CurrentFrame(0);
  if (!newFrame_) {
    if (inputQueue_.empty()) return;
    newFrame_ = inputQueue_.front();
    inputQueue_.pop_front();
  }
  const auto& from = *lastAppliedFrame_;
  const auto& to = *newFrame_;
  const double due = to.timestamp + InterpolationTimeGapMS / 1000;
  const auto left = static_cast<float>(due - networkTime());
  const auto whole = static_cast<float>(due - from.timestamp);
  // Example: from 10.0 to 10.1 with a gap of 100 ms is due at 10.2. At 10.15, 0.05 of 0.2 seconds
  // are left, so progress is 0.75. The test for 0 avoids a division by it.
  const float progress = left < 0 || whole == 0 ? 1 : std::clamp(1 - left / whole, 0.0f, 1.0f);

  MoveTo(from.clientPosition + (to.clientPosition - from.clientPosition) * progress);
  controlledPawn->GetTransform().SetRotation(
      engine::Slerp(from.clientRotation, to.clientRotation, progress));
  // Starts from the present look, not from the last frame's, so each call covers a share of what
  // remains.
  controlledPawn->SetLookRotation(
      engine::Slerp(controlledPawn->LookRotation(), to.clientLookRot, progress));
  controlledPawn->SetMoveDirection(to.clientMoveDir);
  // Only once its time has passed does a frame become the next start; the queue is asked again in
  // the next call.
  if (left < 0) lastAppliedFrame_ = std::exchange(newFrame_, {});
}

/// Smoothly, unless that is far away.
void QuellinPlayerSync::MoveTo(const Vector3& position) {
  constexpr float kJump = 2;  // metres
  auto& place = controlledPawn->GetTransform();
  const Vector3 way = position - place.Position();
  // Compares squares and so needs no root: beyond 2 metres the product exceeds 4.
  if (notUseInterpolation || engine::Dot(way, way) > kJump * kJump) {
    return place.SetPosition(position);
  }
  // At ten a second, a frame of 0.02 seconds covers a fifth of the way left. The limit of 1 keeps
  // a long frame from overshooting.
  const double share = engine::Clock::Delta() * QuellinView::NETWORK_FREQUENCY;
  place.SetPosition(place.Position() + way * static_cast<float>(std::min(share, 1.0)));
}

}  // namespace zevrin::rooms
