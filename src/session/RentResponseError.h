#pragma once
#include <boost/describe/class.hpp>
#include <string>

namespace zevrin::session {

/// Why a booking is refused. A partner who refuses admission answers in the same form.
struct RentResponseError {
  std::string message;
};
BOOST_DESCRIBE_STRUCT(RentResponseError, (), (message))

}  // namespace zevrin::session
