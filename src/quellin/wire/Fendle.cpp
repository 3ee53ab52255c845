/*
 * Leads a connection from opening the transport through the connect request to the server's
 * answer, and then carries packets both ways. The client's own packets and the out-of-band
 * messages of the connection share one Ostel, which numbers them and reports their delivery. All
 * that belongs to one connection lives in an Attempt, and comparing attempt_ with a held pointer
 * tells whether that connection still stands. The main thread does all of this except for the
 * keep-alive messages, which a timer sends past Ostel.
 */
#include "quellin/wire/Fendle.h"

#include <algorithm>
#include <array>
#include <deque>
#include <mutex>

#include "quellin/foundation/Version.h"
#include "quellin/wire/DatagramHeader.h"
#include "quellin/wire/PeriodicTimer.h"

namespace quellin::wire {
namespace {

constexpr std::uint16_t kMinMTU = 256;
constexpr std::uint16_t kMaxMTU = 32767;
constexpr std::uint16_t kOobCapacity = ConnectionSettings::DefaultMtu;

using ErrorEvent = Signal<const ConnectionException&>;

}  // namespace

/// What belongs to one attempt to connect and to the connection that comes of it. Listeners may end
/// it at any time, so whoever goes on after raising an event asks whether it is still the one.
struct Fendle::Attempt {
  Attempt(const EndpointData& endpoint, ConnectionType connectionType,
          const ConnectionSettings& settings, std::shared_ptr<ITransport> transport,
          const Logger& logger)
      : endpoint(endpoint),
        connectionType(connectionType),
        settings(settings),
        transport(std::move(transport)),
        ostel(logger) {}

  const EndpointData endpoint;
  const ConnectionType connectionType;
  const ConnectionSettings settings;
  const std::shared_ptr<ITransport> transport;
  Ostel ostel;
  std::uint32_t mtu = ConnectionSettings::DefaultMtu;
  std::mutex receiving;  // then the transport may go over to another network
  std::shared_ptr<void> keepAlive;

  struct Unacknowledged {
    SequenceID id;
    OobMessage message;
  };
  // In the order of sending, so HandleDelivery() needs to compare only the front.
  std::deque<Unacknowledged> unacknowledged;  // reliable messages on their way
  std::deque<OobMessage> waiting;             // reliable ones that may not go yet
  // The whole packet with all its headers, so that it can go again unchanged.
  std::vector<std::uint8_t> lastReliablePacket;
  SequenceID lastReliableID;
  // A slot is written again when its id comes round, so it holds the time of the latest sending.
  std::array<UtcTime, SequenceID::MaxRange> sendTimes{};  // of reliable packets, by id
  std::vector<Rented<InOctetStream>> incoming;
};

std::shared_ptr<void> FendleServices::EverySecond(std::function<void()> call) {
  return std::make_shared<PeriodicTimer>(std::chrono::seconds(1), std::move(call));
}

// The pool is concurrent because KeepSaying() rents streams on the timer's thread while the main
// thread rents its own.
Fendle::Fendle(const Logger& logger, FendleServices services)
    : logger_(logger.With<Fendle>()),
      services_(std::move(services)),
      streams_(Pool<OutOctetStream>::Builder(
                   [] { return std::make_unique<OutOctetStream>(kOobCapacity); })
                   .Concurrent()
                   .Build()),
      pacing_(services_.clock) {}

// Ends the attempt quietly: the server is not told and OnDisconnect is not raised.
Fendle::~Fendle() {
  if (attempt_) CleanUp();
}

void Fendle::Connect(const EndpointData& endpoint, ConnectionType connectionType,
                     const ConnectionSettings& settings) {
  if (attempt_) {
    OnError.Raise(ConnectionException("Already connecting/connected"));
    return;
  }
  const auto attempt = std::make_shared<Attempt>(endpoint, connectionType, settings,
                                                 services_.transportFactory(logger_), logger_);
  // Set before Open(), because BeginHandshake() works on attempt_ and the transport may open at
  // once. The local pointer keeps the attempt alive if a listener ends it meanwhile.
  attempt_ = attempt;
  state_ = ConnectionState::Opening;
  attempt->ostel.OnDeliveryInfo.Add(this, &Fendle::HandleDelivery);
  attempt->transport->OnOpen.Add(this, &Fendle::BeginHandshake);
  // Failures of the transport go straight to the listeners; the state stays as it is until one of
  // them calls Disconnect().
  attempt->transport->OnError.Add(&OnError, &ErrorEvent::Raise);
  attempt->transport->Open(endpoint, settings);
}

// Can run a second time in one attempt, when a compound transport falls back and opens again. So
// it starts latencies and pacing afresh, and KeepSaying() replaces the earlier timer.
void Fendle::BeginHandshake() {
  clientID_ = {};
  latencies_ = LatencyCollection(attempt_->settings.ping);
  pacing_.Restart();
  state_ = ConnectionState::Connecting;
  // The server gives up whom it has let in and then hears no more, as while frames stand still.
  KeepSaying(MakeConnectRequest());
  SendConnectRequest();
}

void Fendle::Accept(const ConnectResponse& response) {
  // The request is repeated until an answer comes, so several answers may arrive; only the first
  // one counts.
  if (state_ != ConnectionState::Connecting) return;
  ConnectResponse accepted = response;
  // Keeps the packet size within bounds whatever the server says: 100 becomes 256, and 40000
  // becomes 32767. Listeners of OnConnect see the bounded value.
  accepted.mtu = std::clamp(response.mtu, kMinMTU, kMaxMTU);
  attempt_->mtu = accepted.mtu;
  pacing_.SetFrequency(response.sendFrequency);
  clientID_ = response.clientID;
  validatedHostPayload_ = response.hostPayload;
  state_ = ConnectionState::Connected;
  attempt_->ostel.connected = true;
  // Takes the place of the repeated connect request. OnConnect comes last, since a listener may
  // disconnect and leave no attempt to work on.
  KeepSaying(KeepAlive());
  OnConnect.Raise(accepted);
}

void Fendle::Disconnect(ConnectionCloseReason reason, bool serverInitiated) {
  if (!attempt_) return;
  // Remembered now, because CleanUp() resets the state. An attempt that never got connected ends
  // without a message to the server and without OnDisconnect.
  const bool wasConnected = state_ == ConnectionState::Connected;
  if (wasConnected) attempt_->transport->PrepareDisconnect();
  if (wasConnected && !serverInitiated && attempt_->transport->State() == TransportState::Open) {
    SendOobMessage(DisconnectRequest{reason, {}});
  }
  CleanUp();
  // Raised after CleanUp(), so that a listener may call Connect() again right away.
  if (wasConnected) OnDisconnect.Raise(reason);
}

// Needs an attempt. It takes attempt_ away first, so that whatever is called from here on finds
// the connection ended, while the local pointer keeps the attempt until the last line. The timer
// goes before the transport that it sends on, and the listeners go before Close(), so nothing that
// closing raises comes back here.
void Fendle::CleanUp() {
  const auto attempt = std::exchange(attempt_, nullptr);
  state_ = ConnectionState::Disconnected;
  attempt->keepAlive.reset();
  attempt->ostel.OnDeliveryInfo.RemoveAll();
  attempt->transport->OnOpen.Remove(this, &Fendle::BeginHandshake);
  attempt->transport->OnError.Remove(&OnError, &ErrorEvent::Raise);
  attempt->transport->Close();
}

std::string Fendle::TransportDescription() const {
  return attempt_ ? attempt_->transport->Description() : "";
}

// Sending

bool Fendle::CanSend() const {
  // The state is asked first: attempt_ is set whenever it is Connected, but null while
  // disconnected.
  return state_ == ConnectionState::Connected && attempt_->ostel.CanSend() &&
         attempt_->transport->CanSend() && pacing_.IsDue();
}

OutPacket Fendle::CreatePacket() {
  return NewPacket(attempt_->mtu, true, FendleHeader::Mode::NormalMode);
}

// What remains of the packet size behind the headers of the transport, of Ostel and the mode.
// Without an attempt it reckons with the 4 octets of a DatagramHeader.
std::uint32_t Fendle::PacketCapacity() const {
  constexpr std::uint32_t kOwnHeaders = OstelHeader::TotalOctets + sizeof(FendleHeader::Mode);
  if (!attempt_) return ConnectionSettings::DefaultMtu - DatagramHeader::Size - kOwnHeaders;
  return attempt_->mtu - attempt_->transport->HeaderSize() - kOwnHeaders;
}

// A packet may have been created before the connection ended, so a missing attempt is reported,
// not assumed away.
void Fendle::Send(OutPacket packet) {
  if (!attempt_) {
    OnError.Raise(ConnectionException("Sending failed due to null transport"));
    return;
  }
  Transmit(std::move(packet), true);
}

void Fendle::Update() {
  // Transmit() tells pacing_ of each packet, so after a Send() in the same frame nothing is due
  // here until the next interval.
  if (!attempt_ || !attempt_->transport->CanSend() || !pacing_.IsDue()) return;
  if (state_ == ConnectionState::Connecting) return SendConnectRequest();
  if (state_ != ConnectionState::Connected) return;
  // While Ostel takes no new reliable packet, the last one goes again under its old id. Otherwise
  // an Ack carries the acknowledgements.
  if (!attempt_->ostel.CanSend()) return SendLastPacketAgain();
  SendOobMessage(Ack{});
}

// Reads scene and payload anew at each call, so requests from Update() follow a change of them,
// while the timer repeats the copy made when the handshake began.
ConnectRequest Fendle::MakeConnectRequest() const {
  const EndpointData& endpoint = attempt_->endpoint;
  return {{
      .protocolVersion = Version::CurrentVersion,
      .roomUid = endpoint.uniqueRoomId,
      .schemaId = endpoint.schemaId,
      .authToken = endpoint.authToken,
      .roomSecret = endpoint.roomSecret,
      .isSimulator = attempt_->connectionType == ConnectionType::Simulator,
      .scene = initialScene,
      .rsVersion = endpoint.rsVersion,
      .mtu = attempt_->settings.mtu,
      .userPayload = connectionValidationPayload,
  }};
}

void Fendle::SendConnectRequest() {
  try {
    // When this throws, nothing has been sent and pacing_ has not moved on, so the next Update()
    // tries and reports again until a listener disconnects.
    SendOobMessage(MakeConnectRequest());
  } catch (const std::exception&) {
    // Something in it is too long.
    OnError.Raise(
        ConnectionException("Failed to send the connect request", std::current_exception()));
  }
}

void Fendle::SendKickRequest(quellin::ClientID clientID, const CustomPayload& hostPayload) {
  if (state_ != ConnectionState::Connected) return;
  if (attempt_->connectionType != ConnectionType::Simulator) {
    logger_.Error(log::Error::FendleClientCantKick, {{"connectionType", attempt_->connectionType}});
    return;
  }
  SendOobMessage(KickRequest{clientID, hostPayload});
}

void Fendle::SendOobMessage(const OobMessage& message) {
  const bool isReliable = IsReliable(message);
  // A reliable message waits its turn when Ostel has no room; the others go at once.
  if (isReliable && !attempt_->ostel.CanSend()) {
    attempt_->waiting.push_back(message);
    return;
  }
  OutPacket packet = NewPacket(kOobCapacity, isReliable, FendleHeader::Mode::OobMode);
  SerializeOobMessage(*packet.stream, message, Version::CurrentVersion);
  // Noted after serializing, which may throw, and before the packet is moved away.
  // HandleDelivery() finds the message by this id.
  if (isReliable) attempt_->unacknowledged.push_back({packet.sequenceID, message});
  Transmit(std::move(packet), isReliable);
}

void Fendle::SendWaitingMessages() {
  // Asks for attempt_ in each round, because a listener may end the connection while a message is
  // being sent.
  while (attempt_ && !attempt_->waiting.empty() && attempt_->ostel.CanSend()) {
    const OobMessage message = std::move(attempt_->waiting.front());
    attempt_->waiting.pop_front();
    SendOobMessage(message);
  }
}

// The stored octets already hold the headers, so nothing is written in front of them. Transmit()
// renews the send time: sent at 0 ms, again at 300 ms and acknowledged at 350 ms, the round trip
// counts as 50 ms.
void Fendle::SendLastPacketAgain() {
  const auto& octets = attempt_->lastReliablePacket;
  auto stream = NewStream(static_cast<std::uint32_t>(octets.size()));
  stream->WriteOctets(octets);
  Transmit({std::move(stream), attempt_->lastReliableID}, true);
}

OutPacket Fendle::NewPacket(std::uint32_t capacity, bool isReliable, FendleHeader::Mode mode) {
  auto stream = NewStream(capacity);
  // Leaves room for the transport's own header. Behind it come Ostel's header, the mode and then
  // the content, the order in which Process() reads them.
  stream->Seek(attempt_->transport->HeaderSize());
  const OstelHeader header = attempt_->ostel.WriteHeader(*stream, isReliable);
  FendleHeader{mode}.Serialize(*stream);
  return {std::move(stream), header.packetID};
}

Rented<OutOctetStream> Fendle::NewStream(std::uint32_t capacity) const {
  auto stream = streams_.Rent();
  // A rented stream may have served a packet of another size before.
  stream->ResizeAndReset(capacity);
  return stream;
}

// All notes are made before the transport gets the stream: the octets are moved away with it, and
// Send() may raise an error whose listener ends the attempt.
void Fendle::Transmit(OutPacket packet, bool isReliable) {
  if (isReliable) {
    const auto octets = packet.stream->Octets();
    attempt_->lastReliablePacket.assign(octets.begin(), octets.end());
    attempt_->lastReliableID = packet.sequenceID;
    attempt_->sendTimes[packet.sequenceID.value] = services_.clock.UtcNow();
  }
  attempt_->ostel.OnPacketSent(packet.sequenceID, isReliable);
  pacing_.OnSent();
  attempt_->transport->Send(std::move(packet.stream));
}

/// Also while frames stand still, on the timer's thread. The timer goes before the attempt does.
void Fendle::KeepSaying(const OobMessage& message) {
  if (!services_.keepAliveTimer) return;
  // The attempt is captured by reference, since it owns the timer and a shared pointer would keep
  // both alive for ever. The message is a copy.
  attempt_->keepAlive = services_.keepAliveTimer([this, message, &attempt = *attempt_] {
    // Held until the message has gone, so that the transport can't change between asking for its
    // header size and sending.
    const std::unique_lock frame(attempt.receiving, std::try_to_lock);
    if (!frame) return;  // one is under way, and speaks for itself
    auto& transport = *attempt.transport;
    auto stream = NewStream(kOobCapacity);
    stream->Seek(transport.HeaderSize());
    // An empty header, written without Ostel: the message takes no sequence number, and the
    // timer's thread leaves the main thread's bookkeeping alone. If it is lost, the next call
    // makes up for it.
    OstelHeader().Serialize(*stream);
    FendleHeader{FendleHeader::Mode::OobMode}.Serialize(*stream);
    try {
      SerializeOobMessage(*stream, message, Version::CurrentVersion);
    } catch (const std::exception&) {
      return;  // SendConnectRequest() reports it
    }
    pacing_.OnSent();
    transport.Send(std::move(stream));
  });
}

// Receiving

void Fendle::Receive(std::vector<InPacket>& packets) {
  // Keeps the attempt, and with it the list being walked through, when a listener disconnects. The
  // packets left over are then dropped.
  const auto attempt = attempt_;
  if (!attempt) return;
  attempt->incoming.clear();
  {
    // Covers only the transport's own work; while the packets are processed, the timer may send
    // again.
    const std::lock_guard lock(attempt->receiving);
    attempt->transport->Receive(attempt->incoming);
  }
  for (auto& stream : attempt->incoming) {
    if (attempt_ != attempt) return;
    Process(std::move(stream), packets);
  }
  // Comes after processing, for the acknowledgements just read may have made room in Ostel.
  if (attempt_ == attempt) SendWaitingMessages();
}

void Fendle::Process(Rented<InOctetStream> stream, std::vector<InPacket>& packets) {
  const auto attempt = attempt_;
  try {
    const auto received = attempt->ostel.ReadHeader(*stream);
    // Reading the header reports deliveries, and a listener of those may have ended the attempt.
    if (!received || attempt_ != attempt) return;
    if (received->didAck) MeasureLatency(received->header.receivedID);
    if (FendleHeader::Deserialize(*stream).mode == FendleHeader::Mode::OobMode) {
      Handle(DeserializeOobMessage(*stream, Version::CurrentVersion));
    } else if (state_ == ConnectionState::Connected) {
      packets.push_back(
          {std::move(stream), received->header.packetID, received->header.isReliable});
    }
  } catch (const std::exception&) {
    OnError.Raise(
        ConnectionException("Failed to deserialize packet headers", std::current_exception()));
  }
}

void Fendle::Handle(const OobMessage& message) {
  const bool isConnected = state_ == ConnectionState::Connected;
  if (const auto* change = std::get_if<ChangeSendFrequencyRequest>(&message)) {
    if (isConnected) pacing_.SetFrequency(change->sendFrequency);
  } else if (const auto* response = std::get_if<ConnectResponse>(&message)) {
    Accept(*response);
  } else if (const auto* end = std::get_if<DisconnectRequest>(&message)) {
    // Taken in any state, so a refusal during the handshake comes this way too. It ends nothing by
    // itself; a listener has to call Disconnect().
    OnError.Raise(ConnectionDeniedException(end->reason, end->hostPayload));
  } else if (const auto* request = std::get_if<ValidateConnectionRequest>(&message)) {
    if (isConnected) Validate(*request);
  } else if (!std::get_if<KeepAlive>(&message) && !std::get_if<Ack>(&message)) {
    logger_.Warning(log::Warning::FendleUnknownOOB, {{"message", ToString(message)}});
  }
}

void Fendle::Validate(const ValidateConnectionRequest& request) {
  // The listener may keep the response function for long, so it holds the attempt only weakly. An
  // answer that comes after the end, or during a later connection, is dropped.
  const std::weak_ptr<Attempt> attempt = attempt_;
  const auto respond = [this, attempt, id = request.clientID](const auto& response) {
    const auto current = attempt.lock();
    if (!current || current != attempt_) return;
    SendOobMessage(ValidateConnectionResponse{id, response.accepted, response.hostPayload});
  };
  if (!OnValidateConnectionRequest.HasListeners()) {
    respond(ConnectionValidationResponse{true, {}});
    return;
  }
  OnValidateConnectionRequest.Raise({request.clientID, request.userPayload, respond});
}

void Fendle::HandleDelivery(DeliveryInfo info) {
  auto& messages = attempt_->unacknowledged;
  // The number at the front tells whose packet it was: a message of the connection is dealt with
  // here, and anything else is passed on to the listeners.
  if (messages.empty() || messages.front().id != info.packetSequenceId) {
    OnDeliveryInfo.Raise(info);
    return;
  }
  const OobMessage message = std::move(messages.front().message);
  messages.pop_front();
  // A lost message goes again as a new packet with its own number, or waits if there is no room. A
  // lost Ack is not repeated.
  if (!info.wasDelivered && !std::get_if<Ack>(&message)) SendOobMessage(message);
}

// Takes half the round trip as the latency, in whole milliseconds: 79 ms there and back count as
// 39. Round trips over 10 seconds are left out, so that they don't distort the ping.
void Fendle::MeasureLatency(SequenceID acknowledged) {
  constexpr std::chrono::seconds kLongest{10};
  const auto roundTrip = services_.clock.UtcNow() - attempt_->sendTimes[acknowledged.value];
  if (roundTrip > kLongest) return;
  latencies_.AddLatency(static_cast<int>(
      std::chrono::duration_cast<std::chrono::milliseconds>(roundTrip / 2).count()));
}

}  // namespace quellin::wire
