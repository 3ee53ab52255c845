/*
 * Tests that numbers are written briefly, read back to the same value and refused when the text is
 * not wholly a number of the wanted type. Flags and named enumeration values are tested the same
 * way.
 */
#include "engine/text/Numbers.h"

#include <gmock/gmock.h>

#include "engine/text/Enumeration.h"

namespace engine {
namespace {

// The gap between 0 and 5 leaves values without a name, such as 3 below.
enum class Mood { Calm, Glad = 5 };
BOOST_DESCRIBE_ENUM(Mood, Calm, Glad)

TEST(Numbers, AreWrittenShortAndReadBack) {
  // Pairs on both sides of each limit: 0.0001 and 1e14 are plain, 0.00001 and 1e15 have an
  // exponent.
  const std::pair<double, const char*> cases[] = {
      {15, "15"},         {0.1, "0.1"},          {-1234.5, "-1234.5"},
      {0.0001, "0.0001"}, {0.00001, "1E-05"},    {1e14, "100000000000000"},
      {1e15, "1E+15"},    {1.5e300, "1.5E+300"}, {1234567890123456, "1234567890123456"},
      {-0.0, "0"},        {NAN, "NaN"},          {-INFINITY, "-Infinity"}};
  for (const auto& [value, text] : cases) {
    EXPECT_EQ(ToText(value), text);
    // The reader refuses "NaN" and "-Infinity".
    if (!std::isfinite(value)) continue;
    EXPECT_EQ(ParseNumber<double>(text), value);
  }
  EXPECT_EQ(ToText(0.1f), "0.1");
  // Eight digits and exponent 7, so no zeros are needed and it stays plain; 1e7 has one digit and
  // passes the usual seven.
  EXPECT_EQ(ToText(16777216.f), "16777216");
  EXPECT_EQ(ToText(1e7f), "1E+07");
  EXPECT_EQ(ToText(true), "True");
  // A small integer is a number here, not the character A.
  EXPECT_EQ(ToText(std::uint8_t{65}), "65");
}

TEST(Numbers, AreReadOnlyFromWholeTextsThatFit) {
  EXPECT_EQ(ParseNumber<int>(" +12\n"), 12);
  EXPECT_EQ(ParseNumber<int>("-2147483648"), INT32_MIN);
  EXPECT_EQ(ParseNumber<float>(".5"), 0.5f);
  for (const auto* bad :
       {"", " ", "12.0", "2147483648", "1 2", "0x10", "+-1", "--1", "1,000", "e5"}) {
    EXPECT_EQ(ParseNumber<int>(bad), std::nullopt) << bad;
  }
  for (const auto* bad : {"nan", "inf", "1e", "1,5", "-", "+."}) {
    EXPECT_EQ(ParseNumber<double>(bad), std::nullopt) << bad;
  }
  EXPECT_EQ(ParseNumber<unsigned>("-1"), std::nullopt);
  EXPECT_EQ(ParseFlag(" tRUE"), true);
  EXPECT_EQ(ParseFlag("False"), false);
  EXPECT_EQ(ParseFlag("1"), std::nullopt);
}

TEST(Enumerations, HaveNames) {
  EXPECT_EQ(ToText(Mood::Glad), "Glad");
  EXPECT_EQ(ToText(static_cast<Mood>(3)), "3");
  EXPECT_EQ(ParseEnum<Mood>("Glad"), Mood::Glad);
  EXPECT_EQ(ParseEnum<Mood>("5"), Mood::Glad);
  EXPECT_EQ(ParseEnum<Mood>("glad"), std::nullopt);
}

}  // namespace
}  // namespace engine
