/*
 * Runs a transport over a channel of the page. Reports from the page come through the callbacks
 * given in the constructor: an opening is raised at once, while packets and failures wait in
 * events_ until Receive takes them in the order they came.
 */
#include "quellin/wire/WebTransport.h"

namespace quellin::wire {
namespace {

std::shared_ptr<const ConnectionException> Refusal(const JsError& error) {
  const auto denied = [](ConnectionCloseReason reason, const std::string& message) {
    return std::make_shared<ConnectionDeniedException>(reason, CustomPayload(), message);
  };
  switch (error.errorResponse.errorCode) {
    case JsErrorCode::RoomFull:
      return denied(ConnectionCloseReason::RoomFull, error.errorMessage);
    case JsErrorCode::RoomNotFound:
      return denied(ConnectionCloseReason::RoomNotFound, error.errorMessage);
    case JsErrorCode::InvalidChallenge:
      return denied(ConnectionCloseReason::InvalidChallenge, error.errorMessage);
    // Without a known code the status decides: 404 gives InvalidChallenge, 503 gives ServerError.
    // The message then carries the status instead of the page's text.
    default:
      const bool isClientsFault = 400 <= error.statusCode && error.statusCode <= 499;
      return denied(isClientsFault ? ConnectionCloseReason::InvalidChallenge
                                   : ConnectionCloseReason::ServerError,
                    TextOf("StatusCode: ", error.statusCode));
  }
}

std::shared_ptr<const ConnectionException> FailureOf(const JsError& error) {
  if (error.errorType == JsErrorType::OfferError) return Refusal(error);
  const bool isChannels = error.errorType == JsErrorType::ChannelError;
  return std::make_shared<ConnectionException>((isChannels ? "Channel error: " : "") +
                                               error.errorMessage);
}

}  // namespace

WebTransport::WebTransport(IStats& stats, const Logger& logger)
    : stats_(stats), streams_(Pool<InOctetStream>::Builder().Build()) {
  // Only logs; the call below then throws std::logic_error, and no transport comes to be.
  if (!WebInterop::page.initialize) logger.Error(log::Error::WebTransportNotSupported);
  channel_ = WebInterop::InitializeConnection(
      {.onOpen = [this] { HandleOpened(); },
       .onPacket = [this](std::span<const std::uint8_t> packet) { HandlePacket(packet); },
       .onError = [this](const JsError& error) { HandleError(error); }});
}

WebTransport::~WebTransport() {
  // The callbacks hold this object's address and must be unregistered before it goes.
  Close();
}

void WebTransport::Open(const EndpointData& endpoint, const ConnectionSettings&) {
  // Set before connect, as HandleOpened ignores an opening reported in any other state, and the
  // page may report one during the call.
  state_ = TransportState::Opening;
  WebInterop::page.connect(channel_, {.host = endpoint.GetHostAndPort(),
                                      .roomId = endpoint.roomId,
                                      .token = endpoint.runtimeKey,
                                      .uniqueRoomId = TextOf(endpoint.uniqueRoomId),
                                      .worldId = endpoint.WorldIdString(),
                                      .region = endpoint.region,
                                      .schemaId = endpoint.schemaId});
}

void WebTransport::Close() {
  state_ = TransportState::Closed;
  WebInterop::Disconnect(channel_);
}

void WebTransport::Send(Rented<OutOctetStream> packet) {
  WebInterop::page.send(channel_, packet->Octets());
  stats_.TrackOutgoingPacket(packet->Position());
}

void WebTransport::Receive(std::vector<Rented<InOctetStream>>& packets) {
  while (!events_.empty()) {
    // A failure waits until the caller has taken the packets before it: of two packets and a
    // failure, the first call gives the packets, and the next, with an empty vector, raises the
    // failure.
    if (events_.front().failure && !packets.empty()) return;
    Event event = std::move(events_.front());
    // Taken out before raising, so that the failure is reported once and a handler finds the queue
    // without it.
    events_.pop_front();
    if (event.failure) return OnError.Raise(*event.failure);
    stats_.TrackIncomingPacket(event.packet->Length());
    packets.push_back(std::move(event.packet));
  }
}

void WebTransport::HandleOpened() {
  // An opening that comes twice, or only after Close, is ignored.
  if (state_ != TransportState::Opening) return;
  state_ = TransportState::Open;
  OnOpen.Raise();
}

void WebTransport::HandlePacket(std::span<const std::uint8_t> packet) {
  events_.push_back({streams_.Rent(), nullptr});
  events_.back().packet->ResetAndWrite(packet);
}

void WebTransport::HandleError(const JsError& error) {
  if (state_ != TransportState::Closed) events_.push_back({nullptr, FailureOf(error)});
}

}  // namespace quellin::wire
