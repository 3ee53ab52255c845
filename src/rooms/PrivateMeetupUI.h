/*
 * Two components between the meetup code and the screen: one hands typed text to the provider, the
 * other takes finished date texts and seconds and shows them.
 */
#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <string>

#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "rooms/ZevPrivateMeetupProvider.h"

namespace zevrin::rooms {

/// Looks up the meetup whose name somebody has typed.
class PrivateMeetupLabelUI : public engine::Component {
 public:
  engine::Ref<ZevPrivateMeetupProvider> privateMeetupProvider;
  engine::Ref<engine::InputField> inputField;

  void Request() { privateMeetupProvider->RequestMeetup(inputField->Text()); }
};
// Being described makes the members, Request among them, available to reflection by name.
BOOST_DESCRIBE_STRUCT(PrivateMeetupLabelUI, (), (privateMeetupProvider, inputField, Request))

/// Shows what a PrivateMeetupStatusCheck tells.
class PrivateMeetupStatusUI : public engine::Component {
 public:
  engine::Ref<engine::Label> infoText;
  engine::Ref<engine::Label> timerText;
  // May be left empty; then the time is shown without any change of colour.
  engine::Ref<engine::Image> timerBackground;
  int minutesAlert = 0;  // the last minutes have another background
  engine::Color AlertColor;

  void OnMeetupStartSoon(const std::string& dateText);
  void OnMeetupEnded(const std::string& dateText);
  void OnTimerUpdate(double secondsLeft);

 private:
  // Empty until the first OnTimerUpdate with a background, which keeps its colour here before the
  // alert can replace it.
  std::optional<engine::Color> usualColor_;

  void Tell(const char* entry, const std::string& dateText, const std::string& english);
};
BOOST_DESCRIBE_STRUCT(PrivateMeetupStatusUI, (),
                      (infoText, timerText, timerBackground, minutesAlert, AlertColor,
                       OnMeetupStartSoon, OnMeetupEnded, OnTimerUpdate))

}  // namespace zevrin::rooms
