#pragma once
#include <vector>

#include "engine/core/Object.h"

namespace engine {

class Component;

/// Puts a group of objects together before any of their callbacks run: while one lives, components
/// that are added wait. Finish() runs what is due, types with a lower order number first, else in
/// order of adding. Scenes and copies are made this way.
class Building {
 public:
  Building();
  ~Building();
  Building(const Building&) = delete;
  Building& operator=(const Building&) = delete;

  void Finish();
  static bool IsUnderWay() { return current != nullptr; }

  struct Waiting {
    Component* component;
    Hold memory;
  };
  /// Brings the callbacks of components in line with what is active now.
  static void Refresh(std::vector<Waiting>& components);

 private:
  friend class SceneObject;
  static Building* current;
  Building* outer_;
  std::vector<Waiting> waiting_;
};

}  // namespace engine
