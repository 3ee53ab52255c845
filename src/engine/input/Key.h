/*
 * Lists the keys once in a macro and expands it twice, into the enum and into its description for
 * Boost.Describe, so that values and names cannot drift apart. The order carries meaning:
 * KeyboardLayout() lists controls by it, Keyboard.cpp compares ranges of keys, and LegacyInput
 * counts along the letters, digits and function keys. A new key must not split or shift those
 * runs.
 */
#pragma once
#include <boost/describe/enum.hpp>

#include "engine/text/Enumeration.h"

namespace engine {

// clang-format off
#define ENGINE_KEYS(KEY) \
  KEY(None) KEY(Space) KEY(Enter) KEY(Tab) KEY(Backquote) KEY(Quote) KEY(Semicolon) KEY(Comma) \
  KEY(Period) KEY(Slash) KEY(Backslash) KEY(LeftBracket) KEY(RightBracket) KEY(Minus) KEY(Equals) \
  KEY(A) KEY(B) KEY(C) KEY(D) KEY(E) KEY(F) KEY(G) KEY(H) KEY(I) KEY(J) KEY(K) KEY(L) KEY(M) \
  KEY(N) KEY(O) KEY(P) KEY(Q) KEY(R) KEY(S) KEY(T) KEY(U) KEY(V) KEY(W) KEY(X) KEY(Y) KEY(Z) \
  KEY(Digit1) KEY(Digit2) KEY(Digit3) KEY(Digit4) KEY(Digit5) \
  KEY(Digit6) KEY(Digit7) KEY(Digit8) KEY(Digit9) KEY(Digit0) \
  KEY(LeftShift) KEY(RightShift) KEY(LeftAlt) KEY(RightAlt) KEY(LeftCtrl) KEY(RightCtrl) \
  KEY(LeftMeta) KEY(RightMeta) KEY(ContextMenu) KEY(Escape) \
  KEY(LeftArrow) KEY(RightArrow) KEY(UpArrow) KEY(DownArrow) \
  KEY(Backspace) KEY(PageDown) KEY(PageUp) KEY(Home) KEY(End) KEY(Insert) KEY(Delete) \
  KEY(CapsLock) KEY(NumLock) KEY(PrintScreen) KEY(ScrollLock) KEY(Pause) \
  KEY(NumpadEnter) KEY(NumpadDivide) KEY(NumpadMultiply) KEY(NumpadPlus) KEY(NumpadMinus) \
  KEY(NumpadPeriod) KEY(NumpadEquals) \
  KEY(Numpad0) KEY(Numpad1) KEY(Numpad2) KEY(Numpad3) KEY(Numpad4) \
  KEY(Numpad5) KEY(Numpad6) KEY(Numpad7) KEY(Numpad8) KEY(Numpad9) \
  KEY(F1) KEY(F2) KEY(F3) KEY(F4) KEY(F5) KEY(F6) KEY(F7) KEY(F8) KEY(F9) KEY(F10) KEY(F11) \
  KEY(F12)

/// A key of a keyboard by its place: W is where it lies on an American one.
enum class Key {
// Numbers the keys from None = 0 without gaps, which makes kCount their number.
#define KEY(name) name,
  ENGINE_KEYS(KEY)
#undef KEY
  kCount,
  // Other names of some.
  AltGr = RightAlt, LeftWindows = LeftMeta, RightWindows = RightMeta,
  LeftCommand = LeftMeta, RightCommand = RightMeta, LeftApple = LeftMeta, RightApple = RightMeta,
};
#define KEY(name) BOOST_DESCRIBE_ENUM_ENTRY(Key, name)
// The second names come last, so that the first kCount entries are exactly the keys; kCount itself
// is not described.
BOOST_DESCRIBE_ENUM_BEGIN(Key)
  ENGINE_KEYS(KEY)
  KEY(AltGr) KEY(LeftWindows) KEY(RightWindows) KEY(LeftCommand) KEY(RightCommand)
  KEY(LeftApple) KEY(RightApple)
BOOST_DESCRIBE_ENUM_END(Key)
#undef KEY
// clang-format on

}  // namespace engine
