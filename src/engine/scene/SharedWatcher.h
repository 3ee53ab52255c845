#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace engine {

/// Says whether a value is one to tell of.
template <class T>
class Condition : public Asset {
 public:
  virtual bool Call(T value) const = 0;
};

/// Tells a scene the value of a shared variable: when this comes alive, and whenever it changes.
template <class Shared>
class SharedWatcher : public Component {
 public:
  using Value = decltype(Shared::value);
  Ref<Shared> variable;
  std::vector<Ref<Condition<Value>>> conditions;  // only a value that meets them all is told
  Event<Value> OnChanged;

 protected:
  void WhenEnabled() override {
    variable->OnChanged.Add(this, &SharedWatcher::Pass);
    Pass(variable->Get());
  }
  void WhenDisabled() override {
    if (variable) variable->OnChanged.Remove(this, &SharedWatcher::Pass);
  }

 private:
  void Pass(Value value) {
    for (const auto& condition : conditions) {
      if (condition && !condition->Call(value)) return;
    }
    OnChanged.Raise(std::move(value));
  }

  BOOST_DESCRIBE_CLASS(SharedWatcher, (), (variable, conditions, OnChanged), (), ())
};

class SharedFlagWatcher : public SharedWatcher<SharedFlag> {};
class SharedIntWatcher : public SharedWatcher<SharedInt> {};
class SharedFloatWatcher : public SharedWatcher<SharedFloat> {};
class SharedTextWatcher : public SharedWatcher<SharedText> {};
BOOST_DESCRIBE_STRUCT(SharedFlagWatcher, (SharedWatcher<SharedFlag>), ())
BOOST_DESCRIBE_STRUCT(SharedIntWatcher, (SharedWatcher<SharedInt>), ())
BOOST_DESCRIBE_STRUCT(SharedFloatWatcher, (SharedWatcher<SharedFloat>), ())
BOOST_DESCRIBE_STRUCT(SharedTextWatcher, (SharedWatcher<SharedText>), ())

}  // namespace engine
