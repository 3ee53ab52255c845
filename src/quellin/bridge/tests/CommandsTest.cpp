/*
 * Follows commands, which call a component's method on one entity, from SendCommand out to the
 * client and from the client in to the method. The target and this client's authority over the
 * entity decide whether a command runs here, goes out or does both. The tests look at both ends:
 * the toy's heard text tells what ran, and the client's record tells what was sent. A refused
 * command returns false and sends nothing.
 */
#include "quellin/bridge/tests/ToyWorld.h"

namespace quellin::bridge {
namespace {

using sync::CommandsHandler;
using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using enum MessageTarget;

TEST(Commands, GoWhereTheirTargetIs) {
  struct Case {
    AuthorityType authority;
    MessageTarget target;
    bool runsHere, goesOut;
  };
  // A target that needs an authority runs here if this client has it and goes out if not. With
  // State, a command to StateAuthorityOnly stays here; with Input, the same command is sent. All
  // does both even without authority.
  for (const auto& [authority, target, runsHere, goesOut] : {
           Case{AuthorityType::Full, All, true, true},
           Case{AuthorityType::None, All, true, true},
           Case{AuthorityType::Full, Other, false, true},
           Case{AuthorityType::State, StateAuthorityOnly, true, false},
           Case{AuthorityType::Input, StateAuthorityOnly, false, true},
           Case{AuthorityType::Input, InputAuthorityOnly, true, false},
           Case{AuthorityType::State, InputAuthorityOnly, false, true},
       }) {
    SCOPED_TRACE(TextOf(target, " by one with authority ", authority));
    ToyWorld world;
    world.client.Enter(ClientID(4));
    QuellinSync& toy = world.ReceiveToy({7}, authority);
    // Empties the record, so that the later Take holds nothing but the command.
    world.client.Take();
    EXPECT_TRUE(toy.commands.SendCommand(&Toy::Squeak, target, 2));
    // In "squeak 2 from 4" the 2 is the argument and the 4 is this client's own id, given by Enter
    // above.
    EXPECT_EQ(toy.Owner().Get<Toy>()->heard, runsHere ? "squeak 2 from 4; " : "");
    const std::vector<std::string> sent{TextOf("command 50 for 7 to ", target, " on Default")};
    EXPECT_EQ(world.client.Take(), goesOut ? sent : std::vector<std::string>());
  }
}

TEST(Commands, CanBeSentByName) {
  ToyWorld world;
  world.client.Enter(ClientID(4));
  QuellinSync& toy = world.ReceiveToy({7});
  world.client.Take();
  const auto& type = engine::Types::Get("Toy");
  // By name the arguments are checked at run time and their types have to match: a 32-bit integer
  // fits, while the bool below is refused.
  EXPECT_TRUE(toy.commands.SendCommand(type, "Squeak", {All}, {std::int32_t{2}}));
  EXPECT_EQ(toy.Owner().Get<Toy>()->heard, "squeak 2 from 4; ");
  EXPECT_THAT(world.client.Take(), ElementsAre("command 50 for 7 to All on Default"));

  EXPECT_FALSE(toy.commands.SendCommand(type, "Squeak", {All}, {true}));
  EXPECT_FALSE(toy.commands.SendCommand(type, "Hide", {All}));
  EXPECT_FALSE(toy.commands.SendCommand(type, "Bark", {All}));
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("other arguments"), HasSubstr("doesn't list it"),
                          HasSubstr("No method by the name 'Bark' exists")));
  EXPECT_THAT(world.client.Take(), IsEmpty());
}

TEST(Commands, RunHereAloneWhileNobodyIsConnected) {
  ToyWorld world;
  QuellinSync& toy = world.AddToy();
  // Without a connection this side decides for the toy, so All and StateAuthorityOnly both run
  // here. Other has nobody to reach and returns false. The sender's id is then 0.
  EXPECT_TRUE(toy.commands.SendCommand(&Toy::Squeak, All, 1));
  EXPECT_TRUE(toy.commands.SendCommand(&Toy::Hug, StateAuthorityOnly, &toy.Owner()));
  EXPECT_FALSE(toy.commands.SendCommand(&Toy::Squeak, Other, 3));
  EXPECT_EQ(toy.Owner().Get<Toy>()->heard, "squeak 1 from 0; hug Toy; ");
  EXPECT_THAT(world.client.Take(), IsEmpty());
}

TEST(Commands, AreRefusedWhereNobodyCouldUnderstandThem) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({7});
  world.client.Take();
  const auto expectRefusal = [&](bool result, const std::string& reason) {
    EXPECT_FALSE(result);
    // Looks at the newest line, since the refusals pile up in one log.
    EXPECT_THAT(world.lines.Texts().back(), HasSubstr(reason));
  };
  auto& stranger = engine::SceneObject::Make("Stranger");
  // An object travels as its entity, and the stranger has none that others could find.
  expectRefusal(toy.commands.SendCommand(&Toy::Hug, StateAuthorityOnly, &stranger),
                "an argument is not synchronized");
  expectRefusal(toy.commands.SendCommand(&Toy::Hug, All, &toy.Owner()),
                "it may go to StateAuthorityOnly, not to All");
  expectRefusal(toy.commands.SendCommand(&QuellinSync::Initialize, All), "not registered");
  // An orphaned entity has no state authority to receive the command. The same method still goes
  // to Other afterwards, so the refusal hangs on the target and not on the entity alone.
  toy.EntityState()->isOrphaned = true;
  expectRefusal(toy.commands.SendCommand(&Toy::Squeak, StateAuthorityOnly, 1), "orphaned");
  EXPECT_THAT(world.client.Take(), IsEmpty());
  EXPECT_TRUE(toy.commands.SendCommand(&Toy::Squeak,
                                       {.target = Other, .channelID = ChannelID::Ordered}, 1));
  EXPECT_THAT(world.client.Take(), ElementsAre("command 50 for 7 to Other on Ordered"));
}

TEST(Commands, ThatArriveCallTheMethodAndTellWhoSentThem) {
  ToyWorld world;
  world.client.Enter();
  QuellinSync& toy = world.ReceiveToy({7});
  const auto receive = [&](std::uint32_t type, MessageTarget target,
                           const interpolation::UntypedValue& argument) {
    const auto command = world.schema.NewCommand(type);
    command->entity = {7};
    command->target = target;
    // Just the squeak asks for its sender, which is how it comes to report client 3.
    command->usesMeta = type == ToyWorld::kSqueak;
    command->senderClientID = ClientID(3);
    command->Arguments()[0] = argument;
    world.client.OnCommand.Raise(command);
  };
  receive(ToyWorld::kSqueak, Other, 5);
  receive(ToyWorld::kHug, All, Entity{7});  // may only come to whoever decides
  receive(ToyWorld::kHug, StateAuthorityOnly, Entity{7});
  EXPECT_EQ(toy.Owner().Get<Toy>()->heard, "squeak 5 from 3; hug [network] Toy; ");
  // The sender's details last for the length of the call and are gone once it returns.
  EXPECT_FALSE(CommandsHandler::TryGetCurrentCommandMeta());

  // The component goes but its entity stays, so the command still arrives and has to be logged
  // instead of called.
  engine::DestroyNow(toy.Owner().Get<Toy>());
  receive(ToyWorld::kSqueak, Other, 5);
  EXPECT_THAT(world.lines.Texts().back(), HasSubstr("'Squeak(Int)' of '[network] Toy' is gone."));
}

TEST(Commands, ThatFailDontHarmTheNext) {
  ToyWorld world;
  world.client.Enter();
  // Both commands come before their entity and wait for it. The hug runs first and fails for lack
  // of an object, yet the squeak behind it must still run, with the default argument 0 and no
  // sender.
  for (const std::uint32_t type : {ToyWorld::kHug, ToyWorld::kSqueak}) {  // hugs nobody
    const auto command = world.schema.NewCommand(type);
    command->entity = {7};
    world.client.OnCommand.Raise(command);
  }
  EXPECT_EQ(world.ReceiveToy({7}).Owner().Get<Toy>()->heard, "squeak 0; ");
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("Hug")));
}

}  // namespace
}  // namespace quellin::bridge
