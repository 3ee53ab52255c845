#pragma once
#include "engine/media/PictureSource.h"

struct xcb_connection_t;

namespace engine {

/// What the X11 desktop shows, at most 1280 pixels wide. Over Wayland that is X11 programs alone.
class DesktopSource : public PictureSource {
 public:
  std::shared_ptr<const Picture> Take(double now) override;

 private:
  struct Closer {
    void operator()(xcb_connection_t* connection) const;
  };
  std::unique_ptr<xcb_connection_t, Closer> connection_;
};

}  // namespace engine
