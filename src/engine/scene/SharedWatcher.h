#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"

namespace engine {

/// Tells a scene the value of a shared variable: when this comes alive, and whenever it changes.
template <class Shared>
class SharedWatcher : public Component {
 public:
  using Value = decltype(Shared::value);
  Ref<Shared> variable;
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
  void Pass(Value value) { OnChanged.Raise(std::move(value)); }

  BOOST_DESCRIBE_CLASS(SharedWatcher, (), (variable, OnChanged), (), ())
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
