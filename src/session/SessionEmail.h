#pragma once
#include <string>

namespace zevrin::session {

/// The e-mail address in ZevConfig's profile; empty while there is none.
std::string SessionEmail();

/// Changes it on this device alone, and tells nobody. Where nobody is signed in, a profile with
/// nothing else in it is set instead.
void SetSessionEmail(const std::string& email);

}  // namespace zevrin::session
