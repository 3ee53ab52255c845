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
/// given up only when the backend refuses it, or when he signs in otherwise; until then the profile
/// is asked for again.
class Arrival : public engine::Component {
 public:
  engine::Event<> OnNobody;             // at the start: no token is saved, or it was refused
  engine::Event<bool> OnStuck;          // whether something keeps him from his first space
  engine::Event<std::string> OnReason;  // what, before that: an entry of "@texts/SignIn"

  /// Asks at once for what is missing.
  void TryAgain();
  static bool IsStuck() { return isStuck_; }
  /// Whether the backend may still say that he is whoever was here last, or whom a link names.
  static bool MayBeKnown();
  /// Whether he soon comes in without having to do anything, be it as a guest.
  static bool ComesByHimself();

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  engine::Routine Begin();
  engine::Routine LosePatience();
  void Ask();
  engine::Routine AskLater();
  void AskIfNobodyCan();
  void TakeProfile(const session::UserProfile& profile);
  void MissProfile();
  void TakeSpaces();
  void TakeSpace();
  void Miss();
  void MissSpace(const std::string& why);
  void FindNobody();
  void StopWaiting();
  /// Whether an answer that can bring him in is still to come.
  static bool IsAwaited();
  void SetStuck(bool isStuck, const std::string& why = "The world can't be reached",
                const std::string& reason = "unreachable");

  inline static bool isStuck_ = false;
  inline static bool isStarting_ = false;
  bool isInside_ = false;
  /// The scene in which the program has ended, if this start has taken its place.
  std::optional<std::string> left_ = engine::CommandLine::Value("--left");
  std::string name_;  // of whoever is signed in
  double pause_ = 0;  // seconds before he asks again
  engine::RunningRoutine again_, patience_;
};
BOOST_DESCRIBE_STRUCT(Arrival, (), (OnNobody, OnStuck, OnReason, TryAgain))

/// Beside the canvas group of the sign-in: whoever comes in by himself doesn't see it.
class ForNobody : public engine::Component {
 protected:
  void WhenEnabled() override { isSeen_ = false; }
  void EachFrameLate() override;

 private:
  bool isSeen_ = false;  // from now on: he may be typing
};
BOOST_DESCRIBE_STRUCT(ForNobody, (), ())

}  // namespace zevrin::app
