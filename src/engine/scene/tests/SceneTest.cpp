/*
 * Checks scenes from end to end: files become objects, references and wired events, and mistakes
 * in them become lines in the log. A large part concerns whose objects these are. Content from a
 * folder given to Foreign belongs to a stranger, the program's own doesn't, and the tests follow
 * what either may change, call, be handed or use up. Nearly each test writes or names some JSON,
 * builds it through OpenScene, Template or BuildObjects, plays frames, and then compares members,
 * the calls noted by Probe and the log. Acting, Reading and Building are scopes whose effect lasts
 * while the local variable lives, so the blocks around them matter.
 */
#include <gmock/gmock.h>

#include <csignal>

#include "engine/core/Guard.h"
#include "engine/platform/Application.h"
#include "engine/platform/Files.h"
#include "engine/platform/HostSocket.h"
#include "engine/platform/Rescue.h"
#include "engine/scene/Asset.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Mesh.h"
#include "engine/scene/Reading.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneKey.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/SharedVariable.h"
#include "engine/scene/tests/Probe.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

struct SceneTest : ::testing::Test {
  SceneTest() {
    // Types added while this lives are open to the files of spaces; without it Probe would be
    // closed to them.
    const ForSpaces all;
    Types::Add<Probe>();
    Assets::AddFolder(TEST_ASSETS);
    Probe::Take();
  }
  TestWorld world;
};

TEST_F(SceneTest, AFileGivesObjectsWithReferencesAndWiringBeforeAnyCallback) {
  const auto loading = OpenScene("scenes/Stage");
  // OpenScene only asks for the scene; it is opened in the course of a frame.
  world.Frames();
  ASSERT_EQ(loading.WhenOpen().Status(), TaskStatus::Succeeded);
  EXPECT_EQ(Scenes::Active().Name(), "Stage");
  const auto roots = Scenes::Active().Roots();
  // The test stops here if the number is wrong, since the indexes below rely on it.
  ASSERT_EQ(roots.size(), 3u);

  auto* first = roots[0]->Get<Probe>();
  auto* lamp = roots[1]->GetTransform().Find("Lamp")->Owner().Get<Probe>();
  EXPECT_EQ(first->other, lamp);
  EXPECT_EQ(lamp->GetTransform().Position(), Vector3(1, 5, 0));
  // One raise runs through several wires of the file: one passes the 7 on, others bring constants
  // of their own, and one reaches an asset.
  first->SetNumber(7);
  EXPECT_EQ(lamp->number, 7) << "the event's own argument";
  EXPECT_EQ(roots[2]->Get<Probe>()->number, 42) << "the constant";
  EXPECT_EQ(roots[2]->GetTransform().Position(), Vector3(0, 0, 2)) << "a list as the constant";
  EXPECT_EQ(Assets::Load<SharedInt>("variables/Score")->Get(), 7);

  // The three mistakes are told with their places in the file, and the scene opens all the same.
  EXPECT_THAT(
      world.lines.Texts(),
      ElementsAre(HasSubstr("objects[1].components[0]: there is no component type \"Prob\""),
                  HasSubstr("Stage.json: objects[0].components[0].numbr: "),
                  HasSubstr("objects[2].components[0].number: expected")));
}

/// Acts as soon as it is set.
struct Gauge : Component {
  Event<> OnFull;
  int most = 1;
  int Level() const { return level_; }
  void SetLevel(int level) {
    // Depends on another field: with the default of 1 a level of 3 would be cut to 1, so the level
    // has to be set after the most, wherever the file names it.
    level_ = std::min(level, most);
    // Counts only in a running component, while the event below is raised in either case. Together
    // they show whether a setter acted too early.
    if (level_ == most && IsActiveAndEnabled()) ++timesFull;
    if (level_ == most) OnFull.Raise();
  }
  int timesFull = 0;

 private:
  int level_ = 0;
};
BOOST_DESCRIBE_STRUCT(Gauge, (), (OnFull, most))

TEST_F(SceneTest, WhateverTheOrderOfFieldsNoneActsBeforeAllAreThere) {
  // The level has no described field and is reached through its getter and setter.
  Types::Add<Gauge>().Property<&Gauge::Level, &Gauge::SetLevel>("level");
  // The texts begin in sorted order, which next_permutation needs to come through all six orders
  // before it stops.
  std::vector<std::string> fields{R"("OnFull": [{"to": "Bell", "call": "SetNumber", "with": 7}])",
                                  R"("level": 3)", R"("most": 3)"};
  do {
    Building building;
    const auto built = BuildObjects(ParseJson(R"({"objects": [{"name": "Tank", "components": [
      {"type": "Gauge", )" + Join(fields, ", ") +
                                              R"(}],
      "children": [{"name": "Bell", "components": [{"type": "Probe"}]}]}]})"),
                                    "Tank.json");
    building.Finish();
    // A copy sets its fields anew, so it has to keep the same order as the file.
    for (SceneObject* tank : {built.front(), &Copy(*built.front())}) {
      auto& gauge = *tank->Get<Gauge>();
      const auto& bell = *tank->GetDownwards<Probe>();
      EXPECT_EQ(gauge.Level(), 3) << Join(fields, ", ");
      EXPECT_EQ(gauge.timesFull + bell.number, 0) << Join(fields, ", ");
      // Now that the gauge runs, setting the same level acts at once: it is counted once, and the
      // bell gets its 7.
      Types::Call(gauge, "level", {3});
      EXPECT_EQ(gauge.timesFull + bell.number, 1 + 7) << "in the run it does at once";
    }
  } while (std::ranges::next_permutation(fields).found);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
}

TEST_F(SceneTest, AReferenceThatCanMeanSeveralObjectsIsTold) {
  const std::string wing = R"({"name": "Wing", "components": [{"type": "Probe"}]})";
  // Builds a hall with a Wing below Door, the given copies below Copy, and a Bell whose field
  // refers to one of them; answers with the warnings.
  const auto warningsOf = [&](const std::string& copies, const std::string& field) {
    // Collects what is logged while it lives, so that each file answers for itself.
    const CaughtLines lines;
    const std::string file = R"({"objects": [{"name": "Door", "children": [)" + wing +
                             R"(]}, {"name": "Copy", "children": [)" + copies +
                             R"(]}, {"name": "Bell", "components": [{"type": "Probe", )" + field +
                             "}]}]}";
    BuildObjects(ParseJson(file), "Hall.json");
    return lines.Texts();
  };
  // The three places where a path can stand: a field, the target of a wire and the object that a
  // wire hands over.
  for (const char* field : {
           R"("other": "Wing")",
           R"("OnNumber": [{"to": "Wing", "call": "SetNumber"}])",
           R"("OnNumber": [{"to": "Bell", "call": "other", "withObject": "Wing"}])",
       }) {
    EXPECT_THAT(warningsOf(wing, field),
                ElementsAre(HasSubstr("\"Wing\" can mean each of Door/Wing, Copy/Wing")));
  }
  // The parent's name is enough to tell the two apart, but not when that parent has two children
  // of the same name.
  EXPECT_THAT(warningsOf(wing, R"("other": "Copy/Wing")"), IsEmpty());
  EXPECT_THAT(warningsOf(wing + ", " + wing, R"("other": "Copy/Wing")"),
              ElementsAre(HasSubstr("each of Copy/Wing, Copy/Wing")))
      << "none takes the other's place";
}

struct Fuse : Component {
  // Any component fits this type, so the name of an object alone leaves open which one is meant.
  Ref<Component> guarded;
};
BOOST_DESCRIBE_STRUCT(Fuse, (), (guarded))

TEST_F(SceneTest, AReferenceCanSayWhichComponentItMeans) {
  Types::Add<Fuse>();
  const auto guarded = [](const std::string& reference) {
    const auto objects =
        BuildObjects(ParseJson(R"({"objects": [{"name": "Lamp", "components": [{"type": "Probe"}]},
                      {"name": "Box", "components": [{"type": "Fuse", "guarded": )" +
                               reference + "}]}]}"),
                     "Hall.json");
    const Component* found = objects[1]->Get<Fuse>()->guarded.Get();
    return found ? Types::Of(*found)->name : "none";
  };
  EXPECT_EQ(guarded(R"({"to": "Lamp", "on": "Probe"})"), "Probe");
  // Without a type the first component that fits is taken, and that is the Transform.
  EXPECT_EQ(guarded(R"("Lamp")"), "Transform");
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
  // Neither a type that the object lacks nor an object without "on" is guessed at: both leave the
  // field empty and are told.
  EXPECT_EQ(guarded(R"({"to": "Lamp", "on": "Fuse"})"), "none");
  EXPECT_EQ(guarded(R"({"to": "Lamp"})"), "none");
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("guarded: the object \"Lamp\" has no"),
                                               HasSubstr("guarded: expected the path")));
}

TEST_F(SceneTest, WhatAStrangersFileMakesOrFillsIsKnownForIt) {
  const std::string folder = world.platform.folder + "/theirs";
  Assets::AddFolder(folder);
  // From here on, what is built from files in this folder is a stranger's.
  Foreign::AddFolder(folder);
  WriteFile(folder + "/templates/Theirs.json", R"({"objects": [
    {"template": "templates/Pair", "name": "Theirs", "components": [{"type": "Probe",
      "other": "@templates/Pair", "OnNumber": [
        {"to": "Inner", "call": "SetNumber"}, {"to": "@templates/Pair", "call": "SetNumber"}]}]}]})");
  // The stranger's file uses the program's template Pair in two ways: as the base of its own
  // object, and as an asset that a field and a wire point to.
  SceneObject& theirs = Copy(*Template("templates/Theirs"));
  SceneObject* ours = Template("templates/Pair");
  // Being used by a stranger doesn't turn the program's template, or a later copy of it, into his.
  for (const SceneObject* object : {ours, &Copy(*ours)}) {
    for (const auto* each : object->GetAllDownwards<Probe>()) EXPECT_FALSE(Foreign::Is(*each));
  }
  for (const auto* each : theirs.GetAllDownwards<Probe>()) EXPECT_TRUE(Foreign::Is(*each));
  // What is made below a foreign object is foreign too.
  EXPECT_TRUE(Foreign::Is(SceneObject::Make("Later", &theirs.GetTransform()).Add<Probe>()));

  theirs.Get<Probe>()->SetNumber(1);
  EXPECT_EQ(theirs.GetTransform().Find("Inner")->Owner().Get<Probe>()->number, 1);
  // The reference leads to a Pair of the stranger's own. The wire changed that one to 1, and the
  // program's stays at 0.
  Probe& lent = *theirs.Get<Probe>()->other;
  EXPECT_EQ(lent.number, 1);
  EXPECT_EQ(ours->Get<Probe>()->number, 0) << "nobody else's template can be changed";
  for (const auto* each : Copy(lent.Owner()).GetAllDownwards<Probe>()) {
    EXPECT_TRUE(Foreign::Is(*each)) << "also what is made later";
  }
}

struct Rule : Asset {
  int limit = 0;
};
BOOST_DESCRIBE_STRUCT(Rule, (), (limit))

TEST_F(SceneTest, AStrangersFileChangesNoAssetButItsOwnAndThoseThatAreForAll) {
  {
    const ForSpaces one;
    Types::Add<Rule>();
  }
  const std::string ours = world.platform.folder + "/ours", theirs = world.platform.folder + "/his";
  Assets::AddFolder(ours);
  Assets::AddFolder(theirs);
  Foreign::AddFolder(theirs);
  WriteFile(ours + "/rules/Ours.json", R"({"type": "Rule"})");
  WriteFile(theirs + "/rules/Theirs.json", R"({"type": "Rule"})");
  // Both templates carry the same four wires, so any difference in the result comes from whose
  // file it is.
  const std::string listeners = R"({"objects": [{"name": "All", "components": [{"type": "Probe",
      "OnNumber": [{"to": "@rules/Ours", "call": "limit"}, {"to": "@rules/Theirs", "call": "limit"},
                   {"to": "@variables/Score", "call": "Set"},
                   {"to": "@variables/Name", "call": "Set"}]}]}]})";
  WriteFile(ours + "/variables/Name.json", R"({"type": "SharedInt"})");
  WriteFile(ours + "/templates/Ours.json", listeners);
  WriteFile(theirs + "/templates/Theirs.json", listeners);
  // Raises the event in a fresh copy of the template and answers with the four targets in the
  // order of the wires.
  const auto limits = [](const char* key, int number) {
    Copy(*Template(key)).Get<Probe>()->SetNumber(number);
    return std::vector{Assets::Load<Rule>("rules/Ours")->limit,
                       Assets::Load<Rule>("rules/Theirs")->limit,
                       Assets::Load<SharedInt>("variables/Score")->Get(),
                       Assets::Load<SharedInt>("variables/Name")->Get()};
  };
  EXPECT_THAT(limits("templates/Ours", 1), ElementsAre(1, 1, 1, 1));
  // Of the four, the stranger changes his own rule and the shared Score to 2. The program's rule
  // and Name stay at 1, with one line in the log for each.
  EXPECT_THAT(limits("templates/Theirs", 2), ElementsAre(1, 2, 2, 1));
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("a space can't change @rules/Ours"),
                                               HasSubstr("a space can't change @variables/Name")));
}

struct Steward : Component {
  int served = 0;
  void Serve() { ++served; }
};
BOOST_DESCRIBE_STRUCT(Steward, (), (served, Serve))

TEST_F(SceneTest, WhatIsOnlyLentToAStrangerAnswersToItsTemplateAlone) {
  {
    const ForSpaces lent;
    // A type that the program's templates may bring into a space but that a stranger's file can't
    // name for itself.
    Types::Add<Steward>().OnlyLent();
  }
  const std::string ours = world.platform.folder + "/ours", theirs = world.platform.folder + "/his";
  Assets::AddFolder(ours);
  Assets::AddFolder(theirs);
  Foreign::AddFolder(theirs);
  // The same wire goes into both templates; it is meant to work from the House and not from
  // outside it.
  const std::string bell =
      R"({"type": "Probe", "OnNumber": [{"to": "House", "on": "Steward", "call": "Serve"}]})";
  WriteFile(
      ours + "/templates/House.json",
      R"({"objects": [{"name": "House", "components": [{"type": "Steward"}, )" + bell + "]}]}");
  // Tries three ways to the Steward: a component of its own, a wire to the one in the House, and a
  // changed field in the lent template.
  WriteFile(theirs + "/templates/Theirs.json",
            R"({"objects": [{"name": "Theirs", "components": [{"type": "Steward"}, )" + bell +
                R"(], "children": [{"template": "templates/House", "components": [
                {"type": "Steward", "served": 5}]}]}]})");
  const SceneObject& copy = Copy(*Template("templates/Theirs"));
  SceneObject& house = copy.GetTransform().Find("House")->Owner();
  copy.Get<Probe>()->SetNumber(1);
  EXPECT_FALSE(copy.Get<Steward>());
  // A 5 would mean that the changed field got through, a 1 that the wire did.
  EXPECT_EQ(house.Need<Steward>().served, 0);
  // The House's own wire was made by the program, so this one serves.
  house.Get<Probe>()->SetNumber(1);
  EXPECT_EQ(house.Need<Steward>().served, 1);

  // From here to the end the test itself acts as the stranger. Calls by a name from outside find
  // nothing, though Send, meant for the program's code, still does.
  const Acting as(Actor::Stranger);
  EXPECT_EQ(house.SendNamed("Serve"), 0);
  EXPECT_THROW(Types::Call(house.Need<Steward>(), "served", {5}), std::invalid_argument);
  EXPECT_EQ(house.Need<Steward>().served, 1);
  EXPECT_EQ(house.Send("Serve"), 1) << "the program's own code knows what it calls";
}

TEST_F(SceneTest, AStrangerCallsNothingOfTheProgramAndNobodyByAName) {
  // What is made while acting for someone belongs to him, so this gives one object for each kind
  // of owner.
  const auto make = [&](Actor actor) -> SceneObject& {
    const Acting as(actor);
    return world.Add<Probe>().Owner();
  };
  auto &ours = make(Actor::Program), &lent = make(Actor::Lent), &his = make(Actor::Stranger);
  auto& visitor = make(Actor::Lent);
  // Shows the visitor to strangers. The last line of the loop expects that this doesn't let them
  // call it by a name.
  Foreign::Show(visitor);
  for (const Actor actor : {Actor::Program, Actor::Lent, Actor::Stranger}) {
    const Acting as(actor);
    std::vector<int> reached;
    for (auto* each : {&ours, &visitor, &lent, &his}) {
      reached.push_back(each->SendNamed("SetNumber", {1}));
      EXPECT_EQ(each->Send("SetNumber", {1}), 1) << "the program's own code";
    }
    // In the order ours, visitor, lent, his, the program reaches 1, 1, 1, 1, what is lent 0, 1, 1,
    // 1 and the stranger 0, 0, 1, 1.
    EXPECT_THAT(reached, ElementsAre(actor == Actor::Program, actor != Actor::Stranger, 1, 1));
  }
}

struct Ruler : Component {
  Ref<Rule> rule;
  Ref<Ruler> other;
};
BOOST_DESCRIBE_STRUCT(Ruler, (), (rule, other))

TEST_F(SceneTest, WhatAStrangersComponentsAreGivenOfTheProgramIsTheirOwn) {
  const ForSpaces both;
  Types::Add<Rule>();
  Types::Add<Ruler>();
  const std::string ours = world.platform.folder + "/ours", theirs = world.platform.folder + "/his";
  Assets::AddFolder(ours);
  Assets::AddFolder(theirs);
  Foreign::AddFolder(theirs);
  WriteFile(ours + "/rules/Ours.json", R"({"type": "Rule", "limit": 1})");
  // Used in the scenes and in the program's inner template, so the same rule is reached by several
  // ways.
  const std::string ruler = R"("components": [{"type": "Ruler", "rule": "@rules/Ours"}])";
  WriteFile(ours + "/templates/Inner.json", R"({"objects": [{)" + ruler + "}]}");
  WriteFile(ours + "/templates/Ours.json", R"({"objects": [{"components": [
      {"type": "Ruler", "rule": "@rules/Ours", "other": "@templates/Inner"}]}]})");
  // The first object is the stranger's own, the second the program's template placed in his scene.
  // Both must see the same copy of the rule.
  const std::string all = R"({"objects": [{)" + ruler + R"(}, {"template": "templates/Ours"}]})";
  WriteFile(theirs + "/spaces/Hall/scenes/Hall.json", all);
  WriteFile(theirs + "/spaces/Park/scenes/Park.json", all);

  const auto* rule = Assets::Load<Rule>("rules/Ours");
  const Ruler& program = *Template("templates/Ours")->Get<Ruler>();
  for (const char* space : {"spaces/Hall/scenes/Hall", "spaces/Park/scenes/Park"}) {
    OpenScene(space);
    world.Frames();
    const auto roots = Scenes::Active().Roots();
    ASSERT_EQ(roots.size(), 2u);
    const Ruler &first = *roots[0]->Get<Ruler>(), &second = *roots[1]->Get<Ruler>();
    // Hall has set its rule to 2 by the time Park opens, so a 1 here means that each space starts
    // with a fresh copy.
    EXPECT_EQ(first.rule->limit, 1) << "also after another space";
    first.rule->limit = 2;
    EXPECT_EQ(second.rule->limit, 2) << "one for the whole space";
    EXPECT_EQ(second.other->rule->limit, 2);
    // Neither the asset nor the program's templates, which still point to it, have noticed the
    // change.
    EXPECT_EQ(rule->limit, 1);
    EXPECT_EQ(program.rule, rule);
    EXPECT_EQ(program.other->rule, rule);
  }
}

TEST_F(SceneTest, AStrangerGetsNothingOfTheProgramThatIsOfAClosedType) {
  // Added outside the block below, so this type stays closed to strangers while Ruler is open to
  // them.
  Types::Add<Rule>();
  {
    const ForSpaces open;
    Types::Add<Ruler>();
  }
  const std::string ours = world.platform.folder + "/ours";
  Assets::AddFolder(ours);
  WriteFile(ours + "/rules/Ours.json", R"({"type": "Rule"})");
  const Json file =
      ParseJson(R"({"objects": [{"components": [{"type": "Ruler", "rule": "@rules/Ours"}]}]})");
  for (const Actor actor : {Actor::Stranger, Actor::Program}) {
    // Says for whom the file is read. The same text gives a stranger an empty field and the
    // program its rule.
    const Reading reading(actor);
    const auto made = BuildObjects(file, "It");
    EXPECT_EQ(bool(made.front()->Get<Ruler>()->rule), actor == Actor::Program);
  }
}

TEST_F(SceneTest, AStrangersSceneOfTooManyObjectsDoesNotOpenAndTheNextOneDoes) {
  const std::string theirs = world.platform.folder + "/his";
  Assets::AddFolder(theirs);
  Foreign::AddFolder(theirs);
  // The doubling makes 2 to the 28th, or 268435456, objects out of 29 tiny files, so the count has
  // to be refused while building.
  constexpr int kLevels = 28;  // each has two of the next
  for (int i = 0; i < kLevels; ++i) {
    const std::string next = R"({"template": "templates/Level)" + std::to_string(i + 1) + R"(", )";
    WriteFile(theirs + "/templates/Level" + std::to_string(i) + ".json",
              R"({"objects": [{"name": "Level", "children": [)" + next + R"("name": "a"}, )" +
                  next + R"("name": "b"}]}]})");
  }
  // The number belongs to kLevels: the last file of the loop names this template, which ends the
  // chain.
  WriteFile(theirs + "/templates/Level28.json", R"({"objects": [{"name": "Last"}]})");
  WriteFile(theirs + "/spaces/Heap/scenes/Heap.json",
            R"({"objects": [{"template": "templates/Level0"}]})");
  WriteFile(theirs + "/spaces/Hall/scenes/Hall.json", R"({"objects": [{"name": "Lamp"}]})");
  const auto heap = OpenScene("spaces/Heap/scenes/Heap");
  world.Frames();
  EXPECT_EQ(heap.WhenOpen().Status(), TaskStatus::Failed);
  const auto hall = OpenScene("spaces/Hall/scenes/Hall");
  world.Frames();
  // What the heap used up must not be charged to the next space.
  EXPECT_EQ(hall.WhenOpen().Status(), TaskStatus::Succeeded);
}

TEST_F(SceneTest, ACrashIsToldUnderTheSceneWhereThePersonIs) {
  const std::string theirs = world.platform.folder + "/his";
  Assets::AddFolder(theirs);
  Foreign::AddFolder(theirs);
  WriteFile(theirs + "/spaces/Inn/scenes/Inn.json", R"({"objects": [{"name": "Bed"}]})");
  // Broken JSON, so this scene never opens and the person stays in the Inn.
  WriteFile(theirs + "/spaces/Ruin/scenes/Ruin.json", "{");
  const auto openBoth = [&] {
    // Done in the child process that EXPECT_EXIT starts, so signal handling in the test run itself
    // is left alone.
    Rescue::Prepare({});
    for (const char* scene : {"spaces/Inn/scenes/Inn", "spaces/Ruin/scenes/Ruin"}) {
      OpenScene(scene);
      world.Frames();
    }
  };
  // The scene opened last without success must not be named; the one that is still open must.
  EXPECT_EXIT((openBoth(), std::abort()), testing::KilledBySignal(SIGABRT),
              "in the space spaces/Inn");
}

TEST_F(SceneTest, ASpaceKeepsOnlySoMuchHoweverOftenItOpens) {
  const std::string theirs = world.platform.folder + "/his";
  Assets::AddFolder(theirs);
  Foreign::AddFolder(theirs);
  WriteFile(theirs + "/spaces/Heap/scenes/Heap.json", R"({"objects": [{"name": "Thing"}]})");
  int openings = 0;
  // Opens the space once more, keeps its object beyond it and answers whether that worked.
  const auto openAgain = [&] {
    const auto opening = OpenScene("spaces/Heap/scenes/Heap");
    world.Frames();
    if (opening.WhenOpen().Status() != TaskStatus::Succeeded) return false;
    Scenes::FindObject("Thing")->KeepAcrossScenes();
    // Counts 60000 components as if they had been made. With 120000 from two visits the space
    // still opens, with 180000 from three it doesn't, so the count has to follow the space from
    // visit to visit.
    Acting::OpenSpace().components += 60'000;  // below it
    return true;
  };
  while (openings < 8 && openAgain()) ++openings;
  // The loop gives up after 8 openings, so a limit that fails to work shows as a wrong number and
  // not as an endless test.
  EXPECT_EQ(openings, 3);
}

TEST_F(SceneTest, AStrangersThingIsCopiedWhileThereIsRoom) {
  SceneObject& thing = SceneObject::Make("Thing");
  Foreign::Mark(thing);
  // Lives outside the lambda, so that the number reached is still known after the exception.
  unsigned copies = 0;
  const auto copyMany = [&] {
    for (; copies < 200'000; ++copies) Copy(thing);
  };
  EXPECT_THROW(copyMany(), std::runtime_error);
  EXPECT_GT(copies, 1000u);
  // The refused copy leaves nothing behind: there are the finished copies and the original.
  EXPECT_EQ(Scenes::Active().Roots().size(), copies + 1) << "and no part of another";
}

/// Makes an object in each way in which a component comes to run.
struct Maker : Component {
  std::vector<std::string> made;  // by whom it was asked
  // Has to be set before the component is created, since WhenCreated listens to its event.
  Probe* told = nullptr;
  void Make(const std::string& why) {
    // Notes the reason only if the new object is a stranger's, so the list of a program's maker
    // stays empty.
    if (Foreign::Is(SceneObject::Make(why))) made.push_back(why);
  }
  void Call() { Make("call"); }
  void Hear() { Make("event"); }
  Routine Work() {
    Make("routine");
    co_await NextFrame();
    Make("routine later");
  }
  Task<> Operate() {
    co_await NextFrame();
    Make("task");
  }

 protected:
  void WhenCreated() override {
    Make("created");
    CallLater(&Maker::Call, 0);
    StartRoutine(Work());
    Operate().Forget();
    told->OnNumber.Add(this, &Maker::Hear);
  }
  void EachFrame() override {
    if (std::ranges::find(made, "frame") == made.end()) Make("frame");
  }
};

TEST_F(SceneTest, WhateverAStrangersComponentMakesIsHisAndNothingElseIs) {
  auto& told = world.Add<Probe>("Program");
  bool isHis = false;
  // Program code that listens to the same event as the maker. It runs in the middle of what the
  // stranger does and must still act for the program.
  told.OnNumber.Add(&told, &Probe::Tell);
  told.then = [&](const std::string&) { isHis = Foreign::Is(SceneObject::Make("The program's")); };
  for (const bool isForeign : {true, false}) {
    // Holds back creation until the maker knows its probe and has its mark; otherwise it would run
    // too soon and as the program's.
    Building building;
    auto& maker = SceneObject::Make("Maker").Add<Maker>();
    maker.told = &told;
    if (isForeign) Foreign::Mark(maker.Owner());
    building.Finish();
    // Enough frames for the delayed call and for the second halves of the routine and the task.
    world.Frames(3);
    Guarded("Making", &maker, [&] { maker.Make("guarded"); });
    {
      // Raises the event as the maker would. Its listener then makes a stranger's object and the
      // probe's listener one of the program's.
      const Acting as(maker.ActsFor());
      told.SetNumber(1);
    }
    EXPECT_FALSE(isHis) << "though he has caused it";
    const std::vector<std::string> all{"created", "routine",       "frame",   "call",
                                       "task",    "routine later", "guarded", "event"};
    EXPECT_THAT(maker.made,
                ::testing::UnorderedElementsAreArray(isForeign ? all : std::vector<std::string>()));
  }
  // The world ends after this function, and the probe's last callbacks would otherwise write to a
  // local variable that is gone.
  told.then = {};
}

/// Says where it reads, some time later, and where it keeps something when it ends.
struct Errand : Component {
  inline static std::vector<std::string> places;
  // Static, so it is bound to no component and goes on when the scene has been left. It has to
  // remember by itself for which space it was begun.
  static Task<> Run() {
    co_await Delay(1);
    places.push_back(Reading::Folder());
  }
  void WhenCreated() override { Run().Forget(); }
  // Written when the object is destroyed, by which time another space can be open.
  void WhenDestroyed() override { places.push_back(SceneKey(*this, "key").Text()); }
};

TEST_F(SceneTest, WhatASpaceStillDoesAfterTheVisitIsDoneForItself) {
  {
    const ForSpaces it;
    Types::Add<Errand>();
  }
  const std::string theirs = world.platform.folder + "/his";
  Assets::AddFolder(theirs);
  Foreign::AddFolder(theirs);
  std::vector<Ref<SceneObject>> kept;
  for (const std::string space : {"Hall", "Park"}) {
    WriteFile(theirs + "/spaces/" + space + "/scenes/It.json",
              R"({"objects": [{"components": [{"type": "Errand"}]}]})");
    OpenScene("spaces/" + space + "/scenes/It");
    // Half of the errand's delay: Hall's is still waiting when Park opens, and it must name Hall
    // nevertheless.
    world.Seconds(0.5);
    // Keeps the object past the change of scene, so that it ends by hand below, while Park is
    // open.
    kept.emplace_back(Scenes::Active().Roots().front())->KeepAcrossScenes();
  }
  world.Seconds(2);
  for (const auto& each : kept) DestroyNow(each.Get());
  EXPECT_THAT(Errand::places,
              ElementsAre("spaces/Hall", "spaces/Park", "spaces/Hall//key", "spaces/Park//key"));
}

TEST_F(SceneTest, AStrangerIsHandedHisOwnThingsAndPeopleAndNoneOfTheProgram) {
  auto& his = world.Add<Probe>("his");
  auto& ours = world.Add<Probe>("ours");
  auto& person = world.Add<Probe>("person");
  Foreign::Show(person.Owner());
  Event<Ref<Probe>> onFound;
  // The wire sets a field to whatever the event hands over, so the field shows what got through.
  onFound.Wired() = {{.target = &his, .call = "other"}};
  for (const bool isForeign : {false, true}) {
    if (isForeign) Foreign::Mark(his.Owner());
    for (Probe* found : {&his, &person, &ours}) {
      // Cleared each time, for a refused object leaves the field as it was and the last one would
      // pass for it.
      his.other = nullptr;
      onFound.Raise(found);
      // Unmarked, he gets all three. Marked, he gets himself and the person who is shown, but not
      // the program's object.
      const bool mayHave = !isForeign || found != &ours;
      EXPECT_EQ(his.other.Get(), mayHave ? found : nullptr) << found->Owner().name;
    }
  }
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("a space can't be handed ours")));
  // Fail takes no argument, so there is nothing to refuse; its exception proves that the call went
  // through.
  onFound.Wired() = {{.target = &his, .call = "Fail"}};
  EXPECT_THROW(onFound.Raise(&ours), std::runtime_error) << "he is called, as it takes nothing";
}

TEST_F(SceneTest, OnlyTheProgramChangesItsOwnVariables) {
  auto &ours = Assets::Make<SharedInt>("Ours"), &all = Assets::Make<SharedInt>("All");
  all.mayAllChange = true;
  // Both variables start at 0 and each actor adds one. The stranger's attempt on ours has no
  // effect, so that ends at 2 and the other at 3.
  for (const Actor actor : {Actor::Stranger, Actor::Lent, Actor::Program}) {
    const Acting as(actor);
    ours.Set(ours.Get() + 1);
    all.Set(all.Get() + 1);
  }
  EXPECT_EQ(all.Get(), 3);
  EXPECT_EQ(ours.Get(), 2) << "what is lent to a stranger does what the program wants";
}

TEST_F(SceneTest, AStrangersEventsThatRaiseTheNextOneTwiceEndWithTheFrame) {
  Probe* next = nullptr;
  for (int i = 0; i < 40; ++i) {
    auto& probe = world.Add<Probe>();
    Foreign::Mark(probe.Owner());
    // Two wires to the probe made before, 39 times over: the last probe would be called 2 to the
    // 39th times. No probe is reached from itself, so a check for circles alone would not end it.
    if (next) probe.OnNumber.Wired().assign(2, {.target = next, .call = "SetNumber"});
    next = &probe;
  }
  EXPECT_THROW(next->SetNumber(1), std::runtime_error);
  world.Frames();
  // A frame lies between, so the allowance is there again, and is used up again.
  EXPECT_THROW(next->SetNumber(1), std::runtime_error) << "each frame anew";
}

TEST_F(SceneTest, TemplatesAreCopiedWithTheirInnerReferencesAndNeverRun) {
  SceneObject* pair = Template("templates/Pair");
  ASSERT_TRUE(pair);
  // Loading the template has run no callback; those further down come from the copy.
  EXPECT_THAT(Probe::Take(), IsEmpty());
  auto& copy = Copy(*pair, Vector3(3, 0, 0), Quaternion::identity);
  auto* inner = copy.GetTransform().Find("Inner")->Owner().Get<Probe>();
  // References inside the template are turned to the copy's own parts, and so are wires, which is
  // why the template's inner number stays 0 below.
  EXPECT_EQ(copy.Get<Probe>()->other, inner);
  copy.Get<Probe>()->SetNumber(3);
  EXPECT_EQ(inner->number, 3);
  EXPECT_EQ(pair->GetTransform().Find("Inner")->Owner().Get<Probe>()->number, 0);
  EXPECT_THAT(Probe::Take(),
              ElementsAre("Pair created", "Pair enabled", "Inner created", "Inner enabled"));
}

TEST_F(SceneTest, ASingleLoadEndsTheOthersButForWhatIsKept) {
  auto& goes = world.Add<Probe>("goes");
  auto& stays = world.Add<Probe>("stays");
  stays.Owner().KeepAcrossScenes();
  Probe::Take();
  const Scene old = Scenes::Active();
  // When the callbacks of the old scene's end run, that scene no longer counts as loaded.
  goes.then = [&](const std::string&) { EXPECT_FALSE(old.IsLoaded()); };
  Scenes::Load("Next", [&] { world.Add<Probe>("new"); });
  world.Frames();
  // The old scene ends before the new one is filled. The kept probe is started only now, as no
  // frame has passed since it was made.
  EXPECT_THAT(Probe::Take(),
              ElementsAre("goes disabled", "goes destroyed", "new created", "new enabled",
                          "stays started", "new started", "stays frame", "new frame"));
  EXPECT_EQ(Scenes::All().size(), 1u);
}

TEST_F(SceneTest, ABrokenFileFailsAndTheSceneOneWasInStays) {
  const Scene before = Scenes::Active();
  world.Add<Probe>("here");
  const auto broken = OpenScene("scenes/Broken");
  const auto missing = OpenScene("scenes/Missing");
  // Read but not allowed to open, so it neither is loaded nor fails until it is cancelled.
  auto held = OpenScene("scenes/Stage", LoadMode::Additive, false);
  world.Frames();
  EXPECT_THROW(broken.WhenOpen().Result(), std::runtime_error);
  EXPECT_THROW(missing.WhenOpen().Result(), std::runtime_error);
  EXPECT_FALSE(held.GetScene().IsLoaded());
  held.Cancel();
  EXPECT_EQ(held.WhenOpen().Status(), TaskStatus::Cancelled);
  // The scene before is the only one left: failed and cancelled ones leave no trace in the list.
  EXPECT_THAT(Scenes::All(), ElementsAre(before));
}

TEST_F(SceneTest, EventsWalkTheListAsItWasAndForgetWhoHasGone) {
  auto& source = world.Add<Probe>("source");
  auto& a = world.Add<Probe>("a");
  auto& b = world.Add<Probe>("b");
  source.OnNumber.Add(&a, &Probe::SetNumber);
  source.OnNumber.Add(&a, &Probe::SetNumber);
  source.OnNumber.Add(&b, &Probe::SetNumber);
  source.OnNumber.Remove(&a, &Probe::SetNumber);
  int raised = 0;
  // An Object that is no component and lives on the stack; events accept it as a listener too.
  struct Listener : Object {
    explicit Listener(int& raised) : raised(raised) {}
    int& raised;
    void Count() { ++raised; }
  } listener(raised);
  // Hung on a's own event, so it counts how often a is called by the source.
  a.OnNumber.Add(&listener, &Listener::Count);
  source.SetNumber(1);
  EXPECT_EQ(raised, 1) << "added twice, removed once";
  // Destroyed without being taken off the list, so the next raise has to pass over it.
  DestroyNow(&b);
  source.SetNumber(2);
  EXPECT_EQ(a.number, 2);
}

TEST_F(SceneTest, CallsByNameChooseTheOverloadByKindAndConvert) {
  struct Target : Component {
    std::string got;
    void Sprint(float speed) { got = "speed " + ToText(speed); }
    void Sprint(bool on) { got = "on " + ToText(on); }
    void Stop() { got = "stopped"; }
  };
  Types::Add<Target>()
      .Method<static_cast<void (Target::*)(float)>(&Target::Sprint)>("Sprint")
      .Method<static_cast<void (Target::*)(bool)>(&Target::Sprint)>("Sprint")
      .Method<&Target::Stop>("Stop");
  auto& target = world.Add<Target>();
  // By Value::Fits, true rates 3 as a bool and 1 as a float, and 2.5 rates 0 and 2. The whole
  // number 3 and the text "1.5" rate 1 for either, and there the overload added first is expected.
  const std::pair<Value, const char*> cases[] = {
      {true, "on True"}, {2.5, "speed 2.5"}, {3, "speed 3"}, {"1.5", "speed 1.5"}};
  for (const auto& [argument, expected] : cases) {
    Types::Call(target, "Sprint", {argument});
    EXPECT_EQ(target.got, expected);
  }
  EXPECT_EQ(target.Owner().Send("Stop", {5}), 1) << "a surplus argument is dropped";
  EXPECT_EQ(target.got, "stopped");
  EXPECT_EQ(target.Owner().Send("Nothing"), 0);
  // Too many arguments are cut, but a missing one is an error.
  EXPECT_THROW(Types::Call(target, "Sprint", {}), std::invalid_argument);
}

TEST_F(SceneTest, AMeshInAFileCanHangOnBones) {
  Mesh mesh;
  JsonReader reader;
  // A bare number hangs a point on that bone with its full weight, a list gives bones and weights
  // in turn: bone 3 with 0.25, bone 1 with 0.75. Three numbers for a bone are a shift.
  JsonForm<Mesh>::Read(
      reader, ParseJson(R"({"pulls": [2, [3, 0.25, 1, 0.75]], "intoBones": [[0, -1, 0]]})"), mesh);
  ASSERT_EQ(mesh.pulls.size(), 2u);
  EXPECT_EQ(mesh.pulls[0].bones[0], 2);
  EXPECT_EQ(mesh.pulls[0].weights[0], 1);
  EXPECT_EQ(mesh.pulls[1].bones[1], 1);
  EXPECT_EQ(mesh.pulls[1].weights[1], 0.75f);
  // The shift by -1 along the second axis takes the point (0, 1, 0) to zero.
  EXPECT_EQ(TransformPoint(mesh.intoBones.at(0), Vector3::up), Vector3::zero);
  Mesh copy;
  // Writing the mesh and reading it again must give the same, whichever of the short forms the
  // first text used.
  JsonForm<Mesh>::Read(reader, ToJson(mesh), copy);
  EXPECT_EQ(copy.pulls[1].weights, mesh.pulls[1].weights);
  EXPECT_EQ(copy.intoBones, mesh.intoBones);
}

TEST_F(SceneTest, QuittingTellsEveryComponentBeforeTheFirstIsDisabled) {
  auto& a = world.Add<Probe>("a");
  // Switched off, so it is told of quitting but has no "disabled" at its end.
  a.SetEnabled(false);
  // Kept across scenes, which must not exempt it from being told.
  world.Add<Probe>("b").Owner().KeepAcrossScenes();
  world.Frames();
  Probe::Take();
  Application::ExitToken().WhenCancelled([] { Probe::Calls().push_back("exit"); });
  Application::End();
  // The exit token comes first, then the quitting of both, and only then does the first one end.
  EXPECT_THAT(Probe::Take(), ElementsAre("exit", "a quitting", "b quitting", "a destroyed",
                                         "b disabled", "b destroyed"));
}

TEST_F(SceneTest, WorkHungInAroundTheFirstSceneComesBeforeItsObjectsAndBeforeItsFirstFrame) {
  for (const auto stage : {StartStage::BeforeFirstScene, StartStage::AfterFirstScene}) {
    const std::string name = stage == StartStage::BeforeFirstScene ? "before" : "after";
    Application::AtStart(stage, name, [name] { Probe::Calls().push_back(name); });
  }
  Scenes::Load("First", [this] { world.Add<Probe>("a"); });
  world.Frames();
  // The second hook comes when the objects are created and enabled but not yet started.
  EXPECT_THAT(Probe::Take(),
              ElementsAre("before", "a created", "a enabled", "after", "a started", "a frame"));
}

TEST_F(SceneTest, AMessageFromOutsideReachesTheObjectOfThatName) {
  auto& a = world.Add<Probe>("a");
  // The three parts are an object, a member and a text, which is converted to what the member
  // takes.
  Scenes::Deliver({"a", "SetNumber", "5"});
  EXPECT_EQ(a.number, 5);
  Scenes::Deliver({"a", "SetActive", "false"});
  EXPECT_FALSE(a.Owner().IsActive());
  // An inactive object isn't found by its name, so a message can switch it off but not on again.
  EXPECT_THROW(Scenes::Deliver({"a", "SetNumber", "5"}), std::invalid_argument) << "inactive";
  a.Owner().SetActive(true);
  EXPECT_THROW(Scenes::Deliver({"a", "Dance", ""}), std::invalid_argument);
}

TEST_F(SceneTest, WhatLeadsBackToItselfIsAMistakeAndNoCrash) {
  // A template that contains itself still loads, without the part that would repeat it for ever.
  ASSERT_TRUE(Template("templates/Ring"));
  EXPECT_THAT(world.lines.Texts(), ::testing::Contains(HasSubstr("Ring is part of itself")));

  auto& probe = world.Add<Probe>();
  // Wired to itself twice, so each round would call for two more until one is refused, and that
  // has to end the outer ones too.
  probe.OnNumber.Wired() = {{&probe, "SetNumber"}, {&probe, "SetNumber"}};
  EXPECT_THROW(probe.SetNumber(1), std::runtime_error);
  probe.OnNumber.Wired() = {{&world.Add<Probe>(), "SetNumber"}};
  // The failure above must leave no count behind that would stop an ordinary raise.
  EXPECT_NO_THROW(probe.SetNumber(2));
}

TEST_F(SceneTest, AMistakeIsToldWithWhatWasMeantOrMissing) {
  // Each name is wrong in its own way: a case, a missing letter, or, like xyz, close to nothing,
  // in which case the existing fields are listed.
  BuildObjects(ParseJson(R"({"objects": [{"name": "a", "components": [
                 {"type": "Prob"}, {"type": "Probe", "onNumber": [], "nmber": 1, "xyz": 2,
                  "OnNumber": [{"to": ".", "call": "SetNumbr"},
                               {"to": "a", "call": "SetNumber", "on": "Prob"}]}]}]})"),
               "Hall.json");
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("\"Prob\" (did you mean Probe?)"),
                          HasSubstr("no such field (did you mean OnNumber?)"),
                          HasSubstr("no such field (did you mean number?)"),
                          HasSubstr("no such field (there are "),
                          HasSubstr("has no SetNumbr (did you mean SetNumber?)"),
                          HasSubstr("\"a\" has no Prob (did you mean Probe?)")));

  auto& probe = world.Add<Probe>();
  // The empty reference throws when used; Guarded catches that and the log names the field it came
  // from.
  Guarded("Ring", &probe, [&] { probe.other->SetNumber(1); });
  EXPECT_THAT(world.lines.Texts().back(), HasSubstr("A missing object was used (none: other)"));
}

struct Bell : Component {
  // Brings no argument, so a wire to something that needs one has to carry its own constant.
  Event<> OnRung;
};
BOOST_DESCRIBE_STRUCT(Bell, (), (OnRung))

TEST_F(SceneTest, AWireThatCanNeverWorkIsToldWithItsObject) {
  Types::Add<Bell>();
  BuildObjects(ParseJson(R"({"objects": [
                 {"name": "Lamp"},
                 {"name": "Switch", "components": [
                   {"type": "Bell", "OnRung": [{"to": "Lamp", "call": "SetActive"}]},
                   {"type": "Bell", "OnRung": [{"to": "Lamp", "call": "SetActive", "with": "perhaps"}]},
                   {"type": "Bell", "OnRung": [{"to": "Lamp", "call": "SetActive", "with": "true"}]}]}]})"),
               "Hall.json");
  // The first two wires are told while the file is built, before any ringing. The text "true" can
  // be read as a flag, so the third passes.
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("SetActive needs a \"with\" (in \"Switch\")"),
                          HasSubstr("SetActive doesn't take \"perhaps\" (in \"Switch\")")));
}

TEST_F(SceneTest, AWireSetsAMemberOnlyToWhatThatCanBe) {
  Types::Add<Bell>();
  // The first three wires carry values that can't become what the member holds; the last three set
  // the same members properly. A text is no reference, so the object has to be given by
  // "withObject".
  const auto built = BuildObjects(ParseJson(R"({"objects": [
                 {"name": "Lamp", "components": [{"type": "Probe", "number": 7}]},
                 {"name": "Switch", "components": [{"type": "Bell", "OnRung": [
                   {"to": "Lamp", "call": "number", "with": "many"},
                   {"to": "Lamp", "call": "other", "with": "Lamp"},
                   {"to": "Lamp", "call": "localPosition", "with": "high"},
                   {"to": "Lamp", "call": "number", "with": "3"},
                   {"to": "Lamp", "call": "other", "withObject": {"to": "Lamp", "on": "Probe"}},
                   {"to": "Lamp", "call": "localPosition", "with": [1, 2, 3]}]}]}]})"),
                                  "Hall.json");
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre(HasSubstr("number doesn't take \"many\" (in \"Switch\")"),
                          HasSubstr("other doesn't take \"Lamp\" (in \"Switch\")"),
                          HasSubstr("localPosition doesn't take \"high\" (in \"Switch\")")));
  const auto& lamp = *built[0]->Get<Probe>();
  EXPECT_EQ(lamp.number, 7) << "nobody has rung";
  // Nothing was set while building. Ringing now applies the wires that fit, and the earlier bad
  // ones spoil none of it.
  built[1]->Get<Bell>()->OnRung.Raise();
  EXPECT_EQ(lamp.number, 3);
  EXPECT_EQ(lamp.other, &lamp);
  EXPECT_EQ(lamp.GetTransform().LocalPosition(), (Vector3{1, 2, 3}));
}

TEST_F(SceneTest, WhatIsNoListOrDoesNotFitIsToldAndEndsNothingElse) {
  // An object stands where a list belongs, twice. Each is told and the building goes on.
  BuildObjects(ParseJson(R"({"objects": [{"name": "a", "children": {"name": "b"},
                 "components": {"type": "Probe"}}, {"name": "c"}]})"),
               "Hall.json");
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("children: expected a list"),
                                               HasSubstr("components: expected a list")));

  auto& probe = world.Add<Probe>();
  auto& other = world.Add<Probe>();
  // Wires set in code haven't been checked by a file reader, so the constant that is no number
  // shows only when the event is raised. The second wire must still get its 3.
  probe.OnNumber.Wired() = {
      {.target = &other, .call = "SetNumber", .constant = std::string("many")},
      {.target = &other, .call = "SetNumber"}};
  probe.SetNumber(3);
  EXPECT_EQ(other.number, 3);
  EXPECT_THAT(world.lines.Texts().back(), HasSubstr("SetNumber: "));
}

struct Namesakes {
  // Has the same short name as the Probe that the fixture has added, which is all that matters
  // about it.
  class Probe : public Component {};
};

TEST_F(SceneTest, AShortNameBelongsToOneClass) {
  EXPECT_THROW(Types::Add<Namesakes::Probe>(), std::logic_error);
  // Under its full name the class can be added after all, and the short name still means the first
  // one.
  Types::AddByFullName<Namesakes::Probe>();
  EXPECT_EQ(Types::Find("Probe"), Types::Find(typeid(Probe)));
  EXPECT_EQ(Types::Find(FullNameOf(typeid(Namesakes::Probe))),
            Types::Find(typeid(Namesakes::Probe)));
}

struct Mirror : Component {
  void WhenCreated() override {
    // The copy is a Mirror as well and makes the next copy while it is being created, so without a
    // bound this would nest until the stack is full.
    if (const auto* other = Scenes::FindObject("Mirror")) Copy(*other);
  }
};
BOOST_DESCRIBE_STRUCT(Mirror, (), ())

TEST(Copies, EndWhereEachMakesTheNext) {
  // This test has a world of its own, as it doesn't use the fixture.
  const TestWorld world;
  Types::Add<Mirror>();
  auto& first = SceneObject::Make("Mirror");
  // Creation happens within this call and starts the chain, so that the call returns at all is
  // part of the test.
  first.Add<Mirror>();
  EXPECT_THAT(world.lines.Texts(),
              testing::Contains(testing::HasSubstr("A copy makes copies of itself")));
}

}  // namespace
}  // namespace engine
