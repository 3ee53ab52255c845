#include "quellin/bridge/tests/Meeting.h"
#include "quellin/bridge/tests/ToyWorld.h"

namespace quellin::bridge {
namespace {

using engine::Vector3;
using enum MessageTarget;

/// Two clients in one room, and toys that the first has made.
class ToyMeeting : private Toys, public Meeting {
 public:
  ToyMeeting() { AddTo(schema); }

  /// A toy as each client has it.
  struct Shared {
    QuellinSync& here;
    QuellinSync& there;
  };
  Shared Share(const Vector3& place = {}) {
    const std::size_t before = there.scene.Roots().size();
    const sync::ActiveSceneScope scope(here.scene);
    QuellinSync& made = AddToy(place);
    EXPECT_TRUE(Until([&] { return there.scene.Roots().size() > before; }));
    Pass(10);
    return {made, *engine::Ref(there.scene.Roots().back()->Get<QuellinSync>())};
  }
};

TEST(ToyMeeting, CommandsRunOnTheClientsThatTheirTargetMeans) {
  ToyMeeting meeting;
  const auto [here, there] = meeting.Share();
  auto &heardHere = here.Owner().Get<Toy>()->heard, &heardThere = there.Owner().Get<Toy>()->heard;
  struct Case {
    QuellinSync& from;
    MessageTarget target;
    bool runsHere, runsThere;
  };
  for (const auto& [from, target, runsHere, runsThere] : {
           Case{here, All, true, true},
           Case{there, All, true, true},
           Case{here, Other, false, true},
           Case{there, Other, true, false},
           Case{here, StateAuthorityOnly, true, false},
           Case{there, StateAuthorityOnly, true, false},
           Case{here, InputAuthorityOnly, true, false},
           Case{there, InputAuthorityOnly, true, false},
       }) {
    heardHere.clear();
    heardThere.clear();
    EXPECT_TRUE(from.commands.SendCommand(&Toy::Squeak, target, 1));
    meeting.Pass(20);
    const std::string squeak = TextOf("squeak 1 from ", from.QuellinBridge()->ClientID(), "; ");
    EXPECT_EQ(heardHere, runsHere ? squeak : "") << TextOf(target);
    EXPECT_EQ(heardThere, runsThere ? squeak : "") << TextOf(target);
  }
}

TEST(ToyMeeting, AuthorityIsAskedForRefusedStolenLeftAndAdopted) {
  ToyMeeting meeting;
  engine::Template("templates/Toy")->Get<QuellinSync>()->lifetimeType =
      sync::LifetimeType::Persistent;
  const auto [here, there] = meeting.Share();
  const auto belongsTo = [&](const QuellinSync& one, const QuellinSync& other) {
    return meeting.Until([&] { return one.HasStateAuthority() && !other.HasStateAuthority(); });
  };
  here.GetTransform().SetPosition({5, 0, 0});
  EXPECT_TRUE(there.RequestAuthority(AuthorityType::Full));
  EXPECT_TRUE(belongsTo(there, here));
  EXPECT_EQ(there.GetTransform().Position(), Vector3(5, 0, 0)) << "it goes on from where it was";

  struct Ear : engine::Component {
    int refusals = 0;
    void Hear() { ++refusals; }
  };
  auto& ear = meeting.TestWorld::Add<Ear>();
  here.OnAuthorityRequestRejected.Add(&ear, &Ear::Hear);
  there.approveAuthorityTransferRequests = false;
  EXPECT_TRUE(here.RequestAuthority(AuthorityType::State));
  EXPECT_TRUE(meeting.Until([&] { return ear.refusals == 1; }));
  EXPECT_TRUE(there.HasStateAuthority());

  there.authorityTransferConfig = sync::AuthorityTransferConfig::Stealing;
  EXPECT_TRUE(here.RequestAuthority(AuthorityType::Full));
  EXPECT_TRUE(belongsTo(here, there));

  EXPECT_TRUE(here.AbandonAuthority());
  EXPECT_TRUE(meeting.Until([&] { return there.IsOrphaned(); }));
  EXPECT_TRUE(there.Adopt());
  EXPECT_TRUE(belongsTo(there, here));
  EXPECT_TRUE(meeting.Until([&] { return !here.IsOrphaned() && !there.IsOrphaned(); }));
}

TEST(ToyMeeting, AnObjectInSomebodysHandMovesWithItEverywhere) {
  ToyMeeting meeting;
  const auto doll = meeting.Share({10, 0, 0}), toy = meeting.Share({0, 0, 2});
  const auto hand = [](const QuellinSync& of) { return of.GetTransform().Find("Arm/Hand"); };
  const auto isSame = [&] {
    return Same(toy.here.GetTransform().Position(), toy.there.GetTransform().Position());
  };
  toy.here.GetTransform().SetParent(hand(doll.here));
  toy.here.GetTransform().SetLocalPosition({0, 1, 0});
  EXPECT_TRUE(meeting.Until(
      [&] { return toy.there.GetTransform().Parent() == hand(doll.there) && isSame(); }));
  doll.here.GetTransform().SetPosition({20, 0, 0});
  doll.here.GetTransform().SetRotation(engine::Quaternion::Euler(0, 90, 0));
  EXPECT_TRUE(
      meeting.Until([&] { return toy.there.GetTransform().Position().x > 15 && isSame(); }));

  toy.here.GetTransform().SetParent(nullptr);
  toy.here.GetTransform().SetPosition({1, 2, 3});
  EXPECT_TRUE(meeting.Until([&] { return !toy.there.GetTransform().Parent() && isSame(); }));
}

TEST(ToyMeeting, AShiftedOriginLeavesEverythingAtItsPlace) {
  ToyMeeting meeting;
  const auto toy = meeting.Share({1, 0, 0});
  const auto isAt = [&](float here, float there) {
    meeting.Pass(20);
    EXPECT_EQ(toy.here.GetTransform().Position().x, here);
    EXPECT_EQ(toy.there.GetTransform().Position().x, there);
  };
  isAt(1, 1);
  EXPECT_TRUE(meeting.here.bridge->floatingOriginManager()->SetFloatingOrigin({100, 0, 0}));
  isAt(-99, 1);
  EXPECT_TRUE(meeting.there.bridge->floatingOriginManager()->SetFloatingOrigin({-50, 0, 0}));
  isAt(-99, 51);
  toy.here.GetTransform().SetPosition({-98, 0, 0});
  isAt(-98, 52);
}

}  // namespace
}  // namespace quellin::bridge
