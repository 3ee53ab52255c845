/*
 * Writes a meetup's state into one label, localized where possible, and the time left into
 * another, whose background changes near the end.
 */
#include "rooms/PrivateMeetupUI.h"

#include <cmath>

#include "engine/text/Format.h"
#include "engine/ui/LocalizedText.h"

namespace zevrin::rooms {

/// In the person's language, where the label is kept in that.
void PrivateMeetupStatusUI::Tell(const char* entry, const std::string& dateText,
                                 const std::string& english) {
  // With a LocalizedText beside the label only the entry and the date are handed over; the English
  // text is then unused.
  if (auto* words = infoText->Owner().Get<engine::LocalizedText>()) {
    words->SetEntry(entry);
    words->SetArguments({dateText});
  } else {
    infoText->text = english;
  }
}

void PrivateMeetupStatusUI::OnMeetupStartSoon(const std::string& dateText) {
  Tell("notYet", dateText,
       "<b><color=#262660>Meetup didn't start yet!</color></b> <br><br> Please wait while this "
       "private meetup will be available. Starting at " +
           dateText + "!<br><br><br>");
}

void PrivateMeetupStatusUI::OnMeetupEnded(const std::string& dateText) {
  Tell(dateText.empty() ? "ended" : "endedAt", dateText,
       "<b><color=#262660>Meetup ended!</color></b> <br><br> Sorry, but this private meetup ended" +
           (dateText.empty() ? "" : " at " + dateText) + "!<br><br><br>");
}

void PrivateMeetupStatusUI::OnTimerUpdate(double secondsLeft) {
  // Without the sign, so a moment past the end shows no minus. 3725.8 gives 3725 s, 62 minutes and
  // 1 hour, shown as 1:02:05.
  const auto seconds = static_cast<std::int64_t>(std::abs(secondsLeft));
  const auto minutes = seconds / 60, hours = minutes / 60;
  if (timerBackground) {
    if (!usualColor_) usualColor_ = timerBackground->color;
    // Whole minutes count, hours included: with minutesAlert 5 the alert begins at 5:59.
    timerBackground->color = minutesAlert >= minutes ? AlertColor : *usualColor_;
  }
  const auto rest = engine::Format("{0:00}:{1:00}", minutes % 60, seconds % 60);
  timerText->text = hours > 0 ? std::to_string(hours) + ':' + rest : rest;
}

}  // namespace zevrin::rooms
