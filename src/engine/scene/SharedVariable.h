#pragma once
#include <string>

#include "engine/scene/Asset.h"
#include "engine/scene/Event.h"
#include "engine/scene/Rights.h"

namespace engine {

/// A value that components of any scene share. It lives for the run.
template <class T>
class SharedVariable : public Asset {
 public:
  /// Hears the new value.
  Event<T> OnChanged;

  const T& Get() const { return value; }
  const T& Previous() const { return previous_; }

  /// Writing an equal value does nothing.
  void Set(T changed) {
    if (changed == value || !MayChangeNow(*this)) return;
    previous_ = std::exchange(value, std::move(changed));
    OnChanged.Raise(value);
  }

  bool IsForAll() const override { return true; }
  bool MayAllChange() const override { return mayAllChange; }

  T value{};  // for files; code uses Set()
  bool mayAllChange = false;

 private:
  T previous_{};
};

class SharedFlag : public SharedVariable<bool> {};
class SharedInt : public SharedVariable<int> {};
class SharedFloat : public SharedVariable<float> {};
class SharedText : public SharedVariable<std::string> {};

/// Something that happens for every scene to hear.
class SharedEvent : public Asset {
 public:
  Event<> OnRaised;
  void Raise() {
    if (MayChangeNow(*this)) OnRaised.Raise();
  }
  bool IsForAll() const override { return true; }
  bool MayAllChange() const override { return mayAllChange; }

  bool mayAllChange = false;
};

}  // namespace engine
