#pragma once
#include <memory>

#include "engine/media/Picture.h"

namespace engine {

/// Live pictures of a camera or a screen. Taking one may last a while: ask in the background, one
/// at a time. What the device needs is taken with the first picture and given back with the source.
class PictureSource {
 public:
  virtual ~PictureSource() = default;

  /// What there is to see now, by the program's clock; none if that is nothing new. Throws
  /// std::runtime_error when the device can't be used.
  virtual std::shared_ptr<const Picture> Take(double now) = 0;
};

}  // namespace engine
