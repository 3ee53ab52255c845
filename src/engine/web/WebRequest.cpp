/*
 * Hands a request to the current carrier and takes its outcome over, once, into a state that
 * copies of the WebRequest share. The setters fill the transfer through Unsent until Send gives it
 * away; after that, whenEnded or Await brings the answer back through TakeOutcome, unless Abort
 * has settled the result before. A request counts as done as soon as its result is no longer
 * InProgress.
 */
#include "engine/web/WebRequest.h"

#include <stdexcept>

#include "engine/core/Acting.h"
#include "engine/web/Carrier.h"
#include "engine/web/DiskRoom.h"

namespace engine {

struct WebRequest::State {
  std::shared_ptr<Transfer> transfer = std::make_shared<Transfer>();
  Carrier* carrier = nullptr;  // none before it is sent
  TaskSource<> completion;
  WebResult result = WebResult::InProgress;
  std::string error;
  HttpResponse answer = HttpResponse::HangUp();

  // From Send on the transfer is shared with the carrier, so changing the request is refused.
  Transfer& Unsent() const {
    if (carrier) throw std::logic_error("The request has been sent already");
    return *transfer;
  }

  // Called by whenEnded and by Await; the one that comes second, or after Abort, finds the result
  // set and changes nothing. The completion comes last, so whoever waits for it finds the answer
  // in place.
  void TakeOutcome() {
    if (result != WebResult::InProgress) return;
    result = transfer->result;
    error = std::move(transfer->error);
    answer = std::move(transfer->answer);
    completion.Succeed();
  }
};

namespace {

/// Nobody needs what a space reads once it has been left. It ends as if the line had broken, which
/// everybody expects.
Task<> EndWhenLeft(std::shared_ptr<Transfer> transfer, Carrier* carrier, const Space* visit) {
  while (!transfer->ended && !visit->isLeft) co_await NextFrame();
  if (transfer->ended) co_return;
  // Set before the wake, so that the carrier finds it when it looks.
  transfer->unwanted = true;
  carrier->Wake();
}

}  // namespace

WebRequest::WebRequest(std::string method, std::string address)
    : state_(std::make_shared<State>()) {
  state_->transfer->request.method = std::move(method);
  state_->transfer->request.address = std::move(address);
}

WebRequest::WebRequest(std::string method, std::string address, const WebForm& form)
    : WebRequest(std::move(method), std::move(address)) {
  SetForm(form);
}

void WebRequest::SetMethod(std::string method) {
  state_->Unsent().request.method = std::move(method);
}

void WebRequest::SetHeader(std::string_view name, std::string_view value) {
  state_->Unsent().request.headers.Set(name, value);
}

void WebRequest::SetBody(std::string body, std::string_view contentType) {
  state_->Unsent().request.body = std::move(body);
  if (!contentType.empty()) SetHeader("Content-Type", contentType);
}

void WebRequest::SetForm(const WebForm& form) {
  auto [contentType, body] = form.Encode();
  SetBody(std::move(body), contentType);
}

void WebRequest::SetTimeout(double seconds) {
  state_->Unsent().timeout = seconds;
}
void WebRequest::SetMaximumSize(std::uint64_t octets) {
  state_->Unsent().maximumSize = octets;
}
void WebRequest::SaveTo(std::filesystem::path file, std::string sha256) {
  state_->Unsent().toLeave = DiskRoom::ToLeave(file);
  state_->transfer->file = std::move(file);
  state_->transfer->sha256 = std::move(sha256);
}

const std::string& WebRequest::Method() const {
  return state_->transfer->request.method;
}
const std::string& WebRequest::Address() const {
  return state_->transfer->request.address;
}
bool WebRequest::IsSigned() const {
  return !state_->transfer->request.headers.Get("Authorization").empty();
}

void WebRequest::Send() {
  if (IsDone()) return;  // aborted before
  // The callback holds the state, so the outcome has a place to go even when no copy of the
  // request is left.
  state_->Unsent().whenEnded = [state = state_] { state->TakeOutcome(); };
  state_->carrier = &Carrier::Current();
  const Actor actor = Acting::Now();
  const bool reads = Method() == "GET" && !IsSigned();  // HEAD asks whether a host is there
  // Only an unsigned GET made for a stranger is tied to its space; other requests go on after the
  // space is left.
  state_->transfer->isForSpace = actor == Actor::Stranger && reads;
  state_->carrier->Start(state_->transfer);
  if (state_->transfer->isForSpace) {
    EndWhenLeft(state_->transfer, state_->carrier, actor.WhichSpace()).Forget();
  }
}

Task<> WebRequest::Completion() const {
  return state_->completion.Get();
}

void WebRequest::Await() {
  if (IsDone()) return;
  if (!state_->carrier) throw std::logic_error("The request has not been sent");
  state_->carrier->Await(*state_->transfer);
  state_->TakeOutcome();
}

void WebRequest::Abort() {
  if (IsDone()) return;
  // With the result set first, a transfer that ends later cannot overwrite it, and Send on an
  // aborted request does nothing.
  state_->result = WebResult::ConnectionError;
  state_->error = "Request aborted";
  state_->transfer->unwanted = true;
  if (state_->carrier) state_->carrier->Wake();
  state_->completion.Cancel();
}

bool WebRequest::IsDone() const {
  return state_->result != WebResult::InProgress;
}

float WebRequest::Progress() const {
  if (IsDone()) return 1;
  // Read once, so that the test for zero and the division see the same number. With 50 of 200
  // octets the result is 0.25; min holds it at 1 if more arrives than expected.
  const std::uint64_t expected = state_->transfer->expected;
  if (expected == 0) return 0;
  return std::min(1.0f, static_cast<float>(state_->transfer->received) / expected);
}

std::uint64_t WebRequest::ReceivedOctets() const {
  return state_->transfer->received;
}
WebResult WebRequest::Result() const {
  return state_->result;
}
bool WebRequest::WasSent() const {
  return state_->transfer->wasSent;
}
int WebRequest::Status() const {
  return state_->answer.status;
}
const std::string& WebRequest::Error() const {
  return state_->error;
}
const std::string& WebRequest::Body() const {
  return state_->answer.body;
}
std::string WebRequest::Header(std::string_view name) const {
  return state_->answer.headers.Get(name);
}

}  // namespace engine
