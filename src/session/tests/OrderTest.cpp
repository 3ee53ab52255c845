#include "session/Transaction.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using testing::ElementsAre;

class OrderByForm : public TransactionRequest<ZevResponse<int>> {
  std::string CreateUrl() override { return ApiUrl("/api/v1/buy"); }
  const char* SuccessKey() const override { return ui::AppConstants::Done; }
};

class OrderByHand : public SingleTransaction {
 public:
  void Send() {
    if (MayStart()) Start(BearerPost(ApiUrl("/api/v1/buy"), {}));
  }

 private:
  void Succeed(const engine::WebRequest&) override {}
  const char* SuccessKey() const override { return ui::AppConstants::Done; }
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

TYPED_TEST(OrderTest, ThatIsUnderWayAtTheEndIsToldAtTheNextStart) {
  this->Buy();
  Order::KeepUnheard();
  for (int i = 0; i < 2; ++i) ZevConfig::SetProfile(*ZevConfig::userProfile());
  EXPECT_THAT(this->heard.lines, ElementsAre("toast unheard"));
}

}  // namespace
}  // namespace zevrin::session
