/*
 * Passes everything to one of two transports and moves from the first to the second when an
 * attempt meets nothing but silence. OnOpen and OnError of both come through here: HandleError()
 * either begins anew on the second transport or hands the failure on. The shared flag useFallBack_
 * decides where Open() begins, so what one attempt learns serves the next.
 */
#include "quellin/wire/CompoundTransport.h"

namespace quellin::wire {

CompoundTransport::CompoundTransport(std::unique_ptr<ITransport> primary,
                                     std::unique_ptr<ITransport> fallback, bool& useFallBack,
                                     const IDateTimeProvider& clock)
    : primary_(std::move(primary)),
      fallback_(std::move(fallback)),
      useFallBack_(useFallBack),
      clock_(clock),
      isFallbackCurrent_(useFallBack) {
  for (ITransport* transport : {primary_.get(), fallback_.get()}) {
    transport->OnOpen.Add(this, &CompoundTransport::HandleOpened);
    transport->OnError.Add(this, &CompoundTransport::HandleError);
  }
}

std::string CompoundTransport::Description() const {
  return Current().Description() + (isFallbackCurrent_ ? " (fallback)" : "");
}

void CompoundTransport::Open(const EndpointData& endpoint, const ConnectionSettings& settings) {
  endpoint_ = endpoint;
  settings_ = settings;
  isFallbackCurrent_ = useFallBack_;
  Current().Open(endpoint_, settings_);
}

void CompoundTransport::Receive(std::vector<Rented<InOctetStream>>& packets) {
  const std::size_t before = packets.size();
  Current().Receive(packets);
  anyPacketReceived_ |= packets.size() > before;
}

void CompoundTransport::HandleOpened() {
  openTime_ = clock_.UtcNow();
  OnOpen.Raise();
}

void CompoundTransport::HandleError(const ConnectionException& failure) {
  if (isFallbackCurrent_ && !anyPacketReceived_) useFallBack_ = false;  // nobody was there at all
  if (ShouldFallBack(failure)) {
    // Set even when packets have come: a timeout 3 seconds after opening is still reported, but
    // the next attempt begins on the second transport.
    useFallBack_ = true;
    if (!anyPacketReceived_) {
      // Close() must come first, while Current() is still the first transport; Open() then reads
      // the flag and switches.
      Close();
      Open(endpoint_, settings_);
      return;
    }
  }
  OnError.Raise(failure);
}

// Only silence tells that the network lets nothing through, and only right after opening.
bool CompoundTransport::ShouldFallBack(const ConnectionException& failure) const {
  constexpr std::chrono::seconds kJustOpened{5};
  if (isFallbackCurrent_ || !dynamic_cast<const ConnectionTimeoutException*>(&failure)) {
    return false;
  }
  return !anyPacketReceived_ || clock_.UtcNow() - openTime_ <= kJustOpened;
}

}  // namespace quellin::wire
