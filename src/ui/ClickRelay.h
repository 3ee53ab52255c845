#pragma once
#include <functional>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"

namespace zevrin::ui {

/// Stands beside a button and hears it for somebody who has many and must know which it was:
///   ClickRelay::Add(button, this, [this, i] { Choose(i); });
/// It is a listener like any that code adds, and falls silent when that somebody has gone.
class ClickRelay : public engine::Component {
 public:
  static void Add(engine::Button& button, engine::Object* listener, std::function<void()> action) {
    auto& relay = button.Owner().Add<ClickRelay>();
    relay.listener_ = listener;
    relay.action_ = std::move(action);
    button.OnClick.Add(&relay, &ClickRelay::Pass);
  }

 private:
  void Pass() {
    if (!listener_) return;
    const engine::Hold memory(listener_.Get());
    action_();
  }

  engine::Ref<engine::Object> listener_;
  std::function<void()> action_;
};

}  // namespace zevrin::ui
