#include "session/Transaction.h"

#include "engine/loop/Clock.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/Asker.h"

namespace zevrin::session {

using engine::WebRequest;

bool ClickedOnce::IsSecondClick() {
  constexpr double kDoubleClick = 0.7;
  const double now = engine::Clock::UnscaledNow();
  const auto before = std::exchange(clickedAt_, now);
  return IsClicked() && before && now - *before < kDoubleClick;
}

engine::RunningRoutine Transaction::Transact(engine::Component& sender, WebRequest request,
                                             std::function<void()> then) {
  if (IsSecondClick()) return {};
  return StartLasting(request,
                      SeeThrough(&sender, engine::Hold(&sender), request, std::move(then)));
}

engine::Routine Transaction::SeeThrough(engine::Component* sender, engine::Hold, WebRequest request,
                                        std::function<void()> then) {
  const Asker asker;
  co_await AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (!asker.HasLeft()) co_await Clarify(request);
  if (asker.HasLeft()) co_return;
  Settle(*sender, request);
  if (sender->IsAlive()) then();
}

void SingleTransaction::Start(WebRequest request) {
  running_ = Transact(*this, request, [this, request] { End(request, outcome().IsDone()); });
}

}  // namespace zevrin::session
