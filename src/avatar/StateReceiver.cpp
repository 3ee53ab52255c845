/*
 * Turns state callbacks into custom events: entry raises the plain name and then the suffixed one,
 * exit only the suffixed one.
 */
#include "avatar/StateReceiver.h"

namespace zevrin::avatar {

void StateReceiver::OnBehaviourEnter(engine::Animator&, const State&, int,
                                     const std::string& name) {
  invokeCustomEvent(name);
  invokeCustomEvent(name + "Enter");
}

void StateReceiver::OnBehaviourExit(engine::Animator&, const State&, int, const std::string& name) {
  invokeCustomEvent(name + "Exit");
}

}  // namespace zevrin::avatar
