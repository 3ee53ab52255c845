#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <string>

#include "engine/platform/CommandLine.h"
#include "engine/scene/Types.h"
#include "engine/web/WebRequest.h"
#include "session/UserProfile.h"

namespace zevrin::app {

/// Sees the person from the start into his first space, whatever the backend does. A saved token is
/// given up only when the backend refuses it; until then the profile is asked for again.
class Arrival : public engine::Component {
 public:
  engine::Event<> OnNobody;             // at the start: no token is saved, or it was refused
  engine::Event<bool> OnStuck;          // whether something keeps him from his first space
  engine::Event<std::string> OnReason;  // what, before that: an entry of "@texts/SignIn"

  /// Asks at once for what is missing.
  void TryAgain();
  static bool IsStuck() { return isStuck_; }

 protected:
  void WhenCreated() override;
  void WhenStarted() override { StartRoutine(Begin()); }

 private:
  engine::Routine Begin();
  void Ask();
  engine::Routine AskLater();
  void AskIfNobodyCan();
  void TakeProfile(const session::UserProfile& profile);
  void MissProfile(engine::WebResult, const std::string& error);
  void TakeSpaces();
  void TakeSpace();
  void Miss();
  void MissSpace(const std::string& why);
  void FindNobody();
  void SetStuck(bool isStuck, const std::string& why = "The world can't be reached",
                const std::string& reason = "unreachable");

  inline static bool isStuck_ = false;
  bool isStarting_ = true;
  bool isInside_ = false;
  /// The place of the space in which the program has ended, if this start has taken its place.
  std::optional<std::string> left_ = engine::CommandLine::Value("--left");
  std::string name_;  // of whoever is signed in
  double pause_ = 0;  // seconds before he asks again
  engine::RunningRoutine again_;
};
BOOST_DESCRIBE_STRUCT(Arrival, (), (OnNobody, OnStuck, OnReason, TryAgain))

}  // namespace zevrin::app
