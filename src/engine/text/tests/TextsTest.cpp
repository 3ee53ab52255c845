/*
 * Tests the text helpers: splitting, units and letter case, then patterns, encodings, hashes,
 * signatures and random identifiers. The cases favour the edges, such as empty texts, characters
 * outside the basic plane and malformed input. Hashes are compared with published digests, while
 * signatures and identifiers are tested by their properties.
 */
#include "engine/text/Texts.h"

#include <gmock/gmock.h>

#include "engine/text/Culture.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/text/NearestName.h"
#include "engine/text/Pattern.h"
#include "engine/text/Signature.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(NearestName, IsNotSoughtForEachOfThousandsOfMistakes) {
  const std::vector<std::string> names{"Timer"};
  EXPECT_EQ(NearestName("Timr", names), "Timer");
  // Uses up the guesses allowed; after that the answer is empty until GuessAnew, even for a name
  // that was found before.
  for (int i = 0; i < 1000; ++i) NearestName("Timr", names);
  EXPECT_EQ(NearestName("Timr", names), "");
  GuessAnew();
  EXPECT_EQ(NearestName("Timr", names), "Timer") << "the next file has its own";
}

TEST(Texts, SplitAndReplaceKeepEmptyParts) {
  EXPECT_THAT(Split(",a,,b,", ","), ElementsAre("", "a", "", "b", ""));
  EXPECT_THAT(Split("", ","), ElementsAre(""));
  // An empty separator splits nothing.
  EXPECT_THAT(Split("ab", ""), ElementsAre("ab"));
  EXPECT_EQ(Join({"a", "", "b"}, "/"), "a//b");
  EXPECT_EQ(Replace("a..b.", ".", ", "), "a, , b, ");
  EXPECT_EQ(Trim(" \t\n a b \r"), "a b");
}

TEST(Texts, CountTheUnitsThatPeopleSee) {
  // Five units, for the emoji takes two. Units 0 to 2 end in its first half and unit 3 is its
  // second, so both cuts below drop the half.
  const std::string name = "Ян😀ß";
  EXPECT_EQ(LengthInUnits(name), 5u);
  EXPECT_EQ(PartInUnits(name, 0, 2), "Ян");
  EXPECT_EQ(PartInUnits(name, 0, 3), "Ян") << "half a character is left out";
  EXPECT_EQ(PartInUnits(name, 3), "ß");
  EXPECT_EQ(PartInUnits(name, 9), "");
  EXPECT_EQ(ToUtf8(ToUtf16(name)), name);
  EXPECT_EQ(ToUtf32(name)[2], U'😀');
  // 0xFF never occurs in UTF-8, and 0xC3 lacks the byte that must follow it; each gives one
  // replacement character.
  EXPECT_EQ(ToValidUtf8("a\xff\xc3"), "a\ufffd\ufffd");
}

TEST(Texts, ChangeCaseByTheRulesOfALanguage) {
  // The sharp s becomes two letters, so a text can grow in upper case.
  EXPECT_EQ(ToUpper("straße, жук, i"), "STRASSE, ЖУК, I");
  EXPECT_EQ(ToUpper("i", Culture::Of("tr")), "İ");
  EXPECT_EQ(WithUpperFirst("élan vital", Culture::Of("de")), "Élan vital");
  EXPECT_EQ(WithUpperFirst("", Culture::Of("de")), "");
  EXPECT_TRUE(EqualIgnoringCase("Жук", "жУК"));
  // The Arabic three is a decimal digit; one half is a number but no digit.
  EXPECT_TRUE(IsUpper(U'Ж') && IsLower(U'é') && IsDigit(U'٣') && !IsDigit(U'½'));
}

TEST(Pattern, LooksAheadAndBehind) {
  // What a look-behind checks is not part of the match, so the # is missing.
  EXPECT_THAT(Pattern("(?<=#)\\d+").Each("1 #23 #4"),
              ElementsAre(ElementsAre("23"), ElementsAre("4")));
  // The whole match comes first, then both groups; the first took no part and is empty.
  EXPECT_THAT(*Pattern("(a)|(é+)").First("xéé"), ElementsAre("éé", "", "éé"));
  // The whole match is replaced, the name included, not just the group. The lazy .*? stops at the
  // first quote.
  EXPECT_EQ(Pattern("\"password\":\"(.*?)\"").Replace(R"({"password":"x","a":"b"})", "*"),
            R"({*,"a":"b"})");
  EXPECT_FALSE(Pattern("[a-z]+").MatchesAll("ab1"));
  EXPECT_TRUE(Pattern("[a-z]+", Pattern::Case::Ignored).MatchesAll("aB"));
  EXPECT_THROW(Pattern("("), std::invalid_argument);
}

TEST(Encoding, ThereAndBack) {
  EXPECT_EQ(PercentEncode("a b/ä~"), "a%20b%2F%C3%A4~");
  // Broken escapes such as %zz and a cut-off %4 stay as they are.
  EXPECT_EQ(PercentDecode("a%20b%2f%C3%A4%zz%4"), "a b/ä%zz%4");
  // Lengths from 0 to 4 cover each kind of padding. The explicit sizes keep the zero octets, at
  // which a plain literal would end.
  for (const std::string& octets : {std::string(), std::string("\0", 1), std::string("ab"),
                                    std::string("abc"), std::string("\xff\xfe\x00=", 4)}) {
    EXPECT_EQ(FromBase64(ToBase64(octets)), octets);
  }
  EXPECT_EQ(ToBase64("ab"), "YWI=");
  EXPECT_EQ(FromBase64(" YW\nI= "), "ab");
  for (const auto* bad : {"YWI", "YW*=", "====", "Y==="}) EXPECT_FALSE(FromBase64(bad)) << bad;
}

TEST(Hash, GivesTheKnownDigests) {
  EXPECT_EQ(ToHex(Md5("abc")), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(ToHex(Sha1("abc")), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(ToHex(Sha256("")), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
  EXPECT_EQ(ToHex(HmacSha256("key", "The quick brown fox jumps over the lazy dog")),
            "f7bc83f430538424b13298e6aa6fb143ef4d59a14946175997479dbc2d1a3cd8");
}

TEST(Signature, ShowsWhoHasSignedWhat) {
  const Signer ann("her secret"), eve("another");
  const std::string signature = ann.Sign("from Ann");
  // A second Signer from the same secret has the same key.
  EXPECT_TRUE(IsSigned("from Ann", signature, Signer("her secret").PublicKey()));
  EXPECT_FALSE(IsSigned("from Eve", signature, ann.PublicKey()));
  EXPECT_FALSE(IsSigned("from Ann", signature, eve.PublicKey()));
  // Wrong lengths must give false, not throw.
  for (const auto* bad : {"", "short"}) {
    EXPECT_FALSE(IsSigned("from Ann", bad, ann.PublicKey()));
    EXPECT_FALSE(IsSigned("from Ann", signature, bad));
  }
}

TEST(Guid, IsNewEachTime) {
  // The fixed 4 is the version of a random GUID, and [89ab] holds its variant bits.
  const Pattern form("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}");
  EXPECT_TRUE(form.MatchesAll(NewGuid()));
  EXPECT_EQ(NewGuidDigits().size(), 32u);
  EXPECT_NE(NewGuid(), NewGuid());
  // The bound itself is excluded; with three possible values, a hundred draws would very likely
  // show it.
  for (int i = 0; i < 100; ++i) EXPECT_LT(SecureRandom(3), 3u);
}

}  // namespace
}  // namespace engine
