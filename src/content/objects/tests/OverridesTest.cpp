/*
 * Tests how recorded differences are written onto objects, from single typed values to whole
 * override collections applied to a spawned copy. Modify enters at ReflectionOverrides with values
 * that already have a type, Apply enters one step earlier with text that must first be read, and
 * the larger tests go through PrefabOverrides as a scene file would. Several tests mark objects as
 * foreign or act as a stranger, to check which changes a downloaded space may make. The last two
 * need no world and check the tree of paths and the translation of member names.
 */
#include "content/objects/PrefabOverrides.h"
#include "content/objects/RecordedNames.h"
#include "content/objects/Reflection.h"
#include "content/objects/ReflectionOverrides.h"
#include "content/objects/Spawners.h"
#include "content/objects/tests/ObjectsTest.h"
#include "engine/media/MediaTypes.h"
#include "engine/media/VideoPlayer.h"
#include "engine/scene/Asset.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Foreign.h"
#include "engine/view/Light.h"

namespace zevrin::content::objects {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using As = SerializedPropertyTypeRuntime;

// A record inside a component, for paths of several steps. Its defaults are not zero, so a test
// can tell an untouched part from a cleared one.
struct Spring {
  float stiffness = 1;
  Vector3 rest{1, 2, 3};
  Ref<Light> glow;
};
BOOST_DESCRIBE_STRUCT(Spring, (), (stiffness, rest, glow))

class Toy : public Component {
 public:
  bool isWound = true;
  int turns = 3;
  LightType glow = LightType::Directional;
  Color color = Color::white;
  Spring spring;
  std::vector<Vector3> track{{1, 1, 1}, {2, 2, 2}};
  std::vector<Ref<Transform>> wheels;
  std::vector<Spring> spares;
  std::vector<Ref<Light>> lamps;
  // Holds any kind of object, so tests can see exactly what a reference was resolved to; pulledBy
  // accepts only a Transform.
  Ref<Object> friendOf;
  Ref<Transform> pulledBy;
};
BOOST_DESCRIBE_STRUCT(Toy, (),
                      (isWound, turns, glow, color, spring, track, wheels, spares, lamps, friendOf,
                       pulledBy))

struct Plan {
  std::vector<int> steps;
};
BOOST_DESCRIBE_STRUCT(Plan, (), (steps))

struct Rule : Asset {
  int limit = 0;
  std::vector<int> steps;
  // Puts a list one level down in a record, for the case where the record is assigned as a whole.
  Plan plan;
};
BOOST_DESCRIBE_STRUCT(Rule, (), (limit, steps, plan))

struct Overrides : ObjectsTest {
  void Modify(const ReflectionOverrides::Values& values) {
    ReflectionOverrides::ModifyFields(&toy, values);
  }
  // Builds a single override whose path starts with the type, such as "Toy.turns", and leaves the
  // reading of the text to ApplyOverrideData.
  void Apply(const std::string& member, As as, const std::string& text) {
    PrefabOverrides::ApplyOverrideData(&toy.Owner(), {"", {"Toy." + member, "Toy", as, text}}, "");
  }

  // The comma makes sure that the type is registered before the component is added.
  Toy& toy = (Types::Add<Toy>(), world.Add<Toy>());
};

TEST_F(Overrides, AValueWithChildrenIsChangedOnlyThroughThem) {
  // The black for "color" must not be written, because "color.r" is its child. Starting from
  // white, only r changes, which gives (0.5, 1, 1, 1); writing black first would give (0.5, 0, 0,
  // 1).
  Modify({{"color", Color::black}, {"color.r", 0.5f}, {"spring.rest.y", 7}, {"track.[1].z", 9.f}});
  EXPECT_EQ(toy.color, (Color{0.5f, 1, 1, 1}));
  EXPECT_EQ(toy.spring.rest, (Vector3{1, 7, 3}));
  EXPECT_EQ(toy.spring.stiffness, 1);
  EXPECT_THAT(toy.track, ElementsAre(Vector3{1, 1, 1}, Vector3{2, 2, 9}));
  EXPECT_THAT(Complaints(), IsEmpty());
}

TEST_F(Overrides, ListsOfRecordsAndOfAnyReferencesAreChangedToo) {
  Light& light = world.Add<Light>();
  // The size entries make the elements that the index entries then write to. A new Spring starts
  // with rest (1, 2, 3), so a 7 for y gives (1, 7, 3).
  Modify({{"spares.size", 2}, {"spares.[1].rest.y", 7}, {"lamps.size", 1}, {"lamps.[0]", &light}});
  EXPECT_EQ(toy.spares.at(1).rest, (Vector3{1, 7, 3}));
  EXPECT_THAT(toy.lamps, ElementsAre(&light));

  // A member that refers to a Light accepts the object that carries one, as well as the Light
  // itself.
  Modify({{"spares.[1].glow", &light.Owner()}, {"spring.glow", &light}});
  EXPECT_EQ(toy.spares[1].glow, &light);
  EXPECT_EQ(toy.spring.glow, &light);
  // An object without a Light leaves the member as it was, while an explicit null empties it.
  Modify({{"spares.[1].glow", &SceneObject::Make("Dark")}, {"spring.glow", nullptr}});
  EXPECT_EQ(toy.spares[1].glow, &light);
  EXPECT_FALSE(toy.spring.glow);
  EXPECT_THAT(Complaints(),
              ElementsAre(HasSubstr("is null"), HasSubstr("Dark has nothing that fits")));
}

TEST_F(Overrides, AnObjectOfADownloadedSceneStandsForItsComponentThatFits) {
  const ForSpaces both;
  // The fixture added Toy before ForSpaces was in force, so it is added once more here.
  Types::Add<Toy>();
  const auto& spawner = [&]() -> SceneObject& {
    // Ends with the lambda, so the copy arrives in the frames below when the stranger is no longer
    // acting. The references must be resolved all the same.
    const Acting theirs(Actor::Stranger);
    return Build(R"({"name": "Corner",
      "components": [
        {"type": "Light"},
        {"type": "AddressablePrefab", "assetReference": "spaces/Shop/templates/Lamp"},
        {"type": "PrefabOverrides", "overridesDataCollection": {"overrides": [{"overrides": [
          {"data": {"objectType": "Toy", "propertyPath": "Toy.pulledBy",
                    "serializedPropertyType": "ObjectReference", "serializedObject": "."}},
          {"data": {"objectType": "Toy", "propertyPath": "Toy.lamps", "serializedPropertyType": "Generic"},
           "children": [
            {"data": {"objectType": "Toy", "propertyPath": "Toy.lamps.size",
                      "serializedPropertyType": "ArraySize", "serializedValue": "1"}},
            {"data": {"objectType": "Toy", "propertyPath": "Toy.lamps.[0]",
                      "serializedPropertyType": "ObjectReference", "serializedObject": "."}}]}
        ]}]}}]})");
  }();
  world.Frames(3);
  const auto& theirs = *spawner.GetDownwards<Toy>();
  // Both references are recorded as ".", the spawner's own object, and each takes from it what
  // fits its member: the Transform for one, the Light for the other.
  EXPECT_EQ(theirs.pulledBy, &spawner.GetTransform());
  EXPECT_THAT(theirs.lamps, ElementsAre(spawner.Get<Light>()));
}

TEST_F(Overrides, AListBeginsAnewOnlyWithAnotherSize) {
  Transform *const own = &toy.GetTransform(), *const other = &SceneObject::Make("").GetTransform();
  toy.wheels = {own, own};
  // The list already has two elements, so it is kept and only the second changes.
  Modify({{"wheels.size", 2}, {"wheels.[1]", other}});
  EXPECT_THAT(toy.wheels, ElementsAre(own, other));
  // Three entries fail, for a value that is no Transform, an index past the end and a step that is
  // no index. The valid one among them is still written.
  Modify({{"wheels.[0]", &toy}, {"wheels.[1]", own}, {"wheels.[5]", own}, {"wheels.last", own}});
  EXPECT_THAT(toy.wheels, ElementsAre(own, own));
  EXPECT_THAT(Complaints(), ElementsAre(StartsWith("Failed to set value for 'wheels[0]'"),
                                        StartsWith("Index 5 is out of bounds"),
                                        HasSubstr("is not in the format")));
  // A size other than the present one starts the list again with empty references, so the first
  // element is lost although no entry mentions it.
  Modify({{"wheels.size", 3}, {"wheels.[1]", other}});
  EXPECT_THAT(toy.wheels, ElementsAre(nullptr, other, nullptr));

  // A negative or enormous size throws instead of being logged, as does a negative index, and the
  // list keeps its three elements.
  for (int size : {-1, 2'000'000'000}) {
    EXPECT_THROW(Modify({{"wheels.size", size}}), std::invalid_argument);
  }
  EXPECT_THROW(Modify({{"wheels.[-1]", own}}), std::invalid_argument);
  EXPECT_EQ(toy.wheels.size(), 3);
}

TEST_F(Overrides, WhatDoesNotFitIsToldAndTheRestIsWritten) {
  // The first five entries fail, each in its own way, and give one complaint each in this order.
  // An integer 0 is not accepted for a bool, and the path through friendOf stops at an empty
  // reference. The last entry must still be written.
  Modify({{"color", Vector3{}},
          {"friendOf.name", "x"},
          {"isWound", 0},
          {"nothing", 1},
          {"spring.nothing", 1},
          {"turns", 8}});
  EXPECT_THAT(Complaints(),
              ElementsAre(StartsWith("Failed to set value for 'color' in 'Toy'"),
                          HasSubstr("is null"), StartsWith("Failed to set value for 'isWound'"),
                          StartsWith("Member 'nothing' not found in 'Toy'"),
                          "Member spring.nothing not found"));
  EXPECT_TRUE(toy.isWound);
  EXPECT_EQ(toy.turns, 8);
}

TEST_F(Overrides, AValueThatCannotBeReadChangesNothing) {
  // Both start from something other than zero or null, so a failed reading that still wrote a
  // default would be noticed.
  toy.glow = LightType::Point;
  toy.friendOf = &toy;
  // Each case names the member, the recorded type, the text and a part of the complaint expected.
  // The toy's object has two components, at 0 and 1, so the component index 2 lies past the end.
  const std::tuple<const char*, As, const char*, const char*> cases[] = {
      {"turns", As::Integer, "1.5", "Error deserializing value 1.5"},
      {"turns", As::Rect, "", "Rect not implemented"},
      {"color", As::Gradient, "", "Gradient deserialization not implemented"},
      {"glow", As::Enum, "Spot", "Enum.Parse failed for Spot"},
      {"isWound", As::Enum, "maybe", "Failed to parse enum as bool value maybe"},
      {"friendOf", As::ObjectReference, R"({"path": "Nobody"})", "there is no Nobody"},
      {"friendOf", As::ObjectReference, R"({"componentIndex": 2})", "Error deserializing"},
  };
  for (const auto& [member, as, text, complaint] : cases) {
    Apply(member, as, text);
    // Complaints returns only what is new since its last call, so each case is judged by its own
    // messages.
    EXPECT_THAT(Complaints(), testing::Contains(HasSubstr(complaint)));
  }
  EXPECT_TRUE(toy.turns == 3 && toy.color == Color::white && toy.glow == LightType::Point &&
              toy.isWound && toy.friendOf);
}

TEST_F(Overrides, EnumerationsAndReferencesAreReadForTheirMember) {
  Apply("glow", As::Enum, "Point");
  EXPECT_EQ(toy.glow, LightType::Point);
  // An enumerator can be given by its number as well as by its name.
  Apply("glow", As::Enum, "0");
  EXPECT_EQ(toy.glow, LightType::Directional);
  // A bool recorded as an enumeration takes 2 for false, without a complaint.
  Apply("isWound", As::Enum, "2");
  EXPECT_FALSE(toy.isWound);

  auto& key = SceneObject::Make("Key", &toy.GetTransform());
  // The same path leads to the object itself, its Transform or another component, depending on the
  // type or index recorded. The Light is added while this table is built, so it is there at index
  // 1, after the Transform, before the first case runs.
  const std::pair<const char*, Object*> cases[] = {
      {R"({"path": "Key", "objectType": "engine::SceneObject"})", &key},
      {R"({"path": "Key", "objectType": "ZevSceneObject"})", &key.GetTransform()},
      {R"({"path": "Key", "componentIndex": 1})", &key.Add<Light>()},
      {"", nullptr},
  };
  for (const auto& [text, meant] : cases) {
    Apply("friendOf", As::ObjectReference, text);
    EXPECT_EQ(toy.friendOf.Get(), meant) << text;
  }
  EXPECT_THAT(Complaints(), IsEmpty());
}

TEST_F(Overrides, AllThatADownloadedSpaceAddsIsKnownForIts) {
  const std::string scene = R"({"name": "Corner", "components": [
    {"type": "AddressablePrefab", "assetReference": "spaces/Shop/templates/Lamp"},
    {"type": "PrefabOverrides", "overridesDataCollection": {
      "addedGameObjects": [{"path": "Nest"}, {"path": "Nest/Egg"}],
      "overrides": [{"gameObjectPath": "Nest/Egg", "overrides": [
        {"data": {"objectType": "Light", "propertyPath": "Light.color.g",
                  "serializedPropertyType": "Float", "serializedValue": "0.25"}}]}]}}]})";
  auto& spawner = [&]() -> SceneObject& {
    // Covers only the building of the scene. The Lamp and what is added to it come later, in the
    // frames, when the stranger is no longer acting.
    const Acting theirs(Actor::Stranger);
    return Build(scene);
  }();
  world.Frames(3);
  const Transform* egg = spawner.GetTransform().Find("Lamp/Nest/Egg");
  ASSERT_TRUE(egg);
  // Nest, Egg and the Light exist only because of the overrides, and the Light has to be known as
  // foreign although it was made after the lambda ended.
  EXPECT_TRUE(Foreign::Is(*egg->Owner().Get<Light>()));
}

TEST_F(Overrides, ThoseOfADownloadedSpaceChangeNoAssetOfTheProgram) {
  const ForSpaces both;
  Types::Add<Toy>();
  Types::Add<Rule>();
  auto &ours = Assets::Make<Rule>("Ours"), &theirs = Assets::Make<Rule>("Theirs");
  Foreign::Mark(theirs);
  // Writes the same number through the toy's reference into both assets and returns what each
  // holds afterwards.
  const auto setLimits = [&](const std::string& number) {
    for (Rule* rule : {&ours, &theirs}) {
      toy.friendOf = rule;
      Apply("friendOf.limit", As::Integer, number);
    }
    return std::vector{ours.limit, theirs.limit};
  };
  EXPECT_THAT(setLimits("1"), ElementsAre(1, 1));
  // From here on the change comes from a foreign object: the program's own asset keeps its 1, and
  // the foreign one takes the 2.
  Foreign::Mark(toy.Owner());
  EXPECT_THAT(setLimits("2"), ElementsAre(1, 2));
}

TEST_F(Overrides, ADownloadedSpaceChangesListsOnlyBeforeSomebodyUsesThem) {
  const ForSpaces both;
  Types::Add<Toy>();
  Types::Add<Rule>();
  auto& spawner = [&]() -> SceneObject& {
    const Acting theirs(Actor::Stranger);
    return Build(R"({"components": [
      {"type": "AddressablePrefab", "assetReference": "spaces/Shop/templates/Lamp"},
      {"type": "PrefabOverrides", "overridesDataCollection": {"overrides": [{"overrides": [
        {"data": {"objectType": "Toy", "propertyPath": "Toy.track.size",
                  "serializedPropertyType": "ArraySize", "serializedValue": "5"}}]}]}}]})");
  }();
  world.Frames(3);
  auto& theirs = *spawner.GetDownwards<Toy>();
  EXPECT_EQ(theirs.track.size(), 5u) << "as the copy begins";
  // Stands for somebody who has begun to use the list. Applying the overrides again must not set
  // it back to 5, which would start the list anew under its user.
  theirs.track.resize(3);
  spawner.Get<AddressablePrefab>()->ApplyOverrides();
  EXPECT_EQ(theirs.track.size(), 3u);

  auto& rule = Assets::Make<Rule>("Theirs");
  Foreign::Mark(rule);
  theirs.friendOf = &rule;
  // Stays in force to the end of the test. Through the reference the stranger may write a plain
  // number but may not resize a list.
  const Acting space(Actor::Stranger);
  ReflectionOverrides::ModifyFields(&theirs, {{"friendOf.steps.size", 5}, {"friendOf.limit", 5}});
  EXPECT_TRUE(rule.steps.empty());
  EXPECT_EQ(rule.limit, 5);
  // Assigning a whole Plan would bring a list in with it, so that is refused too, here by an
  // exception.
  EXPECT_THROW(Types::Call(rule, "plan", {std::string(R"({"steps": [1]})")}),
               std::invalid_argument);
}

TEST_F(Overrides, ThoseOfADownloadedSpaceReachOnlyWhatItHasPlaced) {
  const ForSpaces both;
  Types::Add<Toy>();
  // Makes overrides that try four things at the given path: add a child Hat, set turns to 9, add a
  // Light and remove the Toy.
  const auto changes = [](const std::string& path) {
    const Acting theirs(Actor::Stranger);
    return Build(R"({"name": "Corner", "components": [
      {"type": "PrefabOverrides", "overridesDataCollection": {
        "addedGameObjects": [{"path": ")" +
                 (path.empty() ? "" : path + '/') + R"(Hat"}],
        "overrides": [{"gameObjectPath": ")" +
                 path + R"(", "overrides": [
          {"data": {"objectType": "Toy", "propertyPath": "Toy.turns",
                    "serializedPropertyType": "Integer", "serializedValue": "9"}},
          {"data": {"objectType": "Light"}}]}],
        "removedComponents": [{"gameObjectPath": ")" +
                 path + R"(", "componentType": "Toy"}]}}]})")
        .Get<PrefabOverrides>();
  };
  auto& person = toy.Owner();
  person.name = "Person";
  changes("")->ApplyOverrides(person);
  // The person is now below a foreign object, and the path leads from there to him. That must not
  // make him reachable.
  auto& seat = SceneObject::Make("Seat");
  Foreign::Mark(seat);
  person.GetTransform().SetParent(&seat.GetTransform());
  changes("Person")->ApplyOverrides(seat);
  EXPECT_EQ(toy.turns, 3);
  // Still the Transform and the Toy: no Light has been added and the Toy has not been removed.
  EXPECT_EQ(person.Components().size(), 2u);
  EXPECT_TRUE(person.GetTransform().Children().empty());
  EXPECT_FALSE(Foreign::Is(toy)) << "though he sits on it";
  // The same changes do work on the foreign seat, so it was the target that stopped them before.
  changes("")->ApplyOverrides(seat);
  EXPECT_TRUE(seat.Get<Light>());
}

TEST_F(Overrides, ACopyDiffersFromItsTemplateAsTheSceneSays) {
  // Mixes entries that work with some that cannot, such as the unknown type Wick, to show that a
  // failure does not stop those after it. Bulb/Moth is renamed to Fly by its first entry, and its
  // second must still find it.
  auto& spawner = Build(R"({"name": "Corner", "components": [
    {"type": "AddressablePrefab", "assetReference": "spaces/Shop/templates/Lamp"},
    {"type": "PrefabOverrides", "overridesDataCollection": {
      "addedGameObjects": [{"path": "Bulb/Moth"}, {"path": "Shade/Stray"}],
      "removedComponents": [{"gameObjectPath": "Bulb", "componentType": "MeshRenderer"}],
      "overrides": [
        {"overrides": [
          {"data": {"objectType": "Wick", "propertyPath": "Wick.length"}},
          {"data": {"objectType": "SceneObject"}},
          {"data": {"objectType": "SceneObject", "propertyPath": "SceneObject.layer",
                    "serializedValue": "4"}}]},
        {"gameObjectPath": "Bulb/Moth", "overrides": [
          {"data": {"objectType": "SceneObject", "propertyPath": "SceneObject.name",
                    "serializedPropertyType": "String", "serializedValue": "Fly"}},
          {"data": {"objectType": "engine::Light", "propertyPath": "engine::Light.color",
                    "serializedPropertyType": 4, "serializedValue": "{\"r\":0,\"g\":0,\"b\":1,\"a\":1}"},
           "children": [{"data": {"objectType": "Light", "propertyPath": "Light.color.g",
                                  "serializedPropertyType": "Float", "serializedValue": "0.25"}}]}
        ]}]}}]})");
  world.Frames(3);
  const Transform* lamp = spawner.GetTransform().Find("Lamp");
  ASSERT_TRUE(lamp);
  EXPECT_EQ(lamp->Owner().layer, 4);
  EXPECT_EQ(lamp->Find("Bulb")->Owner().Components().size(), 2);
  // The Light is made by the override and starts white. The recorded blue is passed over because
  // the value has a child, so only g changes, to 0.25.
  EXPECT_EQ(lamp->Find("Bulb/Fly")->Owner().Get<Light>()->color, (Color{1, 0.25f, 1, 1}));
  // Its path names a parent Shade that the Lamp does not have, so Stray ends up at the top of the
  // scene.
  EXPECT_EQ(AtTheTop("Stray"), 1);
  EXPECT_THAT(Complaints(), ElementsAre(StartsWith("Type 'Wick' not found using"),
                                        "Type 'Wick' not found", "Component type Wick not found",
                                        StartsWith("Error applying override to Lamp"),
                                        HasSubstr("Adding component engine::Light")));
}

TEST_F(Overrides, FindAPartByItsPresentNameOrElseByItsFormerOne) {
  std::vector<SceneObject*> parts;
  // Two parts share a name on purpose, so that the renaming below decides which of them a path
  // means.
  for (const char* name : {"Wheel", "Wheel", "Flag"}) {
    parts.push_back(&SceneObject::Make(name, &toy.GetTransform()));
  }
  const auto of = [](const char* path, const char* member, As as, const char* text) {
    const std::string type = *path ? "SceneObject" : "Toy";
    return OverrideGameObjectData{path, {{"", {type + '.' + member, type, as, text}}}};
  };
  auto& overrides = world.Add<PrefabOverrides>();
  // The order matters. After the first entry "Wheel" means the second wheel and "Front" the first.
  // "Flag" no longer exists once it is called Banner, so its former name has to lead to it, for
  // later entries and for references alike.
  overrides.overridesDataCollection.overrides = {
      of("Wheel", "name", As::String, "Front"),
      of("Wheel", "layer", As::Integer, "2"),
      of("Front", "layer", As::Integer, "1"),
      of("Flag", "name", As::String, "Banner"),
      of("Flag", "layer", As::Integer, "3"),
      of("", "pulledBy", As::ObjectReference, R"({"path": "Front"})"),
      of("", "friendOf", As::ObjectReference, R"({"path": "Flag"})"),
  };
  overrides.ApplyOverrides(toy.Owner());
  EXPECT_THAT(Complaints(), IsEmpty());
  // The layers were chosen so that each part ends with its position plus one; a path that led to
  // the wrong part would break that.
  for (int i = 0; i < 3; ++i) EXPECT_EQ(parts[i]->layer, i + 1) << parts[i]->name;
  EXPECT_EQ(toy.pulledBy, &parts[0]->GetTransform());
  EXPECT_EQ(toy.friendOf, &parts[2]->GetTransform());
}

TEST_F(Overrides, OfAFilmInTheRunSayWhetherItWaitsBeforeItHasOne) {
  RegisterMediaTypes();
  auto& film = world.Add<VideoPlayer>();
  Build(R"({"components": [{"type": "PrefabOverrides", "overridesDataCollection": {
    "overrides": [{"overrides": [
      {"data": {"objectType": "VideoPlayer", "propertyPath": "VideoPlayer.url",
                "serializedPropertyType": "String", "serializedValue": "no/such.mp4"}},
      {"data": {"objectType": "VideoPlayer", "propertyPath": "VideoPlayer.playOnEnable",
                "serializedPropertyType": "Boolean", "serializedValue": "false"}}]}]}}]})")
      .Get<PrefabOverrides>()
      ->ApplyOverrides(film.Owner());
  world.Frames(3);
  EXPECT_EQ(film.Url(), "no/such.mp4");
  EXPECT_THAT(Complaints(), IsEmpty()) << "it hasn't looked for the film";
}

TEST(OverrideTree, SharesStepsAndSortsByIndex) {
  auto tree =
      OverrideInfoNode::BuildTree({{"a.size", 2}, {"a..[10]", "x"}, {"a.[9].b", true}}, "top");
  OverrideInfoNode::SortChildrenByIndex(tree);
  std::string text;
  OverrideInfoNode::PrintNode(tree, 0, text);
  EXPECT_EQ(text, "top: \n  a: \n    [9]: \n      b: True\n    [10]: x\n    size: 2\n");
}

TEST(RecordedNames, FollowTheRuleOfTheirType) {
  // Each row holds a type, the stored path and the name expected after both steps. For the Toy
  // only the "Array" step disappears and the prefix stays, while for a Transform the prefix goes
  // and the first letter becomes small. A Material gives up "m_" but keeps the underscore inside
  // "rim_width".
  const std::array<const char*, 3> cases[] = {
      {"engine::Transform", "m_LocalScale", "localScale"},
      {"engine::MeshRenderer", "m_Materials.Array.data[1]", "sharedMaterials.[1]"},
      {"engine::Light", "m_Color.r", "color.r"},
      {"engine::Light", "m_Type", ""},
      {"engine::Camera", "near clip plane", "nearClipPlane"},
      {"engine::Material", "m_Type", "type"},
      {"engine::Material", "rim_width", "rim_width"},
      {"engine::LightShadows", "m_Bias", ""},
      {"Toy", "m_Turns.Array.size", "m_Turns.size"},
  };
  for (const auto& [type, stored, recorded] : cases) {
    // SanitizePropertyPath comes first, as the rule of the type is applied to its result:
    // "m_Materials.Array.data[1]" has to end as "sharedMaterials.[1]".
    EXPECT_EQ(ConvertMemberNameForType(SanitizePropertyPath(stored), type), recorded);
  }
}

}  // namespace
}  // namespace zevrin::content::objects
