/*
 * Takes a picture of the X11 root window over one connection, which is opened at the first call
 * and kept, then has it converted and scaled down.
 */
#include "engine/media/DesktopSource.h"

#include <xcb/xcb.h>

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "engine/media/Ffmpeg.h"

namespace engine {
namespace {

constexpr int kMostWidth = 1280;

struct Freed {
  // XCB allocates replies with malloc and leaves freeing them to the caller.
  void operator()(void* reply) const { std::free(reply); }
};
template <class Reply>
std::unique_ptr<Reply, Freed> Own(Reply* reply) {
  if (!reply) throw std::runtime_error("The screen can't be seen");
  return std::unique_ptr<Reply, Freed>(reply);
}

}  // namespace

void DesktopSource::Closer::operator()(xcb_connection_t* connection) const {
  xcb_disconnect(connection);
}

std::shared_ptr<const Picture> DesktopSource::Take(double) {
  if (!connection_) connection_.reset(xcb_connect(nullptr, nullptr));
  auto* connection = connection_.get();
  // xcb_connect() doesn't return null on failure but a connection in an error state, so that has
  // to be asked for.
  if (xcb_connection_has_error(connection)) throw std::runtime_error("There is no screen to show");
  const auto root = xcb_setup_roots_iterator(xcb_get_setup(connection)).data->root;
  const auto size =
      Own(xcb_get_geometry_reply(connection, xcb_get_geometry(connection, root), nullptr));
  const int width = size->width, height = size->height;
  const auto asked = xcb_get_image(connection, XCB_IMAGE_FORMAT_Z_PIXMAP, root, 0, 0, size->width,
                                   size->height, ~0u);
  const auto image = Own(xcb_get_image_reply(connection, asked, nullptr));
  // The conversion reads four octets for each pixel, 8294400 for 1920 by 1080. A screen of 16 bits
  // gives half as many, and reading on would pass the end.
  if (xcb_get_image_data_length(image.get()) < width * height * 4) {
    throw std::runtime_error("The screen has too few colours to be shown");
  }
  const std::uint8_t* const planes[4] = {xcb_get_image_data(image.get())};
  const int rowSizes[4] = {width * 4};
  // Only ever shrinks: 1920 by 1080 becomes 1280 by 720, while a width of 800 stays.
  const int shown = std::min(width, kMostWidth);
  return std::make_shared<const Picture>(PictureConverter().Read(
      {AV_PIX_FMT_BGR0, width, height, planes, rowSizes}, shown, height * shown / width));
}

}  // namespace engine
