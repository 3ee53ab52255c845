/*
 * Checks that a MemberReference, an object together with the name of a member, reads, writes and
 * calls that member, and that it can be loaded from a scene and copied. Dial offers one member of
 * each sort: a field, an event, a method that answers and one that takes a value.
 */
#include "engine/scene/MemberReference.h"

#include <gmock/gmock.h>

#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

struct Dial : Component {
  int place = 3;
  Event<int> OnTurned;
  MemberReference other;

  int Twice() const { return 2 * place; }
  void Turn(int by) { place += by; }
};
BOOST_DESCRIBE_STRUCT(Dial, (), (place, OnTurned, other, Twice, Turn))

struct MemberReferences : testing::Test {
  MemberReferences() {
    RegisterSceneTypes();
    Types::Add<Dial>();
  }
  TestWorld world;
};

TEST_F(MemberReferences, ReachFieldsMethodsAndEvents) {
  auto& dial = world.Add<Dial>();
  MemberReference{&dial, "place"}.Set("5");
  // Setting a method calls it with the value: the text above gave 5, this adds 2, and Twice
  // answers 14.
  MemberReference{&dial, "Turn"}.Set(2);
  EXPECT_EQ((MemberReference{&dial, "place"}.Get().As<int>()), 7);
  EXPECT_EQ((MemberReference{&dial, "Twice"}.Get().ToText()), "14");

  const MemberReference event{&dial, "OnTurned"};
  EXPECT_EQ(&event.GetEvent<int>(), &dial.OnTurned);
  // The argument types must be those of the event, and an event has no value to get.
  EXPECT_THROW(event.GetEvent<>(), std::invalid_argument);
  EXPECT_THROW(event.Get(), std::invalid_argument);
  DestroyNow(&dial);
  EXPECT_FALSE(event.IsAssigned());
}

TEST_F(MemberReferences, AreReadFromScenesAndLeadIntoACopy) {
  const auto objects = BuildObjects(ParseJson(R"({"objects": [
    {"name": "A", "components": [{"type": "Dial", "other": {"of": ".", "member": "place"}}]},
    {"name": "B", "components": [{"type": "Dial", "other": {"of": "A", "member": "none"}}]}]})"),
                                    "Dials");
  // The path "." means the object itself, so in the copy it must lead to the copy's own Dial and
  // leave the original at 3.
  Dial& copy = *Copy(*objects[0]).Get<Dial>();
  copy.other.Set(9);
  EXPECT_EQ(copy.place, 9);
  EXPECT_EQ(objects[0]->Get<Dial>()->place, 3);
  EXPECT_FALSE(objects[1]->Get<Dial>()->other.IsAssigned());
  EXPECT_THAT(world.lines.Texts(), testing::ElementsAre(testing::HasSubstr("nothing that fits")));
}

}  // namespace
}  // namespace engine
