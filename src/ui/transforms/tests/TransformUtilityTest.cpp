/*
 * Drives the transform utilities through a small test world and checks the resulting positions,
 * parents and active children. Each test begins with one object that carries the utility and has
 * the children A, B and C. Child looks them up by their current index and Active joins the names
 * of the active ones, so both follow changes of order and number. Time passes only through
 * world.Seconds, which the tests of delays step to either side of the moment they expect.
 */
#include "ui/transforms/TransformUtility.h"

#include <gtest/gtest.h>

#include "engine/physics/Rigidbody.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "ui/transforms/ComponentUtil.h"
#include "ui/transforms/TransformsTypes.h"

namespace zevrin::ui::transforms {
namespace {

using namespace engine;

// Counts its enablings, so that a test can tell an object that stayed on from one that was
// switched off and on again. Only _wear is described, so enablings is unknown to code that goes by
// the description.
struct Lamp : Component {
  int enablings = 0;
  int _wear = 0;
  void WhenEnabled() override { ++enablings; }
};
BOOST_DESCRIBE_STRUCT(Lamp, (), (_wear))

struct Torch : Lamp {
  Ref<Transform> holder;
  int _charge = 0;
};
BOOST_DESCRIBE_STRUCT(Torch, (Lamp), (holder, _charge))

struct TransformUtilityTest : testing::Test {
  TransformUtilityTest() {
    for (const char* name : {"A", "B", "C"}) SceneObject::Make(name, &transform);
  }
  SceneObject& Child(int number) { return transform.Children()[number]->Owner(); }
  std::string Active() {
    std::string names;
    for (const Transform* child : transform.Children()) {
      if (child->Owner().IsActive()) names += child->Owner().name;
    }
    return names;
  }

  // The order of these three matters: each is initialised from the one before, and the
  // constructor's body then makes the children below transform.
  TestWorld world;
  TransformUtility& utility = world.Add<TransformUtility>();
  Transform& transform = utility.GetTransform();
};

TEST_F(TransformUtilityTest, SwitchesChildren) {
  auto& lamp = Child(1).Add<Lamp>();
  // An index past the end, a negative one and an unknown name must all change nothing. In
  // particular, a failed "only" call must not turn the others off.
  utility.EnableOnlyChildN(3);
  utility.EnableChildN(-1);
  utility.DeactivateChildWithName("D");
  EXPECT_EQ(Active(), "ABC");
  utility.EnableOnlyChildN(1);
  EXPECT_EQ(Active(), "B");
  // B was active already, yet a second enabling is expected: the lamp was enabled when it was
  // added, and again by EnableOnlyChildN.
  EXPECT_EQ(lamp.enablings, 2);

  utility.ActivateChildWithName("C");
  // C is the last active child here. After 0.4 seconds the delay of 0.5 has not run out; after 0.6
  // it has, and only C is gone.
  utility.DisableLastActiveChildAfterDelay(0.5f);
  utility.EnableChildN(0);
  world.Seconds(0.4);
  EXPECT_EQ(Active(), "ABC");
  world.Seconds(0.2);
  EXPECT_EQ(Active(), "AB");

  // C is inactive at this point, and the call through its own component must still bring it back.
  Child(2).Add<TransformUtility>().EnableOnlyThisChild();
  EXPECT_EQ(Active(), "C");
}

TEST_F(TransformUtilityTest, ScalesAroundAPivotByTheRatioOfX) {
  // The ratio is the new x over the old one. From 1 to 2 it is 2, and the offset from the pivot,
  // (0, 2, 3), becomes (0, 4, 6), which gives (1, 4, 6). From 2 to 2 it is 1 and nothing moves. An
  // old x of 0 has no ratio, and the position must stay.
  for (const auto& [x, becomes] :
       {std::pair(1.f, Vector3{1, 4, 6}), {2.f, {1, 2, 3}}, {0.f, {1, 2, 3}}}) {
    transform.SetLocalPosition({1, 2, 3});
    transform.SetLocalScale({x, 1, 1});
    utility.ScaleAround({1, 0, 0}, {2, 2, 2});
    EXPECT_EQ(transform.LocalPosition(), becomes);
  }
}

TEST_F(TransformUtilityTest, ChangesParentsWithOrWithoutMoving) {
  auto& shelf = SceneObject::Make("Shelf").GetTransform();
  shelf.SetPosition({5, 0, 0});
  transform.SetPosition({1, 2, 3});
  auto& body = utility.Owner().Add<Rigidbody>();
  utility.SetParentPreservingPos(&shelf);
  EXPECT_EQ(transform.Position(), (Vector3{1, 2, 3}));
  EXPECT_EQ(body.Position(), (Vector3{1, 2, 3}));
  utility.SetParentNull();
  // Keeping (1, 2, 3) below a shelf at x = 5 made the local x -4. SetParentNull keeps that local
  // position, so it becomes the world position.
  EXPECT_EQ(transform.Position(), (Vector3{-4, 2, 3}));
}

TEST_F(TransformUtilityTest, CanBeDestroyedByNameWithOrWithoutDelay) {
  RegisterTransformsTypes();
  const Ref<TransformUtility> now = &world.Add<TransformUtility>(), later = &utility;
  Types::Call(*now, "DestroySelf", {});
  // The argument is the delay in seconds: the object outlives the first 0.5 and is gone after 1.1.
  // A Ref to something destroyed tests as false.
  Types::Call(*later, "DestroySelf", {1});
  world.Seconds(0.5);
  EXPECT_TRUE(!now && later);
  world.Seconds(0.6);
  EXPECT_FALSE(later);
}

TEST_F(TransformUtilityTest, AnObjectInTheWiringBecomesWhatTheOperationTakes) {
  RegisterTransformsTypes();
  auto& mark = SceneObject::Make("Mark");
  mark.GetTransform().SetPosition({1, 2, 3});
  SceneReader reader("Wiring");
  // Names in the wiring are resolved from here: "Mark" among the roots, and "." as the current
  // object.
  reader.roots = {&mark};
  reader.current = &utility.Owner();
  Event<> event;
  FromJson(ParseJson(R"([{"to": ".", "call": "CopyPosition", "withObject": "Mark"},
                         {"to": ".", "call": "Adopt", "withObject": "Mark"}])"),
           event, reader);
  event.Raise();
  EXPECT_EQ(transform.Position(), (Vector3{1, 2, 3}));
  EXPECT_EQ(mark.GetTransform().Parent(), &transform);
}

TEST_F(TransformUtilityTest, RestoresThePositionsOfWhatWasActiveAndIsLeft) {
  auto& keeper = utility.Owner().Add<TransformSaveRestore>();
  Child(1).SetActive(false);
  keeper.SavePose();
  for (Transform* child : transform.Children()) child->SetLocalPosition(Vector3::one);
  // The indices shift at once: Child(0) is now B, which was inactive when the pose was saved and
  // so keeps its new position, and Child(1) is C, which goes back to zero.
  DestroyNow(&Child(0));
  keeper.RestorePose();
  EXPECT_EQ(Child(0).GetTransform().LocalPosition(), Vector3::one);
  EXPECT_EQ(Child(1).GetTransform().LocalPosition(), Vector3{});
}

TEST_F(TransformUtilityTest, CopiesAComponentOntoTheOneOfItsClass) {
  Types::Add<Lamp>();
  Types::Add<Torch>();
  auto& torch = Child(0).Add<Torch>();
  torch.holder = &torch.GetTransform();
  torch._charge = torch._wear = 7;
  torch.SetEnabled(false);

  // The argument is a Torch, so a Torch is added even though the call names Lamp. With false, the
  // underscored _charge is left out, while holder still refers to the first object's transform.
  auto& copy = dynamic_cast<Torch&>(ComponentUtil::CopyComponent<Lamp>(torch, Child(1), false));
  EXPECT_EQ(copy.holder, torch.holder);
  EXPECT_FALSE(copy.IsEnabled());
  EXPECT_EQ(copy._charge, 0);

  // The Torch from the first call is used again, not joined by a second. With true, _charge is
  // copied, but the inherited _wear is not.
  EXPECT_EQ(&ComponentUtil::CopyComponent(torch, Child(1), true), &copy);
  EXPECT_EQ(copy._charge, 7);
  EXPECT_EQ(copy._wear, 0);
}

struct Shelf : Component {
  std::vector<int> things{1};
};
BOOST_DESCRIBE_STRUCT(Shelf, (), (things))

TEST_F(TransformUtilityTest, ASpaceCopiesListsOnlyIntoWhatItAddsAndNothingOntoThePrograms) {
  const ForSpaces it;
  Types::Add<Shelf>();
  // What is made from here on belongs to the space, whereas the fixture's children were made
  // before it. That is why copying onto Child(0) at the end must throw.
  const Acting space(Actor::Stranger);
  auto& shelf = SceneObject::Make("Shelf").Add<Shelf>();
  auto& other = SceneObject::Make("Other");
  shelf.things = {1, 2, 3};
  EXPECT_EQ(ComponentUtil::CopyComponent(shelf, other, true).things.size(), 3u);
  // Emptying the source makes it differ from the copy, so the size of 3 checked below proves that
  // the refused call left the list alone.
  shelf.things.clear();
  EXPECT_THROW(ComponentUtil::CopyComponent(shelf, other, true), std::invalid_argument);
  EXPECT_EQ(other.Get<Shelf>()->things.size(), 3u) << "somebody may be going through it";
  EXPECT_THROW(ComponentUtil::CopyComponent(shelf, Child(0), true), std::invalid_argument);
}

}  // namespace
}  // namespace zevrin::ui::transforms
