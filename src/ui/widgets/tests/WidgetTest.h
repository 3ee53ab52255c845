#pragma once
#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "engine/ui/tests/UiTest.h"
#include "ui/UiTypes.h"
#include "ui/widgets/WidgetTypes.h"

namespace zevrin::ui::widgets {

/// Writes down the events that it follows, each by a word.
class Diary : public engine::Component {
 public:
  void Write(std::string word) { text_ += (text_.empty() ? "" : " ") + word; }
  std::string Take() { return std::exchange(text_, ""); }

  /// Without a word, by what the event says.
  template <class... Args>
  void Follow(engine::Event<Args...>& event, engine::Value word = {}) {
    event.Wired().push_back({this, "Write", word});
  }

 private:
  std::string text_;
};

struct WidgetTest : engine::UiTest {
  WidgetTest() {
    ui::RegisterUiTypes();
    RegisterWidgetTypes();
    engine::Types::Add<Diary>().Method<&Diary::Write>("Write").Method<&Diary::Write>("OnTabSelect");
    diary = &world.Add<Diary>();
  }

  /// A component on an image that is not active yet, so that it can be set up as a file would.
  template <class T>
  T& Prepare(engine::Vector2 size = {100, 100}) {
    auto& object = Put({}, size).Owner();
    object.SetActive(false);
    return object.Add<T>();
  }
  std::vector<std::string> Warnings() const { return world.lines.Texts(engine::LogLevel::Warning); }

  engine::Ref<Diary> diary;
};

}  // namespace zevrin::ui::widgets
