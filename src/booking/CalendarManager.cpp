/*
 * Fills seven rows with the days from today on, closes hours that can't be had and keeps the price
 * of those chosen. Opening the screen writes the days and asks for balance and prices, whose
 * answers may come in either order; two flags tell a real 0 from a figure not yet read.
 * GetCalendarRequest reports the hours through DisableButtonsTime, which needs dateControllers to
 * be filled. CheckTime turns the chosen hours into UTC and hands them to PostCalendarRequest.
 */
#include "booking/CalendarManager.h"

#include <cmath>

#include "booking/GetCalendarRequest.h"
#include "booking/PostCalendarRequest.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Pages.h"
#include "engine/text/DateFormat.h"
#include "session/ZevConfig.h"
#include "ui/AppUIHelper.h"

namespace zevrin::booking {

using engine::DateKind, engine::DateTime;
using engine::LogError, engine::LogInfo;

void CalendarManager::WhenEnabled() {
  ShowDays();
  // Stays up until GetCalendarRequest has shown the hours and takes it down.
  getCalendarRequest->LoadingScreenOn();
  UpdateBalance();
  const auto& profile = session::ZevConfig::userProfile();
  email->text = profile ? profile->email : "";
  Read(prices_, *this, &CalendarManager::TakePrices, "/api/v1/spaces");
}

// Needs the days from WhenEnabled. ShowDays leaves closing the first days' skipped hours to this
// method.
void CalendarManager::WhenStarted() {
  CheckBtnRent();
  const auto rows = Rows();
  for (std::size_t i = 0; i < rows.size(); ++i) {
    CloseSkippedHour(*rows[i], dateControllers[i]->Date());
  }
}

/// The answer about the hours may come in the frame in which the screen opens, and needs the days.
void CalendarManager::ShowDays() {
  // The date is cut off after the change to local time: at UTC+1, 23:30 UTC on the 17th is already
  // the 18th.
  const DateTime today = DateTime(engine::Clock::Utc()).ToLocal().Date();
  const bool isFirst = dateControllers.empty();
  // On the same day the closed hours still hold. Only the labels are written anew, in the language
  // that is set now.
  if (!isFirst && dateControllers[0]->Date() == today) return WriteDays();
  // The same order as in Rows(): an index stands for one day in both.
  dateControllers = {date1Cont, date2Cont, date3Cont, date4Cont, date5Cont, date6Cont, date7Cont};
  // By the calendar: where clocks are changed, a day has 23 or 25 hours.
  DateTime day = today;
  for (const auto& each : dateControllers) {
    each->SetDate(day);
    day = day + std::chrono::hours(24);
  }
  WriteDays();
  if (!isFirst) BeginNewDay();
}

void CalendarManager::WriteDays() {
  const std::array dates{date1, date2, date3, date4, date5, date6, date7};
  const std::array weekdays{day1, day2, day3, day4, day5, day6, day7};
  const auto& culture = engine::Culture::Of(ui::AppUIHelper::GetLocaleByEnum());
  for (std::size_t i = 0; i < dates.size(); ++i) {
    dates[i]->text = FormatDate(dateControllers[i]->Date(), "d MMM", culture);
    weekdays[i]->text = FormatDate(dateControllers[i]->Date(), "ddd", culture);
  }
}

/// The hours that were closed when the screen was last open are now those of other days.
void CalendarManager::BeginNewDay() {
  const auto rows = Rows();
  for (std::size_t i = 0; i < rows.size(); ++i) {
    for (int hour = 0; hour < 24; ++hour) {
      if (auto* button = FindHour(*rows[i], hour)) button->EnableButton();
    }
    // Has to follow the loop above, which would open the skipped hour again.
    CloseSkippedHour(*rows[i], dateControllers[i]->Date());
  }
}

/// Where clocks go forward, a day lacks an hour. Booking it would book its neighbour.
void CalendarManager::CloseSkippedHour(const engine::SceneObject& row, const DateTime& day) {
  for (int hour = 0; hour < 24; ++hour) {
    const DateTime begin = ChangeTime(day, hour, 0, 0, 0);
    // Where clocks jump from 2:00 to 3:00, no UTC moment comes back as 2:00, so hour 2 differs
    // after the round trip and is closed.
    if (begin.ToUtc().ToLocal() == begin) continue;
    if (auto* button = FindHour(row, hour)) button->DisableButton();
  }
}

// Null if the row has no child of that name or the child has no ToggleButton; callers check for
// it.
ToggleButton* CalendarManager::FindHour(const engine::SceneObject& row, int hour) {
  const auto* found = row.GetTransform().Find(engine::ToText(hour));
  return found ? found->Owner().Get<ToggleButton>() : nullptr;
}

std::vector<engine::Ref<engine::SceneObject>> CalendarManager::Rows() const {
  return {raw1, raw2, raw3, raw4, raw5, raw6, raw7};
}

void CalendarManager::UpdateBalance() {
  if (!Owner().IsActiveInHierarchy()) return;
  LogInfo("[GetBalanceApiRequest] sent request");
  Read(balance_, *this, &CalendarManager::TakeBalance, "/api/v1/user/balance");
}

// A text that is no number leaves the former balance, and whether it is known, as they were.
void CalendarManager::TakeBalance(const BalanceResponse& answer) {
  LogInfo("[GetBalanceApiRequest] finished successfully ");
  const std::string& text = answer.data.balance.balance;
  const auto balance =
      engine::IsPlainNumber(text) ? engine::ParseNumber<double>(text) : std::nullopt;
  if (!balance) return LogError("[GetBalanceApiRequest] couldn't parse balance " + text, this);
  LogInfo("[GetBalanceApiRequest] result.data.balance.balance: " + text);
  constexpr double kMost = std::numeric_limits<int>::max();
  // "12.3" becomes 13. A balance beyond the range of int is held at its largest value, since
  // casting it would be undefined.
  PlayerBalance = static_cast<int>(std::min(std::ceil(*balance), kMost));
  isBalanceKnown_ = true;
  CheckBtnRent();
}

// If no name matches RoomName, the price stays unknown and the rent button stays off.
void CalendarManager::TakePrices(const DataRooms& answer) {
  LogInfo("-------------------------------");
  for (const auto& room : answer.data) {
    if (room.name == postCalendarRequest->RoomName) SetRoomPrice(room.room_rental_price);
    LogInfo(room.name + " name");
    LogInfo(engine::ToText(room.room_rental_price) + " name");
  }
  LogInfo("-------------------------------");
}

/// Hours may have been chosen before their price was known.
void CalendarManager::SetRoomPrice(int changed) {
  RoomPrice = changed;
  isPriceKnown_ = true;
  RoomPriceText->text = engine::ToText(RoomPrice);
  // Hours chosen earlier were added at the old price, at first 0. Three of them at a new price of
  // 50 make 150, and giving them up again then ends at 0.
  if (const int chosen = CountChosen()) SetPrice(chosen * RoomPrice);
}

int CalendarManager::CountChosen() const {
  const auto isChosen = [](const auto& button) { return button->Checked(); };
  return static_cast<int>(std::ranges::count_if(ToggleButtons, isChosen));
}

void CalendarManager::SetPrice(int changed) {
  price = changed;
  priceText->text = engine::ToText(price);
  CheckBtnRent();
}

// With a price of 100 and a known balance of 60 the button is off and the note is shown; with an
// unknown balance the button is on. A total of 0 can be rented only if the hour's price is known
// to be 0 and something is chosen.
void CalendarManager::CheckBtnRent() {
  const bool isTooMuch = isBalanceKnown_ && PlayerBalance < price;
  const bool isFree = isPriceKnown_ && RoomPrice == 0 && CountChosen() > 0;
  rentBtn->interactable = (price != 0 || isFree) && !isTooMuch;
  notEnoughMoneyText->SetActive(price != 0 && isTooMuch);
}

/// The days are those that the user sees, also when midnight has passed meanwhile.
void CalendarManager::CheckTime() {
  const auto rows = Rows();
  std::vector<std::string> times;
  for (const auto& button : ToggleButtons) {
    if (!button->Checked()) continue;
    const auto row = std::ranges::find(rows, RowOf(*button));
    // A button whose parent is none of the seven rows has no day and is left out.
    if (row == rows.end()) continue;
    const DateTime day = dateControllers[row - rows.begin()]->Date();
    // At UTC+1, the button "10" in the row of 18 December gives "2026-12-18 09:00".
    const auto time = ConvertToUTC(button->Owner().name, day);
    if (std::ranges::count(times, time) == 0) times.push_back(time);
  }
  // If the booking doesn't go out, the choice stays as it is. Otherwise it is cleared, and the
  // screen is covered until the answer.
  if (!postCalendarRequest->PostDate(times)) return;
  DisableAllButtons();
  getCalendarRequest->LoadingScreenOn();
}

engine::SceneObject* CalendarManager::RowOf(const ToggleButton& button) {
  auto* row = button.GetTransform().Parent();
  return row ? &row->Owner() : nullptr;
}

void CalendarManager::DisableAllButtons() {
  // The buttons stay enabled. Each chosen one takes its own price off, which also brings the total
  // down.
  for (const auto& button : ToggleButtons) button->SetChecked(false);
}

// At UTC+2, "2026-12-18 23:00:00" is 1:00 on the 19th, so button "1" in that day's row is meant. A
// text that can't be read and a day outside the seven are passed over. A free hour is left as it
// is, not opened again.
void CalendarManager::DisableButtonsTime(const std::string& time, bool isFree, bool isMine) {
  const auto utc = engine::ParseDate(time, "yyyy-MM-dd HH:mm:ss");
  if (!utc) return;
  const DateTime local = utc->As(DateKind::Utc).ToLocal();
  const auto isItsDay = [&](const auto& day) { return day->Date() == local.Date(); };
  const auto day = std::ranges::find_if(dateControllers, isItsDay);
  if (day == dateControllers.end()) return;
  const auto row = Rows()[day - dateControllers.begin()];
  auto* button = FindHour(*row, local.Split().hour);
  if (!button) return;
  if (!isFree) button->DisableButton();
  // Comes second, so that an hour that is both taken and his ends in the colour for his own.
  if (isMine) button->ShowIsMineButton();
}

void CalendarManager::SendPlayerToBuyZVN() {
  engine::OpenPage(session::Environment::Instance().Current().mapBaseUrl + "/profile/balance/buy");
}

std::string CalendarManager::ConvertToUTC(const std::string& hour, const DateTime& day) {
  // The name must be a number; value() throws if it isn't.
  const int hours = engine::ParseNumber<int>(hour).value();
  return FormatDate(ChangeTime(day, hours, 0, 0, 0).ToUtc(), "yyyy-MM-dd HH:mm");
}

DateTime CalendarManager::ChangeTime(const DateTime& date, int hours, int minutes, int seconds,
                                     int milliseconds) {
  const auto [year, month, day, hour, minute, second, fraction] = date.Split();
  return ChangeDate(date, year, month, day, hours, minutes, seconds, milliseconds);
}

// Only the kind is taken from the date given. It must be kept, as it tells ToUtc and ToLocal which
// clock the figures belong to.
DateTime CalendarManager::ChangeDate(const DateTime& date, int year, int month, int day, int hours,
                                     int minutes, int seconds, int milliseconds) {
  constexpr int kFractions = 10'000;  // in a millisecond
  // The last part counts in units of 100 nanoseconds: 5 milliseconds are 50,000.
  return DateTime({year, month, day, hours, minutes, seconds, milliseconds * kFractions},
                  date.Kind());
}

}  // namespace zevrin::booking
