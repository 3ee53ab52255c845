#pragma once
#include <functional>
#include <optional>
#include <utility>

#include "quellin/foundation/Signal.h"

namespace quellin::cloud {

/// A signal for an outcome that may be there already. A listener who comes after it is called at
/// once, and not added.
template <class Outcome>
class OutcomeSignal : private Signal<const Outcome&> {
  using Base = Signal<const Outcome&>;

 public:
  /// Takes what knows the outcome, if there is one.
  explicit OutcomeSignal(std::function<std::optional<Outcome>()> outcome)
      : outcome_(std::move(outcome)) {}

  template <class... Listener>
  void Add(Listener... listener) {
    const auto outcome = outcome_();
    if (!outcome) return Base::Add(std::move(listener)...);
    Base once;
    once.Add(std::move(listener)...);
    once.Raise(*outcome);
  }
  using Base::Raise, Base::Remove;

 private:
  const std::function<std::optional<Outcome>()> outcome_;
};

}  // namespace quellin::cloud
