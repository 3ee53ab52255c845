#include "engine/ui/Label.h"

#include "engine/ui/tests/UiTest.h"

// It keeps its settings by offsets, which the search for leaks doesn't follow.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libfontconfig";
}

namespace engine {
namespace {

using ::testing::ElementsAre;

struct LabelTest : UiTest {
  /// The lines as they are to be read, without the blanks at their ends.
  std::vector<std::string> Lines() const {
    std::vector<std::string> lines;
    for (const auto& line : label.Layout().lines) {
      std::string text;
      for (std::size_t i = line.first; i < line.end; ++i) {
        text += static_cast<char>(label.Layout().glyphs[i].character);
      }
      lines.push_back(text.substr(0, text.find_last_not_of(" \n") + 1));
    }
    return lines;
  }

  Label& label = world.Add<Label>();
};

TEST_F(LabelTest, BreaksLinesAtBlanksElseWhereItMust) {
  label.text = "one two";
  label.GetRect().SetWidth(label.PreferredWidth());
  EXPECT_THAT(Lines(), ElementsAre("one two"));
  label.text = "one two three\n\nfour ";
  EXPECT_THAT(Lines(), ElementsAre("one two", "three", "", "four"));
  label.text = "one<br>incomprehensible\n";
  EXPECT_THAT(Lines(), ElementsAre("one", "incomp", "rehensi", "ble", ""));
  label.wraps = false;
  EXPECT_THAT(Lines(), ElementsAre("one", "incomprehensible", ""));
}

TEST_F(LabelTest, MarkupSaysHowCharactersLookAndOtherTagsAreShown) {
  label.wraps = false;
  label.text =
      "<color=#f86132><s>12</s></color><b>9</b><size=200%>x</size><color=red>r</color>"
      "<a><color=odd>1 < 2";
  const auto& layout = label.Layout();
  const auto& glyphs = layout.glyphs;
  EXPECT_THAT(Lines(), ElementsAre("129xr<a><color=odd>1 < 2"));
  EXPECT_EQ(glyphs[0].color, ParseColor("#f86132"));
  ASSERT_EQ(layout.strokes.size(), 1u);
  EXPECT_FLOAT_EQ(layout.strokes[0].area.width, glyphs[0].advance + glyphs[1].advance);
  EXPECT_FALSE(glyphs[0].bold);
  EXPECT_TRUE(glyphs[2].bold);
  EXPECT_GT(glyphs[2].advance, glyphs[0].advance);
  EXPECT_EQ(glyphs[3].size, 28);
  EXPECT_EQ(glyphs[4].color, Color::red);
  EXPECT_EQ(glyphs[5].color, std::nullopt);
  label.hasMarkup = false;
  EXPECT_EQ(label.Layout().glyphs[0].character, U'<');
}

TEST_F(LabelTest, FindsTheLinkUnderAPointOnTheScreen) {
  label.text = "see <link=\"https://a.b/?c=d\">here</link>";
  label.wraps = false;
  label.alignment = Alignment::LowerRight;
  label.GetRect().SetSizeDelta({400, 100});
  EXPECT_EQ(label.LinkAt({195, -45}), "https://a.b/?c=d");
  EXPECT_EQ(label.LinkAt({195, 0}), std::nullopt);
  EXPECT_EQ(label.LinkAt({200 - label.PreferredWidth() + 1, -45}), std::nullopt);
}

TEST_F(LabelTest, AFontMeasuresWhatItDraws) {
  const Font& font = Font::Default();
  for (const bool bold : {false, true}) {
    const GlyphPicture picture = font.Draw(U'Ж', bold, 100);
    EXPECT_NEAR(static_cast<float>(picture.width), font.Advance(U'Ж', bold) * 100, 15);
    EXPECT_NEAR(picture.height, 73, 3);
    EXPECT_EQ(picture.coverage.size(), std::size_t(picture.width * picture.height));
  }
  EXPECT_TRUE(font.Draw(U' ', false, 20).coverage.empty());
}

TEST_F(LabelTest, CharactersThatTheFontLacksComeFromTheSystem) {
  const Font& font = Font::Default();
  const GlyphPicture box = font.Draw(char32_t{0x10FFFF}, false, 40);
  for (const char32_t character : U"你กहשع🎉ক") {
    if (character == 0) continue;
    const GlyphPicture picture = font.Draw(character, false, 40);
    EXPECT_FALSE(picture.coverage.empty()) << std::uint32_t{character};
    EXPECT_NE(picture.coverage, box.coverage) << std::uint32_t{character};
    EXPECT_GT(font.Advance(character, true), 0) << std::uint32_t{character};
  }
}

}  // namespace
}  // namespace engine
