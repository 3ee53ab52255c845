#pragma once
#include <utility>

#include "engine/scene/Component.h"

namespace zevrin::commerce {

/// Listens from when it first runs until it is switched off. That its screen is closed meanwhile
/// doesn't keep it from hearing how a payment has ended.
class LastingListener : public engine::Component {
 protected:
  virtual void ListenToRequests(bool listens) = 0;

  void WhenEnabled() override { SetListens(true); }
  void WhenDisabled() override { SetListens(IsEnabled()); }

 private:
  void SetListens(bool listens) {
    if (std::exchange(listens_, listens) != listens) ListenToRequests(listens);
  }

  bool listens_ = false;
};

}  // namespace zevrin::commerce
