/*
 * Compares a running count of departures, shared by the whole program, with the count noted when
 * an asker was made.
 */
#include "session/Asker.h"

#include "session/ZevConfig.h"

namespace zevrin::session {

namespace {

int currentSession = 0;

int CurrentPerson() {
  const auto& profile = ZevConfig::userProfile();
  return profile ? profile->user_id : 0;
}

}  // namespace

Asker::Asker() : session_(currentSession), person_(CurrentPerson()) {}

bool Asker::HasLeft() const {
  return session_ != currentSession;
}

bool Asker::IsHere() const {
  // Person 0 is unknown, so two unknowns don't count as the same.
  return !HasLeft() || (person_ != 0 && person_ == CurrentPerson());
}

void Asker::Leave() {
  ++currentSession;
}

}  // namespace zevrin::session
