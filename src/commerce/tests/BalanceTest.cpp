/*
 * Checks how a balance is cut for display, and how the request component reports it through three
 * events. All three lead to one list of heard lines, so a test sees their order as well as their
 * text. Update asks, lets two frames pass for the answer and takes what was heard.
 */
#include "commerce/GetBalanceApiRequest.h"
#include "commerce/tests/CommerceTest.h"
#include "engine/text/Culture.h"

namespace zevrin::commerce {
namespace {

using engine::WebResult;
using testing::ElementsAre;
using testing::IsEmpty;

// Zeros at the end go first and only then is the rest cut to three decimals. So 1.050000 becomes
// 1.05 without dots, while 1234.567800 still has four decimals and ends in dots. Nothing is
// rounded.
TEST(Balance, IsShownWithoutZerosThatSayNothing) {
  const struct {
    const char* whole;
    const char* shown;
  } cases[] = {{"1.050000", "1.05"},           {"12.000000", "12"}, {"0.000000", "0"},
               {"1234.567800", "1234.567..."}, {"5.5", "5.5"},      {"100", "100"}};
  for (const auto& [whole, shown] : cases) {
    EXPECT_EQ(GetBalanceApiRequest::ParseBalance(whole, 3), shown);
  }
}

struct BalanceTest : CommerceTest {
  BalanceTest() {
    // The whole balance is written as a number, so the culture is fixed to get a point in it on
    // any machine.
    engine::Culture::SetCurrent("en-US");
    auto& heard = world.Add<Heard>();
    balance.onBalanceUpdate.Add(&heard, &Heard::Hear);
    balance.OnWholeBalanceUpdate.Add(&heard, &Heard::Hear);
    balance.OnError.Add(&heard, &Heard::Hear);
  }
  void Answer(const std::string& amount) {
    web.Answer("GET /api/v1/user/balance",
               R"({"data": {"balance": {"currency": "ZVN", "balance": ")" + amount + R"("}}})");
  }
  std::vector<std::string> Update() {
    balance.UpdateBalance();
    world.Frames(2);
    return Take();
  }

  GetBalanceApiRequest& balance = world.Add<GetBalanceApiRequest>();
};

TEST_F(BalanceTest, IsToldInShortAndAsAWhole) {
  Answer("1234.5678");
  EXPECT_THAT(Update(), ElementsAre("1234.567... ZVN", "1234.57 ZVN"));
  // The short text is told only when it has changed, the whole one after each answer. The whole
  // one is rounded, 1234.5678 to 1234.57, where the short one is cut.
  EXPECT_THAT(Update(), ElementsAre("1234.57 ZVN"));
  EXPECT_EQ(ToText(balance.balance()), "1234.5678");
  // Too large for a float to hold exactly, so a step through float would lose the last 1.
  Answer("20000001");
  EXPECT_THAT(Update(), ElementsAre("20000001 ZVN", "20000001.0 ZVN"));
  Answer("12.000000");
  EXPECT_THAT(Update(), ElementsAre("12 ZVN", "12.0 ZVN"));
}

TEST_F(BalanceTest, StaysWhenItCannotBeAskedFor) {
  Answer("12.5");
  Update();
  web.Answer("GET /api/v1/user/balance", 500);
  EXPECT_THAT(Update(), ElementsAre("HTTP/1.1 500 Internal Server Error", "toast notread"));
  web.Answer("GET /api/v1/user/balance", "<html>");
  // A page that isn't JSON is passed over in silence, and the old balance stays.
  EXPECT_THAT(Update(), IsEmpty());
  EXPECT_EQ(ToText(balance.balance()), "12.5");
  Answer("13");
  world.Seconds(6);
  EXPECT_THAT(Take(), ElementsAre("13 ZVN", "13.0 ZVN")) << "it is asked for again";
  session::ZevConfig::ZevAuthorizationToken = "";
  EXPECT_THAT(Update(), IsEmpty());
}

// A comma, a sign, an exponent or a blank makes the amount unreadable even where the culture would
// allow it, and so does empty text. The balance then falls to 0, unlike after a failed request.
TEST_F(BalanceTest, IsNoNumberWithAnythingButDigitsAndAPoint) {
  for (const char* amount : {"1,000.50", "-5", "1e3", " 5", ""}) {
    Answer(amount);
    EXPECT_THAT(Update(), ElementsAre("ERROR")) << amount;
    EXPECT_EQ(balance.balance(), 0);
  }
}

// The second question is put before the first is answered, and one pair of lines is heard, not
// two.
TEST_F(BalanceTest, OnlyTheLastOfTwoQuestionsCounts) {
  Answer("5");
  balance.UpdateBalance();
  EXPECT_THAT(Update(), ElementsAre("5 ZVN", "5.0 ZVN"));
}

}  // namespace
}  // namespace zevrin::commerce
