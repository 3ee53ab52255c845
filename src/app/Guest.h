#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "app/Arrival.h"
#include "engine/scene/SceneObject.h"
#include "session/ZevLogin.h"

namespace zevrin::app {

struct KeptGuest;

/// Signs in who comes to a small world without an account: as the guest that he was there before,
/// else as a new one. He doesn't know a guest's password, so it is kept for him. Whoever had an
/// account there last would be somebody else, and chooses himself.
class Guest : public engine::Component {
 public:
  inline static engine::Ref<Guest> Instance;
  inline static std::string Name;  // of a visitor; others are "Guest" and a number

  engine::Ref<Arrival> arrival;

  /// Whether he is the one who is signed in.
  static bool IsHere();
  /// Goes on until the backend has answered.
  void SignIn();

 protected:
  void WhenCreated() override;

 private:
  using Way = engine::Ref<session::RequestSender>(session::ZevLogin&, const KeptGuest&);

  void WelcomeNobody();
  engine::Routine GetToken();
  engine::Routine TellThatHeIsNew();
  engine::Routine Go(Way* way, KeptGuest guest);
  /// Somebody has wished to sign in otherwise.
  void GiveUp() { signingIn_.Stop(); }
  /// If his token isn't known any more, he is signed in anew without having to do anything.
  void TellNoEnd();
  void KeepLatest();
  void Welcome();

  bool isNew_ = false;  // and hasn't been told
  engine::RunningRoutine signingIn_;
  session::Outcome outcome_;
};
BOOST_DESCRIBE_STRUCT(Guest, (), (arrival))

/// Reaches the guest from the sign-in screen, which lies in another scene. Whoever may still come
/// in as who he was last can't accept by mistake.
class GuestOffer : public engine::Component {
 public:
  void Accept() { Guest::Instance->SignIn(); }

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(GuestOffer, (), (Accept))

/// Beside a text that has another entry for a guest.
class GuestText : public engine::Component {
 public:
  std::string entry;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(GuestText, (), (entry))

}  // namespace zevrin::app
