#pragma once
#include <string>

namespace zevrin::session {

/// The e-mail address in ZevConfig's profile; empty while there is none.
std::string SessionEmail();

}  // namespace zevrin::session
