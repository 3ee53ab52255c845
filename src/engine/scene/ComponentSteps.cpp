#include "engine/scene/ComponentSteps.h"

#include <algorithm>

#include "engine/core/Guard.h"
#include "engine/scene/Pace.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

// The components that take part in one kind of step. One that leaves keeps its place, empty, until
// the list is next put in order.
struct StepList {
  struct Entry {
    Component* component;
    Ref<Pace> pace;  // here, so that one who sits a frame out is not even looked at
  };
  std::vector<Entry> entries;
  bool untidy = false;
  bool hasOrder = false;  // somebody in it has an order number
};

struct Lists {
  std::array<StepList, 3> steps;  // by Component::Step
  std::vector<Ref<Component>> starts;
};

Lists& TheSteps() {
  static auto* lists = new Lists;
  return *lists;
}

}  // namespace

int ComponentSteps::OrderOf(const Component& component) {
  return component.type_ ? component.type_->order : 0;
}

void ComponentSteps::Enter(Component& component) {
  if (component.started_) {
    Join(component);
  } else {
    TheSteps().starts.push_back(&component);
  }
}

void ComponentSteps::Join(Component& component) {
  Pace* pace = Pace::Of(component);
  for (unsigned step = 0; step < Component::kSteps; ++step) {
    if (component.idleSteps_ & 1u << step) continue;
    if (component.places_[step] != Component::kNowhere) continue;  // switched on while it started
    auto& list = TheSteps().steps[step];
    component.places_[step] = static_cast<std::uint32_t>(list.entries.size());
    list.entries.push_back({&component, step == Component::kPhysics ? nullptr : pace});
    if (OrderOf(component) != 0 || list.hasOrder) list.hasOrder = list.untidy = true;
  }
}

void ComponentSteps::Leave(Component& component) {
  for (unsigned step = 0; step < Component::kSteps; ++step) Drop(component, step);
}

void ComponentSteps::Drop(Component& component, unsigned step) {
  auto& place = component.places_[step];
  if (place == Component::kNowhere) return;
  TheSteps().steps[step].entries[place].component = nullptr;
  TheSteps().steps[step].untidy = true;
  place = Component::kNowhere;
}

void ComponentSteps::Tidy(unsigned step) {
  auto& list = TheSteps().steps[step];
  if (!list.untidy) return;
  std::erase_if(list.entries, [](const auto& entry) { return !entry.component; });
  if (list.hasOrder) {
    std::ranges::stable_sort(list.entries, {},
                             [](const auto& entry) { return OrderOf(*entry.component); });
  }
  for (std::uint32_t i = 0; i < list.entries.size(); ++i) {
    list.entries[i].component->places_[step] = i;
  }
  list.untidy = false;
}

void ComponentSteps::RunStarts() {
  auto& starts = TheSteps().starts;
  while (!starts.empty()) {
    auto due = std::exchange(starts, {});
    std::ranges::stable_sort(due, {}, [](const Ref<Component>& c) { return c ? OrderOf(*c) : 0; });
    for (const auto& reference : due) {
      Component* component = reference.Get();
      // One that was switched off meanwhile comes again when it is switched on.
      if (!component || component->started_ || !component->running_) continue;
      component->started_ = true;
      component->Run("WhenStarted", &Component::WhenStarted);
      if (component->IsAlive() && component->running_) Join(*component);
    }
  }
}

template <class Call>
void ComponentSteps::CallAll(unsigned step, const char* name, Call call) {
  Tidy(step);
  const HoldAll memory;
  const Acting before(Acting::Now());
  const auto& entries = TheSteps().steps[step].entries;
  // Those that join during the pass wait for the next one.
  const std::size_t count = entries.size();
  for (std::size_t i = 0; i < count; ++i) {
    // One guard for all that go well: setting one up for each would cost more than the calls.
    try {
      for (; i < count; ++i) {
        Component* component = entries[i].component;
        if (!component) continue;
        Pace::Live(entries[i].pace.Get(), [&] {
          Acting::Next(component->ActsFor());
          call(*component);
        });
      }
    } catch (...) {
      ReportFailure(name, std::current_exception(), entries[i].component);
    }
  }
}

void ComponentSteps::Run(unsigned step) {
  switch (step) {
    case Component::kPhysics:
      return CallAll(step, "EachPhysicsStep", [](Component& each) { each.EachPhysicsStep(); });
    case Component::kFrame:
      return CallAll(step, "EachFrame", [](Component& each) { each.EachFrame(); });
    case Component::kLate:
      return CallAll(step, "EachFrameLate", [](Component& each) { each.EachFrameLate(); });
  }
}

// A component that doesn't override a step ends up here once and is not called again.
void Component::EachPhysicsStep() {
  ComponentSteps::Skip(*this, kPhysics);
}
void Component::EachFrame() {
  ComponentSteps::Skip(*this, kFrame);
}
void Component::EachFrameLate() {
  ComponentSteps::Skip(*this, kLate);
}

void ComponentSteps::Skip(Component& component, unsigned step) {
  component.idleSteps_ |= 1u << step;
  Drop(component, step);
}

}  // namespace engine
