#include <limits>
#include <random>

#include "player/GlidelCapsulePawn.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"
#include "rooms/Chat.h"
#include "rooms/ZevChatGui.h"
#include "rooms/presentations/PresentationTypes.h"
#include "rooms/tests/Meeting.h"
#include "schema/CommandRecord.h"
#include "schema/ComponentRecord.h"
#include "ui/media/MediaTypes.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::rooms {
namespace {

using quellin::AuthorityType, quellin::BuiltIn, quellin::ChannelID, quellin::Entity;
using schema::Coding;
using Components = std::vector<quellin::ComponentData>;

/// A client without a scene that says whatever the schema lets it say.
class Troublemaker {
 public:
  Troublemaker(unsigned seed, const quellin::IDateTimeProvider& clock, quellin::EndpointData room)
      : random_(seed),
        room_(std::move(room)),
        client_(schema::Definition::Instance(), quellin::Log::GetLogger<Troublemaker>(),
                quellin::ServicesWith(clock)) {
    client_.OnEntityCreated.Add([this](Entity entity, const auto&) { others_.push_back(entity); });
    client_.OnCommand.Add([this](const auto& command) {
      const auto arguments = dynamic_cast<schema::CommandRecord&>(*command).Arguments();
      const auto* number = arguments.empty() ? nullptr : std::get_if<std::int32_t>(&arguments[0]);
      if (number) heardNumbers_.push_back(*number);
    });
  }

  /// He comes back when the server has put him out.
  void Live() {
    if (client_.IsDisconnected()) Connect();
    client_.UpdateReceiving();
    client_.UpdateSending();
  }
  void Leave() { client_.Disconnect(); }

  void Act() {
    if (!client_.IsConnected()) return;
    std::erase_if(own_, [&](Entity entity) { return !IsOwn(entity); });
    const int choice = Below(100);
    if (own_.empty() || (choice < 10 && own_.size() < 6)) return Create();
    const Entity own = OneOf(own_), any = others_.empty() || Chance(30) ? own : OneOf(others_);
    const auto authority = static_cast<AuthorityType>(1 + Below(3));
    if (choice < 45) return client_.UpdateComponents(own, Components{Component(ComponentType())});
    if (choice < 50) return client_.RemoveComponents(own, std::vector{ComponentType()});
    if (choice < 54) return client_.DestroyEntity(own);
    if (choice < 62) return Ask(any, authority);
    if (choice < 66) return GiveAway(own, authority);
    if (choice < 67) return client_.SetFloatingOrigin({Number(), 0, Number()});
    Command(any);
  }

  /// Lets an entity outgrow every packet, by a text that just fits with each call.
  void Swell(std::uint32_t component) {
    if (!swelling_.IsValid()) swelling_ = client_.CreateEntity({}, false, ChannelID::Default);
    const auto record = schema::ComponentRecord::New(component);
    record->ResetFrame(client_.NetworkTime().ClientSimulationFrame());
    record->Fields()[0].value = std::make_shared<const std::string>(20'000, 'x');
    client_.UpdateComponents(swelling_, Components{record});
  }

  /// One that the server keeps when he goes.
  Entity MakeAvatar() {
    const auto persistence = schema::ComponentRecord::New(BuiltIn::Persistence);
    persistence->ResetFrame(Frame());
    const auto place = schema::ComponentRecord::New(BuiltIn::WorldPosition);
    place->ResetFrame(Frame());
    return client_.CreateEntity(
        Components{place, AssetId("quellin/SittingAvatar", false), persistence}, false,
        ChannelID::Default);
  }
  void GiveToNobody(Entity entity) {
    client_.SendAuthorityTransfer(entity, quellin::ClientID::Server, true, AuthorityType::Full);
  }

 private:
  void Connect() {
    own_.clear();
    others_.clear();
    const auto settings = std::make_shared<quellin::ConnectionSettings>();
    settings->mtu = 32767;
    client_.SetFloatingOrigin({});
    client_.Connect(room_, settings, quellin::ConnectionType::Client);
  }

  bool IsOwn(Entity entity) const {
    return client_.HasAuthorityOverEntity(entity, AuthorityType::State);
  }

  void Create() {
    Components components;
    if (Chance(90)) {
      const auto* kind =
          OneOf({"quellin/Avatar", "quellin/SittingAvatar", "quellin/PresentationScreen"});
      components.push_back(AssetId(kind, Chance(20)));
    }
    if (Chance(80)) components.push_back(Component(BuiltIn::WorldPosition));
    for (int count = Below(5); count > 0; --count) components.push_back(Component(ComponentType()));
    const ChannelID channel = Chance(80) ? ChannelID::Default : ChannelID::Fragmented;
    own_.push_back(client_.CreateEntity(components, false, channel));
  }

  void Ask(Entity entity, AuthorityType authority) {
    Chance(80) ? client_.SendAuthorityRequest(entity, authority)
               : client_.SendAdoptOrphanRequest(entity);
    if (IsOwn(entity)) own_.push_back(entity);  // he has asked before
  }

  void GiveAway(Entity entity, AuthorityType authority) {
    client_.SendAuthorityTransfer(entity, quellin::ClientID(Below(5)), Chance(80), authority);
  }

  void Command(Entity entity) {
    const auto type = static_cast<std::uint32_t>(Below(schema::Commands().size()));
    const auto command = schema::CommandRecord::New(type);
    auto argument = command->Arguments().begin();
    for (const auto& field : schema::CommandLayout(type).Fields()) *argument++ = ValueOf(field);
    command->entity = entity;
    command->target = static_cast<quellin::MessageTarget>(Below(4));
    command->usesMeta = Chance(70);
    command->frame = Frame();
    try {
      client_.SendCommand(*command, ChannelID(static_cast<std::uint8_t>(Below(5))));
    } catch (const std::length_error&) {
      // Too big for a packet.
    }
  }

  /// Mostly what objects of the program care about.
  std::uint32_t ComponentType() {
    if (Chance(30)) return Below(schema::Components().size());
    if (Chance(50)) return 25 + Below(16);  // of the presentation and the avatars
    return OneOf<std::uint32_t>({BuiltIn::WorldPosition, BuiltIn::WorldOrientation,
                                 BuiltIn::ConnectedEntity, BuiltIn::ConnectedEntity,
                                 BuiltIn::UniqueID, BuiltIn::Persistence, BuiltIn::Connection,
                                 BuiltIn::GenericScale});
  }

  std::shared_ptr<schema::ComponentRecord> Component(std::uint32_t type) {
    const auto record = schema::ComponentRecord::New(type);
    record->ResetFrame(Frame());
    auto value = record->Fields().begin();
    for (const auto& field : schema::ComponentLayout(type).Fields())
      value++->value = ValueOf(field);
    if (Chance(20)) record->fieldsMask &= Below(16);
    if (Chance(20)) record->stoppedMask = record->fieldsMask & Below(16);
    return record;
  }

  quellin::ComponentData AssetId(const std::string& config, bool isFromGroup) {
    const auto record = schema::ComponentRecord::New(BuiltIn::AssetId);
    record->ResetFrame(Frame());
    record->Fields()[0].value =
        engine::Assets::Load<quellin::sync::QuellinSyncConfig>(config)->GetNetworkAssetId();
    record->Fields()[1].value = isFromGroup;
    return record;
  }

  schema::Value ValueOf(const schema::Field& field) {
    // Whoever says that he is a moderator is believed, and may put people out.
    if (field.name == "isModerator") return false;
    switch (field.coding.kind) {
      case Coding::Kind::Bool:
        return Chance(50);
      case Coding::Kind::Int:
        return !heardNumbers_.empty() && Chance(50) ? OneOf(heardNumbers_) : Whole();
      case Coding::Kind::UInt:
        return static_cast<std::uint32_t>(Whole());
      case Coding::Kind::Float:
        return Number();
      case Coding::Kind::Vector3:
        return engine::Vector3{Number(), Number(), Number()};
      case Coding::Kind::Quaternion:
        return engine::Quaternion{Number(), Number(), Number(), Number()};
      case Coding::Kind::Text:
        return std::make_shared<const std::string>(Text());
      case Coding::Kind::Bytes:
        return std::make_shared<Bytes>(Octets());
      case Coding::Kind::Entity:
        return Chance(10) ? Entity(Below(40)) : OneOrNone(Chance(50) ? own_ : others_);
    }
    return {};
  }

  std::int32_t Whole() {
    using Limits = std::numeric_limits<std::int32_t>;
    return Chance(70) ? Below(6) : OneOf({-1, 1000, Limits::min(), Limits::max()});
  }
  float Number() {
    if (Chance(75)) return static_cast<float>(Below(9) - 4) / 2;
    return OneOf<float>({NAN, INFINITY, -INFINITY, 3e38f, -3e38f, 1e20f, 1e-40f, 1e6f});
  }
  std::string Text() {
    if (Chance(10)) return std::string(OneOf({900, 3000, 20'000, 32'700}), 'x');
    return OneOf<std::string>({"",
                               "",
                               "presentation",
                               "twice",
                               "a/b",
                               "\xFF\xC3",
                               {"a\0b", 3},
                               "{0} {",
                               "<b><size=9999>",
                               "0,1,99",
                               "file:///etc/passwd"});
  }
  Bytes Octets() {
    Bytes octets;
    if (Chance(30)) {
      std::ranges::copy(Text(), std::back_inserter(octets));
    } else {
      for (int count = Below(40); count > 0; --count) {
        std::ranges::copy(std::bit_cast<std::array<std::uint8_t, 4>>(Number()),
                          std::back_inserter(octets));
      }
    }
    return octets;
  }
  quellin::AbsoluteSimulationFrame Frame() {
    const std::int64_t now = client_.NetworkTime().ClientSimulationFrame().frame;
    return Chance(80) ? now : now + OneOf<std::int64_t>({-1, 200, 1'000'000});
  }

  int Below(std::size_t limit) { return static_cast<int>(random_() % limit); }
  bool Chance(int percent) { return Below(100) < percent; }
  template <class T>
  T OneOf(const std::vector<T>& choices) {
    return choices[Below(choices.size())];
  }
  template <class T>
  T OneOf(std::initializer_list<T> choices) {
    return OneOf(std::vector<T>(choices));
  }
  Entity OneOrNone(const std::vector<Entity>& entities) {
    return entities.empty() ? Entity() : OneOf(entities);
  }

  std::mt19937 random_;
  const quellin::EndpointData room_;
  quellin::core::ClientCore client_;
  std::vector<Entity> own_, others_;
  Entity swelling_;
  std::vector<std::int32_t> heardNumbers_;  // such as the identities of scripts
};

/// Ann is in a room when the troublemaker comes.
struct HostilePlayerTest : testing::Test {
  explicit HostilePlayerTest(unsigned seed = 0)
      : troublemaker(seed, meeting.clock,
                     ann.launcher->currentRoomData().GetRoomEndpointData().data) {
    ui::media::RegisterMediaTypes();
    presentations::RegisterPresentationTypes();
    meeting.world.Add<voice::AgoraMainBehaviour>();
    meeting.eachFrame = [this] { troublemaker.Live(); };
    meeting.Pass(0.5);
  }

  void Suffer(double seconds) {
    for (int frame = 0; frame < seconds * 60; ++frame) {
      troublemaker.Act();
      meeting.Pass(1 / 60.0);
    }
  }

  void ExpectToBeSeenAndRead(const Meeting::Client& one, const Meeting::Client& other) {
    const std::string name = one.avatar->playerName;
    SCOPED_TRACE(name);
    ASSERT_TRUE(one.bridge->IsConnected());
    const engine::Vector3 place(static_cast<float>(++turn), 0, 50);
    one.avatar->Owner().Get<player::GlidelCapsulePawn>()->SetKinematic(true);
    one.avatar->GetTransform().SetPosition(place);

    // The one window of this process must speak for him alone.
    std::vector<engine::Ref<Chat>> silenced;
    for (const auto* object : other.scene.Roots()) {
      for (auto* chat : object->GetAllDownwards<Chat>()) silenced.push_back(chat);
    }
    for (const auto& chat : silenced) chat->SetEnabled(false);
    ZevChatGui::messages.clear();
    ZevChatGui::OnUserMessageSent.Raise("Still there?");
    for (const auto& chat : silenced) chat->SetEnabled(true);
    meeting.Pass(3.5);

    const std::string line = name + ": Still there?";
    EXPECT_THAT(ZevChatGui::messages, testing::ElementsAre(line, line)) << "here and there";
    ASSERT_TRUE(other.Sees(name));
    EXPECT_LT(engine::Distance(other.Sees(name)->GetTransform().Position(), place), 0.01);
  }

  Meeting meeting;
  const Meeting::Client ann = meeting.Enter("Ann");
  Troublemaker troublemaker;
  int turn = 0;
};

TEST_F(HostilePlayerTest, AnEntityThatOutgrowsEveryPacketHidesNobodyFromANewcomer) {
  for (const auto component : {BuiltIn::Tag, BuiltIn::UniqueID}) {
    troublemaker.Swell(component);
    meeting.Pass(0.5);
  }
  ExpectToBeSeenAndRead(ann, meeting.Enter("Ben"));
}

TEST_F(HostilePlayerTest, NoAvatarStaysWithoutItsPlayer) {
  const auto othersOf = [](const Meeting::Client& client) {
    std::size_t count = 0;
    for (const auto& [entity, state] : client.bridge->entitiesManager()->NetworkEntities()) {
      count += state->sync && state->sync->Owner().Get<QuellinPawn>() ? 1 : 0;
    }
    return count - 1;
  };
  troublemaker.MakeAvatar();
  const Entity second = troublemaker.MakeAvatar();
  meeting.Pass(1);
  ASSERT_EQ(othersOf(ann), 2u);
  troublemaker.GiveToNobody(second);
  meeting.Pass(1);
  EXPECT_EQ(othersOf(ann), 1u) << "though he is still there";
  meeting.eachFrame = [] {};
  troublemaker.Leave();
  meeting.Pass(1);
  EXPECT_EQ(othersOf(ann), 0u);
  const auto ben = meeting.Enter("Ben");
  meeting.Pass(1);
  EXPECT_EQ(othersOf(ben), 1u) << "whoever comes later sees Ann alone";
  ExpectToBeSeenAndRead(ann, ben);
}

/// To search for faults, widen the range of seeds.
struct NonsenseTest : testing::WithParamInterface<unsigned>, HostilePlayerTest {
  NonsenseTest() : HostilePlayerTest(GetParam()) {}
};
INSTANTIATE_TEST_SUITE_P(Seed, NonsenseTest, testing::Range(1u, 4u));

TEST_P(NonsenseTest, TwoHonestPeopleGoOnSeeingAndReadingEachOther) {
  Suffer(5);
  const auto ben = meeting.Enter("Ben", "Rooftop", "templates/SittingAvatar");
  Suffer(10);
  meeting.Pass(5);  // long things are still on their way

  meeting.eachFrame = [] {};
  meeting.Pass(0.5);
  const std::size_t linesBefore = meeting.world.lines.Texts().size();
  meeting.Pass(1);
  const auto lines = meeting.world.lines.Texts();
  EXPECT_LT(lines.size() - linesBefore, 10u) << "the log goes on: " << lines.back();
  meeting.eachFrame = [&] { troublemaker.Live(); };
  ExpectToBeSeenAndRead(ann, ben);
  ExpectToBeSeenAndRead(ben, ann);

  meeting.eachFrame = [] {};
  troublemaker.Leave();
  meeting.Pass(1);
  ExpectToBeSeenAndRead(ann, ben);
  ExpectToBeSeenAndRead(ben, ann);
}

}  // namespace
}  // namespace zevrin::rooms
