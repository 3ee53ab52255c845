#pragma once
#include "engine/scene/SceneReader.h"
#include "engine/scene/SharedVariable.h"

namespace engine {

/// A field of a component that has a value of its own or stands for a shared variable. In scene
/// files it is the value, 3, or the variable, "@variables/Hair".
template <class Shared>
class SharedReference {
 public:
  using Value = decltype(Shared::value);

  SharedReference(Value own = {}) : own_(std::move(own)) {}
  SharedReference(Shared* shared) : shared_(shared) {}

  const Value& Get() const { return shared_ ? shared_->Get() : own_; }
  const Value& Lasting() const { return shared_ ? shared_->Lasting() : own_; }
  /// Others hear of it only where they share it.
  void Set(Value value) {
    if (shared_) {
      shared_->Set(std::move(value));
    } else {
      own_ = std::move(value);
    }
  }
  Shared* Variable() const { return shared_.Get(); }

 private:
  friend struct JsonForm<SharedReference>;
  Ref<Shared> shared_;
  Value own_;
};

using IntReference = SharedReference<SharedInt>;
using TextReference = SharedReference<SharedText>;

template <class Shared>
struct JsonForm<SharedReference<Shared>> {
  static bool Read(JsonReader& reader, const Json& json, SharedReference<Shared>& reference) {
    const auto* text = json.As<std::string>();
    if (text && text->starts_with('@')) {
      return JsonForm<Ref<Shared>>::Read(reader, json, reference.shared_);
    }
    return JsonForm<typename SharedReference<Shared>::Value>::Read(reader, json, reference.own_);
  }
  static Json Write(const SharedReference<Shared>& reference) { return ToJson(reference.Get()); }
};

}  // namespace engine
