#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace engine {

/// Of what is below its object on a canvas, only the part within its rectangle is seen and met by
/// the pointer.
class ClipArea : public Component {};
BOOST_DESCRIBE_STRUCT(ClipArea, (), ())

}  // namespace engine
