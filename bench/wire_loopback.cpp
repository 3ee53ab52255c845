// What a round trip to a replication server on this machine costs through the whole connection:
// transport, conditioner, reliability, pacing; and through bare UDP sockets, with a server thread
// that only sends back what comes. "times bare" must stay below 2.
#include <benchmark/benchmark.h>

#include <atomic>
#include <thread>

#include "quellin/wire/DefaultTransportFactory.h"
#include "quellin/wire/Fendle.h"
#include "quellin/wire/TransportConditioner.h"
#include "quellin/wire/tests/ScriptedServer.h"

namespace quellin::wire {
namespace {

using Clock = std::chrono::steady_clock;

// Both benchmarks send this same payload, or their times couldn't be compared.
const Octets kPayload(300, 7);
// Set by BareSockets() and divided by in WholeConnection(), so the bare one has to run first.
// Benchmarks run in the order in which they are registered.
double bareSeconds = 0;  // for one round trip

void BareSockets(benchmark::State& state) {
  UdpSide server, client;
  std::jthread echo([&](const std::stop_token& stop) {
    while (!stop.stop_requested()) {
      if (const auto datagram = server.Receive()) server.Send(*datagram);
    }
  });
  client.TalkTo(server);
  const auto start = Clock::now();
  for (auto _ : state) {
    // The client asks again and again without sleeping, so its own waking up adds nothing to the
    // time.
    client.Send(kPayload);
    while (!client.Receive(MSG_DONTWAIT)) continue;
  }
  // The mean of one run. A later run overwrites it, so the last one counts.
  bareSeconds = std::chrono::duration<double>(Clock::now() - start).count() /
                static_cast<double>(state.iterations());
  // The echo thread may be waiting in Receive(), where it doesn't see the request. The empty
  // datagram wakes it, and has to come second: otherwise the thread could go back to waiting
  // before the stop is asked for.
  echo.request_stop();
  client.Send({});
}
BENCHMARK(BareSockets)->Unit(benchmark::kMicrosecond)->UseRealTime();

void WholeConnection(benchmark::State& state) {
  ScriptedServer<UdpSide> server;
  StubStats stats;
  DefaultTransportFactory factory(TransportType::UDPOnly);
  const auto network = std::make_shared<TransportConditioner::Configuration>();
  Fendle client(Log::GetLogger<Fendle>(), {.transportFactory = [&](const Logger& logger) {
                  return std::make_shared<TransportConditioner>(factory.Create(stats, logger),
                                                                network);
                }});
  std::vector<InPacket> packets;
  client.Connect(server.Endpoint(), ConnectionType::Client);
  server.Receive<ConnectRequest>();
  // The answer can't come before the request has been taken, and the client has to poll until it
  // has read the answer.
  server.Send(ConnectResponse{ClientID(1), 20, 1, 1280, {}});
  while (client.State() != ConnectionState::Connected) client.Receive(packets);

  // Started after the handshake, so that two threads never receive on the server at once.
  std::jthread echo([&](const std::stop_token& stop) {
    while (!stop.stop_requested()) {
      const auto packet = server.Receive();
      // Messages of the connection itself are not sent back, just the payloads.
      if (!packet.message) server.Send(packet.payload);
    }
  });
  const auto start = Clock::now();
  for (auto _ : state) {
    OutPacket packet = client.CreatePacket();
    packet.stream->WriteOctets(kPayload);
    client.Send(std::move(packet));
    while (packets.empty()) client.Receive(packets);
    // Emptied for the next round, as a reply left in it would end the wait at once.
    packets.clear();
  }
  const double seconds = std::chrono::duration<double>(Clock::now() - start).count();
  // With 30 µs for a round trip here and 20 µs on bare sockets this shows 1.5.
  state.counters["times bare"] = seconds / static_cast<double>(state.iterations()) / bareSeconds;
  // Asked for before the client leaves, so that the echo thread ends its loop at the next packet
  // that wakes it.
  echo.request_stop();
  client.Disconnect(ConnectionCloseReason::GracefulClose, false);
}
BENCHMARK(WholeConnection)->Unit(benchmark::kMicrosecond)->UseRealTime();

}  // namespace
}  // namespace quellin::wire
