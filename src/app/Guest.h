#pragma once
#include <boost/describe/class.hpp>
#include <optional>
#include <string>

#include "app/Arrival.h"
#include "engine/scene/SceneObject.h"
#include "session/RequestSender.h"

namespace zevrin::app {

/// Signs in who comes to a small world without an account: as the guest that he was there before,
/// else as a new one. He doesn't know a guest's password, so it is kept for him.
class Guest : public engine::Component {
 public:
  inline static engine::Ref<Guest> Instance;
  inline static std::string Name;  // of a visitor; others are "Guest" and a number

  engine::Ref<Arrival> arrival;

  static bool IsKept();
  /// Goes on until the backend has answered.
  void SignIn();

 protected:
  void WhenCreated() override;

 private:
  engine::Routine GetToken();
  engine::Routine WaitFor(engine::Ref<session::RequestSender> request);
  /// Somebody has wished to sign in otherwise.
  bool IsOvertaken() const;
  void NoteFailure(engine::WebResult result, const std::string& error);
  void KeepToken();

  engine::RunningRoutine signingIn_;
  int wish_ = 0;
  std::optional<int> failure_;  // the status with which the last request failed
};
BOOST_DESCRIBE_STRUCT(Guest, (), (arrival))

/// On the sign-in screen: lets who has been a guest go on as that one.
class GuestOffer : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> button;

  void Accept() { Guest::Instance->SignIn(); }

 protected:
  void WhenEnabled() override { button->SetActive(Guest::Instance && Guest::IsKept()); }
};
BOOST_DESCRIBE_STRUCT(GuestOffer, (), (button, Accept))

}  // namespace zevrin::app
