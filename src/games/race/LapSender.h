#pragma once
#include <list>
#include <memory>

#include "engine/platform/HeldFile.h"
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
    bool isLate = false;                     // he has been told that it isn't saved yet
    std::filesystem::path file;              // keeps it for him, however this program ends
    std::unique_ptr<engine::HeldFile> held;  // until then no other one sends it
  };

  /// For whoever is signed in.
  void Send(engine::WebForm lap, bool isLate);
  static std::filesystem::path FolderOf(const session::UserProfile& runner);

  inline static std::list<Lap> unsent_;

 private:
  using Unsent = std::list<Lap>::iterator;

  void Try(Unsent lap);
  engine::Routine SeeThrough(engine::WebRequest request, Unsent lap);
  static void Forget(Unsent lap);
};

/// In the program's first scene: goes on with the laps that hadn't arrived when the program ended,
/// once their runner signs in again.
class LapKeeper : public LapSender {
 protected:
  void WhenStarted() override;
  void WhenQuitting() override;

 private:
  void WhenProfileSet(const session::UserProfile& profile);
};
BOOST_DESCRIBE_STRUCT(LapKeeper, (), ())

}  // namespace zevrin::games::race
