#pragma once
#include <array>

#include "engine/input/InputDevice.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended };

/// A finger on the screen, in pixels from its lower left corner.
struct Touch {
  int id = 0;
  TouchPhase phase = TouchPhase::Began;
  Vector2 position;
  Vector2 delta;  // in this frame
};

/// A surface for up to ten fingers. One that goes down and up again between two frames begins in
/// the next frame and ends in the one after it. `Input::Current<Touchscreen>()` may be none.
class Touchscreen : public InputDevice {
 public:
  static constexpr const char* kLayout = "Touchscreen";
  Touchscreen(const InputLayout& layout, std::vector<std::string> usages);

  /// In order of going down. One that ends is still there in that frame.
  std::vector<Touch> Touches() const;

  /// The number is the caller's own for that finger.
  void Begin(int finger, Vector2 position);
  void Move(int finger, Vector2 position);
  void End(int finger, Vector2 position);

 protected:
  bool MustWait(const InputControl& control, const InputValue& value) const override;

 private:
  struct Finger {
    bool isDown = false;  // as was sent
    int id = 0;
    Vector2 position;
    Vector2 start;
    double since = 0;
    std::int64_t order = 0;
    const InputControl *touchId, *place, *delta, *press, *tap;
  };
  Finger* FindFinger(int id);
  void Place(Finger& finger, Vector2 position);
  void SendPrimary(const Finger& finger, const char* control, const InputValue& value);

  std::array<Finger, 10> fingers_;
  Finger* primary_ = nullptr;
  std::int64_t begun_ = 0;
};

/// The list of touches for code that asks for it first. It is empty while nobody has switched it
/// on.
class TouchList {
 public:
  static bool IsOn();
  static void SwitchOn(bool on = true);
  static std::vector<Touch> Active();
};

}  // namespace engine
