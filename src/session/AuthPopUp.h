#pragma once
#include "ui/PanelHandlerUI.h"

namespace zevrin::session {

/// The panels by which people sign in without leaving where they are. There is one for the whole
/// run, which AuthPopUpCall shows from anywhere.
class AuthPopUp : public ui::PanelHandlerUI {
 public:
  inline static engine::Ref<AuthPopUp> Instance;

  void SetPanel(bool isActive);  // all of it

 protected:
  void WhenCreated() override;

 private:
  using ui::PanelHandlerUI::SetPanel;  // one of them
};
BOOST_DESCRIBE_STRUCT(AuthPopUp, (ui::PanelHandlerUI), ())

/// Asks somebody to sign in, as soon as the pop-up is there.
class AuthPopUpCall : public engine::Component {
 public:
  void AuthPopUpEnableCall() { StartRoutine(ShowPopUp()); }

 private:
  engine::Routine ShowPopUp();
};
BOOST_DESCRIBE_STRUCT(AuthPopUpCall, (), (AuthPopUpEnableCall))

}  // namespace zevrin::session
