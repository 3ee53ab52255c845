/*
 * Checks that an order is sent once and its outcome told, whatever happens to its screen, its
 * person or the program meanwhile. The typed tests run for two kinds of request that share an
 * address and their texts, so both have to behave alike. Buy sends one and then holds the answers
 * back; toasts gather in heard. The last two tests use Order directly, and look at the files it
 * keeps and the doubt it leaves.
 */
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/scene/Foreign.h"
#include "session/Transaction.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using testing::ElementsAre;

class OrderByForm : public TransactionRequest<ZevResponse<int>> {
 public:
  std::function<void()> whenDone = [] {};

 private:
  std::string CreateUrl() override { return ApiUrl("/api/v1/buy"); }
  void OnSuccessCallback(const ZevResponse<int>&) override { whenDone(); }
  const char* SuccessKey() const override { return ui::AppConstants::Done; }
  // A refusal proves nothing about an earlier try whose outcome is unknown, so the text depends on
  // whether that one may have gone through.
  const char* RefusalKey() const override { return MayBeDone() ? "perhaps" : "refused"; }
};

class OrderByHand : public SingleTransaction {
 public:
  std::function<void()> whenDone = [] {};
  void Send() {
    // MayStart comes first, as it is what stops a second order while one is under way.
    // SpacesMay::Send lets the order out while a stranger's space is acting, which one test below
    // needs.
    if (MayStart()) Start(BearerPost(ApiUrl("/api/v1/buy"), {}, SpacesMay::Send));
  }

 private:
  void Succeed(const engine::WebRequest&) override { whenDone(); }
  const char* SuccessKey() const override { return ui::AppConstants::Done; }
  const char* RefusalKey() const override { return MayBeDone() ? "perhaps" : "refused"; }
};

template <class Request>
struct OrderTest : SessionTest {
  OrderTest() {
    TellToasts(heard);
    web.Answer("POST /api/v1/buy", R"({"data": 1})");
    ZevConfig::SetProfile({.user_id = 1, .email = "ada@home.test"});
  }
  /// On a screen of its own.
  engine::SceneObject& Buy() {
    auto& request = world.Add<Request>();
    request.Send();
    web.paused = true;
    world.Seconds(1);  // or the next would be a double-click
    return request.Owner();
  }

  Heard& heard = world.Add<Heard>();
};

using Ways = testing::Types<OrderByForm, OrderByHand>;
TYPED_TEST_SUITE(OrderTest, Ways);

TYPED_TEST(OrderTest, IsUnderWayWhateverBecomesOfItsScreen) {
  // The order outlives its screen: the second Buy sends nothing and is told so.
  engine::DestroyNow(&this->Buy());
  this->Buy();
  EXPECT_THAT(this->heard.lines, ElementsAre("toast underway"));
  this->web.paused = false;
  this->world.Frames(3);
  EXPECT_THAT(this->heard.lines, ElementsAre("toast underway", "toast done"));
  EXPECT_EQ(this->Asked("/buy"), 1);
  this->Buy();
  EXPECT_EQ(this->Asked("/buy"), 2);
}

TYPED_TEST(OrderTest, WhoHearsThatItIsDoneMayHaveAnotherComponentOrderTheSame) {
  auto& first = this->world.template Add<TypeParam>();
  auto& second = this->world.template Add<TypeParam>();
  // The second order is sent from inside the first one's callback, so the first must be settled
  // before whenDone is called, or the second would be refused as under way.
  first.whenDone = [&] { second.Send(); };
  first.Send();
  this->world.Frames(4);
  EXPECT_EQ(this->Asked("/buy"), 2);
  EXPECT_THAT(this->heard.lines, ElementsAre());
}

TYPED_TEST(OrderTest, ThatASpaceHasBegunIsToldInTheNextOneAndOnlyToHim) {
  const auto signIn = [](int person) {
    Asker::Leave();
    ZevConfig::SetProfile({.user_id = person, .email = "of-" + std::to_string(person)});
    ZevConfig::ZevAuthorizationToken = "token";
  };
  this->web.Answer("GET /api/v1/user/balance", R"({"data": {"balance": {"balance": "20"}}})");
  // After a lost connection nobody knows whether the order went through, so the toast must not
  // call it refused.
  const std::pair<engine::HttpResponse, std::string> answers[] = {
      {R"({"data": 1})", "toast done"}, {engine::HttpResponse::HangUp(), "toast perhapsdone"}};
  for (const auto& [answer, toast] : answers) {
    signIn(1);
    this->web.Answer("POST /api/v1/buy", answer);
    {
      const engine::Acting space(engine::Actor::Stranger);
      auto& shop = this->Buy();
      EXPECT_TRUE(engine::Foreign::Is(shop));
      engine::DestroyNow(&shop);
    }
    // The answer arrives while somebody else is signed in. He hears nothing, and the toast waits
    // until the first person is back.
    signIn(2);
    this->web.paused = false;
    this->world.Frames(3);
    EXPECT_THAT(this->heard.lines, ElementsAre());
    signIn(1);
    this->world.Frames(4);
    EXPECT_THAT(std::exchange(this->heard.lines, {}), ElementsAre(toast));
  }
}

TYPED_TEST(OrderTest, IsUnderWayThoughNothingCanBeSaved) {
  // A file takes the place of the folder, so saving fails and the order has to be remembered in
  // memory.
  engine::WriteFile(engine::Folders::Persistent() + "/orders", "no folder");
  engine::DestroyNow(&this->Buy());
  this->Buy();
  EXPECT_THAT(this->heard.lines, ElementsAre("toast underway"));
}

TYPED_TEST(OrderTest, IsUnderWayInHisOtherWindows) {
  // This must be the name under which the request keeps its order, or the Order made here would
  // not stand in its way.
  const auto what = engine::NameOf(typeid(TypeParam)) + ' ';
  {
    const Order elsewhere(what);
    // Setting the profile again must not report the order as unheard while the other window still
    // holds it.
    ZevConfig::SetProfile(*ZevConfig::userProfile());
    this->Buy();
    EXPECT_THAT(this->heard.lines, ElementsAre("toast underway"));
    elsewhere.Settle(Outcome::Done);
  }
  { const Order thatHasNoAnswer(what); }
  // The last Order ended without being settled, so this call brings up the news of it. Of the
  // three Buy calls just one reaches the backend.
  this->Buy();
  EXPECT_THAT(this->heard.lines, ElementsAre("toast underway", "toast unheard"));
  this->Buy();
  EXPECT_EQ(this->Asked("/buy"), 1);
}

TYPED_TEST(OrderTest, ThatIsUnderWayWhenTheProgramDiesIsToldOnceAtTheNextStart) {
  this->Buy();
  // Stands for the program's end: the requests that live on this object go without an answer.
  engine::DestroyNow(engine::Scenes::FindObject("Lasting requests"));
  for (int i = 0; i < 2; ++i) ZevConfig::SetProfile(*ZevConfig::userProfile());
  EXPECT_THAT(this->heard.lines, ElementsAre("toast unheard"));

  this->web.paused = false;
  // The order above is still in doubt, so the first 409 gives "perhaps". The success ends the
  // doubt, and the second 409 is a plain "refused".
  const std::pair<engine::HttpResponse, std::string> answers[] = {
      {409, "perhaps"}, {R"({"data": 1})", "done"}, {409, "refused"}};
  for (const auto& [answer, toast] : answers) {
    this->web.Answer("POST /api/v1/buy", answer);
    this->heard.lines.clear();
    engine::DestroyNow(&this->Buy());
    this->web.paused = false;
    this->world.Frames(3);
    EXPECT_THAT(this->heard.lines, ElementsAre("toast " + toast));
  }
}

using LateOrderTest = SessionTest;

TEST_F(LateOrderTest, LeavesTheNextOneUnderWay) {
  const auto files = [] {
    std::vector<std::string> names;
    for (const auto& each :
         std::filesystem::directory_iterator(engine::Folders::Persistent() + "/orders")) {
      if (each.path().extension() != ".doubt") names.push_back(each.path());
    }
    return names.size();
  };
  Order first("cart");
  first.AwaitHim();
  ASSERT_TRUE(Order::TellOfUnheard("cart")) << "his other window does, and he orders again there";
  const Order next("cart");
  // Whatever comes late for the first order, the file of the next one stays: the count is 1 after
  // each outcome and falls to 0 once next is settled.
  for (const auto outcome : {Outcome::Refused, Outcome::Unknown, Outcome::Done}) {
    first.Settle(outcome);
    EXPECT_EQ(files(), 1u);
  }
  next.Settle(Outcome::Done);
  EXPECT_EQ(files(), 0u);
}

TEST_F(LateOrderTest, EndsNoDoubtButItsOwn) {
  Order first("cart");
  first.AwaitHim();
  ASSERT_TRUE(Order::TellOfUnheard("cart"));
  {
    const Order next("cart");
    next.Settle(Outcome::Unknown);
  }
  // The doubt about "cart" comes from next, so the first order's success can't lift it. For "card"
  // there is no other order, and its own late success does.
  first.Settle(Outcome::Done);
  EXPECT_TRUE(Order::MayBeDone("cart"));

  Order alone("card");
  alone.AwaitHim();
  ASSERT_TRUE(Order::TellOfUnheard("card"));
  alone.Settle(Outcome::Done);
  EXPECT_FALSE(Order::MayBeDone("card"));
}

}  // namespace
}  // namespace zevrin::session
