#pragma once
#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/core/Ref.h"
#include "engine/scene/Value.h"

namespace engine {

/// A method of a class, comparable.
class Method {
 public:
  Method() = default;
  template <class M>
    requires std::is_member_function_pointer_v<M> Method(M method) {
      static_assert(sizeof method <= sizeof bytes_);
      std::memcpy(bytes_.data(), &method, sizeof method);
    }
  friend bool operator==(const Method&, const Method&) = default;

 private:
  std::array<std::byte, 2 * sizeof(void*)> bytes_{};
};

/// A listener that a scene file wires: an operation of an object, called by name with the event's
/// arguments or with a constant. An operation may take fewer arguments than it is given.
struct WiredListener {
  Ref<Object> target;
  std::string call;
  Value constant;  // none: the event's own arguments

  void Run(const std::vector<Value>& arguments) const;
};

/// Something that components can listen to. A listener is an object and one of its methods; the
/// method may leave out the arguments. Wired listeners come first, then those added by code, in
/// order of adding; raising walks them as they stood at its start. An exception leaves the raise.
template <class... Args>
class Event {
 public:
  Event() = default;
  /// A copy has the wired listeners only.
  Event(const Event& other) : wired_(other.wired_) {}
  Event& operator=(const Event& other) {
    wired_ = other.wired_;
    return *this;
  }

  /// Twice added is called twice.
  template <class T, class M>
  void Add(T* listener, M method) {
    Edit().push_back({listener, method, [listener, method](Args... args) {
                        if constexpr (std::is_invocable_v<M, T*, Args...>) {
                          std::invoke(method, listener, args...);
                        } else {
                          std::invoke(method, listener);
                        }
                      }});
  }

  /// Takes one away. Nothing happens when it isn't there.
  template <class T, class M>
  void Remove(T* listener, M method) {
    auto& entries = Edit();
    const ObjectId id = listener->Id();
    const auto found = std::ranges::find_if(entries, [&](const Entry& entry) {
      return entry.listener.Id() == id && entry.method == Method(method);
    });
    if (found != entries.end()) entries.erase(found);
  }

  /// Takes away all that were added by code.
  void RemoveAll() { added_.reset(); }

  void Raise(Args... args) {
    if (!wired_.empty()) {
      const auto wired = wired_;
      const std::vector<Value> values{Value(args)...};
      for (const auto& listener : wired) listener.Run(values);
    }
    if (!added_) return;
    const auto entries = added_;
    bool anyGone = false;
    for (const auto& entry : *entries) {
      if (Object* object = entry.listener.Get()) {
        const Hold hold(object);
        entry.call(args...);
      } else {
        anyGone = true;
      }
    }
    if (anyGone) DropGone();
  }

  std::vector<WiredListener>& Wired() { return wired_; }
  const std::vector<WiredListener>& Wired() const { return wired_; }
  /// How many will be called, wired ones included.
  std::size_t Count() const {
    const auto isThere = [](const auto& entry) { return static_cast<bool>(entry.listener); };
    return wired_.size() + (added_ ? std::ranges::count_if(*added_, isThere) : 0);
  }
  bool HasListeners() const { return Count() > 0; }

 private:
  struct Entry {
    Ref<Object> listener;
    Method method;
    std::function<void(Args...)> call;
  };

  // A raise under way keeps the list as it was; a change then makes a new one.
  std::vector<Entry>& Edit() {
    if (!added_) {
      added_ = std::make_shared<std::vector<Entry>>();
    } else if (added_.use_count() > 1) {
      added_ = std::make_shared<std::vector<Entry>>(*added_);
    }
    return *added_;
  }

  void DropGone() {
    if (added_) std::erase_if(Edit(), [](const Entry& entry) { return !entry.listener; });
  }

  std::vector<WiredListener> wired_;
  std::shared_ptr<std::vector<Entry>> added_;
};

}  // namespace engine
