/*
 * Tests the tools with which the assistant sees, moves, handles and builds things in a space. The
 * fixture puts the awareness, the navigator and a recording component on one object, and the tests
 * place things around it and compare the texts and movements that result. Some calls go through
 * the registry as the assistant's do, others straight to the method. Most tools know objects by
 * the names that the last look around gave them, so the order of looking and acting matters.
 */
#include <gmock/gmock.h>

#include "assistant/EngineToolInfo.h"
#include "assistant/world/AwarenessBehaviour.h"
#include "assistant/world/GalleryNavigator.h"
#include "assistant/world/Hands.h"
#include "assistant/world/WorldTypes.h"
#include "engine/physics/NavigationAgent.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/SphereCollider.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "player/interaction/InteractiveObject.h"

namespace zevrin::assistant::world {
namespace {

using engine::SceneObject, engine::Vector3;
using testing::ElementsAre, testing::HasSubstr;

// Stands in for whatever moves the assistant: it keeps the names of the points it was sent to, in
// order, and the person to follow, which is null when following ends.
struct Legs : engine::Component {
  void GoTo(SceneObject* point) { ways.push_back(point->name); }
  void Follow(SceneObject* person) { followed = person; }

  std::vector<std::string> ways;
  SceneObject* followed = nullptr;
};

struct WorldToolsTest : testing::Test {
  // The types must be registered before Call can find a method by its name.
  WorldToolsTest() {
    engine::RegisterPhysicsTypes();
    RegisterWorldTypes();
    navigator.onPointSelected.Add(&legs, &Legs::GoTo);
    navigator.onFollowPlayer.Add(&legs, &Legs::Follow);
  }

  // The collider is what makes an object visible to physics queries.
  static SceneObject& Solid(const std::string& name, Vector3 place, const std::string& tag = "") {
    auto& object = SceneObject::Make(name);
    object.tag = tag;
    object.GetTransform().SetPosition(place);
    object.Add<engine::SphereCollider>();
    return object;
  }
  static ObjectDescription& Thing(const std::string& name, Vector3 place,
                                  const std::string& tag = "") {
    auto& thing = Solid(name, place, tag).Add<ObjectDescription>();
    thing.briefDescription = "Brief";
    thing.fullDescription = "All about " + name;
    return thing;
  }
  /// As the assistant does it.
  static std::string Call(engine::Component& target, const std::string& tool,
                          const std::map<std::string, engine::Json>& arguments) {
    // The arguments are matched by the names given at registration, so a changed name there shows
    // up here. Results come back as text, a bool for instance as "True".
    return EngineMember{&target, tool}.Call(arguments).ToText();
  }

  // The order of these members matters: each is built from one above it.
  engine::TestWorld world;
  AwarenessBehaviour& eyes = world.Add<AwarenessBehaviour>("Guide");
  GalleryNavigator& navigator = eyes.Owner().Add<GalleryNavigator>();
  Legs& legs = eyes.Owner().Add<Legs>();
};

TEST_F(WorldToolsTest, ALookAroundTellsOfThingsAndPeopleInRange) {
  // Its 3.0 meters are measured on the ground, with the height of 2 told apart from them. The
  // second collider must not make it appear twice.
  auto& lamp = Thing("Lamp", {0, 2, 3});
  lamp.Owner().Add<engine::SphereCollider>();
  lamp.stateDescription = "on";
  lamp.tags = {"light", "tall"};
  // The sides 4 and 3 make 5.0 meters on the ground. Its direction of about 53 degrees is told as
  // 55, and its half meter of height isn't mentioned. As the name is taken, its slot is added to
  // it.
  auto& twin = Thing("Lamp", {4, 0.5f, 3});
  Thing("Far", {0, 0, 20});
  // Objects with this tag describe the surroundings and aren't listed. Hall is nearer than House,
  // 2 meters against 5, so its text is the one given.
  Thing("House", {0, 0, 5}, "SceneDescription");
  Thing("Hall", {0, 0, 2}, "SceneDescription");
  auto& ann = Solid("Ann", {1, 0, 0}, "Player");
  // The hand has a collider of its own but belongs to Ann, who must be listed just once.
  SceneObject::Make("Hand", &ann.GetTransform()).Add<engine::SphereCollider>();

  EXPECT_EQ(eyes.FindObjectsAround(),
            "My position is (0.0, 0.0, 0.0) and I see the following within 10 meters:\n"
            "1) 'Lamp'\n3.0m, 0deg, 2.0m height difference\nbrief description: Brief\n"
            ", State: on\n, tags: light, tall\n2) 'Lamp_" +
                std::to_string(twin.Owner().Id().slot) +
                "'\n5.0m, 55deg, brief description: Brief\n\nObserved players:\n1) 'Ann'\n");
  EXPECT_EQ(eyes.GetSceneDescription(), "All about Hall");

  eyes.withPositionsAndRotations = true;
  // A turn of -90 degrees is told as 270.
  ann.GetTransform().SetRotation(engine::Quaternion::Euler(0, -90, 0));
  EXPECT_THAT(eyes.FindObjectsAround(),
              HasSubstr("'Ann'\n pos:(1.0, 0.0, 0.0), rot:(0.0, 270.0, 0.0)\n"));
  eyes.radiusOfInterest = 0.25f;
  EXPECT_THAT(eyes.FindObjectsAround(),
              testing::EndsWith("0.25 meters:\n\nObserved players:\nNone\n"));
}

TEST_F(WorldToolsTest, NamesMeanWhatWasLastSeenAndIsStillThere) {
  auto& hands = eyes.Owner().Add<InteractorBehaviour>();
  auto& lamp = Thing("Lamp", {0, 0, 3});
  // The lever is what can be switched, but the assistant names the lamp: interacting with the lamp
  // has to reach it.
  auto& lever = SceneObject::Make("Lever", &lamp.GetTransform())
                    .Add<player::interaction::InteractiveObject>();
  lamp.connectedObjects = {&lever.Owner()};
  lamp.affordances = {"switch"};
  Thing("Rock", {0, 0, 4});
  auto& ann = Solid("Ann", {1, 0, 0}, "Player");
  // The lamp exists, but nobody has looked around yet, so its name means nothing.
  EXPECT_THAT(eyes.InspectObjectByName("Lamp"), HasSubstr("No object named Lamp found."));

  eyes.FindObjectsAround();
  EXPECT_EQ(Call(eyes, "InspectObjectByName", {{"name", "Lamp"}}),
            "Inspecting Lamp:\nAll about Lamp\nConnected objects:\n - Lever\n"
            "Affordances:\n - switch\n");
  EXPECT_EQ(Call(hands, "InteractWithObject", {{"objectName", "Lamp"}}), "Interacted with Lamp.");
  EXPECT_TRUE(lever.switchOn);
  EXPECT_EQ(hands.InteractWithObject("Rock"), "Object Rock is not interactive.");
  EXPECT_EQ(navigator.FollowPlayerByName("Ann"), "Following player 'Ann'");
  EXPECT_EQ(legs.followed, &ann);
  // Going somewhere also ends the following, which is announced as a null person.
  EXPECT_EQ(Call(navigator, "GoToDestination", {{"s", "Lamp"}}), "True");
  EXPECT_EQ(legs.followed, nullptr);

  // The names are still known from the last look, but what they stood for is gone. Each tool has
  // to answer for that itself, and the text differs from the one for a name never seen.
  engine::DestroyNow(&lamp.Owner());
  engine::DestroyNow(&ann);
  EXPECT_EQ(eyes.InspectObjectByName("Lamp"), "No description available for Lamp\n");
  EXPECT_THAT(hands.InteractWithObject("Lamp"), HasSubstr("not found in observed objects"));
  EXPECT_THAT(navigator.FollowPlayerByName("Ann"), HasSubstr("has been lost"));
  EXPECT_FALSE(navigator.GoToDestination("Lamp"));
}

TEST_F(WorldToolsTest, PointsAreVisitedByNumberInTurnAndByName) {
  // The sides 3 and 4 give the 5.0 meters expected below. The inactive point must not appear among
  // the destinations.
  auto& first = Solid("A", {3, 4, 0}, "PointOfInterest");
  Solid("B", {}, "PointOfInterest");
  Solid("C", {}, "PointOfInterest");
  Solid("Hidden", {}, "PointOfInterest").SetActive(false);
  navigator.FindAllPointsOfInterest();
  EXPECT_EQ(navigator.GetAvailableDestinations(),
            "A (distance: 5.0 meters)\nB (distance: 0.0 meters)\nC (distance: 0.0 meters)\n");
  navigator.GoToSelectedPoint();
  navigator.GoToNextPoint();
  // With three points, 7 and -2 are both outside their numbers, and neither may break the tour.
  // The same holds for a point that is destroyed on the way.
  navigator.GoToPointN(7);
  navigator.GoToPointN(-2);
  navigator.GoToDestination("C");
  engine::DestroyNow(&first);
  navigator.GoToSelectedPoint();
  navigator.GoToNextPoint();
  EXPECT_THAT(legs.ways, ElementsAre("A", "B", "A", "C", "C", "B"));
}

TEST_F(WorldToolsTest, CoordinatesAreAPointForAWhile) {
  // One text that is no number is enough for nothing to happen.
  Call(navigator, "GoToCoordinates", {{"sx", "1"}, {"sy", "up"}, {"sz", "3"}});
  EXPECT_THAT(legs.ways, ElementsAre());
  // German writes a comma in decimals. The texts "1.5" and "-3" and the JSON number 2.5 must be
  // read the same way regardless.
  engine::Culture::SetCurrent("de");
  Call(navigator, "GoToCoordinates", {{"sx", "1.5"}, {"sy", 2.5}, {"sz", "-3"}});
  const engine::Ref point = engine::Scenes::FindObject("TempDestination");
  EXPECT_EQ(point->GetTransform().Position(), Vector3(1.5f, 2.5f, -3));
  // The point is a temporary object, and the reference turns empty once it is removed.
  world.Seconds(5.1);
  EXPECT_FALSE(point);
}

// Has a field that an event can set, to test wiring that calls no method.
struct Shadow : engine::Component {
  engine::Ref<engine::Transform> leader;
};
BOOST_DESCRIBE_STRUCT(Shadow, (), (leader))

TEST_F(WorldToolsTest, ASpacesGuideMovesByWhatItsFileWires) {
  engine::Types::Add<Shadow>();
  // The event for following is wired twice, to a field and to a method, while the one for points
  // goes to a method alone.
  const auto objects = engine::BuildObjects(engine::ParseJson(R"({"objects": [
      {"name": "Guide", "components": [
        {"type": "NavigationAgent"}, {"type": "Shadow"}, {"type": "AwarenessBehaviour"},
        {"type": "GalleryNavigator",
         "onPointSelected": [{"to": ".", "call": "SetDestination"}],
         "onFollowPlayer": [{"to": ".", "call": "leader"},
                            {"to": ".", "call": "SetDestination"}]}]}]})"),
                                            "Hall.json");
  auto& guide = *objects[0]->Get<GalleryNavigator>();
  guide.galleryPoints = {&Solid("Bell", {4, 0, 3})};
  guide.GoToNextPoint();
  EXPECT_EQ(objects[0]->Get<engine::NavigationAgent>()->Destination(), Vector3(4, 0, 3));

  auto& person = SceneObject::Make("Ann");
  const auto& leader = objects[0]->Get<Shadow>()->leader;
  // The event carries an object but the field holds a Transform, so the wiring has to convert one
  // into the other.
  guide.onFollowPlayer.Raise(&person);
  EXPECT_EQ(leader, &person.GetTransform());
  // Both listeners now get null: the field must be emptied, and SetDestination must take it
  // without an error in the log.
  guide.StopFollowingTarget();
  EXPECT_FALSE(leader);
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), ElementsAre());
}

TEST_F(WorldToolsTest, TheBuilderPutsACopyWhereItStands) {
  auto& builder = eyes.Owner().Add<BuilderBehaviour>();
  // The empty entry comes first, so the search and the list in the answer both have to pass over
  // it.
  builder.templates = {nullptr, &Solid("Crate", {})};
  // Away from the template, which stands at the origin, so that the count around this place shows
  // only copies.
  builder.GetTransform().SetPosition({20, 0, 0});
  // The case of letters counts: "crate" isn't "Crate", and nothing is built.
  EXPECT_EQ(builder.Build("crate"), "No template named crate. There are: Crate.");
  EXPECT_EQ(engine::Physics::OverlapSphere({20, 0, 0}, 1).size(), 0u);
  Call(builder, "Build", {{"templateName", "Crate"}});
  EXPECT_EQ(engine::Physics::OverlapSphere({20, 0, 0}, 1).size(), 1u);
}

}  // namespace
}  // namespace zevrin::assistant::world
