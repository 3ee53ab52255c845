/*
 * Enters the UI's component types, with the names under which their properties, fields and methods
 * are reached, along with a font loader, a colour finder and a step of the frame. RegisterUiTypes
 * drives this in order and leaves groups of types to the helpers. AddPiece is for types that need
 * a RectTransform; the others go straight to Types::Add. From then on PrepareScreens runs as part
 * of the frame, before the drawing.
 */
#include "engine/ui/UiTypes.h"

#include "engine/json/ColorNames.h"
#include "engine/json/MathForms.h"
#include "engine/loop/Frame.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasLine.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Collider2D.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/EventTrigger.h"
#include "engine/ui/Gui.h"
#include "engine/ui/InputField.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/OnScreenButton.h"
#include "engine/ui/Palette.h"
#include "engine/ui/PanelFitter.h"
#include "engine/ui/RayPointer.h"
#include "engine/ui/RoundCorners.h"
#include "engine/ui/ScreenBoard.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UIGradient.h"
#include "engine/ui/VirtualCamera.h"

namespace engine {
namespace {

/// Something with a rectangle.
template <class T>
TypeEntry<T> AddPiece() {
  // The word `template` is needed because the type of Types::Add<T>() depends on T; without it the
  // next bracket would be read as a comparison.
  return Types::Add<T>().template Requires<RectTransform>();
}

void RegisterRect() {
  // The anchored position comes last: it settles the place that the others have moved.
  Types::Add<RectTransform>()
      .Property<&RectTransform::LocalPosition, &RectTransform::SetLocalPosition>("localPosition")
      .Property<&RectTransform::LocalRotation, &RectTransform::SetLocalRotation>("localRotation")
      .Property<&RectTransform::LocalScale, &RectTransform::SetLocalScale>("localScale")
      .Property<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin>("anchorMin")
      .Property<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax>("anchorMax")
      .Property<&RectTransform::Pivot, &RectTransform::SetPivot>("pivot")
      .Property<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>("sizeDelta")
      .Property<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>(
          "anchoredPosition");
}

// Read from a file or copied, these raise no event; set by a call, they do.
void RegisterControls() {
  AddPiece<Button>();
  // One name serves twice: as a property it leads to the silent setter, as a method to the one
  // that raises the event.
  AddPiece<Toggle>().Property<&Toggle::IsOn, &Toggle::SetSilently>("isOn").Method<&Toggle::SetIsOn>(
      "isOn");
  AddPiece<Slider>()
      .Property<&Slider::Value, &Slider::SetSilently>("value")
      .Method<&Slider::SetValue>("value");
  // Uses the accessors of Slider, so a change to those reaches both controls.
  AddPiece<Scrollbar>()
      .Property<&Slider::Value, &Slider::SetSilently>("value")
      .Method<&Slider::SetValue>("value");
  AddPiece<ScrollView>().Method<&ScrollView::SetVerticalPosition>("SetVerticalPosition");
  AddPiece<InputField>()
      .Property<&InputField::Text, &InputField::SetSilently>("text")
      .Method<&InputField::SetText>("text");
  AddPiece<Dropdown>()
      .Property<&Dropdown::Value, &Dropdown::SetSilently>("value")
      .Method<&Dropdown::SetValue>("value");
}

void RegisterLayout() {
  AddPiece<ContentSizeFitter>();
  AddPiece<VerticalLayoutGroup>();
  AddPiece<HorizontalLayoutGroup>();
  AddPiece<GridLayoutGroup>();
  AddPiece<LayoutMember>();
  AddPiece<PanelFitter>();
}

// Each canvas is fitted before its layout is rebuilt, for the layout starts from the canvas's
// rectangle.
void PrepareScreens() {
  Gui::DrawAll();
  for (Canvas* canvas : Canvas::All()) {
    canvas->Fit();
    RebuildLayout(canvas->GetRect());
  }
}

void RegisterFrameStep() {
  static bool done = false;
  // The exchange answers false the first time and true from then on, so calling again doesn't put
  // the step into the frame twice.
  if (std::exchange(done, true)) return;
  // Placed ahead of "Draw", so that what is drawn has been fitted and laid out in the same frame.
  Frame::InsertBefore("Render", "Draw", {"Screens", PrepareScreens});
}

}  // namespace

void RegisterUiTypes() {
  Types::Add<EventSystem>().Order(-1000);  // before those that ask it
  Types::Add<RayPointer>();
  Types::Add<ScreenBoard>();

  // Lives until the function returns, so everything below is entered while it exists and the three
  // types above before it. Where a new type is added therefore matters.
  const ForSpaces rest;
  RegisterRect();
  Types::Add<Camera>()  // also under the names that recorded overrides have for them
      .Field<&Camera::nearDistance>("nearClipPlane")
      .Field<&Camera::farDistance>("farClipPlane")
      .Field<&Camera::background>("backgroundColor");
  Types::Add<VirtualCamera>();
  Types::Add<ThirdPersonFollow>();
  Types::Add<CameraBrain>().Order(1000);  // after what it follows
  AddPiece<Canvas>();
  AddPiece<CanvasGroup>();
  AddPiece<CanvasLine>();
  AddPiece<ClipArea>();
  AddPiece<Collider2D>();
  AddPiece<Image>().Property<&Image::FillAmount, &Image::SetFillAmount>("fillAmount");
  AddPiece<RawImage>();
  AddPiece<RoundCorners>();
  AddPiece<UIGradient>();
  AddPiece<Label>();
  AddPiece<WorldLabel>();
  RegisterControls();
  RegisterLayout();
  Types::Add<EventTrigger>();
  Types::Add<OnScreenButton>().OnlyLent();
  Types::Add<Palette>();
  // From here on names of colours are looked up through Palette::Find.
  SetColorFinder(Palette::Find);
  Types::Add<StringTable>();
  Types::Add<LocalizedText>();
  Assets::AddLoader(".ttf",
                    [](const std::filesystem::path& file) -> Asset* { return new Font(file); });
  RegisterFrameStep();
}

}  // namespace engine
