#pragma once
#include "booking/BookingReads.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::booking {

class CalendarManager;

/// Reads which hours of the event space are taken, and has them shown. Without them the screen is
/// of no use and goes; those that it shows already stay until there are newer ones. It also covers
/// the screen while something is under way, and keeps its messages.
class GetCalendarRequest : public engine::Component {
 public:
  engine::Ref<CalendarManager> calendarManager;
  std::string path = "/api/v1/events/calendar";
  engine::Ref<engine::SceneObject> loadingScreen;
  engine::Ref<engine::SceneObject> authReq;  // he must sign in first
  engine::Ref<engine::SceneObject> insBal;   // his balance doesn't suffice
  engine::Ref<engine::SceneObject> rentSuc;  // he has rented something

  void SendRequest();
  /// Shows the hour as taken that lies so many before a moment: what has passed isn't listed.
  void DisablePreviousDates(const std::string& time, int hours);

  void LoadingScreenOn() { loadingScreen->SetActive(true); }
  void LoadingScreenOff() { loadingScreen->SetActive(false); }
  void AuthReqOn() { authReq->SetActive(true); }
  void AuthReqOff() { authReq->SetActive(false); }
  void InsBalOn() { insBal->SetActive(true); }
  void InsBalOff() { insBal->SetActive(false); }
  void RentSucOn() { rentSuc->SetActive(true); }
  void RentSucOff() { rentSuc->SetActive(false); }

 protected:
  void WhenEnabled() override;

 private:
  void TakeHours(const CalendarResponse& answer);
  void TakeFailure();

  engine::Ref<HoursRead> hours_;
  bool areHoursShown_ = false;
};
BOOST_DESCRIBE_STRUCT(GetCalendarRequest, (),
                      (path, loadingScreen, authReq, insBal, rentSuc, SendRequest, LoadingScreenOn,
                       LoadingScreenOff, AuthReqOn, AuthReqOff, InsBalOn, InsBalOff, RentSucOn,
                       RentSucOff))

}  // namespace zevrin::booking
