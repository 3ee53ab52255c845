/*
 * Checks who may decide over a networked object and what follows when that changes: answers to
 * requests, adoption, listeners and component actions, late updates, and objects moved before
 * authority is granted. The world's client plays the server's part: Enter, Give, Update and raised
 * events feed the objects, and Take returns what was sent since the last call as lines of text. So
 * a test calls Take before a step whose answer it compares, to drop what came earlier.
 */
#include "engine/physics/Rigidbody.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewTypes.h"
#include "quellin/bridge/tests/ToyWorld.h"
#include "quellin/sync/ComponentActions.h"

namespace quellin::bridge {
namespace {

using sync::AuthorityTransferConfig;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

/// Answers whoever wants a toy, when the test says so.
struct Owner : engine::Component {
  std::vector<sync::AuthorityRequest> requests;
  void Note(const sync::AuthorityRequest& request, engine::Ref<QuellinSync>) {
    requests.push_back(request);
  }
};

TEST(Authority, IsGivenToOthersAsTheSettingsSay) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.AddToy();
  const Entity entity = toy.EntityState()->entityID;
  world.Frames();
  const auto ask = [&](AuthorityType type = AuthorityType::State) {
    // Drops what was sent earlier, so the result holds the answer to this one request.
    world.client.Take();
    world.client.OnAuthorityRequested.Raise({entity, ClientID(2), type});
    return world.client.Take();
  };
  toy.authorityTransferConfig = AuthorityTransferConfig::NotTransferable;
  EXPECT_THAT(ask(), ElementsAre("refuse State of 32768 to 2"));
  toy.authorityTransferConfig = AuthorityTransferConfig::Request;
  // Under Request this flag decides as long as there is neither a callback nor a listener. The
  // callback below says yes although the flag is still false.
  toy.approveAuthorityTransferRequests = false;
  EXPECT_THAT(ask(), ElementsAre("refuse State of 32768 to 2"));

  toy.OnAuthorityRequested = [](ClientID asker, auto&&...) { return asker == ClientID(2); };
  EXPECT_THAT(ask(), ElementsAre("give State of 32768 to 2"));
  // An exception counts as a no.
  toy.OnAuthorityRequested = [](auto&&...) -> bool { throw std::runtime_error("tired"); };
  EXPECT_THAT(ask(), ElementsAre("refuse State of 32768 to 2"));

  // With a listener the answer is left to it: nothing is sent until Accept, and the throwing
  // callback, which is still set, doesn't decide.
  auto& owner = world.Add<Owner>();
  toy.OnAuthorityRequest.Add(&owner, &Owner::Note);
  EXPECT_THAT(ask(), IsEmpty());
  // Moved just before Accept, without a frame between: the last position must go out ahead of the
  // authority, or the new owner would start from an old one.
  toy.GetTransform().SetPosition({5, 0, 0});
  owner.requests.at(0).Accept();
  EXPECT_THAT(world.client.Take(), ElementsAre("update 32768: WorldPosition((5.00, 0.00, 0.00))",
                                               "give State of 32768 to 2"));

  // Stealing grants at once, though the listener is still there.
  toy.authorityTransferConfig = AuthorityTransferConfig::Stealing;
  EXPECT_THAT(ask(), ElementsAre("give State of 32768 to 2"));
  EXPECT_THAT(ask(AuthorityType::Input), ElementsAre("give Input of 32768 to 2"));

  // The request belongs to a room that was left, so its late answer must send nothing.
  world.client.Leave();
  owner.requests.at(0).Accept();
  EXPECT_THAT(world.client.Take(), IsEmpty()) << "too late";
}

/// Also to who asks for the inputs alone, as its maker would if somebody else looked after it.
TEST(Authority, IsRefusedByWhoeverHasMadeTheObjectInEachRoom) {
  ToyWorld world;
  QuellinSync& original = *engine::Template("templates/Toy")->Get<QuellinSync>();
  // A persistent toy outlives the room, so the same object gets an entity in the second room, too.
  original.lifetimeType = sync::LifetimeType::Persistent;
  original.authorityTransferConfig = AuthorityTransferConfig::Request;
  original.approveAuthorityTransferRequests = false;
  QuellinSync& toy = world.AddToy();
  for (const std::string room : {"first", "second"}) {
    world.client.Enter();
    const Entity entity = toy.EntityState()->entityID;
    for (const auto type : {AuthorityType::Full, AuthorityType::Input}) {
      world.client.Take();
      world.client.OnAuthorityRequested.Raise({entity, ClientID(2), type});
      EXPECT_THAT(world.client.Take(), ElementsAre(testing::StartsWith("refuse"))) << room;
    }
    world.client.Leave();
  }
}

TEST(Authority, IsAskedForWhereItCanBeHad) {
  ToyWorld world;
  world.client.Enter(ClientID(4));
  QuellinSync& toy = world.ReceiveToy({7});
  world.client.Take();
  EXPECT_TRUE(toy.RequestAuthority(AuthorityType::Full));
  EXPECT_THAT(world.client.Take(), ElementsAre("request Full of 7"));
  EXPECT_FALSE(toy.RequestAuthority(AuthorityType::None));
  EXPECT_FALSE(toy.Adopt());

  toy.EntityState()->isOrphaned = true;
  // Being orphaned turns it round: a request has nobody to answer it, and adoption works.
  EXPECT_FALSE(toy.RequestAuthority(AuthorityType::Full));
  EXPECT_TRUE(toy.Adopt());
  EXPECT_THAT(world.client.Take(), ElementsAre("adopt 7"));

  toy.EntityState()->isOrphaned = false;
  world.client.Give({7}, AuthorityType::State);
  EXPECT_FALSE(toy.RequestAuthority(AuthorityType::State));
  EXPECT_FALSE(toy.AbandonAuthority()) << "it goes with its client";
  // With State in hand, Input needs no request: the client gives it to itself, as number 4 from
  // Enter.
  EXPECT_TRUE(toy.RequestAuthority(AuthorityType::Input));
  EXPECT_EQ(world.client.Take().back(), "give Input of 7 to 4");

  toy.lifetimeType = sync::LifetimeType::Persistent;
  // Client 0 stands for nobody, so the toy counts as orphaned at once.
  EXPECT_TRUE(toy.AbandonAuthority());
  EXPECT_EQ(world.client.Take().back(), "give State of 7 to 0");
  EXPECT_TRUE(toy.IsOrphaned());
}

TEST(Authority, TellsListenersAndActionsWhenItChanges) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({7});
  struct Ears : engine::Component {
    std::string heard;
    void State() { heard += "state "; }
    void Input() { heard += "input "; }
    void StateLost() { heard += "-state "; }
    void InputLost() { heard += "-input "; }
  };
  auto& ears = world.Add<Ears>();
  toy.OnStateAuthority.Add(&ears, &Ears::State);
  toy.OnInputAuthority.Add(&ears, &Ears::Input);
  toy.OnStateRemote.Add(&ears, &Ears::StateLost);
  toy.OnInputRemote.Add(&ears, &Ears::InputLost);
  const auto& body = *toy.Body();
  EXPECT_TRUE(body.isKinematic) << "others move it";
  auto& look = toy.Owner().Add<engine::MeshRenderer>();
  auto& paint = toy.Owner().Add<sync::MaterialRendererComponentAction>();
  paint.component = &look;
  const std::unique_ptr<engine::Material, engine::Expiring> mine(new engine::Material);
  paint.authority = mine.get();

  // State alone makes the body movable and shows the authority material. Input has no part in
  // that, as the step to Input alone shows below.
  world.client.Give({7}, AuthorityType::State);
  EXPECT_FALSE(body.isKinematic);
  EXPECT_EQ(look.sharedMaterials.at(0).Get(), mine.get());
  EXPECT_EQ(toy.Owner().name, "Toy");
  world.client.Give({7}, AuthorityType::Full);
  world.client.Give({7}, AuthorityType::Input);
  EXPECT_TRUE(body.isKinematic);
  // No material was set for the remote side, so the slot is empty.
  EXPECT_FALSE(look.sharedMaterials.at(0));
  world.client.Give({7}, AuthorityType::None);
  // State adds "state", Full adds "input", Input alone gives "-state" and None "-input". What is
  // kept from one step to the next isn't announced again.
  EXPECT_EQ(ears.heard, "state input -state -input ");
  EXPECT_EQ(toy.Owner().name, "[network] Toy");
}

TEST(Authority, SwitchesWhatAFileNamesWithIt) {
  ToyWorld world;
  engine::RegisterViewTypes();
  world.client.Enter();
  engine::Building building;
  const auto objects = engine::BuildObjects(engine::ParseJson(R"({"objects": [{
      "template": "templates/Toy",
      "components": [
        {"type": "BoxCollider"},
        {"type": "MeshRenderer"},
        {"type": "DisableColliderComponentAction", "component": "."},
        {"type": "DisableRendererComponentAction", "component": "."}
      ]}]})"),
                                            "Toy");
  building.Finish();
  const engine::SceneObject& toy = *objects.at(0);
  const Entity entity = toy.Get<QuellinSync>()->EntityState()->entityID;
  // Taken away first, as the client has made this toy itself, then given back, so both directions
  // are tested.
  for (const bool isOwn : {false, true}) {
    world.client.Give(entity, isOwn ? AuthorityType::Full : AuthorityType::None);
    EXPECT_EQ(toy.Get<engine::Collider>()->IsEnabled(), isOwn);
    EXPECT_EQ(toy.Get<engine::Renderer>()->IsEnabled(), isOwn);
  }
}

TEST(Authority, TakesInWhatComesLateUnlessTheNewOwnerKnowsBetter) {
  NetworkedWorld world;
  world.client.Enter();
  world.client.Create({7}, world.Guest("Ben"));
  Badge& guest = *engine::Ref(world.Find({7}));
  world.Frames(2);
  world.client.Give({7}, AuthorityType::Full);
  const auto say = [&](const std::string& name, int size) {
    world.client.Update(
        {7}, {world.schema.New(NetworkedWorld::kBadge, {world.Text(name), std::int32_t{size}})});
  };
  // This client has the authority but has changed nothing yet, so both values are taken in.
  say("Bert", 5);
  EXPECT_EQ(guest.name, "Bert");
  EXPECT_EQ(guest.size, 5);

  world.client.Take();
  // From here size is this client's own. Neither the 7 nor the 8 replaces its 6, while name, which
  // it hasn't touched, follows to Bort, and the one update sent holds size alone.
  guest.size = 6;
  say("Bart", 7);
  world.Frames(10);
  say("Bort", 8);
  EXPECT_EQ(guest.name, "Bort");
  EXPECT_EQ(guest.size, 6);
  EXPECT_THAT(world.client.Take(), ElementsAre("update 7: Badge(6)"));
}

TEST(Authority, LetsWhatIsPutDownBeforeItComesLieThere) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({7}, AuthorityType::None, {1, 0, 0});
  auto& place = toy.GetTransform();
  // Moves the toy straight after asking, before there is an answer; five frames later it must
  // still lie there and not be drawn back to where the server has it.
  const auto putDownAt = [&](float x) {
    toy.RequestAuthority(AuthorityType::State);
    place.SetPosition({x, 0, 0});
    world.Frames(5);
    EXPECT_EQ(place.Position().x, x);
  };
  putDownAt(2);
  world.client.OnAuthorityRequestRejected.Raise({{7}, AuthorityType::State});
  world.Frames(2);
  EXPECT_EQ(place.Position().x, 1) << "it was refused";
  putDownAt(3);
  // Seven seconds without an answer are enough to give up the claim, and the toy goes back to 1.
  world.Seconds(7);
  EXPECT_EQ(place.Position().x, 1) << "nobody has answered";

  putDownAt(4);
  world.client.Take();
  world.client.Give({7}, AuthorityType::State);
  world.Frames(5);
  EXPECT_EQ(place.Position().x, 4);
  EXPECT_THAT(world.client.Take(), Contains(HasSubstr("WorldPosition((4.00, 0.00, 0.00))")));

  world.client.Give({7}, AuthorityType::None);
  world.Frames();
  // This time nothing is put down between asking and the grant, so the received 5 counts, not the
  // 4 from before. No frame runs in between: the toy must be in place at once.
  world.client.Update({7}, {world.schema.New(0, {engine::Vector3(5, 0, 0)})});
  toy.RequestAuthority(AuthorityType::State);
  world.client.Give({7}, AuthorityType::State);
  EXPECT_EQ(place.Position().x, 5) << "where it was given to him";
}

TEST(Authority, RunsTheOtherActionsWhenOneFails) {
  struct Clumsy : sync::ComponentAction {
    void OnAuthority() override { throw std::runtime_error("dropped"); }
    void OnRemote() override {}
  };
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({7});
  toy.Owner().Add<Clumsy>();
  auto& script = *toy.Owner().Get<Toy>();
  // Off beforehand, so that finding it on shows that the second action ran despite the exception.
  script.SetEnabled(false);
  toy.Owner().Add<sync::DisableBehaviourComponentAction>().component = &script;
  world.client.Give({7}, AuthorityType::State);
  EXPECT_TRUE(script.IsEnabled());
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(AllOf(HasSubstr("Clumsy.OnAuthority exception in handler"),
                                HasSubstr("dropped"))));
}

}  // namespace
}  // namespace quellin::bridge
