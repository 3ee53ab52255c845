#pragma once
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce {

struct IpapiResponse : session::BaseZevResponse {
  std::string country;  // "RU"
};
BOOST_DESCRIBE_STRUCT(IpapiResponse, (), (country))

/// Asks an outside service in which country this machine is.
class IpLocationRequest : public session::BaseZevApiRequest<IpapiResponse> {
 public:
  std::string url;  // none: the one of this run's services

  /// Otherwise there is nobody to ask.
  bool HasService() const { return !Address().empty(); }

 protected:
  std::string CreateUrl() override { return Address(); }
  engine::WebRequest CreateRequest() override { return {"GET", CreateUrl()}; }

 private:
  const std::string& Address() const {
    return url.empty() ? session::Environment::Instance().Current().ipLocationUrl : url;
  }
};
BOOST_DESCRIBE_STRUCT(IpLocationRequest, (session::BaseZevApiRequest<IpapiResponse>), (url))

}  // namespace zevrin::commerce
