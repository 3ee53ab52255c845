#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

namespace zevrin::map {

/// What people want to see of the plots, and by which colours.
struct PlotView {
  std::vector<std::string> tags;  // they must have all of them
  std::string priceZone;          // the one they must be in, if any
  bool isOnlyFree = false;
  // Their status, unless one of these is set. Tags and zone don't count then.
  bool isByPrice = false;
  bool isByGenerators = false;

  friend bool operator==(const PlotView&, const PlotView&) = default;
};
BOOST_DESCRIBE_STRUCT(PlotView, (), (tags, priceZone, isOnlyFree, isByPrice, isByGenerators))

}  // namespace zevrin::map
