/*
 * Chooses among variants and checks what becomes visible, from a plain selector up to the parts
 * that steer one: rules, random draws, buttons and a character's settings. Choices travel as
 * numbers, often through a shared variable. The tests read the outcome from the active children of
 * a selector, from the diary or from the lines written to the log. Components that do their work
 * at the start get their fields before the first frame.
 */
#include "avatar/VariantSelector.h"

#include "avatar/AllowedVariantsSetup.h"
#include "avatar/CharacterCustomization.h"
#include "avatar/PrefabVariantSelector.h"
#include "avatar/VariantsSelectorUI.h"
#include "avatar/WardrobeRandomizeAtoms.h"
#include "avatar/tests/FigureTest.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"

namespace zevrin::avatar {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

struct VariantSelectorTest : FigureTest {
  template <class Selector = VariantSelector>
  Selector& With(std::initializer_list<const char*> children) {
    auto& selector = world.Add<Selector>("Hair");
    for (const char* name : children) SceneObject::Make(name, &selector.GetTransform());
    return selector;
  }
  // Joins the names of the active children in their order, so a second visible variant would
  // lengthen the text and fail the comparison.
  static std::string Shown(const Component& selector) {
    std::string names;
    for (const Transform* child : selector.GetTransform().Children()) {
      if (child->Owner().IsActive()) names += child->Owner().name;
    }
    return names;
  }
};

TEST_F(VariantSelectorTest, ShowsOneVariant) {
  auto& selector = With({"A", "B", "C", "D"});
  // With four variants, -1 leads to the last, 5 to 5 - 4 = 1 and 4 to 0. A number further below
  // zero than there are variants, such as -5, gives the first and is not wrapped round to D.
  for (const auto& [n, shown] : {std::pair{-1, "D"}, {5, "B"}, {4, "A"}, {2, "C"}, {-5, "A"}}) {
    selector.SelectVariant(n);
    EXPECT_EQ(Shown(selector), shown) << n;
  }
  // The loop ended at 0, so one step back goes round to 3 and the next step returns to 0.
  selector.SelectPrev();
  EXPECT_EQ(Shown(selector), "D");
  selector.SelectNext();
  EXPECT_EQ(selector.SelectedVariant(), 0);
}

TEST_F(VariantSelectorTest, WithoutVariantsNothingChanges) {
  auto& selector = With({});
  selector.SelectVariant(2);
  selector.ApplySelectedVariant();
  EXPECT_THAT(world.lines.Texts(), ElementsAre("No variants to select", "No variants to select"));
  EXPECT_EQ(selector.SelectedVariant(), 0);
}

TEST_F(VariantSelectorTest, CopiesTheChosenTemplate) {
  auto& selector = With<PrefabVariantSelector>({});
  auto& hat = SceneObject::Make("Hat");
  hat.GetTransform().SetPosition({0, 1, 0});
  selector.GetTransform().SetPosition({10, 0, 5});
  selector.prefabsList = {&hat, nullptr};
  selector.SelectVariant(0);
  selector.SelectVariant(0);
  world.Frames();
  EXPECT_EQ(Shown(selector), "Hat") << "the former one has gone";
  // The template's own position counts as an offset from the selector: (10, 0, 5) and (0, 1, 0)
  // give (10, 1, 5).
  EXPECT_EQ(selector.GetTransform().Children()[0]->Position(), (Vector3{10, 1, 5}));
  selector.SelectVariant(1);
  world.Frames();
  EXPECT_EQ(Shown(selector), "Hat") << "an empty place changes nothing";
}

TEST_F(VariantSelectorTest, SaysWhichVariantsGoTogether) {
  auto& diary = world.Add<Diary>();
  auto& hair = Assets::Make<SharedInt>("Hair");
  auto& setup = world.Add<AllowedVariantsSetup>();
  setup.Variable = &hair;
  setup.allowedVariants = {1, 2};
  setup.OnAllowed.Wired().push_back({&diary, "Write", "allowed"});
  setup.OnBlocked.Wired().push_back({&diary, "Write", "blocked"});
  hair.OnChanged.Add(&setup, &AllowedVariantsSetup::UpdateBlock);
  // 3 is blocked, and 4 says nothing new. 1 and 2 are both reported as allowed, though nothing
  // changed between them, and 5 is blocked again.
  for (const int choice : {3, 4, 1, 2, 5}) hair.Set(choice);
  EXPECT_THAT(diary.Take(), ElementsAre("blocked", "allowed", "allowed", "blocked"));
}

TEST_F(VariantSelectorTest, DrawsAnOutfit) {
  auto& atoms = world.Add<WardrobeRandomizeAtoms>();
  for (const char* name : {"Hair", "Top", "Shoes"}) {
    atoms.atomsList.push_back(&Assets::Make<SharedInt>(name));
    // -1 can't be drawn, so it marks an atom that was left alone.
    atoms.atomsList.back()->Set(-1);
  }
  // The first number is a limit that is itself never drawn, the second the chance. Shoes has no
  // entry, so there is nothing to draw for it.
  atoms.randomMaxValues = {{5, 1}, {3, -1}};
  for (int i = 0; i < 20; ++i) {
    atoms.RandomizeValues();
    EXPECT_THAT(atoms.atomsList[0]->Get(), ::testing::AllOf(::testing::Ge(0), ::testing::Lt(5)));
  }
  EXPECT_EQ(atoms.atomsList[1]->Get(), -1) << "no chance";
  EXPECT_EQ(atoms.atomsList[2]->Get(), -1) << "nothing to draw";
}

TEST_F(VariantSelectorTest, MakesAButtonForEachVariant) {
  RegisterUiTypes();
  auto& button = world.Add<Button>("Choice");
  // The template stays hidden, but its copies have to be switched on, or Shown would leave them
  // out.
  button.Owner().SetActive(false);
  button.Owner().Add<Label>();
  auto& hair = Assets::Make<SharedInt>("Hair");
  auto& ui = world.Add<VariantsSelectorUI>();
  ui.selector = &With({"A", "B", "C"});
  ui.buttonPrefab = &button;
  ui.variantIntVariable = &hair;
  world.Frames();
  EXPECT_EQ(Shown(ui), "Choice 0Choice 1Choice 2");
  const SceneObject& last = ui.GetTransform().Children()[2]->Owner();
  EXPECT_EQ(last.Get<Label>()->text, "2");
  last.Get<Button>()->OnClick.Raise();
  EXPECT_EQ(hair.Get(), 2);
}

TEST_F(VariantSelectorTest, DressesACharacterAsSettingsSay) {
  auto& settings = Assets::Make<ScriptableSettings>("Guest");
  auto& hair = Assets::Make<SharedInt>("GuestHair");
  hair.Set(2);
  // The second Hair has no variable. It must not displace the first, whose value 2 leads to C.
  settings.settings = {{"Hair", &hair}, {"Hair", nullptr}};
  auto& character = world.Add<CharacterCustomization>("Guest");
  auto& selector = With({"A", "B", "C"});
  character.characterSet = &settings;
  // Both modules steer the same selector. Shoes has no setting and is passed over with a line in
  // the log, and Hair is still applied after it.
  character.characterModules = {{"Shoes", &selector}, {"Hair", &selector}};
  world.Frames();
  EXPECT_EQ(Shown(selector), "C");
  EXPECT_THAT(
      world.lines.Texts(),
      ElementsAre("Cannot read setting for Shoes from Guest (ScriptableSettings)",
                  "Guest body variants has been set", "CharacterCustomization Initialized"));
  character.SelectVariant("Hair", 1);
  EXPECT_EQ(Shown(selector), "B");
  character.SelectVariant("Hat", 1);
  EXPECT_EQ(world.lines.Texts().back(), "Couldn't find character module for Hat");
}

}  // namespace
}  // namespace zevrin::avatar
