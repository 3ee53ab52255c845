#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/Transform.h"
#include "engine/text/Enumeration.h"

namespace engine {

/// How a movement gains and loses speed on its way.
enum class Ease { Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, OutBounce };
BOOST_DESCRIBE_ENUM(Ease, Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic,
                    OutBounce)

/// The share of the way after a share of the time; both from 0 to 1.
float Eased(Ease ease, float time);

struct TweenStyle {
  Ease ease = Ease::OutQuad;
  double delay = 0;           // seconds before it begins
  int rounds = 1;             // 0: without end
  bool backAndForth = false;  // every second round goes back; otherwise each starts over
  std::function<void()> whenDone{};
};

/// Brings a value to another over some seconds of game time, step by step in each frame:
///   Tween::Position(door, {0, 3, 0}, 0.5, {.ease = Ease::InCubic, .whenDone = [] { ... }});
/// It goes on whether or not the object is active, and ends with it, then without `whenDone`.
/// Several may run on one object, also on the same value.
class Tween {
 public:
  // From where the object is when the tween begins.
  static Tween Position(Transform& of, const Vector3& to, double seconds, TweenStyle style = {});
  static Tween LocalPosition(Transform& of, const Vector3& to, double seconds,
                             TweenStyle style = {});
  static Tween LocalScale(Transform& of, const Vector3& to, double seconds, TweenStyle style = {});
  /// The short way round.
  static Tween LocalRotation(Transform& of, const Quaternion& to, double seconds,
                             TweenStyle style = {});
  /// Straight through the angles, also beyond 360 degrees.
  static Tween LocalAngles(Transform& of, const Vector3& to, double seconds, TweenStyle style = {});
  /// In an arc that rises so far above the straight way.
  static Tween Jump(Transform& of, const Vector3& to, float height, double seconds,
                    TweenStyle style = {});

  /// Any value that can be blended, for an object, component or asset that it ends with.
  template <class T>
  static Tween Value(Object& owner, T from, T to, double seconds, std::function<void(T)> set,
                     TweenStyle style = {}) {
    return Run(owner, seconds, std::move(style), [from, to, set = std::move(set)] {
      return [from, to, set](float share) { set(Lerp(from, to, share)); };
    });
  }
  /// Only calls, some seconds later.
  static Tween Wait(Object& owner, double seconds, std::function<void()> whenDone);

  /// Ends those of an object and of its components, where they are, without `whenDone`.
  static void StopAll(const Object& of);

  Tween() = default;
  void Stop();
  bool IsRunning() const;

  /// Moves all on by one frame. The frame calls this.
  static void StepAll();

 private:
  using Step = std::function<void(float share)>;
  using Begin = std::function<Step()>;
  static Tween Run(Object& owner, double seconds, TweenStyle style, Begin begin);

  struct State;
  static std::vector<std::shared_ptr<State>>& Running();
  std::weak_ptr<State> state_;
};

}  // namespace engine
