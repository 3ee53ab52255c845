#pragma once
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

#include "engine/core/Object.h"
#include "quellin/foundation/Text.h"

namespace quellin {

/// Any value that AppendText() can write, or a scene object. Refers to it and writes it only when
/// the line is really wanted, so it must not be kept beyond the call that it is for.
class LogValue {
 public:
  template <class T>
    requires(!std::is_same_v<T, LogValue>)
  LogValue(const T& value) {
    if constexpr (std::is_convertible_v<T, const engine::Object*>) {
      object_ = value;
    } else if constexpr (requires { static_cast<const engine::Object*>(value.Get()); }) {
      object_ = value.Get();
    } else {
      value_ = &value;
      append_ = [](std::string& text, const void* value) {
        AppendText(text, *static_cast<const T*>(value));
      };
    }
  }

  /// The scene object that this is, if it is one.
  const engine::Object* AsObject() const { return object_; }

  void AppendTo(std::string& text) const {
    if (append_) append_(text, value_);
    if (object_) text += object_->Describe();
  }

 private:
  const void* value_ = nullptr;
  void (*append_)(std::string& text, const void* value) = nullptr;
  const engine::Object* object_ = nullptr;
};

/// What a log line tells beside its text, as key=value.
struct LogArg {
  std::string_view key;
  LogValue value;
};

/// How a call takes them: {{"entity", entity}, {"reason", reason}}
using LogArgs = std::initializer_list<LogArg>;
using LogArgView = std::span<const LogArg>;

}  // namespace quellin
