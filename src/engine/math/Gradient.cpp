/*
 * Looks up colour and alpha in two separate key lists, whose times need not match, and joins the
 * results.
 */
#include "engine/math/Gradient.h"

#include <algorithm>

namespace engine {
namespace {

// Falls back to `none` without keys. The next key is strictly later than `time`, so the blend
// never divides by zero.
template <class Key, class Value>
Value At(const std::vector<Key>& keys, Value Key::*value, float time, Value none) {
  if (keys.empty()) return none;
  const auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                     [](float t, const Key& key) { return t < key.time; });
  if (next == keys.begin()) return (*next).*value;
  const auto previous = next - 1;
  if (next == keys.end()) return (*previous).*value;
  return Lerp((*previous).*value, (*next).*value,
              (time - previous->time) / (next->time - previous->time));
}

}  // namespace

Color Gradient::Evaluate(float time) const {
  Color color = At(colorKeys, &ColorKey::color, time, Color::white);
  // Replaces whatever alpha the colour keys blended to.
  color.a = At(alphaKeys, &AlphaKey::alpha, time, 1.f);
  return color;
}

}  // namespace engine
