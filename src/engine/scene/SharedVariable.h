#pragma once
#include <optional>
#include <string>

#include "engine/core/Visit.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Event.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Rights.h"

namespace engine {

/// A value that components of any scene share. It lives for the run. What a downloaded space makes
/// of one of the program's by itself is put back when the person leaves.
template <class T>
class SharedVariable : public Asset {
 public:
  /// Hears the new value.
  Event<T> OnChanged;

  const T& Get() const { return value; }
  const T& Previous() const { return previous_; }
  /// What it is without the space. Whoever keeps it for later keeps this.
  const T& Lasting() const { return lasting_ ? *lasting_ : value; }

  /// Writing an equal value does nothing.
  void Set(T changed) {
    const bool isSame = changed == value;
    if ((isSame && !lasting_) || !MayChangeNow(*this)) return;
    if (!ChangesForVisit()) {
      lasting_.reset();
    } else if (!isSame && !lasting_ && !Foreign::Is(*this)) {
      lasting_ = value;
      Visit::Changes(this, [self = Ref(this)] {
        if (self) self->Set(T(self->Lasting()));
      });
    }
    if (isSame) return;
    previous_ = std::exchange(value, std::move(changed));
    OnChanged.Raise(value);
  }

  bool IsForAll() const override { return true; }
  bool MayAllChange() const override { return mayAllChange; }

  T value{};  // for files; code uses Set()
  bool mayAllChange = false;

 private:
  T previous_{};
  std::optional<T> lasting_;  // while it is as a space wants it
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
