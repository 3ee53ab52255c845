#pragma once
#include <algorithm>
#include <cstddef>
#include <iterator>
#include <utility>
#include <vector>

namespace quellin {

/// A list that may change while it is walked, also by several loops at a time. Loops run from the
/// last value to the first; they neither skip nor repeat a value when others are removed, and do
/// not see what is added meanwhile. Walking allocates nothing.
template <class Value>
class Values {
 public:
  class Enumerator;

  Values() = default;
  explicit Values(std::size_t capacity) { values_.reserve(capacity); }
  Values(const Values&) = delete;
  Values& operator=(const Values&) = delete;

  std::size_t Count() const { return values_.size(); }
  const Value& operator[](std::size_t index) const { return values_[index]; }

  void Add(Value value) { values_.push_back(std::move(value)); }
  /// Removes the first that is equal, if there is one.
  void Remove(const Value& value) {
    RemoveFirst([&](const Value& other) { return other == value; });
  }
  void RemoveAt(std::size_t index);
  void Clear();

  Enumerator begin() { return Enumerator(*this); }
  std::default_sentinel_t end() { return {}; }

 protected:
  template <class Test>
  void RemoveFirst(Test test) {
    const auto found = std::ranges::find_if(values_, test);
    if (found != values_.end()) RemoveAt(found - values_.begin());
  }

 private:
  std::vector<Value> values_;
  Enumerator* running_ = nullptr;  // the loops that walk the list, chained
};

/// Where a loop is. Lives in the loop itself.
template <class Value>
class Values<Value>::Enumerator {
 public:
  explicit Enumerator(Values& owner)
      : owner_(owner), index_(owner.Count()), other_(std::exchange(owner.running_, this)) {}
  ~Enumerator() {
    auto** link = &owner_.running_;
    while (*link != this) link = &(*link)->other_;
    *link = other_;
  }
  Enumerator(const Enumerator&) = delete;
  Enumerator& operator=(const Enumerator&) = delete;

  Value operator*() const { return owner_.values_[index_ - 1]; }  // a copy: the list may change
  void operator++() { --index_; }
  bool operator==(std::default_sentinel_t) const { return index_ == 0; }

 private:
  friend Values;
  Values& owner_;
  std::size_t index_;  // one above the current value
  Enumerator* other_;
};

template <class Value>
void Values<Value>::RemoveAt(std::size_t index) {
  values_.erase(values_.begin() + index);
  for (auto* loop = running_; loop; loop = loop->other_) {
    if (loop->index_ > index + 1) --loop->index_;
  }
}

template <class Value>
void Values<Value>::Clear() {
  values_.clear();
  for (auto* loop = running_; loop; loop = loop->other_) loop->index_ = 1;  // its last step
}

/// The same for values that are removed by key. Keys may repeat. Loops see pairs.
template <class Key, class Value>
class KeyedValues : public Values<std::pair<Key, Value>> {
 public:
  using Values<std::pair<Key, Value>>::Values;

  void Add(Key key, Value value) {
    Values<std::pair<Key, Value>>::Add({std::move(key), std::move(value)});
  }
  /// Removes the first with this key, if there is one.
  void Remove(const Key& key) {
    this->RemoveFirst([&](const auto& entry) { return entry.first == key; });
  }
};

}  // namespace quellin
