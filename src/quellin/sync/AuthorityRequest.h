#pragma once
#include <functional>

#include "engine/json/JsonForm.h"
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

/// Only events hand one on, for operations that answer it.
template <>
struct engine::JsonForm<quellin::sync::AuthorityRequest> {
  static bool Read(JsonReader& reader, const Json&, quellin::sync::AuthorityRequest&) {
    return reader.Problem("nobody has asked");
  }
};
