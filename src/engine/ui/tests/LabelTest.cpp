/*
 * Checks how a label lays out its text: line breaks, markup, links, fonts, and scripts that run
 * from the right or join their letters. A test sets the text and perhaps the width, then reads
 * Layout(), which gives lines, glyphs and strokes. Glyphs are numbered in the order of the text,
 * and their pen positions tell where they are seen. So the order of reading and the order on the
 * screen can be compared.
 */
#include "engine/ui/Label.h"

#include "engine/text/Direction.h"
#include "engine/text/Texts.h"
#include "engine/ui/SystemFonts.h"
#include "engine/ui/tests/UiTest.h"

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
        // Holds characters of up to 16 bits, which is enough for the texts whose lines are
        // compared here.
        text += ToUtf8(std::u16string(1, char16_t(label.Layout().glyphs[i].character)));
      }
      // For a line of blanks nothing is found, and npos + 1 is 0, which gives an empty string.
      lines.push_back(text.substr(0, text.find_last_not_of(" \n") + 1));
    }
    return lines;
  }

  Label& label = world.Add<Label>();
};

TEST_F(LabelTest, BreaksLinesAtBlanksElseWhereItMust) {
  label.text = "one two";
  // Exactly as wide as the text, which must still fit on one line.
  label.GetRect().SetWidth(label.PreferredWidth());
  EXPECT_THAT(Lines(), ElementsAre("one two"));
  label.text = "one two three\n\nfour ";
  EXPECT_THAT(Lines(), ElementsAre("one two", "three", "", "four"));
  // The long word has no blank, so it is broken between letters at the same width. The line break
  // at the end opens an empty line.
  label.text = "one<br>incomprehensible\n";
  EXPECT_THAT(Lines(), ElementsAre("one", "incomp", "rehensi", "ble", ""));
  label.wraps = false;
  EXPECT_THAT(Lines(), ElementsAre("one", "incomprehensible", ""));
}

TEST_F(LabelTest, MarkupSaysHowCharactersLookAndOtherTagsAreShown) {
  label.wraps = false;
  // Glyphs 0 and 1 are the coloured and struck "12", 2 is the bold 9, 3 the x at twice the size, 4
  // the red r. From 5 on come the tags that mean nothing here and stay as text.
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
  // Points count from the label's middle, so the lower right corner is (200, -50). The first point
  // is in "here", the second above the line, the third in "see".
  EXPECT_EQ(label.LinkAt({195, -45}), "https://a.b/?c=d");
  EXPECT_EQ(label.LinkAt({195, 0}), std::nullopt);
  EXPECT_EQ(label.LinkAt({200 - label.PreferredWidth() + 1, -45}), std::nullopt);
}

TEST_F(LabelTest, AFontMeasuresWhatItDraws) {
  const Font& font = Font::Default();
  for (const bool bold : {false, true}) {
    const GlyphPicture picture = font.Draw(U'Ж', bold, 100);
    // The advance is for size 1, hence times 100. The ink may be narrower or wider than the
    // advance, so there is some room.
    EXPECT_NEAR(static_cast<float>(picture.width), font.Advance(U'Ж', bold) * 100, 15);
    EXPECT_NEAR(picture.height, 73, 3);
    EXPECT_EQ(picture.coverage.size(), std::size_t(picture.width * picture.height));
  }
  EXPECT_TRUE(font.Draw(U' ', false, 20).coverage.empty());
}

TEST_F(LabelTest, CharactersThatTheFontLacksComeFromTheSystem) {
  const Font& font = Font::Default();
  // A code point that stands for no character gives the picture for missing ones, which the others
  // must differ from.
  const GlyphPicture box = font.Draw(char32_t{0x10FFFF}, false, 40);
  for (const char32_t character : U"你กहשع🎉ক") {
    // The loop over the literal also meets its closing zero.
    if (character == 0) continue;
    const GlyphPicture picture = font.Draw(character, false, 40);
    EXPECT_FALSE(picture.coverage.empty()) << std::uint32_t{character};
    EXPECT_NE(picture.coverage, box.coverage) << std::uint32_t{character};
    EXPECT_GT(font.Advance(character, true), 0) << std::uint32_t{character};
  }
  EXPECT_EQ(SystemFonts::With(U'一'), SystemFonts::With(U'字'))
      << "typefaces of other scripts have the first, too";
}

TEST_F(LabelTest, ScriptsRunInTheirDirectionWithinALine) {
  label.wraps = false;
  const auto seen = [this](const std::string& text) {
    label.text = text;
    auto glyphs = label.Layout().glyphs;
    // Drops what takes no room, then sorts by position, so the result reads as seen from left to
    // right.
    std::erase_if(glyphs, [](const auto& glyph) { return glyph.advance == 0; });
    std::ranges::stable_sort(glyphs, {}, [](const auto& glyph) { return glyph.pen.x; });
    std::u16string characters;
    for (const auto& glyph : glyphs) characters += static_cast<char16_t>(glyph.character);
    return ToUtf8(characters);
  };
  EXPECT_EQ(seen("ab אבג (12) <s>ד</s>"), "ab ד )12( גבא");
  ASSERT_EQ(label.Layout().strokes.size(), 1u);
  EXPECT_EQ(label.Layout().strokes[0].area.x, label.Layout().glyphs.back().pen.x);
  // The line starts with Hebrew and so runs from the right; its last blank is seen at the far
  // left.
  EXPECT_EQ(seen("אב ab "), " ab בא");
  const auto& first = label.Layout().glyphs[0];
  EXPECT_EQ(first.pen.x + first.advance, label.Layout().lines[0].left + label.PreferredWidth())
      << "the blank at its end takes no room";

  // Characters that force a direction are in the text but must not turn what follows them.
  EXPECT_EQ(seen("\u202E\u202Bab: cd א"), "ab: cd א") << "nobody turns others round";
  // Each wrapped part runs its own way and doesn't decide the direction of the line, so number and
  // "ab" stay in order from left to right.
  EXPECT_EQ(seen(WithOwnDirection("אב") + ": 12 " + WithOwnDirection("גד!") + " ab"),
            "בא: 12 !דג ab");
  EXPECT_EQ(WithOwnDirection("Ann, Аня"), "Ann, Аня");
}

TEST_F(LabelTest, LinesFromTheRightBeginBelowEachOther) {
  // The right edge of a line's first glyph, which is where a line from the right begins.
  const auto begins = [this](std::size_t line) {
    const auto& first = label.Layout().glyphs[label.Layout().lines[line].first];
    return first.pen.x + first.advance;
  };
  label.text = "אבגדה ו\nאב";
  for (const auto alignment : {Alignment::UpperLeft, Alignment::UpperRight}) {
    label.alignment = alignment;
    EXPECT_NEAR(begins(0), begins(1), 0.001);
  }
  // The alignment places the block of lines: with one line at the left, the last letter touches
  // the left edge.
  label.text = "אב";
  label.alignment = Alignment::UpperLeft;
  EXPECT_FLOAT_EQ(label.Layout().glyphs[1].pen.x, label.GetRect().LocalRect().x);
}

TEST_F(LabelTest, CharactersJoinAndStack) {
  label.wraps = false;
  const auto pictures = [this](const std::string& text) {
    label.text = text;
    std::vector<char32_t> pictures;
    for (const auto& glyph : label.Layout().Pictures()) pictures.push_back(glyph.character);
    return pictures;
  };
  // A letter between or beside others has other shapes than alone, so none of the three may be the
  // lone one.
  const auto alone = pictures("ب"), joined = pictures("ببب");
  ASSERT_EQ(joined.size(), 3u);
  EXPECT_THAT(joined, ::testing::Not(::testing::Contains(alone[0])));
  EXPECT_FALSE(Font::Default().Draw(joined[0], false, 40).coverage.empty());

  EXPECT_EQ(pictures("कि")[1], pictures("क")[0]) << "this vowel stands before its consonant";
  // Vowel and tone mark stand above the consonant and take no width of their own.
  pictures("ที่");
  EXPECT_EQ(label.Layout().glyphs[1].advance, 0);
  EXPECT_EQ(label.Layout().glyphs[2].advance, 0);
  EXPECT_THAT(pictures("ab\u4F60"), ElementsAre('a', 'b', ::testing::_))
      << "plain letters look the same beside others";

  const auto width = [this](const std::string& text) {
    label.text = text;
    return label.PreferredWidth();
  };
  // The second character changes the colour of the thumb and must not add a picture, whichever way
  // the line runs.
  for (const std::string before : {"", "א "}) {
    EXPECT_EQ(width(before + "👍🏽"), width(before + "👍"))
        << "there is no patch of colour beside it";
  }

  // Ten thousand accents on one letter must not become as many pictures.
  std::string tower = "a";
  for (int i = 0; i < 10'000; ++i) tower += "\u0301";
  EXPECT_LT(pictures(tower + "b").size(), 12u);
}

TEST_F(LabelTest, LinesEndWhereTheirScriptAllowsIt) {
  // The width is measured with the line as the text, so that has to be set first and the real text
  // last.
  const auto linesAsWideAs = [this](const std::string& text, const std::string& line) {
    label.text = line;
    label.GetRect().SetWidth(label.PreferredWidth());
    label.text = text;
    return Lines();
  };
  // There is room for 界, but the full stop may not begin a line, so 界 goes down with it.
  EXPECT_THAT(linesAsWideAs("hi 你好世界。", "hi 你好世界"), ElementsAre("hi 你好世", "界。"));
  // Thai has no blanks between words. Part of the second word would fit, yet the line ends where
  // the first one does.
  EXPECT_THAT(linesAsWideAs("สวัสดีชาวโลก", "สวัสดีชา"), ElementsAre("สวัสดี", "ชาวโลก"));
}

}  // namespace
}  // namespace engine
