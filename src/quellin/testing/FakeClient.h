/*
 * Takes the place of a networked client in memory. The program calls the IClient overrides, which
 * leave a line of text in told_, keep a value for a later getter, or do nothing. The test works
 * from the other side, through the methods that play the server and through the public fields, and
 * collects the lines with Take. Getters answer from the same members, so a value set on one side
 * is seen on the other at the next call.
 */
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "quellin/core/EntityMap.h"
#include "quellin/core/IClient.h"
#include "quellin/core/NetworkTime.h"
#include "quellin/core/Stats.h"
#include "quellin/wire/Fendle.h"

namespace quellin {

/// A client without a network, for tests. It writes down what it is told to do, and the test plays
/// the server:
///
///   client.Enter();
///   client.Create({7}, {schema.New(BuiltIn::WorldPosition, {place})});
///   EXPECT_THAT(client.Take(), ElementsAre("create 32768: ..."));
class FakeClient final : public core::IClient {
 public:
  FakeClient();

  /// What it was told since the last call.
  std::vector<std::string> Take() { return std::exchange(told_, {}); }

  // What the server does.
  void Enter(quellin::ClientID client = quellin::ClientID(1));  // the connection stands
  void Leave(ConnectionCloseReason reason = ConnectionCloseReason::GracefulClose);
  void Create(Entity entity, std::vector<ComponentData> records,
              AuthorityType authority = AuthorityType::None);
  void Update(Entity entity, std::vector<ComponentData> records,
              std::vector<std::uint32_t> removed = {});
  void Destroy(Entity entity, DestroyReason reason = DestroyReason::ClientDestroy);
  void Give(Entity entity, AuthorityType authority);

  void Connect(EndpointData endpoint, std::shared_ptr<quellin::ConnectionSettings> settings,
               quellin::ConnectionType connectionType) override;
  // Only the line is written; state stays as it is until the test changes it.
  void Reconnect() override { Tell("reconnect"); }
  void Disconnect() override;
  void KickConnection(quellin::ClientID client, const CustomPayload&) override;

  // The hook runs inside the call, so a test can let server events arrive at this step of the
  // frame. An unset hook is skipped, because calling an empty std::function throws.
  void UpdateReceiving() override {
    if (onReceive) onReceive();
  }
  void UpdateSending() override {
    if (onSend) onSend();
  }
  // Does nothing and leaves no line, so a test cannot see from Take that a flush was asked for.
  void Flush(const std::vector<Entity>&) override {}

  wire::ConnectionState ConnectionState() const override { return state; }
  // This and the next two compare the one state field, so at most one of them is true at a time.
  bool IsConnected() const override { return state == wire::ConnectionState::Connected; }
  bool IsConnecting() const override { return state == wire::ConnectionState::Connecting; }
  bool IsDisconnected() const override { return state == wire::ConnectionState::Disconnected; }

  // Hands out the public clock itself, so a change the test makes to clock is what the program
  // reads.
  core::INetworkTime& NetworkTime() override { return clock; }
  core::Stats& Stats() override { return stats_; }
  quellin::ClientID ClientID() const override { return client_; }
  quellin::Ping Ping() const override { return {}; }
  std::uint8_t SendFrequency() const override { return 20; }
  const CustomPayload& ValidatedHostPayload() const override { return CustomPayload::Empty; }

  // Refers to the member, so the reference holds as long as the client and shows later changes.
  const EndpointData& LastEndpointData() const override { return endpoint_; }
  std::string Hostname() const override { return endpoint_.host; }
  quellin::ConnectionType ConnectionType() const override { return type_; }
  const std::shared_ptr<quellin::ConnectionSettings>& ConnectionSettings() const override {
    return settings_;
  }

  std::uint32_t InitialScene() const override { return scene_; }
  void SetInitialScene(std::uint32_t scene) override { scene_ = scene; }
  const CustomPayload& ConnectionValidationPayload() const override { return CustomPayload::Empty; }
  // The payload is dropped, and the getter above goes on returning the empty one.
  void SetConnectionValidationPayload(CustomPayload) override {}

  Entity CreateEntity(std::span<const ComponentData> data, bool orphan, ChannelID channel) override;
  void UpdateComponents(const Entity& entity, std::span<const ComponentData> data) override;
  void RemoveComponents(const Entity& entity,
                        std::span<const std::uint32_t> componentTypes) override;
  void DestroyEntity(const Entity& entity) override;
  // Asks only whether the entity has an entry; the authority stored with it plays no part.
  bool EntityExists(const Entity& entity) const override { return entities_.Contains(entity); }
  bool HasAuthorityOverEntity(const Entity& entity, AuthorityType authority) const override;

  void SendCommand(const IEntityCommand& command, ChannelID channel) override;
  // Inputs are dropped without a line, unlike what goes through Tell.
  void SendInput(std::shared_ptr<IEntityInput>, AbsoluteSimulationFrame, const Entity&) override {}

  void SendAuthorityRequest(const Entity& entity, AuthorityType authority) override;
  void SendAdoptOrphanRequest(const Entity& entity) override;
  bool SendAuthorityTransfer(const Entity& entity, quellin::ClientID newAuthority, bool authorized,
                             AuthorityType authority) override;
  bool IsEntityInAuthTransfer(const Entity&) const override { return false; }

  // The origin is kept and given back as it came; no entity is moved and no line is written.
  void SetFloatingOrigin(const Vector3d& origin) override { origin_ = origin; }
  const Vector3d& GetFloatingOrigin() const override { return origin_; }

  void SetTransportType(TransportType, TransportConfiguration) override {}
  void SetTransportFactory(std::shared_ptr<wire::ITransportFactory>) override {}

  std::string DebugGetTransportDescription() const override { return "none"; }
  void DebugHoldAllPackets(bool) override {}
  void DebugReleaseAllHeldPackets() override {}
  void DebugSetNetworkCondition(const wire::Condition&) override {}
  void DebugStopSerializingUpdates(bool) override {}
  // The callback here and in the next method is dropped and never called, so a test must not wait
  // for it.
  void DebugDropNextOutPacket(std::function<void()>) override {}
  void DebugOnNextPacketSentOneShot(std::function<void()>) override {}

  // Public, so a test can set it directly; the three Is methods follow at once.
  wire::ConnectionState state = wire::ConnectionState::Disconnected;
  core::NetworkTime clock;
  // Lines already in told_ stay there when this is switched on; only new ones are left out.
  bool isDeaf = false;                      // writes down nothing
  std::function<void()> onReceive, onSend;  // in its steps of the frame

 private:
  // Joins the values into one line through TextOf. The check comes first, so no text is built
  // while isDeaf is set.
  template <class... Values>
  void Tell(const Values&... values) {
    if (!isDeaf) told_.push_back(TextOf(values...));
  }

  std::vector<std::string> told_;
  core::Stats stats_;
  // The entities known to this client, each with the authority stored for it.
  core::EntityMap<AuthorityType> entities_;
  // Starts one below the first index for clients, so that counting up before use gives
  // ClientInitialIndex first.
  std::uint32_t lastIndex_ = Entity::ClientInitialIndex - 1;
  quellin::ClientID client_;
  EndpointData endpoint_;
  quellin::ConnectionType type_ = quellin::ConnectionType::Client;
  std::shared_ptr<quellin::ConnectionSettings> settings_;
  std::uint32_t scene_ = 0;
  Vector3d origin_;
};

}  // namespace quellin
