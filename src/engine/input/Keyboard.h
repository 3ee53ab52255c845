#pragma once
#include <map>

#include "engine/input/InputDevice.h"
#include "engine/input/Key.h"

namespace engine {

/// Keys, and what is typed with them. `Input::Current<Keyboard>()` may be none.
class Keyboard : public InputDevice {
 public:
  static constexpr const char* kLayout = "Keyboard";
  using InputDevice::InputDevice;

  bool IsPressed(Key key) const { return GetKey(key).IsPressed(); }
  bool WasPressed(Key key) const { return GetKey(key).WasPressed(); }
  bool WasReleased(Key key) const { return GetKey(key).WasReleased(); }
  const InputControl& GetKey(Key key) const { return Controls()[static_cast<std::size_t>(key)]; }

  /// What is written on a key of the user's keyboard, by the place that it has on an American one:
  /// on a French one Z on W. Letters only; other keys are what they are.
  Key Labelled(Key key) const;
  void SetLabels(std::map<Key, Key> labels) { labels_ = std::move(labels); }

  /// For writing: a text that was typed, or a key that went down or repeats while it is held, by
  /// what is written on it.
  struct Stroke {
    Key key = Key::None;
    std::string text;
    bool isRepeated = false;  // the key is only held
  };
  /// Those of this frame, in order.
  const std::vector<Stroke>& Strokes() const { return strokes_; }

  /// Held since before he began to write, it writes nothing: it has opened the text field.
  bool IsHeldOn(Key key) const;
  void Press(Key key);
  void Release(Key key) { Send(GetKey(key), 0); }
  void Repeat(Key key) { coming_.push_back({Labelled(key), "", true}); }
  void Type(std::string text) { coming_.push_back({Key::None, std::move(text)}); }

 protected:
  void WhenUpdated() override { strokes_ = std::exchange(coming_, {}); }

 private:
  std::vector<Stroke> strokes_, coming_;
  std::map<Key, Key> labels_;
};

}  // namespace engine
