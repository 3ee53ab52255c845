/*
 * Keeps the pairs of originals and copies by id, and walks a copied value to exchange the
 * references in it. Overloads of Redirect call each other through containers and described records
 * until they reach a Ref or an event's wires. Pairs must be complete before the walk, since a
 * reference without one is left pointing at the original.
 */
#pragma once
#include <boost/describe/members.hpp>
#include <boost/mp11/algorithm.hpp>
#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/scene/Event.h"

namespace engine {

template <class T>
inline constexpr bool isEvent = false;
template <class... Args>
inline constexpr bool isEvent<Event<Args...>> = true;

/// While an object is copied: leads references inside the original to the same place in the copy,
/// in fields, events, lists and records. Others stay as they are.
class Copying {
 public:
  void Pair(const Object& original, Object& copy) {
    copies_[original.Id()] = &copy;
    made_.insert(copy.Id());
  }
  Object* CopyOf(const Object& original) const { return copies_.at(original.Id()); }
  bool IsCopy(const Object& object) const { return made_.contains(object.Id()); }

  template <class T>
  void Redirect(Ref<T>& reference) const {
    // The cast gives null for a copy that isn't a T, which would empty the reference.
    if (Object* copy = FindCopy(reference.Id())) reference = dynamic_cast<T*>(copy);
  }

  template <class... Args>
  void Redirect(Event<Args...>& event) const {
    RedirectWires(event);
  }

  template <class T>
  void Redirect(std::vector<T>& list) const {
    for (auto&& each : list) {
      // Elements of a vector of bool are proxies, not references to bool, and have nothing to
      // redirect.
      if constexpr (!std::is_same_v<T, bool>) Redirect(each);
    }
  }
  template <class K, class T>
  void Redirect(std::map<K, T>& map) const {
    // Keys stay as they are; only values are walked.
    for (auto& [key, value] : map) Redirect(value);
  }
  template <class T>
  void Redirect(std::optional<T>& value) const {
    if (value) Redirect(*value);
  }

  // Takes whatever no overload above fits: a described record is walked member by member, private
  // ones included, and a plain number passes untouched.
  template <class T>
  void Redirect(T& value) const {
    if constexpr (boost::describe::has_describe_members<T>::value) {
      using Members = boost::describe::describe_members<T, boost::describe::mod_any_access>;
      boost::mp11::mp_for_each<Members>([&](auto member) { Redirect(value.*member.pointer); });
    }
  }

 private:
  Object* FindCopy(ObjectId original) const;
  void RedirectWires(AnyEvent& event) const;

  std::unordered_map<ObjectId, Object*> copies_;
  std::unordered_set<ObjectId> made_;
};

}  // namespace engine
