/*
 * Checks how the settings of a binding are read, completed and turned into bits for the wire. A
 * described component is built from JSON and copied, to see that its settings and its object
 * reference survive both steps. Complete is then run over a table of types, ranges and
 * compressions to pin down the bits and the precision it settles on. The last tests drive a
 * ToolkitArchetype directly: its change event, its levels and the flag read after
 * UpdateBoundVariables.
 */
#include <gmock/gmock.h>

#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "quellin/bindings/ToolkitArchetype.h"
#include "quellin/bindings/tests/Avatar.h"

namespace quellin::bindings {
namespace {

using testing::ElementsAre;

struct Networked : engine::Component {
  std::vector<BindingSettings> bindings;
  ToolkitArchetype archetype;
};
BOOST_DESCRIBE_STRUCT(Networked, (), (bindings, archetype))

TEST(BindingSettings, AreReadFromATemplateAndLeadIntoItsCopies) {
  engine::TestWorld world;
  // The JSON names its component by type, so the type is registered before the objects are built.
  engine::Types::Add<Networked>();
  auto& original = *engine::BuildObjects(engine::ParseJson(R"({"objects": [{
      "name": "Guest",
      "components": [{
        "type": "Networked",
        "bindings": [
          {"guid": "19c7192219bb4ea7bd9ee3d2a20181d2", "engineComponent": "Guest/Head",
           "predictionMode": "InputAuthority",
           "archetypeData": {"sampleRate": 10, "fields": [{"floatCompression": "Truncated",
                                                           "bits": 10}]}}
        ],
        "archetype": {"generatesArchetypeDefinition": true}
      }],
      "children": [{"name": "Head"}]
    }]})"),
                                         "Guest.json")
                        .front();
  auto& copy = engine::Copy(original);
  const auto& networked = *copy.Get<Networked>();
  EXPECT_TRUE(networked.archetype.generatesArchetypeDefinition);
  BindingSettings settings = networked.bindings.at(0);
  EXPECT_EQ(settings.guid, "19c7192219bb4ea7bd9ee3d2a20181d2");
  // The template names its child by path. In the copy the reference has to lead to the copy's own
  // Head, not to the original's.
  EXPECT_EQ(settings.engineComponent, copy.GetTransform().Find("Head"));
  EXPECT_EQ(settings.predictionMode, PredictionMode::InputAuthority);

  // Complete works in place, which is why settings is a copy and not a reference into the const
  // component. The rate and the bits given in the JSON must outlast it.
  settings.archetypeData.Complete(SchemaType::Vector3, {});
  EXPECT_EQ(settings.archetypeData.sampleRate, 10);
  EXPECT_EQ(settings.archetypeData.fields.at(0).bits, 10);
  EXPECT_TRUE(settings.archetypeData.IsOverriding());
  EXPECT_THAT(world.lines.Texts(), ElementsAre());
}

TEST(BindingArchetypeData, FitsBitsPrecisionAndRange) {
  using enum SchemaType;
  using wire::FloatCompression;
  constexpr Range kNone;
  // Bits follow from the number of steps: 0 to 10 in tenths has 101 values, which need 7 bits; in
  // steps of 0.05 it has 201, which need 8, though the precision then reads 0.1. Truncated floats
  // are held between 10 and 32 bits, with a precision of 100 / (2^(bits - 9) + 1): 10 bits give
  // 100 / 3 and 32 give 100 / 8388609.
  const struct {
    const char* what;
    SchemaType type;
    Range range;
    BindingLODStepData level;
    int bits;
    double precision;
  } cases[] = {
      {"whole numbers", Int, kNone, {}, 32, 0.001},
      {"a range", UInt, {0, 5}, {}, 3, 0.001},
      {"plain floats", Vector3, kNone, {}, 32, 0.001},
      {"a hundred tenths", Float, {0, 10}, {FloatCompression::FixedPoint, 0, 0.1}, 7, 0.1},
      {"no power of ten", Float, {0, 10}, {FloatCompression::FixedPoint, 0, 0.05}, 8, 0.1},
      {"too fine", Float, {0, 1'000'000}, {FloatCompression::FixedPoint, 0, 1e-9}, 32, 0.001},
      {"too wide", Float, {0, 1ll << 40}, {FloatCompression::FixedPoint, 0, 0.01}, 32, 0.1},
      {"too many bits", Float, kNone, {FloatCompression::Truncated, 40}, 32, 100 / 8388609.},
      {"too few bits", Float, kNone, {FloatCompression::Truncated, 5}, 10, 100 / 3.},
      {"a rotation", Quaternion, kNone, {FloatCompression::None, 1}, 2, 90},
      {"a colour", Color, kNone, {FloatCompression::None, 8}, 8, 1 / 255.},
  };
  for (const auto& each : cases) {
    BindingArchetypeData data{.range = each.range, .fields = {each.level}};
    data.Complete(each.type, {});
    EXPECT_EQ(data.fields[0].bits, each.bits) << each.what;
    EXPECT_DOUBLE_EQ(data.fields[0].precision, each.precision) << each.what;
  }
}

TEST(BindingArchetypeData, KnowsTheRangeOfEnumerations) {
  const auto range = [](std::initializer_list<std::int64_t> values, bool areFlags) {
    std::vector<engine::EnumName> names;
    for (const auto value : values) names.push_back({"", value});
    return GetRangeForEnum(names, areFlags);
  };
  EXPECT_EQ(range({0, 5, -1}, false), (Range{-1, 5}));
  // Flags can be combined, so the range runs from 0 to the sum of all bits up to the highest one
  // in use: 8 leads to 15, and 1 << 30 to 0x7FFFFFFF.
  EXPECT_EQ(range({1, 8, 2}, true), (Range{0, 15}));
  EXPECT_EQ(range({0}, true), (Range{0, 0}));
  EXPECT_EQ(range({1, 1 << 30}, true), (Range{0, 0x7FFFFFFF}));
  EXPECT_EQ(range({}, false), Range());
}

TEST(ToolkitArchetype, TellsWhenTheLevelChanges) {
  struct Listener : engine::Component {
    std::vector<int> heard;
    void Hear(int level) { heard.push_back(level); }
  };
  engine::TestWorld world;
  auto& listener = world.Add<Listener>();
  ToolkitArchetype archetype;
  archetype.OnLODChanged.Add(&listener, &Listener::Hear);
  // The archetype begins at level 0, so the first call changes nothing, and neither does the
  // second 2 in a row.
  for (const int level : {0, 2, 2, 1}) archetype.SetObservedLodLevel(level);
  EXPECT_THAT(listener.heard, ElementsAre(2, 1));
}

TEST(ToolkitArchetype, EachFurtherLevelBeginsTwiceAsFarOff) {
  ToolkitArchetype archetype;
  archetype.UpdateBoundVariables({});
  EXPECT_FALSE(archetype.generatesArchetypeDefinition);
  // Three calls leave four entries, since the nearest level at 0 counts too. The first one added
  // begins at 10.
  for (int i = 0; i < 3; ++i) archetype.AddLODLevel();
  EXPECT_THAT(archetype.lodLevels, ElementsAre(0, 10, 20, 40));
  // The argument is as empty as in the first call, so it is the levels added in between that make
  // the flag come out true.
  archetype.UpdateBoundVariables({});
  EXPECT_TRUE(archetype.generatesArchetypeDefinition);
}

}  // namespace
}  // namespace quellin::bindings
