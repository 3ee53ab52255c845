/*
 * Moves a mouse and fingers over objects whose handlers write what reaches them into one list, and
 * compares the entries and their order. Told empties the list, so each expectation covers what
 * came since the one before. Input only reaches the handlers while world.Frames runs, so the
 * number of frames between two inputs is part of what is tested.
 */
#include "engine/physics/BoxCollider.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

// Belongs to no single test: what one leaves unread, the next would find.
std::vector<std::string> told;
std::vector<std::string> Told() {
  return std::exchange(told, {});
}

class Hoverable : public Component, public HoverHandler {
 public:
  void OnPointerEnter(const PointerEvent&) override { told.push_back(Owner().name + " enter"); }
  void OnPointerMove(const PointerEvent&) override { told.push_back(Owner().name + " move"); }
  void OnPointerExit(const PointerEvent&) override { told.push_back(Owner().name + " exit"); }
};

class Pressable : public Component, public PressHandler, public ClickHandler {
 public:
  void OnPointerDown(const PointerEvent&) override { told.push_back(Owner().name + " down"); }
  void OnPointerUp(const PointerEvent&) override { told.push_back(Owner().name + " up"); }
  void OnPointerClick(const PointerEvent&) override { told.push_back(Owner().name + " click"); }
};

class Draggable : public Component, public DragHandler {
 public:
  void OnBeginDrag(const PointerEvent&) override { told.push_back(Owner().name + " begins"); }
  void OnDrag(const PointerEvent& event) override {
    // Only the way across, and only that since the last event, not since the press.
    told.push_back(Owner().name + " by " + ToText(event.delta.x));
  }
  void OnEndDrag(const PointerEvent&) override { told.push_back(Owner().name + " ends"); }
};

class Basket : public Component, public DropHandler {
 public:
  void OnDrop(const PointerEvent& event) override {
    told.push_back(Owner().name + " gets " + event.dragged->name);
  }
};

struct PointerTest : UiTest {
  // Each piece is 100 by 100: in the middle it covers x 450 to 550, and placed 200 to the right
  // 650 to 750.
  template <class T>
  SceneObject& Named(const char* name, Vector2 position, Transform* parent = nullptr) {
    SceneObject& object = Put<T>(position, {100, 100}, parent).Owner();
    object.name = name;
    return object;
  }
};

TEST_F(PointerTest, HoveringReachesAllAboveAndEndsOnlyForThoseThatAreLeft) {
  auto& outer = Named<Hoverable>("outer", {0, 0});
  // Covers x 510 to 610 and so juts out beyond outer, which ends at 550.
  Named<Hoverable>("inner", {60, 0}, &outer.GetTransform());
  devices.mouse.MoveTo({500, 250});
  world.Frames();
  EXPECT_THAT(Told(), ElementsAre("outer enter", "outer move"));
  EXPECT_TRUE(EventSystem::IsPointerOver());
  devices.mouse.MoveTo({590, 250});
  world.Frames(2);
  // 590 is outside outer but on its child, so outer is not left and hears the move as well. The
  // second frame adds nothing, since the mouse rests.
  EXPECT_THAT(Told(), ElementsAre("inner enter", "inner move", "outer move"));
  devices.mouse.MoveTo({10, 10});
  world.Frames();
  EXPECT_THAT(Told(), ElementsAre("inner exit", "outer exit"));
  EXPECT_FALSE(EventSystem::IsPointerOver());
}

TEST_F(PointerTest, AClickIsAPressAndAReleaseOnTheSameObject) {
  Named<Pressable>("a", {0, 0});
  Named<Pressable>("b", {200, 0});
  Click({500, 250});
  EXPECT_THAT(Told(), ElementsAre("a down", "a up", "a click"));
  Press({500, 250});
  DragTo({700, 250});
  Release();
  // Released over b, the press gives a its up but no click, and b nothing.
  EXPECT_THAT(Told(), ElementsAre("a down", "a up"));
  devices.mouse.Press(MouseButton::Left);
  devices.mouse.Release(MouseButton::Left);
  world.Frames();
  EXPECT_THAT(Told(), ElementsAre("b down", "b up", "b click")) << "within one frame";
}

TEST_F(PointerTest, ClicksOfOneLongFrameAllCountWhereTheyWereMade) {
  Named<Pressable>("a", {0, 0});
  Named<Pressable>("b", {200, 0});
  // No frame passes between the clicks, so each must keep the place where it was made. The last
  // falls on nothing: if all counted where the mouse ends up, none would be told.
  for (const Vector2 place : {Vector2{500, 250}, {700, 250}, {700, 250}, {10, 10}}) {
    devices.mouse.MoveTo(place);
    devices.mouse.Press(MouseButton::Left);
    devices.mouse.Release(MouseButton::Left);
  }
  world.Frames(4);
  EXPECT_THAT(Told(), ElementsAre("a down", "a up", "a click", "b down", "b up", "b click",
                                  "b down", "b up", "b click"));
}

TEST_F(PointerTest, WhatIsInFrontTakesThePointerUnlessItLetsItThrough) {
  auto& back = Named<Pressable>("back", {0, 0});
  // The later of two siblings lies in front.
  auto& front = Named<Pressable>("front", {0, 0});
  Click({500, 250});
  EXPECT_THAT(Told(), ElementsAre("front down", "front up", "front click"));
  auto& group = front.Add<CanvasGroup>();
  group.blocksRaycasts = false;
  Click({500, 250});
  EXPECT_THAT(Told(), ElementsAre("back down", "back up", "back click"));
  back.Get<Pressable>()->SetEnabled(false);
  Click({500, 250});
  EXPECT_THAT(Told(), IsEmpty());
}

TEST_F(PointerTest, ADragTakesThePressFromTheButtonItBeganOnAndEndsInADrop) {
  auto& list = Named<Draggable>("list", {0, 0});
  // Takes no drags itself, so the drag goes to the list, its parent.
  Named<Pressable>("button", {0, 0}, &list.GetTransform());
  Named<Basket>("basket", {200, 0});
  Press({500, 250});
  DragTo({505, 250});
  EXPECT_THAT(Told(), ElementsAre("button down")) << "that is too little";
  DragTo({512, 250});
  // 12 pixels from the press are enough, and the button gets its up without a click. The 7 are 512
  // - 505: the first step counts from the mouse's last place, not from the press.
  EXPECT_THAT(Told(), ElementsAre("button up", "list begins", "list by 7"));
  DragTo({700, 250});
  Release();
  EXPECT_THAT(Told(), ElementsAre("list by 188", "basket gets list", "list ends"));
}

TEST_F(PointerTest, FingersHaveTheirOwnWays) {
  Named<Pressable>("a", {0, 0});
  Named<Draggable>("b", {200, 0});
  // Keeps the mouse off both objects, as IsPointerOver without an id asks for the mouse and not
  // for the fingers.
  devices.mouse.MoveTo({10, 10});
  devices.touchscreen.Begin(4, {500, 250});
  devices.touchscreen.Begin(5, {700, 250});
  world.Frames();
  // Read from the touch itself, not taken to be the 4 given above.
  const int first = devices.touchscreen.Touches()[0].id;
  EXPECT_TRUE(EventSystem::IsPointerOver(first));
  EXPECT_FALSE(EventSystem::IsPointerOver());
  devices.touchscreen.Move(5, {740, 250});
  devices.touchscreen.End(4, {500, 250});
  world.Frames();
  // Nothing tells of a press on b, since Draggable hears only drags.
  EXPECT_THAT(Told(), ElementsAre("a down", "a up", "a click", "b begins", "b by 40"));
  world.Frames();
  EXPECT_EQ(EventSystem::Find(first), nullptr);
}

TEST_F(PointerTest, ThingsInTheWorldAreMetThroughTheCameraBehindWhatIsOnTheScreen) {
  auto& camera = world.Add<Camera>("Camera");
  const auto addBox = [&](const char* name, float z) -> SceneObject& {
    auto& box = SceneObject::Make(name);
    box.GetTransform().SetPosition({0, 0, z});
    box.Add<BoxCollider>();
    return box;
  };
  addBox("near", 5).Add<Pressable>();
  addBox("far", 8).Add<Pressable>();
  // Stands in front of near, but the pointer goes through a trigger.
  addBox("zone", 3).Get<BoxCollider>()->SetTrigger(true);
  Click({500, 250});
  EXPECT_THAT(Told(), ElementsAre("near down", "near up", "near click"));
  EXPECT_FALSE(EventSystem::IsPointerOver());
  // The box is 1 deep, so the front of the one at z 5 is at 4.5.
  EXPECT_NEAR(EventSystem::Find(PointerEvent::kMouse)->place.z, 4.5f, 0.01f);

  auto& board = SceneObject::Make("board").Add<Canvas>();
  board.renderMode = RenderMode::World;
  // Behind the front of near, which therefore still takes the click; at z 4 the board comes before
  // it.
  board.GetTransform().SetPosition({0, 0, 7});
  board.GetRect().SetSizeDelta({1, 1});
  board.Owner().Add<Image>();
  board.Owner().Add<Pressable>();
  Click({500, 250});
  EXPECT_THAT(Told(), ElementsAre("near down", "near up", "near click"));
  board.GetTransform().SetPosition({0, 0, 4});
  Click({500, 250});
  EXPECT_THAT(Told(), ElementsAre("board down", "board up", "board click"));
  EXPECT_EQ(EventSystem::Find(PointerEvent::kMouse)->camera, &camera);

  // Press and release fall on the same spot, so only the farthest way in between can tell a slip
  // from a drag. For things in the world the limit lies between 40 and 60 pixels. Returns the last
  // entry, so something must have been told.
  const auto dragBy = [this](float way) {
    Press({500, 250});
    DragTo({500 + way, 250});
    DragTo({500, 250});  // as if the view had followed
    Release();
    return Told().back();
  };
  EXPECT_EQ(dragBy(40), "board click") << "a finger slips";
  EXPECT_EQ(dragBy(60), "board up") << "that was a drag";

  // Lies on the screen's canvas and so comes before the board, however near that is.
  Named<Pressable>("button", {0, 0});
  Click({500, 250});
  EXPECT_THAT(Told(), ElementsAre("button down", "button up", "button click"));
}

TEST_F(PointerTest, ATriggerMakesEventsOfWhatItsObjectMeets) {
  auto& trigger = Put<EventTrigger>();
  // Keeps copies of the events, so the first still has the place of the press after the mouse has
  // gone on.
  auto& heard = trigger.Owner().Add<Heard<PointerEvent>>();
  trigger.OnDown.Add(&heard, &Heard<PointerEvent>::Hear);
  trigger.OnExit.Add(&heard, &Heard<PointerEvent>::Hear);
  Press({510, 250});
  Release();
  DragTo({10, 250});
  // Down and exit; the up in between has no listener here.
  ASSERT_EQ(heard.values.size(), 2u);
  EXPECT_EQ(heard.values[0].position, (Vector2{510, 250}));
}

}  // namespace
}  // namespace engine
