#pragma once
#include <gmock/gmock.h>

#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"
#include "ui/utility/UtilityTypes.h"

namespace zevrin::ui::utility {

/// Hears one event, and writes its name and what it says into a common record.
class Ear : public engine::Component {
 public:
  std::string word;
  std::string* record = nullptr;

  void Hear() { *record += word + " "; }
  void HearValue(const engine::Value& value) { *record += word + value.ToText() + " "; }
};

struct RelayTest : testing::Test {
  RelayTest() {
    engine::RegisterSceneTypes();
    engine::RegisterUiTypes();
    RegisterUtilityTypes();
  }

  /// A component that is not awake yet.
  template <class T>
  T& Asleep(std::string name = "Object") {
    auto& object = engine::SceneObject::Make(std::move(name));
    object.SetActive(false);
    return object.Add<T>();
  }

  template <class... Args>
  void Listen(engine::Event<Args...>& event, std::string word = "") {
    auto& ear = world.Add<Ear>("Ear");
    ear.word = std::move(word);
    ear.record = &heard;
    if constexpr (sizeof...(Args) == 0) {
      event.Add(&ear, &Ear::Hear);
    } else {
      event.Add(&ear, &Ear::HearValue);
    }
  }
  /// What was heard since the last time.
  std::string Heard() { return std::exchange(heard, ""); }

  /// The first of a scene's objects.
  engine::SceneObject& Build(const std::string& objects) {
    engine::Building building;
    const auto roots = BuildObjects(engine::ParseJson(R"({"objects": [)" + objects + "]}"), "Test");
    building.Finish();
    return *roots.at(0);
  }
  std::vector<std::string> Warnings() const { return world.lines.Texts(engine::LogLevel::Warning); }

  std::string heard;
  engine::TestWorld world;
};

}  // namespace zevrin::ui::utility
