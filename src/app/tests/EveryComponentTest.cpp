/*
 * Puts each registered component type that has an "enabled" member on an otherwise empty object,
 * lets frames pass and calls its operations with careless arguments. Exceptions and error lines
 * don't count against it; what counts is that the process survives. The types are divided among a
 * few parameterised tests, which can run side by side.
 */
#include "app/tests/ProgramTest.h"
#include "engine/core/Guard.h"
#include "engine/platform/Pages.h"
#include "engine/web/FakeWeb.h"

namespace zevrin::app {
namespace {

using engine::Value;

/// Whatever a careless scene may hand to an operation: the first of these that it takes.
std::vector<Value> ArgumentsFor(const engine::Operation& operation, int number) {
  std::vector<Value> arguments;
  for (std::size_t i = 0; i < operation.parameters.size(); ++i) {
    // Text for a string parameter is "x"; for other types it is an empty JSON object, which a
    // structure can be read from.
    const std::string text = operation.parameters[i].type == typeid(std::string) ? "x" : "{}";
    for (const Value& value : {Value(number), Value(text), Value(nullptr)}) {
      // A parameter that takes none of the three gets no argument, so the list can be shorter than
      // the parameters.
      if (operation.fits(i, value) == 0) continue;
      arguments.push_back(value);
      break;
    }
  }
  return arguments;
}

struct EveryComponentTest : testing::TestWithParam<int> {
  static constexpr int kShares = 4;

  /// Error lines are fine, a crash is not.
  void Try(const engine::Type& type) {
    std::fprintf(stderr, "trying %s\n", type.fullName.c_str());
    // Zero, one, a negative number and the largest int, as an index or a count in a scene might
    // be.
    for (const int number : {0, 1, -1, std::numeric_limits<int>::max()}) {
      const engine::Ref object = &engine::SceneObject::Make("Alone");
      engine::Ref<engine::Component> component;
      engine::Guarded("Adding", nullptr, [&] { component = &object->Add(type.fullName); });
      world.Frames(2);
      for (const auto& operation : type.Operations()) {
        // An operation may destroy its own component, so this is asked again before each call, and
        // the Hold keeps the memory for as long as the call lasts.
        if (!component) break;
        const engine::Hold memory(component.Get());
        engine::Guarded(operation.name, nullptr, [&] {
          engine::Types::Call(*component, operation.name, ArgumentsFor(operation, number));
        });
      }
      world.Frames(2);
      engine::DestroyNow(object.Get());
      world.Frames();
      // Without operations the number is used nowhere, and further rounds would repeat the first.
      if (type.Operations().empty()) break;
    }
  }

  engine::TestWorld world;
  engine::FakeWeb web;
  engine::CaughtPages pages;
};

TEST_P(EveryComponentTest, StandsAloneWithNothingWired) {
  engine::Screen::Set(64, 36);
  engine::Assets::AddFolder(ASSETS);
  engine::Folders::SetAssets(ASSETS);
  quellin::RuntimeSettings::Load();
  RegisterAllTypes();
  engine::Console::ShowFrom(static_cast<engine::LogLevel>(3));  // the last line names who crashed
  const auto types = engine::Types::All();
  // Goes by strides of four: share 1 takes types 1, 5, 9 and so on, so no type falls to two
  // shares.
  for (std::size_t i = GetParam(); i < types.size(); i += kShares) {
    if (types[i]->FindMember("enabled")) Try(*types[i]);
  }
}
INSTANTIATE_TEST_SUITE_P(Shares, EveryComponentTest,
                         testing::Range(0, EveryComponentTest::kShares));

}  // namespace
}  // namespace zevrin::app
