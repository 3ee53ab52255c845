/*
 * Measures whole frames of a program with much text and many canvases. LiveWithScreens() registers
 * the types, makes a scene current and fills it through the two small helpers, all before the
 * timed loop; an iteration is then one step of the mouse and one frame. The library may call the
 * function several times while it looks for a good number of iterations, so it builds everything
 * anew and ends its scenes when it is done.
 */
#include <benchmark/benchmark.h>

#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/loop/Frame.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Label.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/UiTypes.h"

namespace engine {
namespace {

SceneObject& Add(const char* name, const SceneObject& parent, Vector2 size) {
  // The parent's transform goes into Make(), so the object hangs below it from the start and its
  // size is set afterwards.
  SceneObject& object = SceneObject::Make(name, &parent.GetTransform());
  object.Add<RectTransform>().SetSizeDelta(size);
  return object;
}

void AddLabel(SceneObject& object, const std::string& text) {
  object.Add<Label>().text = text;
}

/// Frames of a menu with a list of 100 buttons, over a world where 50 people have a board with
/// their name over their heads, while the mouse moves.
void LiveWithScreens(benchmark::State& state) {
  RegisterSceneTypes();
  RegisterUiTypes();
  Scenes::SetActive(Scenes::Make("Bench"));
  SceneObject::Make("Events").Add<EventSystem>();
  auto& camera = SceneObject::Make("Camera").Add<Camera>();
  auto& mouse = Input::Add<Mouse>();

  // Owner() leads from the new canvas back to its object, which Add() takes as a parent.
  auto& menu = SceneObject::Make("Menu").Add<Canvas>().Owner();
  SceneObject& list = Add("List", menu, {300, 600});
  list.Add<CanvasGroup>();
  list.Add<VerticalLayoutGroup>().stretches = true;
  for (int i = 0; i < 100; ++i) {
    SceneObject& row = Add("Row", list, {300, 20});
    row.Add<Image>();
    row.Add<Button>();
    AddLabel(Add("Label", row, {300, 20}), "Room " + std::to_string(i));
  }
  for (int i = 0; i < 50; ++i) {
    auto& board = SceneObject::Make("Board").Add<Canvas>();
    board.renderMode = RenderMode::World;
    board.camera = &camera;
    board.GetTransform().SetPosition({static_cast<float>(i), 2, 20});
    AddLabel(Add("Name", board.Owner(), {1, 0.3f}), "Person " + std::to_string(i));
  }
  // The pointer goes from 1 to 601, then to 0 and on again, at a height of 300. It is never in the
  // same place for two frames running, so each frame has a new position to deal with.
  for (float x = 0; auto _ : state) {
    mouse.MoveTo({x = x > 600 ? 0 : x + 1, 300});
    Frame::Run(1.0 / 60);
  }
  // Without this the next call would add a second menu and fifty more boards to those still there.
  Scenes::EndAll();
}
BENCHMARK(LiveWithScreens)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
