#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace zevrin::world::media {

/// Keeps the music and the film of its object, which play round and round, at the same place for
/// everybody, whoever came when.
class PlaysForAll : public engine::Component {
 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  double keptAt_ = -1;  // when it last put something right
};
BOOST_DESCRIBE_STRUCT(PlaysForAll, (), ())

}  // namespace zevrin::world::media
