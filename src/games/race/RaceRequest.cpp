/*
 * Builds the requests to the records address with the player's bearer token, and gives the log
 * lines of the derived classes a common form.
 */
#include "games/race/RaceRequest.h"

#include "engine/core/Console.h"
#include "session/PlainRequests.h"
#include "session/Toast.h"

namespace zevrin::games::race {

namespace {

constexpr char kOffice[] = "/api/v1/skyrush/records/user-record";

}  // namespace

// The path needs its leading slash, as it is appended directly: "/set" gives
// ".../user-record/set".
engine::WebRequest RaceRequest::Post(const std::string& path, const engine::WebForm& form) {
  return session::BearerPost(session::ApiUrl(kOffice + path), form, session::SpacesMay::Send);
}

engine::WebRequest RaceRequest::Get() {
  return session::BearerGet(session::ApiUrl(kOffice));
}

void RaceRequest::LogInfo(const std::string& text) const {
  // The class is polymorphic, so typeid gives the derived class of the object.
  engine::LogInfo("[" + engine::NameOf(typeid(*this)) + "] " + text);
}

void RaceRequest::LogError(const std::string& text) const {
  LogFailure({}, text);
}

void RaceRequest::LogFailure(const session::Outcome& outcome, const std::string& text) const {
  session::NoteFailure(outcome, "[" + engine::NameOf(typeid(*this)) + "] " + text, this);
}

}  // namespace zevrin::games::race
