/*
 * Gives replication tests clients and a server that run in one thread on a clock the test moves. A
 * Visitor turns its client's callbacks into plain text: the current values of the entities it was
 * told of, and a list of news that is emptied on reading. Visit owns the schema, the clock, the
 * server and the visitors, and connects each visitor to a room. Time moves in Visit::Pass, which
 * in every frame advances the clock, then runs the visitors, then steps the server, so a test has
 * to call it before it can expect an effect.
 */
#pragma once
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "local/replication/ReplicationServer.h"
#include "quellin/core/ClientCore.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/testing/TestSchema.h"
#include "quellin/testing/TestServices.h"
#include "quellin/wire/tests/TestClock.h"

namespace zevrin::local::testing {

using quellin::AuthorityType;
using quellin::BuiltIn;
using quellin::ChannelID;
using quellin::ComponentData;
using quellin::Entity;
using quellin::MessageTarget;
using quellin::TextOf;
using quellin::interpolation::Text;

// This and kSay can both be 100 because the schema keeps components and commands in separate maps.
inline constexpr std::uint32_t kName = 100;  // a component
inline constexpr std::uint32_t kSay = 100;   // a command

/// A client that writes down what it gets to know.
class Visitor {
 public:
  Visitor(const quellin::TestSchema& schema, const quellin::IDateTimeProvider& clock,
          quellin::TransportType transport = quellin::TransportType::UDPOnly)
      : core_(schema, quellin::Log::GetLogger<Visitor>(), quellin::ServicesWith(clock, transport)),
        schema_(schema),
        clock_(clock) {
    // Serves creation and update alike: changed components are merged into what is known and
    // destroyed ones are taken out, so values that an update does not mention stay.
    const auto change = [this](Entity entity, const quellin::IncomingEntityUpdate& update) {
      auto& values = entities[entity];
      for (const auto& changed : update.components.Updates().SortedValues()) {
        // "Name(lamp)" is a lamp.
        const std::string text = changed.data->ToString();
        // In "Name(lamp)" the parenthesis is at 4, so begin is 5, and 10 - 5 - 1 = 4 characters
        // give "lamp".
        const auto begin = text.find('(') + 1;
        values[changed.data->GetComponentType()] = text.substr(begin, text.size() - begin - 1);
      }
      for (const auto type : update.components.Destroys()) values.erase(type);
    };
    client.OnEntityCreated.Add(change);
    client.OnEntityUpdated.Add(change);
    client.OnEntityDestroyed.Add([this](Entity entity, quellin::DestroyReason reason) {
      entities.erase(entity);
      Note(reason);
    });
    client.OnCommand.Add([this](const auto& command) {
      auto& arguments = dynamic_cast<quellin::bindings::ICommandArguments&>(*command);
      const auto& last = arguments.Arguments().back();
      const auto type = command->GetComponentType();
      if (type == kSay) Note(std::get<Text>(last));
      if (type == BuiltIn::QuerySynced && std::get<bool>(last)) Note("has all");
    });
    client.OnInput.Add([this](const auto& input) { Note("input ", input->frame); });
    client.OnAuthorityRequested.Add([this](quellin::core::AuthorityRequest request) {
      // Every request gets an answer; isGenerous decides whether it grants or refuses, and a test
      // may change it at any time.
      Note(request.requesterID, " asks");
      client.SendAuthorityTransfer(request.entityID, request.requesterID, isGenerous);
    });
    client.OnAuthorityRequestRejected.Add([this](const auto&) { Note("refused"); });
    client.OnAuthorityChange.Add(
        [this](quellin::core::AuthorityChange change) { Note("has ", change.newAuthorityType); });
    client.OnDisconnected.Add([this](auto reason) { Note("out: ", reason); });
    // Notes a denial only while the client has no ID yet. Other connection errors leave no trace
    // in the news.
    client.OnConnectionError.Add([this](const quellin::ConnectionException& failure) {
      const auto* const denied = dynamic_cast<const quellin::ConnectionDeniedException*>(&failure);
      if (denied && client.ClientID() == quellin::ClientID())
        Note("denied: ", denied->CloseReason());
    });
  }

  void Frame() {
    // A dead visitor neither receives nor sends, and it says no goodbye either, so the server can
    // notice only its silence.
    if (isDead) return;
    // Network time is set first, from the test clock and not from real time, so that receiving and
    // sending in this frame work with the current moment.
    client.NetworkTime().Step(std::chrono::duration<double>(clock_.UtcNow() - born_).count(),
                              false);
    client.UpdateReceiving();
    client.UpdateSending();
  }

  // Records of the schema.
  ComponentData Named(std::string name) const {
    return schema_.New(kName, {std::make_shared<const std::string>(std::move(name))});
  }
  ComponentData At(float x, float y, float z) {
    return schema_.New(BuiltIn::WorldPosition, {engine::Vector3(x, y, z)}, Now());
  }
  quellin::AbsoluteSimulationFrame Now() { return client.NetworkTime().ClientSimulationFrame(); }

  Entity Make(const std::vector<ComponentData>& records, ChannelID channel = ChannelID::Default) {
    return client.CreateEntity(records, false, channel);
  }
  void Change(Entity entity, const ComponentData& record) {
    client.UpdateComponents(entity, {&record, 1});
  }
  void Say(Entity entity, std::string text, MessageTarget target = MessageTarget::All,
           ChannelID channel = ChannelID::Default) {
    const auto command = schema_.NewCommand(kSay);
    command->entity = entity;
    command->target = target;
    command->Arguments()[0] = std::make_shared<const std::string>(std::move(text));
    client.SendCommand(*command, channel);
  }

  // Searches only the entities that the callbacks reported. Where several have the name, the first
  // in the order of the map is returned, and a default Entity where none has it.
  Entity Find(const std::string& name) const {
    for (const auto& [entity, values] : entities) {
      const auto found = values.find(kName);
      if (found != values.end() && found->second == name) return entity;
    }
    return {};
  }

  /// What has happened since the last call.
  std::vector<std::string> News() { return std::exchange(news_, {}); }

  /// Names and places of the others' things.
  std::map<std::string, std::string> Things() const {
    std::map<std::string, std::string> things;
    // Copies each entry on purpose: operator[] adds an empty text for an entity without a
    // position, and that must not end up in entities. Two lamps give one entry with both positions
    // joined together.
    for (auto [entity, values] : entities) {
      // What is there twice stands out.
      if (values.contains(kName)) things[values[kName]] += values[BuiltIn::WorldPosition];
    }
    return things;
  }

  /// The values of the others' entities, by component.
  std::map<Entity, std::map<std::uint32_t, std::string>> entities;
  bool isGenerous = true;  // gives authority to those who ask
  bool isDead = false;     // does nothing any more, like a process that was killed
  // Bound before core_ is constructed, which works because nothing uses it before the
  // constructor's body.
  quellin::core::IClient& client = core_;

 private:
  template <class... Values>
  void Note(const Values&... values) {
    news_.push_back(TextOf(values...));
  }

  std::vector<std::string> news_;
  quellin::core::ClientCore core_;
  const quellin::TestSchema& schema_;
  const quellin::IDateTimeProvider& clock_;
  // Has to be declared after clock_, from which it is initialized. Frame measures the client's
  // time from here.
  const quellin::UtcTime born_ = clock_.UtcNow();
};

/// A server with one room, visitors, and a clock that the test moves.
class Visit {
 public:
  // The steps depend on each other: the server takes the filled schema, the room gives the
  // endpoint, and visitors connect to that endpoint. The closing Pass gives them 12 frames to
  // connect, or 120 on a network that loses datagrams, where attempts have to be repeated.
  explicit Visit(int visitorCount = 2, NetworkConditions network = {}, RoomSettings room = {}) {
    quellin::RuntimeSettings settings;
    settings.localDevelopmentSecret = "secret";
    quellin::RuntimeSettings::SetInstance(settings);
    schema.components[kName] = {"Name", {{Text()}}};
    schema.commands[kSay] = {"Say", {{Text()}}};
    OpenServer(network);
    endpoint = server->AddRoom(std::move(room));
    for (int i = 0; i < visitorCount; ++i) Enter();
    Pass(network.lossRate > 0 ? 2 : 0.2);
  }

  /// Also once more, on the same port.
  void OpenServer(NetworkConditions network = {}, bool trustsThisMachine = true) {
    // An earlier server is destroyed before the new one is built, which lets the new one take over
    // its port. The endpoint keeps that port from the first AddRoom, so clients find the new
    // server at the old address.
    server.emplace(schema, ReplicationServerSettings{
                               .port = static_cast<std::uint16_t>(endpoint.port),
                               .schemaID = "test",
                               .network = network,
                               .trustsThisMachine = trustsThisMachine,
                               .log = [this](const std::string& line) { log.push_back(line); },
                               .clock = clock});
  }
  /// It has no time to say goodbye.
  void KillServer() {
    // Visitors drop all they receive while the server is destroyed and for 6 more frames, so
    // nothing it sends in its last moment reaches them. After that their network works again, and
    // they can meet a new server.
    for (Visitor& visitor : visitors) {
      visitor.client.DebugSetNetworkCondition({.receiveDropRate = 1});
    }
    server.reset();
    Pass(0.1);
    for (Visitor& visitor : visitors) visitor.client.DebugSetNetworkCondition({});
  }

  Visitor& Enter(const quellin::EndpointData& room,
                 quellin::ConnectionType type = quellin::ConnectionType::Client,
                 quellin::TransportType transport = quellin::TransportType::UDPOnly) {
    // Connect only begins the connection; the caller has to let time pass before the visitor is in
    // the room.
    Visitor& visitor = visitors.emplace_back(schema, clock, transport);
    visitor.client.Connect(room, {}, type);
    return visitor;
  }
  Visitor& Enter() { return Enter(endpoint); }
  Visitor& operator[](std::size_t number) { return visitors[number]; }

  void Pass(double seconds) {
    // Adding 0.5 rounds to the nearest whole frame: 0.2 seconds give 12.5, cut to 12 frames of
    // 16667 microseconds. Less than half a frame passes no time at all.
    for (int frames = static_cast<int>(seconds * 60 + 0.5); frames > 0; --frames) {
      clock.Pass(std::chrono::microseconds(16667));
      // Visitors go before the server, so it can handle in the same frame what they send, while
      // its answers are read in the next frame at the earliest. After KillServer there is no
      // server to step.
      for (Visitor& visitor : visitors) visitor.Frame();
      if (server) server->Step();
    }
  }

  // Members are destroyed in reverse order, so visitors go first, and the server goes before the
  // log it writes to and the clock and schema it was given.
  quellin::TestSchema schema;
  quellin::TestClock clock;
  std::vector<std::string> log;
  std::optional<ReplicationServer> server;
  quellin::EndpointData endpoint;
  // A deque, because adding a visitor must not move the others: their callbacks hold their
  // address, and tests keep the references that Enter returns.
  std::deque<Visitor> visitors;
};

}  // namespace zevrin::local::testing
