#pragma once
#include <vector>

#include "engine/scene/SceneObject.h"

namespace zevrin::player {

/// What an event has told so far; true for each time, if it tells nothing.
template <class T>
class Heard : public engine::Component {
 public:
  std::vector<T> told;
  void Hear(T value) { told.push_back(value); }
  void Count() { told.push_back(true); }
};

template <class T>
std::vector<T>& Hear(engine::Event<T>& event) {
  auto& heard = engine::SceneObject::Make("Listener").Add<Heard<T>>();
  event.Add(&heard, &Heard<T>::Hear);
  return heard.told;
}

inline std::vector<bool>& Hear(engine::Event<>& event) {
  auto& heard = engine::SceneObject::Make("Listener").Add<Heard<bool>>();
  event.Add(&heard, &Heard<bool>::Count);
  return heard.told;
}

}  // namespace zevrin::player
