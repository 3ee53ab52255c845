#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"

// What drives or watches the fill of the image on its own object.

namespace zevrin::ui::widgets {

/// Fills the image within some time, from where it stands. Broken off, it drains slowly.
class TimedFill : public engine::Component {
 public:
  engine::Event<> onStart;
  engine::Event<> onComplete;
  engine::Event<> onBreak;   // also after it was complete
  float timeToActivate = 2;  // seconds from empty to full

 protected:
  /// Nothing happens between a beginning and its break, even if the image is full by then.
  void Begin();
  void Break();
  void EachFrame() override;
  void WhenDisabled() override;

  float fillAmount_ = 0;  // 0: it drains

 private:
  engine::Routine Fill(float elapsed);

  bool hasBegun_ = false;
  engine::RunningRoutine holdRoutine_;
};
BOOST_DESCRIBE_STRUCT(TimedFill, (), (onStart, onComplete, onBreak, timeToActivate))

/// Fills while it is held down.
class HoldToFill : public TimedFill, public engine::PressHandler {
 public:
  void OnPointerDown(const engine::PointerEvent&) override { Begin(); }
  void OnPointerUp(const engine::PointerEvent&) override { Break(); }

 protected:
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(HoldToFill, (TimedFill), ())

/// Fills when it is told to.
class ImageFillController : public TimedFill {
 public:
  bool resetOnDisable = false;

  void StartFillRoutine() { Begin(); }
  void StopFillRoutine() { Break(); }

 protected:
  void WhenDisabled() override;
};
BOOST_DESCRIBE_STRUCT(ImageFillController, (TimedFill),
                      (resetOnDisable, StartFillRoutine, StopFillRoutine))

class ImageFillUpdate : public engine::Component {
 public:
  float speed = 1;  // of the whole, a second

  void AddAmount(float f);

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(ImageFillUpdate, (), (speed, AddAmount))

/// Tells when the image has become empty or full. At first it takes it for empty.
class FillProgressEvents : public engine::Component {
 public:
  engine::Event<> onEmpty, onFull;

 protected:
  void EachFrame() override;

 private:
  float progress_ = 0;
};
BOOST_DESCRIBE_STRUCT(FillProgressEvents, (), (onEmpty, onFull))

}  // namespace zevrin::ui::widgets
