#pragma once
#include <string>

#include "engine/json/JsonForm.h"
#include "session/BaseZevResponse.h"

namespace zevrin::session {

/// A sound or film that the backend's configuration names.
struct UrlLinkResponse {
  std::string link;
  std::string mod;  // a factor for its volume: "0.5"
};
BOOST_DESCRIBE_STRUCT(UrlLinkResponse, (), (link, mod))
using LinkResponse = ZevResponse<UrlLinkResponse>;

}  // namespace zevrin::session
