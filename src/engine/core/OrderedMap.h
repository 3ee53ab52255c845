#pragma once
#include <cstddef>
#include <functional>
#include <initializer_list>
#include <list>
#include <tuple>
#include <unordered_map>
#include <utility>

namespace engine {

/// A map that is walked in the order of adding. It may be changed while it is walked: what is added
/// comes at the end, and removing an entry harms only a walk that stands on that very entry (take
/// the next one first, or use EraseIf).
template <class K, class V, class Hash = std::hash<K>, class Equal = std::equal_to<>>
class OrderedMap {
 public:
  using key_type = K;
  using mapped_type = V;
  using value_type = std::pair<const K, V>;
  using iterator = typename std::list<value_type>::iterator;
  using const_iterator = typename std::list<value_type>::const_iterator;

  OrderedMap() = default;
  OrderedMap(std::initializer_list<value_type> entries) {
    for (const auto& entry : entries) emplace(entry.first, entry.second);
  }
  OrderedMap(const OrderedMap& other) { *this = other; }
  OrderedMap(OrderedMap&&) noexcept = default;
  OrderedMap& operator=(const OrderedMap& other) {
    if (this == &other) return *this;
    clear();
    for (const auto& [key, value] : other) emplace(key, value);
    return *this;
  }
  OrderedMap& operator=(OrderedMap&&) noexcept = default;

  iterator begin() { return entries_.begin(); }
  iterator end() { return entries_.end(); }
  const_iterator begin() const { return entries_.begin(); }
  const_iterator end() const { return entries_.end(); }
  std::size_t size() const { return entries_.size(); }
  bool empty() const { return entries_.empty(); }

  iterator find(const K& key) {
    const auto found = places_.find(key);
    return found == places_.end() ? end() : found->second;
  }
  const_iterator find(const K& key) const {
    const auto found = places_.find(key);
    return found == places_.end() ? end() : const_iterator(found->second);
  }
  bool contains(const K& key) const { return places_.contains(key); }

  V& at(const K& key) { return places_.at(key)->second; }
  const V& at(const K& key) const { return places_.at(key)->second; }
  V& operator[](const K& key) { return emplace(key).first->second; }

  /// Adds unless the key is there; answers where it stands and whether it is new.
  template <class... Args>
  std::pair<iterator, bool> emplace(const K& key, Args&&... args) {
    if (const auto found = find(key); found != end()) return {found, false};
    entries_.emplace_back(std::piecewise_construct, std::forward_as_tuple(key),
                          std::forward_as_tuple(std::forward<Args>(args)...));
    const auto added = std::prev(entries_.end());
    places_.emplace(key, added);
    return {added, true};
  }

  iterator erase(const_iterator at) {
    places_.erase(at->first);
    return entries_.erase(at);
  }
  std::size_t erase(const K& key) {
    const auto found = find(key);
    if (found == end()) return 0;
    erase(found);
    return 1;
  }
  void clear() {
    places_.clear();
    entries_.clear();
  }

  template <class Condition>
  std::size_t EraseIf(Condition condition) {
    const std::size_t before = size();
    for (auto at = begin(); at != end();) at = condition(*at) ? erase(at) : std::next(at);
    return before - size();
  }

 private:
  std::list<value_type> entries_;
  std::unordered_map<K, iterator, Hash, Equal> places_;
};

}  // namespace engine
