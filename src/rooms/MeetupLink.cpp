/*
 * Builds the link to a meetup and gets the meetup back out of a link, even from the middle of a
 * sentence.
 */
#include "rooms/MeetupLink.h"

#include <algorithm>

#include "engine/text/Encoding.h"
#include "session/Environment.h"

namespace zevrin::rooms {

std::string MeetupLink(const std::string& meetup) {
  // Without an underscore rfind gives npos, and min makes the whole text the name. Hall_ab12
  // splits at 4, and just _ab12 is encoded.
  const auto own = std::min(meetup.size(), meetup.rfind('_'));
  return session::Environment::Instance().Current().mapBaseUrl +
         "/en/try-demo?room=" + meetup.substr(0, own) + engine::PercentEncode(meetup.substr(own));
}

std::optional<std::string> MeetupOfLink(const std::string& link) {
  const auto sign = link.find('=');
  if (sign == link.npos) return std::nullopt;
  std::string meetup = link.substr(sign + 1);
  meetup.resize(std::min(meetup.size(), meetup.find('=')));
  // In a message more follows. Its own part has no blanks there; the space's name may.
  const auto own = std::min(meetup.size(), meetup.rfind('_'));
  meetup.resize(std::min(meetup.size(), meetup.find_first_of(" \t\r\n<>\"", own)));
  // "Hall_ab12). See" was cut at the blank to "Hall_ab12)."; this leaves "Hall_ab12".
  meetup.resize(meetup.find_last_not_of(kSentenceEnds) + 1);
  return engine::PercentDecode(meetup);
}

}  // namespace zevrin::rooms
