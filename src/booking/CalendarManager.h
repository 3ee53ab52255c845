#pragma once
#include <vector>

#include "booking/BookingReads.h"
#include "booking/DateController.h"
#include "booking/ToggleButton.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace zevrin::booking {

class GetCalendarRequest;
class PostCalendarRequest;

/// The screen where people rent an event space by the hour, for ZVN from their balance. It shows
/// seven days from today on, in the user's time. An hour is a ToggleButton right below the row of
/// its day, and its object's name is the hour: "0" to "23".
class CalendarManager : public engine::Component {
 public:
  using BalanceResponse = session::BalanceResponse;

  int PlayerBalance = 0;  // rounded up
  int price = 0;          // of the hours chosen
  int RoomPrice = 0;      // of one hour
  engine::Ref<engine::Label> RoomPriceText;
  // For each day, today first: its date to be read, the same as numbers, its weekday and its row.
  engine::Ref<engine::Label> date1, date2, date3, date4, date5, date6, date7;
  engine::Ref<DateController> date1Cont, date2Cont, date3Cont, date4Cont, date5Cont, date6Cont,
      date7Cont;
  engine::Ref<engine::Label> day1, day2, day3, day4, day5, day6, day7;
  engine::Ref<engine::SceneObject> raw1, raw2, raw3, raw4, raw5, raw6, raw7;
  engine::Ref<engine::Label> priceText;
  engine::Ref<engine::Label> email;  // of the user
  engine::Ref<engine::Button> rentBtn;
  engine::Ref<engine::SceneObject> notEnoughMoneyText;
  engine::Ref<PostCalendarRequest> postCalendarRequest;
  engine::Ref<GetCalendarRequest> getCalendarRequest;
  std::vector<engine::Ref<DateController>> dateControllers;  // filled when it is first shown
  std::vector<engine::Ref<ToggleButton>> ToggleButtons;

  void UpdateBalance();
  /// Rents the hours chosen.
  void CheckTime();

  void AddPrice() { SetPrice(price + RoomPrice); }
  void MinusPrice() { SetPrice(price - RoomPrice); }
  /// Lets the user rent if he has chosen something that he can pay. While his balance isn't known,
  /// the backend decides.
  void CheckBtnRent();

  void AddToggleButtons(engine::Ref<ToggleButton> button) { ToggleButtons.push_back(button); }
  /// Gives up all hours chosen.
  void DisableAllButtons();
  /// Shows who has the hour in which a moment lies, given in UTC: "2026-12-18 10:00:00".
  void DisableButtonsTime(const std::string& time, bool isFree, bool isMine);

  /// Opens the page where ZVN are sold.
  void SendPlayerToBuyZVN();

  /// An hour of a day of the user's, as the backend wants it: "2026-12-18 10:00".
  static std::string ConvertToUTC(const std::string& hour, const engine::DateTime& day);
  /// Another time of the same day, or another date and time, on the same clock.
  static engine::DateTime ChangeTime(const engine::DateTime& date, int hours, int minutes,
                                     int seconds, int milliseconds);
  static engine::DateTime ChangeDate(const engine::DateTime& date, int year, int month, int day,
                                     int hours, int minutes, int seconds, int milliseconds);

 protected:
  void WhenEnabled() override;
  void WhenStarted() override;

 private:
  int CountChosen() const;
  void SetPrice(int changed);
  void TakeBalance(const BalanceResponse& answer);
  void TakePrices(const DataRooms& answer);
  void SetRoomPrice(int changed);
  std::vector<engine::Ref<engine::SceneObject>> Rows() const;
  static engine::SceneObject* RowOf(const ToggleButton& button);
  static ToggleButton* FindHour(const engine::SceneObject& row, int hour);
  void ShowDays();
  void BeginNewDay();
  void WriteDays();
  static void CloseSkippedHour(const engine::SceneObject& row, const engine::DateTime& day);

  engine::Ref<BalanceRead> balance_;
  engine::Ref<PricesRead> prices_;
  bool isBalanceKnown_ = false;
  bool isPriceKnown_ = false;  // it may be 0
};
BOOST_DESCRIBE_STRUCT(CalendarManager, (),
                      (PlayerBalance, price, RoomPrice, RoomPriceText, date1, date2, date3, date4,
                       date5, date6, date7, date1Cont, date2Cont, date3Cont, date4Cont, date5Cont,
                       date6Cont, date7Cont, day1, day2, day3, day4, day5, day6, day7, raw1, raw2,
                       raw3, raw4, raw5, raw6, raw7, priceText, email, rentBtn, notEnoughMoneyText,
                       postCalendarRequest, getCalendarRequest, UpdateBalance, CheckTime,
                       CheckBtnRent, DisableAllButtons, SendPlayerToBuyZVN))

}  // namespace zevrin::booking
