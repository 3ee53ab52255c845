/*
 * Shows buoys between two dates and brings one shared card to the buoy that is tapped. Each frame
 * handles the tap first and then lets the timer show or hide the buoys, if it is in use and both
 * dates are set. CalculateTimer() also stores the time left, which FloatingPointsUI writes on the
 * card. Whether a pointer leaves a buoy, a finger taps elsewhere or the buoys vanish, the card
 * closes through OnPointDisableAction().
 */
#include "map/places/FloatingPoints.h"

#include "engine/core/Console.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/platform/Pages.h"
#include "engine/text/Format.h"
#include "map/HostTexts.h"
#include "map/MapPointer.h"
#include "player/touch/OnScreenSticks.h"

namespace zevrin::map::places {

using engine::DateTime, engine::TimeSpan;
using engine::Format, engine::LogInfo;

void FloatingPointsHandler::WhenCreated() {
  engine::TouchList::SwitchOn();
  // Read first, because CalculateTimer() overwrites it.
  const bool wasActive = isTimerActive_;
  const std::chrono::duration<double> left = CalculateTimer();
  LogInfo(Format("isTimerActive:{0} seconds:{1}", wasActive, left.count()), this);
  for (const auto& point : points) {
    point->onPointerExitCollider.Add(this, &FloatingPointsHandler::OnPointDisableAction);
  }
}

void FloatingPointsHandler::EachFrame() {
  const bool isTapped = player::touch::OnScreenStickPanel::TapOnPicture();
  if (isTapped || (MapPointer::WasPressed() && !MapPointer::HasPressedPanel())) {
    const engine::Ref tapped = ColliderPoint::UnderPointer(raycastLayerMask);
    const auto found = std::ranges::find(points, tapped);
    // A point that isn't among this handler's buoys counts as a tap elsewhere.
    if (tapped && found != points.end()) {
      OnPointEnableAction(static_cast<int>(found - points.begin()));
    } else if (isTapped && isCardWanted_) {
      OnPointDisableAction();  // the finger doesn't leave the buoy
    }
  }
  UpdateBuoys();
}

// While it lasts

void FloatingPointsHandler::SetUTC(bool isUtc) {
  _isUtc = isUtc;
  LogInfo(Format("FloatingPoints UTC set to:{0}", isUtc), this);
}

void FloatingPointsHandler::SetStartDate(const DateTime& date) {
  startDateTime_ = date;
  UpdateBuoys();
}

void FloatingPointsHandler::SetEndDate(const DateTime& date) {
  endDateTime_ = date;
  UpdateBuoys();
}

void FloatingPointsHandler::UpdateBuoys() {
  if (isUseTimer && startDateTime_ && endDateTime_) CalculateTimer();
}

DateTime FloatingPointsHandler::CorrectDateNow() const {
  const DateTime now(engine::Clock::Utc());
  // The dates and the present must be in the same zone, or the buoys would come and go early or
  // late by the zone's offset.
  return _isUtc ? now : now.ToLocal();
}

TimeSpan FloatingPointsHandler::CalculateTimer() {
  const DateTime now = CorrectDateNow(), end = endDateTime_.value_or(DateTime());
  timeLeft_ = end - now;
  isTimerActive_ = now <= end;
  // The timer can be active while the buoys are hidden: with dates at 10:00 and 12:00, at 9:00
  // three hours are left but no buoy is there. At 12:00 sharp the buoys are gone, too. With
  // neither date set, start and end are equal, so nothing is shown.
  SetForceShow(startDateTime_.value_or(DateTime()) <= now && now < end);
  return timeLeft_;
}

void FloatingPointsHandler::SetForceShow(bool shown) {
  const bool wereShown = std::exchange(prevStateActive_, shown);
  for (const auto& point : points) {
    // Hiding comes before PointerExitTimeout(), because a disabled point forgets that the pointer
    // is on it; otherwise a hovered buoy would keep the card open.
    point->Owner().SetActive(shown);
    if (wereShown && !shown) point->PointerExitTimeout();  // closes the card
  }
}

std::string FloatingPointsHandler::CalculateTimerText() const {
  // The default format gives 01:02:03:04 for a day, 2 hours, 3 minutes and 4 seconds.
  return Format("{0:" + timerFormat + '}', timeLeft_);
}

// The card

void FloatingPointsHandler::OnPointEnableAction(int index) {
  const auto point = points.at(index);
  isCardWanted_ = true;
  canvasUI->SetActive(true);
  // The last buoy's exit may still be waiting for its timeout, and would close the card at its new
  // place.
  if (prevPoint_ && prevPoint_ != point) prevPoint_->UseCurrentTimeout(false);
  point->UseCurrentTimeout(true);  // a finger doesn't enter it
  prevPoint_ = point;
  GetTransform().SetPosition(point->GetTransform().Position());
  scaleBeh->Play();
  LogInfo(Format("Handler OnPointer - {0}", index), this);
}

void FloatingPointsHandler::OnPointDisableAction() {
  isCardWanted_ = false;
  scaleBeh->PlayInReverse([self = engine::Ref(this)] {
    // A tap while the card shrinks sets isCardWanted_ again, and then the card has to stay.
    if (self && !self->isCardWanted_) self->canvasUI->SetActive(false);
  });
}

void FloatingPointsHandler::OpenActionLink() {
  engine::OpenPage(actionLink);
  TellHost(analyticsEventName);
  LogInfo("Open URL:" + actionLink, this);
}

void FloatingPointsUI::EachFrame() {
  if (handler->IsTimerActive()) timerText->text = handler->CalculateTimerText();
}

void WaterPointHelper::WhenCreated() {
  // Drawn once, so later changes to the ranges don't reach this buoy.
  animator->speed = engine::Random::Range(speedRange.x, speedRange.y);
  animator->SetFloat("Offset", engine::Random::Range(offsetRange.x, offsetRange.y));
}

}  // namespace zevrin::map::places
