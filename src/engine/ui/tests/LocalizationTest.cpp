/*
 * Follows a label and a number format through several languages. A change of language, entry or
 * arguments renews the label's text and is heard through OnUpdate. The selected language outlasts
 * a test, so each one selects the first again at its end.
 */
#include "engine/platform/Locales.h"
#include "engine/text/Format.h"
#include "engine/ui/Label.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/tests/UiTest.h"

namespace engine {
namespace {

using ::testing::ElementsAre;

TEST_F(UiTest, ALabelSpeaksTheSelectedLanguage) {
  Assets::AddFolder(TEST_ASSETS);
  ASSERT_TRUE(Locales::WhenReady().IsDone());
  auto& text = Put<Label>().Owner().Add<LocalizedText>();
  const auto& label = *text.Owner().Get<Label>();
  auto& heard = world.Add<Heard<std::string>>();
  text.OnUpdate.Add(&heard, &Heard<std::string>::Hear);

  text.SetText({Assets::Load<StringTable>("texts/Toasts"), "Plots", {"7"}});
  EXPECT_EQ(label.text, "7 plots");
  EXPECT_EQ(Locales::All()[1].Identifier(), "German(de)");
  Locales::Select(Locales::All()[1]);
  EXPECT_EQ(label.text, "7 Grundstücke");
  // The arguments also decide between singular and plural.
  text.SetArguments({"1"});
  text.SetArguments({"8"});
  text.SetEntry("Failed");
  // An entry that the table lacks is shown by its own name and leaves a warning.
  text.SetEntry("Unknown");
  EXPECT_THAT(heard.values, ElementsAre("7 plots", "7 Grundstücke", "1 Grundstück", "8 Grundstücke",
                                        "Failed", "Unknown"));
  EXPECT_THROW(Locales::Select({"fr", "French"}), std::invalid_argument);
  Locales::Select(Locales::All()[4]);
  text.SetEntry("Plots");
  text.SetArguments({"1"});
  // Set twice but warned of once. Turkish lacks the form for one, so the label falls back to
  // English.
  text.SetArguments({"1"});
  EXPECT_EQ(label.text, "1 plot");
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning),
              ElementsAre(testing::HasSubstr("there is no entry \"Unknown\""),
                          "\"Plots (1)\" has no Turkish translation"));
  Locales::Select(Locales::All()[0]);
}

TEST_F(UiTest, NumbersAndDatesFollowTheLanguage) {
  // Set before any language is selected: German replaces this culture, hence the comma, and the
  // first language brings it back.
  Culture::SetCurrent("en-GB");
  Locales::Select(Locales::All()[1]);
  EXPECT_EQ(Format(Culture::Current(), "{0:F1}", 6.4), "6,4");
  Locales::Select(Locales::All()[0]);
  EXPECT_EQ(Culture::Current().name, "en-GB") << "as the device writes them";
}

}  // namespace
}  // namespace engine
