/*
 * Answers web requests from a table of routes by standing in as the Carrier. Start() notes a
 * request and posts it to the main thread, where it is answered, fails, or is posted again while
 * paused. Await() answers at once, paused or not. Instances form a stack through before_, so they
 * must go in the reverse order of their making.
 */
#include "engine/web/FakeWeb.h"

#include <cmath>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/loop/MainThread.h"
#include "engine/web/Address.h"

namespace engine {
namespace {

FakeWeb* current = nullptr;

}  // namespace

FakeWeb::FakeWeb() : before_(std::exchange(current, this)) {
  StandIn(this);
}

FakeWeb::~FakeWeb() {
  current = before_;
  // With none before it this passes null, which brings the network back.
  StandIn(before_);
}

void FakeWeb::Answer(std::string_view pattern, HttpHandler handler) {
  routes_.Add(pattern, std::move(handler));
}

void FakeWeb::Answer(std::string_view pattern, HttpResponse response) {
  Answer(pattern, [response = std::move(response)](const HttpRequest&) { return response; });
}

void FakeWeb::Start(std::shared_ptr<Transfer> transfer) {
  requests_.push_back(transfer->request);
  // Zero or less means no limit, and infinity is never reached.
  const double timeout = transfer->timeout > 0 ? transfer->timeout : HUGE_VAL;
  AnswerNextFrame(std::move(transfer), Clock::UnscaledNow() + timeout);
}

void FakeWeb::Await(Transfer& transfer) {
  CarryOut(transfer);
}

void FakeWeb::AnswerNextFrame(std::shared_ptr<Transfer> transfer, double until) {
  MainThread::Post([transfer = std::move(transfer), until] {
    // Await() may have answered it before its turn came.
    if (transfer->ended) return;
    // The instance that took the request may be gone by now, so whichever is current answers.
    if (!current || transfer->unwanted) {
      transfer->Fail(WebResult::ConnectionError, "Request aborted");
    } else if (!current->IsPaused(transfer->request)) {
      current->CarryOut(*transfer);
    } else if (Clock::UnscaledNow() >= until) {
      transfer->Fail(WebResult::ConnectionError, "Timeout was reached");
    } else {
      AnswerNextFrame(transfer, until);
    }
  });
}

bool FakeWeb::IsPaused(HttpRequest request) const {
  return paused && (pausedAlone.empty() || Fits(pausedAlone, request));
}

void FakeWeb::CarryOut(Transfer& transfer) {
  auto request = transfer.request;
  const auto handler = routes_.Find(request);
  if (!handler) {
    LogWarning("No answer is set for " + request.method + ' ' +
               std::string(WithoutQuery(request.address)));
    transfer.wasSent = false;
    return transfer.Fail(WebResult::ConnectionError, "Couldn't connect to server");
  }
  // An answer meant for later is made right here, and the caller waits for it.
  const auto response = Made(Respond(handler, request), request);
  if (response.status == 0) {
    return transfer.Fail(WebResult::ConnectionError,
                         "Server returned nothing (no headers, no data)");
  }
  transfer.BeginAnswer(response.status);
  transfer.answer.headers = response.headers;
  const auto body = request.method == "HEAD" ? std::string() : response.Part(0, response.Size());
  // Any cutAfter ends as a partial file, even one beyond the end of the body.
  if (transfer.Receive(body.substr(0, response.cutAfter.value_or(body.size()))) &&
      !response.cutAfter) {
    transfer.Finish();
  } else {
    transfer.Fail(WebResult::ConnectionError, "Transferred a partial file");
  }
}

}  // namespace engine
