#include "engine/ui/UiTypes.h"

#include "engine/loop/Frame.h"
#include "engine/scene/Types.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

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

void RegisterFrameStep() {
  static bool done = false;
  if (std::exchange(done, true)) return;
  Frame::InsertBefore("Render", "Draw", {"Screens", [] {
                                           for (Canvas* canvas : Canvas::All()) canvas->Fit();
                                         }});
}

}  // namespace

void RegisterUiTypes() {
  RegisterRect();
  Types::Add<Camera>();
  Types::Add<Canvas>().Requires<RectTransform>();
  Types::Add<CanvasGroup>().Requires<RectTransform>();
  Types::Add<ClipArea>().Requires<RectTransform>();
  Types::Add<Image>().Requires<RectTransform>().Property<&Image::FillAmount, &Image::SetFillAmount>(
      "fillAmount");
  Types::Add<RawImage>().Requires<RectTransform>();
  Types::Add<Label>().Requires<RectTransform>();
  Types::Add<WorldLabel>().Requires<RectTransform>();
  Assets::AddLoader(".ttf",
                    [](const std::filesystem::path& file) -> Asset* { return new Font(file); });
  RegisterFrameStep();
}

}  // namespace engine
