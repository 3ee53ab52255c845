#pragma once
#include <boost/describe/enum.hpp>

#include "engine/platform/Notice.h"

namespace engine {

class Object;

/// Locked: it stays where it is, and only its motion is told. Confined: it can't leave the window.
enum class CursorLock { None, Locked, Confined };
BOOST_DESCRIBE_ENUM(CursorLock, None, Locked, Confined)

/// The mouse pointer over the window. The program and the open space may both want to hold it:
///
/// | while                                                              | it is                  |
/// |--------------------------------------------------------------------|------------------------|
/// | a screen is open in which he clicks                                | free and seen          |
/// | he has taken it from the space, until he clicks on nothing but the | as the program wants it|
/// | picture                                                            |                        |
/// | otherwise                                                          | as either wants it     |
class Cursor {
 public:
  struct Wish {
    CursorLock lock = CursorLock::None;
    bool isVisible = true;
    friend bool operator==(const Wish&, const Wish&) = default;
  };

  /// As it is.
  static CursorLock Lock();
  static bool IsVisible();

  /// As whoever acts wants it: the space, or else the program, also in what it lends.
  static const Wish& Wanted();
  static void SetLock(CursorLock lock);
  static void SetVisible(bool visible);

  /// A screen in which the person clicks is open, until it says so or has gone.
  static void SetNeeded(Object& screen, bool isNeeded);
  /// The person wants to have it, or no longer. Answers whether a space had it.
  static bool TakeFromSpace();
  static void ReturnToSpace();
  /// Nobody wants to hold it any more.
  static void Free();

  static Notice<>& Changed();
};

}  // namespace engine
