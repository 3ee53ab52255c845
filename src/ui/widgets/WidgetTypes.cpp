#include "ui/widgets/WidgetTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "ui/widgets/CanvasScreenSnap.h"
#include "ui/widgets/Fades.h"
#include "ui/widgets/Fills.h"
#include "ui/widgets/Groups.h"
#include "ui/widgets/LabelBehaviours.h"
#include "ui/widgets/RadialMenu.h"
#include "ui/widgets/Readouts.h"
#include "ui/widgets/RectSetters.h"
#include "ui/widgets/ScaleEffects.h"
#include "ui/widgets/Sliding.h"
#include "ui/widgets/TabGroup.h"
#include "ui/widgets/TabbedMenu.h"
#include "ui/widgets/TextSetters.h"
#include "ui/widgets/Tints.h"
#include "ui/widgets/VariantPickers.h"
#include "ui/widgets/ZevRadialMenu.h"

namespace zevrin::ui::widgets {

using engine::Types;

namespace {

void RegisterChoices() {
  Types::Add<TabGroup>();
  Types::Add<TabbedMenu>();
  Types::Add<ButtonUtility>();
  Types::Add<RadialButton>();
  Types::Add<RadialMenu>();
  Types::Add<ZevRadialMenuElement>();
  Types::Add<ZevRadialMenu>().Property<&ZevRadialMenu::Page, &ZevRadialMenu::SelectPage>("page");
  Types::Add<ElementVariantsUI>();
  Types::Add<SelectColorVariantUI>();
  Types::Add<SelectImageVariantUI>();
  Types::Add<ElementActiveToggleUI>();
  Types::Add<GameObjectsGroupHelper>();
  Types::Add<GroupUI>();
  Types::Add<BaseGroupsUI>();
}

void RegisterLooks() {
  Types::Add<HoldToFill>();
  Types::Add<ImageFillController>();
  Types::Add<ImageFillUpdate>();
  Types::Add<FillProgressEvents>();
  Types::Add<FadeInOnEnable>();
  Types::Add<FadeInOnEnableCanvas>();
  Types::Add<CanvasGroupAlphaHandler>();
  Types::Add<ImageUtility>();
  Types::Add<ImageColorChanger>();
  Types::Add<OnPointerEnterKeyboardHandler>();
  Types::Add<ActiveTipsColorHandler>();
  Types::Add<ScriptableScaleBehaviour>();
  Types::Add<PointerEnterExitEffect>();
}

void RegisterPlaces() {
  Types::Add<CanvasScreenSnap>();
  Types::Add<RectTransformSetter>();
  Types::Add<RectTransformScaler>();
  Types::Add<AudioSourceSliderUI>();
  Types::Add<AutoFillAmountSlider>().Field<&AutoFillAmountSlider::maxValue>("MaxValue");
  Types::Add<ScrollChildHandler>();
  Types::Add<ScrollRectVerticalScroller>();
}

void RegisterTexts() {
  // The text is the label's, which is what a file or a copy sets.
  Types::Add<TextSetter>().Property<&TextSetter::Text>("text").Method<&TextSetter::SetText>("text");
  Types::Add<TextSetterTMPro>().Property<&TextSetter::Text>("text").Method<&TextSetter::SetText>(
      "text");
  Types::Add<SetText>();
  Types::Add<SetTextFromMember>();
  Types::Add<StringEventButtons>();
  Types::Add<TextRectResizeHelper>();
  Types::Add<TMProUGUIHyperlink>();
  Types::Add<TMProOnSubmit>();
  Types::Add<RoomsInputFieldTextFontSetter>();
  Types::Add<ChatBubble>()
      .Property<&ChatBubble::IsHidden>("IsHidden")
      .Method<&ChatBubble::SetHidden>("IsHidden");
  Types::Add<Clock>();
  Types::Add<GetSceneName>();
}

}  // namespace

void RegisterWidgetTypes() {
  Types::Add<FoldAway>();
  Types::Add<DeviceTypeUI>();

  const engine::ForSpaces rest;
  RegisterChoices();
  RegisterLooks();
  RegisterPlaces();
  RegisterTexts();
}

}  // namespace zevrin::ui::widgets
