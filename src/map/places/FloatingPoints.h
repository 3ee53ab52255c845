#pragma once
#include <optional>

#include "engine/animation/Animator.h"
#include "engine/json/TextForms.h"
#include "engine/ui/Label.h"
#include "map/places/ColliderPoint.h"
#include "ui/motion/Scaling.h"

namespace zevrin::map::places {

/// Buoys that tell of a campaign while it lasts. They share one card, which comes with this object
/// to the buoy that is tapped.
class FloatingPointsHandler : public BasePoint {
 public:
  std::string actionLink = "https://zevrin.example/energy";
  std::string analyticsEventName = "on_energy_link_opened";  // tells the host page of the link
  engine::LayerMask raycastLayerMask = engine::LayerMask::all;
  std::vector<engine::Ref<ColliderPoint>> points;
  engine::Ref<engine::SceneObject> canvasUI;  // the card
  engine::Ref<ui::motion::LeanTweenScaleBehaviour> scaleBeh;
  std::string timerFormat = R"(dd\:hh\:mm\:ss)";
  bool _isUtc = false;  // the dates are; otherwise they are local
  /// The buoys are there between the dates. Otherwise they are only if SetForceShow() says so.
  bool isUseTimer = false;

  void SetUTC(bool isUtc);
  void SetStartDate(const engine::DateTime& date);
  void SetEndDate(const engine::DateTime& date);
  void EnableTimer(bool enabled) { isUseTimer = enabled; }
  /// Holds only until the timer decides again.
  void SetForceShow(bool shown);
  void UpdateBuoys();

  engine::DateTime CorrectDateNow() const;
  /// Shows or hides the buoys, and answers how long it is until the end.
  engine::TimeSpan CalculateTimer();
  std::string CalculateTimerText() const;
  bool IsTimerActive() const { return isTimerActive_; }  // the end is still to come

  void OnPointEnableAction(int index);
  void OnPointDisableAction();

  void SetActionLink(const std::string& link) { actionLink = link; }
  void OpenActionLink();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

 private:
  std::optional<engine::DateTime> startDateTime_, endDateTime_;
  engine::TimeSpan timeLeft_{0};
  bool isTimerActive_ = false;
  bool prevStateActive_ = false;
  bool isCardWanted_ = false;  // since the last tap
  engine::Ref<ColliderPoint> prevPoint_;
};
BOOST_DESCRIBE_STRUCT(FloatingPointsHandler, (BasePoint),
                      (actionLink, analyticsEventName, raycastLayerMask, points, canvasUI, scaleBeh,
                       timerFormat, _isUtc, isUseTimer, SetUTC, SetStartDate, SetEndDate,
                       EnableTimer, SetForceShow, UpdateBuoys, CalculateTimerText, IsTimerActive,
                       OnPointEnableAction, OnPointDisableAction, SetActionLink, OpenActionLink))

/// What their card says.
class FloatingPointsUI : public engine::Component {
 public:
  engine::Ref<FloatingPointsHandler> handler;
  engine::Ref<engine::Label> timerText, bodyText, buttonText;

  void SetBodyText(const std::string& text) { bodyText->text = text; }
  void SetButtonText(const std::string& text) { buttonText->text = text; }

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(FloatingPointsUI, (),
                      (handler, timerText, bodyText, buttonText, SetBodyText, SetButtonText))

/// Lets a buoy bob at a pace of its own.
class WaterPointHelper : public engine::Component {
 public:
  engine::Ref<engine::Animator> animator;
  engine::Vector2 offsetRange, speedRange;  // least and most

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(WaterPointHelper, (), (animator, offsetRange, speedRange))

}  // namespace zevrin::map::places
