#pragma once
#include <boost/describe/class.hpp>
#include <string>

namespace zevrin::commerce {

/// Where the other pages of a long list are.
struct PageLinks {
  std::string first, last, prev, next;
};
BOOST_DESCRIBE_STRUCT(PageLinks, (), (first, last, prev, next))

}  // namespace zevrin::commerce
