#pragma once
#include <functional>

#include "quellin/foundation/AuthorityType.h"
#include "quellin/foundation/ClientID.h"

namespace quellin::sync {

/// Another client wants authority over an object that this one decides over. To be answered once,
/// now or later.
struct AuthorityRequest {
  ClientID requesterID;
  quellin::AuthorityType authorityType = AuthorityType::None;
  std::function<void(bool accept)> Respond;

  void Accept() const { Respond(true); }
  void Reject() const { Respond(false); }
};

}  // namespace quellin::sync
