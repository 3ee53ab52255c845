/*
 * Tests how EnableChildren shows and hides the children of its object, with three of them called
 * a, b and c, all hidden at first. The shown names are read as one text, and Watch joins such
 * texts over frames of a quarter second, so that a whole sequence can be compared at once. Slide
 * notes the messages that a child receives.
 */
#include "ui/motion/EnableChildren.h"

#include "engine/animation/Animator.h"
#include "ui/CustomEventsListener.h"
#include "ui/motion/tests/MotionTest.h"

namespace zevrin::ui::motion {
namespace {

using namespace engine;

struct Slide : Component {
  std::string messages;
  void OnActivation() { messages += "in "; }
  void OnDeactivation() { messages += "out "; }
  void OnScreenDisappeared() { messages += "gone "; }
};
BOOST_DESCRIBE_STRUCT(Slide, (), (OnActivation, OnDeactivation, OnScreenDisappeared))

struct Children : MotionTest {
  Children() {
    Types::Add<Slide>();
    for (const char* name : {"a", "b", "c"})
      SceneObject::Make(name, &list.GetTransform()).Add<Slide>();
    list.DisableAll();
    world.Frames(1, 0.25);
  }

  SceneObject& Child(const char* name) { return list.GetTransform().Find(name)->Owner(); }
  std::string Shown() const {
    std::string names;
    for (const Transform* child : list.GetTransform().Children()) {
      if (child->Owner().IsActive()) names += child->Owner().name;
    }
    return names;
  }
  /// What is shown in each of some frames of a quarter second.
  std::string Watch(int frames) {
    std::string film;
    for (int i = 0; i < frames; ++i) {
      world.Frames(1, 0.25);
      film += Shown() + "|";
    }
    return film;
  }

  EnableChildren& list = world.Add<EnableChildren>();
};

TEST_F(Children, AreChosenByNumberNameOrStep) {
  // Each step starts from what the last one left. The number 1.9 is cut to 1, and 3 is past the
  // end and shows nothing. SelectPrev gives c although b was just shown: choosing by number
  // doesn't move the place from which steps are counted. Names are matched with their case, so "B"
  // finds none.
  const std::tuple<const char*, Value, const char*> steps[] = {
      {"EnableChild", 1.9, "b"},        {"SelectPrev", {}, "c"}, {"SelectNext", {}, "a"},
      {"ToggleChildByName", "c", "ac"}, {"EnableChild", 3, ""},  {"EnableChildByName", "b", "b"},
      {"EnableChildByName", "B", ""}};
  for (const auto& [call, argument, shown] : steps) {
    Types::Call(list, call, {argument});
    EXPECT_EQ(Shown(), shown) << call;
  }
  list.invokeWhenChildrenChange = true;
  // The new order alone brings up c, which is now first; nothing else is called.
  Child("c").GetTransform().SetSiblingIndex(0);
  EXPECT_EQ(Shown(), "c");
}

TEST_F(Children, AreRevealedOnceInACircleOrInTurn) {
  list.StartEnablingAll(0.5f);
  // Half a second is two frames, so each stage appears twice. With a wait of 0, below, a stage
  // still lasts one frame, and the circle starts over with a alone.
  EXPECT_EQ(Watch(7), "a|a|ab|ab|abc|abc|abc|");
  EXPECT_THAT(world.lines.Texts(), testing::Contains("enableInCircle complete enabling at 3"));
  list.StartEnablingInCircle(0);
  EXPECT_EQ(Watch(4), "a|ab|abc|a|");
  list.StopEnabling();
  list.EnableChild(1);
  list.StartEnablingIterative(0.25f);
  EXPECT_EQ(Watch(4), "c|a|b|c|");
}

TEST_F(Children, TakeTurnsAlsoAloneAndEndWhenThereIsNone) {
  // With a alone, its successor is a itself, which has to stay visible. Once that is gone too, the
  // running sequence must end without a warning.
  DestroyNow(&Child("b"));
  DestroyNow(&Child("c"));
  list.StartEnablingIterative(0);
  EXPECT_EQ(Watch(3), "a|a|a|");
  DestroyNow(&Child("a"));
  Watch(2);
  EXPECT_THAT(Warnings(), testing::IsEmpty());
}

TEST_F(Children, AreToldWhereTheyComeAndGoByThemselves) {
  list.EnableChildWithFade(1);
  EXPECT_EQ(Shown(), "");
  list.StartEnablingIterativeWithMessage(0);
  // Here a stays active after it was told to go: hiding is left to the child.
  EXPECT_EQ(Watch(2), "a|ab|");
  EXPECT_EQ(Child("a").Get<Slide>()->messages, "out gone ");
  EXPECT_EQ(Child("b").Get<Slide>()->messages, "in ");
}

TEST_F(Children, HearItInASceneByTheirCustomEventsListener) {
  auto& heard = SceneObject::Make("Ear").Add<Slide>();
  for (const char* child : {"a", "b"}) {
    // Without its Slide, a child can take messages only through its listener.
    DestroyNow(Child(child).Get<Slide>());
    auto& events = Child(child).Add<CustomEventsListener>().customEvents;
    events = {{"OnActivation", {}}, {"OnDeactivation", {}}, {"OnScreenDisappeared", {}}};
    for (auto& [name, action] : events) action.Wired().push_back({&heard, name, {}});
  }
  list.EnableChildWithFade(1);
  list.StartEnablingIterativeWithMessage(0);
  Watch(2);
  // Both children report to one ear, so this shows the order across them: a is told to go, b to
  // come, and then a that it is gone.
  EXPECT_EQ(heard.messages, "out in gone ");
  EXPECT_THAT(Warnings(), testing::IsEmpty());

  // A listener without entries doesn't take the message, and that does give a warning.
  Child("b").Get<CustomEventsListener>()->customEvents.clear();
  Watch(1);
  EXPECT_THAT(Warnings(), testing::ElementsAre(testing::HasSubstr("takes the message")));
}

TEST_F(Children, AreHiddenOneByOneOrLeftToTheirAnimator) {
  const std::unique_ptr<AnimatorController, Expiring> controller(new AnimatorController);
  FromJson(ParseJson(R"({"layers": [{"states": [{"name": "Idle"}, {"name": "Disappear"}]}]})"),
           *controller);
  auto& animator = Child("b").Add<Animator>();
  animator.SetController(controller.get());
  list.EnableChild(1);
  Child("a").SetActive(true);
  list.StartEnablingAll(0);
  EXPECT_FALSE(animator.IsEnabled());
  Watch(1);
  list.StartDisablingAll(0.5f);
  // One child has its turn every second frame: a vanishes in the second, c in the sixth. In
  // between it is b's turn, which stays active because its animator plays "Disappear" instead.
  EXPECT_EQ(Watch(6), "abc|bc|bc|bc|bc|b|");
  EXPECT_TRUE(animator.CurrentState().IsName("Disappear"));
}

}  // namespace
}  // namespace zevrin::ui::motion
