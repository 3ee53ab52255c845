#pragma once
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/web/Carrier.h"
#include "engine/web/Http.h"
#include "engine/web/Routes.h"

namespace engine {

/// Answers the web requests of a test from a table, without a network, in the frame after they were
/// sent. What the table does not know ends as a connection error.
///
///   FakeWeb web;
///   web.Answer("GET /api/profile", R"({"name": "Ada"})");
///   web.Answer("https://shop.test/orders/*", 404);
///   ...
///   EXPECT_EQ(web.Requests()[0].Form().Get("email"), "ada@home.test");
///
/// Of several, the one made last answers until it goes.
class FakeWeb final : private Carrier {
 public:
  FakeWeb();
  ~FakeWeb() override;

  /// For the patterns see Fits(). The one added last comes first.
  void Answer(std::string_view pattern, HttpHandler handler);
  void Answer(std::string_view pattern, HttpResponse response);

  /// All that was asked, in order.
  const std::vector<HttpRequest>& Requests() const { return requests_; }

  bool paused = false;      // requests wait meanwhile, and run into their time-outs
  std::string pausedAlone;  // a pattern: the others are answered all the same

 private:
  void Start(std::shared_ptr<Transfer> transfer) override;
  void Await(Transfer& transfer) override;
  void Wake() override {}
  static void AnswerNextFrame(std::shared_ptr<Transfer> transfer, double until);
  bool IsPaused(HttpRequest request) const;
  void CarryOut(Transfer& transfer);

  FakeWeb* before_;
  Routes<HttpHandler> routes_;
  std::vector<HttpRequest> requests_;
};

}  // namespace engine
