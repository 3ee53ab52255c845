/*
 * Checks single panels and the three things that choose among them: a canvas that knows panels by
 * id, a handler that knows them by index, and a switch that ties them to buttons. A panel's state
 * is read from its canvas group, while its object may be switched as well. Much of the code deals
 * with panels that are removed or destroyed while their owner still lists them, which must leave
 * the other panels working.
 */
#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"
#include "ui/CanvasUI.h"
#include "ui/PanelHandlerUI.h"
#include "ui/PanelSwitch.h"
#include "ui/UiTypes.h"

namespace zevrin::ui {
namespace {

using engine::SceneObject;
using testing::ElementsAre;
using testing::IsEmpty;

// Stands in for the input lock and writes down the calls in order.
class Notebook : public engine::Component, public InputLock {
 public:
  std::vector<std::string> notes;
  // Returns the notes and empties the list, so that the next check starts afresh.
  std::vector<std::string> Take() { return std::exchange(notes, {}); }
  void LockInput() override { notes.push_back("lock"); }
  void UnlockInput() override { notes.push_back("unlock"); }
};

class PanelTest : public testing::Test {
 protected:
  PanelTest() {
    engine::RegisterUiTypes();
    RegisterUiTypes();
  }

  // The canvas group is added first, so that it is there when the panel joins the object.
  engine::Ref<BasePanelUI> Panel() {
    auto& object = SceneObject::Make("Panel");
    object.Add<engine::CanvasGroup>();
    return &object.Add<BasePanelUI>();
  }

  engine::TestWorld world;
  Notebook& notebook = world.Add<Notebook>();
};

TEST_F(PanelTest, ItsEventComesBeforeItsObjectIsSwitched) {
  const auto panel = Panel();
  panel->isDisableOrEnableGameObject = true;
  struct Watcher : engine::Component {
    engine::Ref<BasePanelUI> panel;
    std::vector<bool> active;
    // Records whether the object is active at the very moment of the event.
    void Look() { active.push_back(panel->Owner().IsActive()); }
  };
  auto& watcher = world.Add<Watcher>();
  watcher.panel = panel;
  panel->OnPanelEnabled.Add(&watcher, &Watcher::Look);
  panel->OnPanelDisabled.Add(&watcher, &Watcher::Look);
  panel->SetPanel(false);
  EXPECT_FALSE(panel->IsPanelEnabled());
  panel->TogglePanel();
  EXPECT_TRUE(panel->IsPanelEnabled());
  // The object is still active when its disabling is told and still inactive when its enabling is
  // told.
  EXPECT_THAT(watcher.active, ElementsAre(true, false));
  panel->Owner().SetActive(false);
  panel->TogglePanel();
  EXPECT_EQ(watcher.active.size(), 3u) << "the canvas group counts, not the object: it was hidden";
  EXPECT_FALSE(panel->Owner().Get<engine::CanvasGroup>()->interactable);
}

TEST_F(PanelTest, APanelCanBeForgottenOrGoWhileAllAreHidden) {
  struct Once : engine::Component {
    engine::Ref<CanvasUI> canvas;
    // Runs while Show is hiding the panels, so the canvas loses an entry in the middle of that
    // work and must still reach the others.
    void Forget() { canvas->RemovePanel("Greeting"); }
  };
  auto& canvas = world.Add<CanvasUI>();
  canvas.setupPanels = {Panel(), Panel()};
  canvas.setupIds = {"Greeting", "News"};
  canvas.Construct();
  auto& once = world.Add<Once>();
  once.canvas = &canvas;
  canvas.setupPanels[0]->OnPanelDisabled.Add(&once, &Once::Forget);
  canvas.Show("News");
  EXPECT_FALSE(canvas.setupPanels[0]->IsPanelEnabled());
  EXPECT_TRUE(canvas.setupPanels[1]->IsPanelEnabled());

  canvas.AddPanel("Map", Panel());
  canvas.Show("Map");
  EXPECT_FALSE(canvas.setupPanels[1]->IsPanelEnabled());
  // The canvas is not told of this. Its next Show meets an entry whose panel has gone and has to
  // pass over it.
  engine::DestroyNow(&canvas.setupPanels[1]->Owner());
  canvas.Show("Map");
  EXPECT_THAT(canvas.ActivePanels(), ElementsAre("Map"));
}

TEST_F(PanelTest, ACanvasShowsOnePanelAndLocksTheInputMeanwhile) {
  auto& canvas = world.Add<CanvasUI>();
  // Before Construct the canvas just logs a line and does nothing else.
  canvas.HideAll();
  EXPECT_THAT(world.lines.Texts(), ElementsAre("Initialize BaseCanvasUI first!"));
  canvas.setupPanels = {Panel(), Panel(), Panel()};
  canvas.setupIds = {"A", "B", "C"};
  canvas.inputLocker = &notebook;
  canvas.isUseInputLocker = canvas.isHideAllOnInit = true;
  canvas.Construct();
  const auto shown = [&] {
    std::string ids;
    for (int i = 0; i < 3; ++i) {
      if (canvas.setupPanels[i]->IsPanelEnabled()) ids += canvas.setupIds[i];
    }
    return ids;
  };
  EXPECT_EQ(shown(), "");
  canvas.Show("A");
  notebook.Take();
  canvas.Show("B");
  // The number of unlocks differs between the two checks, three and then one, but the lock comes
  // last in both, so the input ends up locked while a panel is shown.
  EXPECT_THAT(notebook.Take(), ElementsAre("unlock", "unlock", "unlock", "lock"));
  canvas.Show("C");
  notebook.Take();
  canvas.Show("B");
  EXPECT_THAT(notebook.Take(), ElementsAre("unlock", "lock"));
  EXPECT_EQ(shown(), "B");

  canvas.ShowPrevious();
  EXPECT_EQ(shown(), "C");
  // Showing the panel that is already shown must not make it its own predecessor: B remains the
  // previous one.
  canvas.Show("C");
  EXPECT_EQ(canvas.PreviousPanel(), "B");
  canvas.ShowPrevious();
  EXPECT_EQ(shown(), "B");

  // An unknown id and an id that is already taken are told apart by the type of the exception.
  EXPECT_THROW(canvas.Show("D"), std::out_of_range);
  EXPECT_THROW(canvas.AddPanel("A", Panel()), std::invalid_argument);
  canvas.Show("A");
  // The canvas forgets the id but does not hide the panel.
  canvas.RemovePanel("A");
  EXPECT_EQ(shown(), "A");
  EXPECT_THAT(canvas.ActivePanels(), ElementsAre("D", "A"));
}

TEST_F(PanelTest, AHandlerRemembersWhatItShowsWhileAllIsHidden) {
  auto& object = SceneObject::Make("Handler");
  object.SetActive(false);
  auto& handler = object.Add<PanelHandlerUI>();
  for (int i = 0; i < 3; ++i) handler.panels.push_back(Panel());
  const auto shown = [&] {
    std::vector<int> places;
    for (int i = 0; i < 3; ++i) {
      if (handler.panels[i]->IsPanelEnabled()) places.push_back(i);
    }
    return places;
  };
  object.SetActive(true);
  EXPECT_THAT(shown(), ElementsAre(0));
  handler.EnablePanel(2);
  // An index outside the list is ignored, so panel 2 stays.
  handler.EnablePanel(3);
  handler.EnablePanel(-1);
  EXPECT_THAT(shown(), ElementsAre(2));

  auto& scene = world.Add<SceneUIHandler>();
  // The scene handler passes hiding and showing on to its handlers, and each of these brings back
  // what it had shown.
  scene.panelHandlers = {&handler};
  scene.HideUI();
  EXPECT_THAT(shown(), IsEmpty());
  scene.ShowUI();
  EXPECT_THAT(shown(), ElementsAre(2));

  handler.AllowMultiplePanels = true;
  handler.EnablePanel(1);
  // Counts a second time. The one DisablePanel hides panel 1 for now but takes away one of its two
  // entries, so the next ShowUI brings it back beside 2.
  handler.EnablePanel(1);
  handler.DisablePanel(1);
  EXPECT_THAT(shown(), ElementsAre(2));
  scene.ShowUI();
  EXPECT_THAT(shown(), ElementsAre(1, 2)) << "enabled twice, disabled once";
  // A value outside the enumeration is refused with an exception.
  EXPECT_THROW(handler.ApplyShowStatus(static_cast<ShowStatus>(2)), std::out_of_range);
}

TEST_F(PanelTest, TheOthersOutliveAPanelThatHasGone) {
  auto& object = SceneObject::Make("Handlers");
  object.SetActive(false);
  auto& handler = object.Add<PanelHandlerUI>();
  auto& panelSwitch = object.Add<PanelSwitch>();
  for (int i = 0; i < 3; ++i) {
    handler.panels.push_back(Panel());
    auto& button = world.Add<engine::Button>().Owner().Add<PanelSwitchButtonUI>();
    panelSwitch.panels.push_back({Panel(), &button});
  }
  object.SetActive(true);
  // Both owners now hold an empty entry at index 0, which was their current panel, and have to
  // move on from it.
  DestroyNow(&handler.panels[0]->Owner());  // each is what is shown
  DestroyNow(&panelSwitch.panels[0].Panel->Owner());
  for (const int next : {1, 2, 0}) {
    handler.EnablePanel(next);
    panelSwitch.SetGroup(next);
    // The two differ when asked for the lost panel 0: the handler keeps showing 2, while the
    // switch shows neither of those left.
    const int shown = next == 0 ? 2 : next;
    for (int i : {1, 2}) {
      EXPECT_EQ(handler.panels[i]->IsPanelEnabled(), i == shown) << next;
      EXPECT_EQ(panelSwitch.panels[i].Panel->IsPanelEnabled(), i == next) << next;
    }
  }
  handler.ApplyShowStatus(ShowStatus::Hide);
  handler.ApplyShowStatus(ShowStatus::Show);
  EXPECT_TRUE(handler.panels[2]->IsPanelEnabled());
}

}  // namespace
}  // namespace zevrin::ui
