/*
 * Waits for, measures and gives up content operations through the state that their handles share.
 * Need() and Fetch() enter other operations and web requests into that state; AwaitNext() picks
 * from them what to wait for, and the octet counts are summed over them. Giving up runs down the
 * same tree, but reaches a dependency only once its last user has given up.
 */
#include "engine/content/ContentOperation.h"

#include <algorithm>
#include <stdexcept>

#include "engine/content/ContentWork.h"
#include "engine/content/DownloadCache.h"
#include "engine/core/Acting.h"

namespace engine {

void ContentOperation::State::GiveUp() {
  if (!outcome.Cancel()) return;
  givenUp.Cancel();
  AbortRequests();
}

void ContentOperation::State::AbortRequests() {
  // The list is emptied first, so that work which resumes on an abort can't change it during the
  // loop.
  for (auto request : std::exchange(requests, {})) request.Abort();
}

bool ContentOperation::State::AwaitNext() {
  if (!requests.empty()) {
    // Awaits a copy, because Fetch() takes the request off the list once it is complete.
    WebRequest(requests.front()).Await();
    return true;
  }
  if (look) {
    DownloadCache::AwaitLook();
    TaskSource<>(*look).Succeed();
    return true;
  }
  // Goes through a copy, as work that resumes meanwhile may add dependencies.
  for (const ContentOperation& needed : std::vector(dependencies)) {
    if (needed.GetState()->AwaitNext()) return true;
  }
  return false;
}

bool ContentOperation::IsValid() const {
  return state_ && !state_->released;
}

void ContentOperation::Release() {
  if (!IsValid()) return;
  // Set in the shared state, so every copy of this handle becomes invalid at once.
  state_->released = true;
  state_->GiveUp();
}

const std::shared_ptr<ContentOperation::State>& ContentOperation::GetState() const {
  if (!state_) throw std::logic_error("There is no such operation");
  return state_;
}

bool ContentOperation::IsDone() const {
  return Status() != TaskStatus::Running;
}
TaskStatus ContentOperation::Status() const {
  return GetState()->outcome.Get().Status();
}

float ContentOperation::Progress() const {
  constexpr float kRest = 0.2f;
  if (IsDone()) return 1;
  const auto& rest = GetState()->rest;
  const auto expected = ExpectedOctets();
  if (expected == 0) return rest ? rest() : 0;
  const auto fetched = static_cast<float>(static_cast<double>(ReceivedOctets()) / expected);
  // With 50 of 200 octets and a rest of 0.5 this is 0.25 * 0.8 + 0.5 * 0.2 = 0.3.
  return rest ? fetched * (1 - kRest) + rest() * kRest : fetched;
}

std::string ContentOperation::Error() const {
  if (Status() != TaskStatus::Failed) return "";
  try {
    GetState()->outcome.Get().Result();
  } catch (const std::exception& error) {
    return error.what();
  }
  return "";
}

Task<> ContentOperation::Completion() const {
  return GetState()->outcome.Get();
}

void ContentOperation::Await() {
  while (!IsDone()) {
    if (!GetState()->AwaitNext()) {
      throw std::logic_error(Name() + " can't be waited for in place");
    }
  }
}

const std::string& ContentOperation::Name() const {
  return GetState()->name;
}
const std::vector<ContentOperation>& ContentOperation::Dependencies() const {
  return GetState()->dependencies;
}

std::uint64_t ContentOperation::ReceivedOctets() const {
  std::uint64_t octets = GetState()->received;
  // Requests under way count here; Fetch() moves the octets of completed ones to `received`.
  for (const auto& request : GetState()->requests) octets += request.ReceivedOctets();
  for (const auto& needed : GetState()->dependencies) octets += needed.ReceivedOctets();
  return octets;
}
std::uint64_t ContentOperation::ExpectedOctets() const {
  std::uint64_t octets = GetState()->expected;
  for (const auto& needed : GetState()->dependencies) octets += needed.ExpectedOctets();
  return octets;
}

const std::any& ContentOperation::Result() const {
  return GetState()->result;
}

Task<> Need(ContentWork work, ContentOperation needed) {
  const auto state = needed.GetState();
  ++state->users;
  work->dependencies.push_back(needed);
  // Registered before the wait, so that giving up during it counts too. With two users the first
  // takes the count to 1 and the operation goes on; the second takes it to 0.
  work->givenUp.Token().WhenCancelled([state] {
    if (--state->users == 0) state->GiveUp();
  });
  co_await needed.Completion();
  work->givenUp.Token().ThrowIfCancelled();
}

Task<> Fetch(ContentWork work, WebRequest request, std::string what) {
  work->givenUp.Token().ThrowIfCancelled();
  // Listed before it is sent, so that AwaitNext() and AbortRequests() can find it.
  work->requests.push_back(request);
  {
    const Acting program(Actor::Program);  // it may be for the next space, or for several
    request.Send();
  }
  co_await request.Completion();
  std::erase_if(work->requests, [&](const WebRequest& each) { return each == request; });
  work->received += request.ReceivedOctets();
  if (request.Result() != WebResult::Success) {
    throw std::runtime_error(what + " can't be fetched: " + request.Error());
  }
}

}  // namespace engine
