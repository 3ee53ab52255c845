#pragma once
#include <string>

#include "session/BaseZevResponse.h"

namespace zevrin::rooms {

/// A timed event as the backend tells it. Its dates are texts in UTC: "2026-12-18 09:30:00".
struct Meetup {
  int id = 0;
  std::string name;  // Hall_ab12: the scene and the room's id
  bool is_public = false;
  std::string event_start;
  std::string event_end;
  std::string created_at;
  std::string updated_at;

  /// One that the backend knows nothing of has at most a name.
  bool IsKnown() const {
    return id != 0 || is_public || !event_start.empty() || !event_end.empty();
  }
};
BOOST_DESCRIBE_STRUCT(Meetup, (),
                      (id, name, is_public, event_start, event_end, created_at, updated_at))
using MeetupResponse = session::ZevResponse<Meetup>;

using PasswordCheckResponse = session::ZevResponse<bool>;

/// What a user may do in a meetup, in the backend's words.
struct ParticipationRights {
  bool isParticipating = false;
  std::string rights;
  std::string streaming_rights;
};
BOOST_DESCRIBE_STRUCT(ParticipationRights, (), (isParticipating, rights, streaming_rights))
using ParticipantsCheckResponse = session::ZevResponse<ParticipationRights>;

}  // namespace zevrin::rooms
