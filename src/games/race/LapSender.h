#pragma once
#include <list>

#include "engine/web/WebForm.h"
#include "games/race/RaceRequest.h"
#include "session/Asker.h"
#include "session/UserProfile.h"

namespace zevrin::games::race {

/// Sends laps to the backend. Each is sent until it has arrived, also when the runner leaves the
/// track at once or has to sign in anew: he has given his ticket for it.
class LapSender : public RaceRequest {
 protected:
  struct Lap {
    engine::WebForm form;
    session::Asker runner;
    std::string place;    // where it is kept for him between two runs of the program
    bool isLate = false;  // he has been told that it isn't saved yet
  };

  /// For whoever is signed in.
  void Send(engine::WebForm lap, bool isLate);
  static std::string PlaceOf(const session::UserProfile& runner);

  inline static std::list<Lap> unsent_;

 private:
  using Unsent = std::list<Lap>::iterator;

  void Try(Unsent lap);
  engine::Routine SeeThrough(engine::WebRequest request, Unsent lap);
};

/// In the program's first scene: keeps the laps that haven't arrived when the program ends, and
/// goes on when their runner signs in again.
class LapKeeper : public LapSender {
 protected:
  void WhenStarted() override;
  void WhenQuitting() override;

 private:
  void WhenProfileSet(const session::UserProfile& profile);
};
BOOST_DESCRIBE_STRUCT(LapKeeper, (), ())

}  // namespace zevrin::games::race
