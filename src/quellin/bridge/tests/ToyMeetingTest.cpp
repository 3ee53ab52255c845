/*
 * Plays one room with two clients and checks that what the first does to an object comes out right
 * at the second, and the other way round. Share copies a template into the first client's scene
 * and waits for its counterpart in the second. A test then acts on one of the pair and lets the
 * meeting run with Pass or Until before it looks at the other, since nothing arrives at once. Pass
 * suits what must have settled or must not happen, Until what is bound to come.
 */
#include <set>

#include "engine/text/Texts.h"
#include "quellin/bridge/tests/Meeting.h"
#include "quellin/bridge/tests/ToyWorld.h"

namespace quellin::bridge {
namespace {

using engine::Vector3;
using enum MessageTarget;

/// Two clients in one room, and toys that the first has made.
class ToyMeeting : private Toys, public Meeting {
 public:
  // Toys is the first base, so its types and syncs are registered before Meeting is built. The
  // schema comes with Meeting and can therefore be filled only here.
  ToyMeeting() { AddTo(schema); }

  /// A toy as each client has it.
  struct Shared {
    // These are plain references, so a test that has an object ended keeps an engine::Ref to it
    // beforehand and asks that one.
    QuellinSync& here;
    QuellinSync& there;
  };
  Shared Share(const Vector3& place = {},
               const engine::SceneObject& original = *engine::Template("templates/Toy")) {
    // The counterpart is recognized by the other scene having more roots than before, and is then
    // taken from the end of the list. So nothing else may be on its way there meanwhile.
    const std::size_t before = there.scene.Roots().size();
    // The copy is made in the active scene, which has to be the first client's for its bridge to
    // have the object.
    const sync::ActiveSceneScope scope(here.scene);
    QuellinSync& made = *engine::Copy(original, place, {}).Get<QuellinSync>();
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
  // The second client does not own the toy. What it sends to All runs on itself alone and what it
  // sends to Other runs nowhere, while a command to an authority reaches the first client from
  // either side.
  for (const auto& [from, target, runsHere, runsThere] : {
           Case{here, All, true, true},
           Case{there, All, false, true},  // only its owner speaks to all
           Case{here, Other, false, true},
           Case{there, Other, false, false},
           Case{here, StateAuthorityOnly, true, false},
           Case{there, StateAuthorityOnly, true, false},
           Case{here, InputAuthorityOnly, true, false},
           Case{there, InputAuthorityOnly, true, false},
       }) {
    // The same two toys serve all eight cases, and what they heard would otherwise pile up.
    heardHere.clear();
    heardThere.clear();
    // True even for the case that runs nowhere, so the result does not tell whether anybody has
    // heard it.
    EXPECT_TRUE(from.commands.SendCommand(&Toy::Squeak, target, 1));
    meeting.Pass(20);
    const std::string squeak = TextOf("squeak 1 from ", from.QuellinBridge()->ClientID(), "; ");
    // The whole text is compared, so a command that ran twice or named another sender fails, too.
    EXPECT_EQ(heardHere, runsHere ? squeak : "") << TextOf(target);
    EXPECT_EQ(heardThere, runsThere ? squeak : "") << TextOf(target);
  }
}

TEST(ToyMeeting, ACommandThatHidesItsObjectStillReachesTheOthers) {
  ToyMeeting meeting;
  const auto [here, there] = meeting.Share();
  const engine::Ref<QuellinSync> copy = &there;
  // Only the sender's toy is told to hide. The copy therefore has to end because its original did,
  // not by its own squeak.
  here.Owner().Get<Toy>()->hidesWhenSqueezed = true;
  EXPECT_TRUE(here.commands.SendCommand(&Toy::Squeak, All, 1));
  EXPECT_TRUE(meeting.Until([&] { return !copy; }));
}

TEST(ToyMeeting, AnObjectMayHideWhenItIsLeftToOthers) {
  ToyMeeting meeting;
  // Set on the template before Share copies it, so that the object may outlast its owner's
  // authority.
  engine::Template("templates/Toy")->Get<QuellinSync>()->lifetimeType =
      sync::LifetimeType::Persistent;
  const auto [here, there] = meeting.Share();
  // The toy goes inactive just as its authority is given up. The other client must still come to
  // see it as orphaned, not as ended.
  here.OnStateRemote.Add(here.Owner().Get<Toy>(), &Toy::Hide);
  EXPECT_TRUE(here.AbandonAuthority());
  EXPECT_TRUE(meeting.Until([&] { return there.IsOrphaned(); }));
}

TEST(ToyMeeting, AuthorityIsAskedForRefusedStolenLeftAndAdopted) {
  ToyMeeting meeting;
  engine::Template("templates/Toy")->Get<QuellinSync>()->lifetimeType =
      sync::LifetimeType::Persistent;
  const auto [here, there] = meeting.Share();
  // Waits until both sides agree: one has the authority and the other knows that it has not.
  const auto belongsTo = [&](const QuellinSync& one, const QuellinSync& other) {
    return meeting.Until([&] { return one.HasStateAuthority() && !other.HasStateAuthority(); });
  };
  // Moved right before the request, without any time to replicate, so the new owner has to receive
  // the last position along with the authority.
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
  // The request counts as sent although it is going to be refused; the answer comes later through
  // the event.
  EXPECT_TRUE(here.RequestAuthority(AuthorityType::State));
  EXPECT_TRUE(meeting.Until([&] { return ear.refusals == 1; }));
  EXPECT_TRUE(there.HasStateAuthority());

  // Requests are still not approved on this side, so the next one succeeds only because stealing
  // needs no approval.
  there.authorityTransferConfig = sync::AuthorityTransferConfig::Stealing;
  EXPECT_TRUE(here.RequestAuthority(AuthorityType::Full));
  EXPECT_TRUE(belongsTo(here, there));

  EXPECT_TRUE(here.AbandonAuthority());
  EXPECT_TRUE(meeting.Until([&] { return there.IsOrphaned(); }));
  EXPECT_TRUE(there.Adopt());
  EXPECT_TRUE(belongsTo(there, here));
  // Adopting must clear the mark on both clients, not just on the one that adopts.
  EXPECT_TRUE(meeting.Until([&] { return !here.IsOrphaned() && !there.IsOrphaned(); }));
}

TEST(ToyMeeting, AnObjectInSomebodysHandMovesWithItEverywhere) {
  ToyMeeting meeting;
  const auto doll = meeting.Share({10, 0, 0}), toy = meeting.Share({0, 0, 2});
  // Each client has a hand of its own, found by the same path below its own doll.
  const auto hand = [](const QuellinSync& of) { return of.GetTransform().Find("Arm/Hand"); };
  const auto isSame = [&] {
    return Same(toy.here.GetTransform().Position(), toy.there.GetTransform().Position());
  };
  toy.here.GetTransform().SetParent(hand(doll.here));
  toy.here.GetTransform().SetLocalPosition({0, 1, 0});
  EXPECT_TRUE(meeting.Until(
      [&] { return toy.there.GetTransform().Parent() == hand(doll.there) && isSame(); }));
  // Only the doll is moved and turned; the toy has to follow because it hangs in the hand.
  doll.here.GetTransform().SetPosition({20, 0, 0});
  doll.here.GetTransform().SetRotation(engine::Quaternion::Euler(0, 90, 0));
  // The doll stood at 10 and goes to 20, so x above 15 tells that the copy has really come along
  // and that the two do not merely agree on the old place.
  EXPECT_TRUE(
      meeting.Until([&] { return toy.there.GetTransform().Position().x > 15 && isSame(); }));

  toy.here.GetTransform().SetParent(nullptr);
  toy.here.GetTransform().SetPosition({1, 2, 3});
  EXPECT_TRUE(meeting.Until([&] { return !toy.there.GetTransform().Parent() && isSame(); }));
}

TEST(ToyMeeting, AnObjectMayMoveOnToAChildThatCameAfterIt) {
  ToyMeeting meeting;
  const auto doll = meeting.Share(), toy = meeting.Share();
  const auto hangsOn = [&](const engine::Transform& parent) {
    return meeting.Until([&] { return toy.there.GetTransform().Parent() == &parent; });
  };
  const auto addHook = [](const QuellinSync& to) -> engine::Transform& {
    auto& hook = engine::SceneObject::Make("Hook").GetTransform();
    hook.SetParent(&to.GetTransform());
    return hook;
  };
  toy.here.GetTransform().SetParent(&doll.here.GetTransform());
  EXPECT_TRUE(hangsOn(doll.there.GetTransform()));
  // The hook is a bare scene object that nothing replicates, so each client gets one by the same
  // name below the same doll. Old and new parent belong to one doll, and only the way down from it
  // differs.
  engine::Transform &hookHere = addHook(doll.here), &hookThere = addHook(doll.there);
  toy.here.GetTransform().SetParent(&hookHere);
  EXPECT_TRUE(hangsOn(hookThere));
}

TEST(ToyMeeting, WhoTakesAnObjectOverTellsWhereHeHangsIt) {
  /// Hangs its object somewhere as soon as it may.
  struct Hanger : engine::Component {
    engine::Ref<engine::Transform> hook;
    void Hang() { GetTransform().SetParent(hook.Get()); }
  };
  ToyMeeting meeting;
  const auto left = meeting.Share({-5, 0, 0}), right = meeting.Share({5, 0, 0});
  const auto toy = meeting.Share();
  // Takes the authority and hangs the toy up in the very callback that grants it, the earliest
  // moment at which the new owner may. Without a hook the reference is empty and the toy gets no
  // parent.
  const auto take = [&](QuellinSync& taker, QuellinSync* hook) {
    auto& hanger = taker.Owner().Add<Hanger>();
    if (hook) hanger.hook = &hook->GetTransform();
    taker.OnStateAuthority.Add(&hanger, &Hanger::Hang);
    taker.RequestAuthority(AuthorityType::Full);
    EXPECT_TRUE(meeting.Until([&] { return taker.HasStateAuthority(); }));
    // Each side takes the toy twice, and a hanger left behind would hang it on the old hook again
    // the next time.
    engine::DestroyNow(&hanger);
  };
  // The hook must be the one from the copy's own side, since the two clients share no transforms.
  const auto comesToHang = [&](const QuellinSync& copy, const QuellinSync* hook) {
    return meeting.Until(
        [&] { return copy.GetTransform().Parent() == (hook ? &hook->GetTransform() : nullptr); });
  };
  toy.here.GetTransform().SetParent(&left.here.GetTransform());
  EXPECT_TRUE(comesToHang(toy.there, &left.there));
  take(toy.there, nullptr);
  EXPECT_TRUE(comesToHang(toy.here, nullptr));
  // The left one is also the last parent this client has told of itself, before the other took
  // over. It must tell of it again although its own last word was the same.
  take(toy.here, &left.here);
  EXPECT_TRUE(comesToHang(toy.there, &left.there)) << "where it had hung it before";
  take(toy.there, &right.there);
  EXPECT_TRUE(comesToHang(toy.here, &right.here));
  take(toy.here, &left.here);
  EXPECT_TRUE(comesToHang(toy.there, &left.there));
}

TEST(ToyMeeting, EachToyOfABoxStandsForTheSameEntityEverywhere) {
  ToyMeeting meeting;
  engine::SceneObject& original = *engine::Template("templates/Box");
  // A third toy inside one of the box's two, so that the entities are nested more than one level
  // deep.
  engine::Copy(*engine::Template("templates/Toy"), original.GetTransform().Find("Doll")).name =
      "Rattle";
  const auto [here, there] = meeting.Share({}, original);
  meeting.Pass(20);
  // A toy that arrived by itself instead of inside its box would be one root more.
  EXPECT_EQ(meeting.there.scene.Roots().size(), meeting.here.scene.Roots().size());
  const auto mine = here.Owner().GetAllDownwards<QuellinSync>();
  const auto copies = there.Owner().GetAllDownwards<QuellinSync>();
  // The box itself, its two toys and the rattle.
  ASSERT_EQ(copies.size(), 4u);
  for (std::size_t i = 0; i < copies.size(); ++i) {
    // Each gets another place, (0, 1, 0) to (3, 1, 0), so that two toys whose entities were mixed
    // up would be noticed.
    const Vector3 place(static_cast<float>(i), 1, 0);
    mine[i]->GetTransform().SetLocalPosition(place);
    EXPECT_TRUE(meeting.Until([&] {
      return Same(copies[i]->GetTransform().LocalPosition(), place);
    })) << mine[i]->Owner().name;
    EXPECT_FALSE(copies[i]->HasStateAuthority()) << mine[i]->Owner().name;
  }

  const engine::Ref<QuellinSync> copy = &there;
  engine::Destroy(&here.Owner());
  EXPECT_TRUE(meeting.Until([&] { return !copy; }));
  EXPECT_THAT(meeting.lines.Texts(), testing::IsEmpty());
}

TEST(ToyMeeting, AToyOfABoxThatSomebodyElseHasTakenEndsForEverybody) {
  struct Case {
    std::string how;
    std::function<void(ToyMeeting&, QuellinSync& box, QuellinSync& toy)> end;
  };
  const Case cases[] = {
      {"with its box", [](auto&, auto& box, auto&) { engine::Destroy(&box.Owner()); }},
      {"with its box, whose maker leaves",
       [](auto& meeting, auto&, auto&) { meeting.here.bridge->Disconnect(); }},
      {"by itself, out of its box",
       [](auto& meeting, auto& box, auto& toy) {
         // The others get time to learn that the toy is out before the box ends. It must then
         // outlive the box and end only when its taker destroys it.
         toy.GetTransform().SetParent(nullptr);
         meeting.Pass(20);
         engine::Destroy(&box.Owner());
         meeting.Pass(20);
         EXPECT_TRUE(toy.IsAlive());
         engine::Destroy(&toy.Owner());
       }},
  };
  const auto toysOf = [](const Meeting::Side& side) {
    std::vector<std::string> names;
    for (const engine::SceneObject* root : side.scene.Roots()) {
      for (const auto* toy : root->GetAllDownwards<QuellinSync>())
        names.push_back(toy->Owner().name);
    }
    return names;
  };
  for (const auto& [how, end] : cases) {
    SCOPED_TRACE(how);
    ToyMeeting meeting;
    // The third client only watches. It joins before the box is made and neither makes nor takes
    // anything.
    const auto third = meeting.MakeSide("Third");
    third.bridge->Connect(meeting.room);
    ASSERT_TRUE(meeting.Until([&] { return third.bridge->IsConnected(); }));
    const auto box = meeting.Share({}, *engine::Template("templates/Box"));
    // The first in the list is the box itself, so this is its first toy, seen from the client that
    // did not make it.
    const engine::Ref toy = box.there.Owner().GetAllDownwards<QuellinSync>().at(1);
    toy->RequestAuthority(AuthorityType::Full);
    ASSERT_TRUE(meeting.Until([&] { return toy->EntityState() && toy->HasStateAuthority(); }));
    meeting.Pass(20);
    ASSERT_EQ(toysOf(third).size(), 3u);
    // Noted while the toy lives, as there is no object left to ask afterwards.
    const Entity entity = toy->EntityState()->entityID;

    end(meeting, box.here, *toy);
    meeting.Pass(60);
    // Asks the client as well as the scenes, since an entity could live on without an object.
    EXPECT_FALSE(meeting.there.bridge->Client()->EntityExists(entity));
    EXPECT_THAT(toysOf(meeting.there), testing::IsEmpty());
    EXPECT_THAT(toysOf(third), testing::IsEmpty());
  }
}

TEST(ToyMeeting, AfterAnOutageThereIsEachToyOfABoxOnceWhoeverHasTakenIt) {
  const auto toysOf = [](const Meeting::Side& side) {
    std::set<std::string> toys;
    for (const engine::SceneObject* root : side.scene.Roots()) {
      for (const auto* toy : root->GetAllDownwards<QuellinSync>()) {
        // The prefix differs between the bridges and has to go before the names of two clients can
        // be compared. What is added instead tells a toy in the box from one outside, and a toy
        // without an entity from a shared one.
        std::string name = engine::Replace(toy->Owner().name, side.bridge->NetworkPrefix(), "");
        if (toy->GetTransform().Parent()) name += " in the box";
        if (!toy->EntityState()) name += " for one alone";
        // The set would swallow a toy that is there twice, so the insertion itself is checked.
        EXPECT_TRUE(toys.insert(name).second) << name;
      }
    }
    return toys;
  };
  for (const bool isTakenOut : {false, true}) {
    for (const bool isMakerCutOff : {false, true}) {
      SCOPED_TRACE(TextOf("taken out: ", isTakenOut, ", its maker is cut off: ", isMakerCutOff));
      ToyMeeting meeting;
      const auto box = meeting.Share({}, *engine::Template("templates/Box"));
      const engine::Ref toy = box.there.Owner().GetAllDownwards<QuellinSync>().at(1);
      toy->RequestAuthority(AuthorityType::Full);
      ASSERT_TRUE(meeting.Until([&] { return toy->EntityState() && toy->HasStateAuthority(); }));
      if (isTakenOut) toy->GetTransform().SetParent(nullptr);
      meeting.Pass(20);
      // Taken from the first client only, yet both are held to it in the end, so they also have to
      // agree with each other.
      const auto before = toysOf(meeting.here);
      EXPECT_EQ(before.size(), 3u);

      // Cuts off either the one who made the box or the one who took the toy out of his hands, so
      // each kind of ownership is lost once.
      core::IClient& client = *(isMakerCutOff ? meeting.here : meeting.there).bridge->Client();
      client.DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
      meeting.Pass(6 * 60);  // the server notices, too
      EXPECT_TRUE(meeting.Until([&] { return !client.IsConnected(); }));
      // The line must work again before the client tries to reconnect, or nothing would get
      // through.
      client.DebugSetNetworkCondition({});
      client.Reconnect();
      meeting.Pass(2 * 60);
      EXPECT_EQ(toysOf(meeting.here), before);
      EXPECT_EQ(toysOf(meeting.there), before);
    }
  }
}

TEST(ToyMeeting, AShiftedOriginLeavesEverythingAtItsPlace) {
  ToyMeeting meeting;
  const auto toy = meeting.Share({1, 0, 0});
  // Expects what each client sees by its own origin. The toy at 1 is at 1 - 100 = -99 for the
  // first client and at 1 + 50 = 51 for the second. Set to -98 by the first, it is really at 2,
  // which the second sees at 52.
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
