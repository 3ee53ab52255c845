#pragma once
#include <boost/describe/enum.hpp>

#include "engine/platform/Notice.h"

namespace engine {

/// Locked: it stays where it is, and only its motion is told. Confined: it can't leave the window.
enum class CursorLock { None, Locked, Confined };
BOOST_DESCRIBE_ENUM(CursorLock, None, Locked, Confined)

/// The mouse pointer over the window.
class Cursor {
 public:
  static CursorLock Lock();
  static void SetLock(CursorLock lock);
  /// While the person needs it for the program's own screens, no space takes it from him.
  static void SetNeeded(bool isNeeded);
  static bool IsVisible();
  static void SetVisible(bool visible);

  static Notice<>& Changed();
};

}  // namespace engine
