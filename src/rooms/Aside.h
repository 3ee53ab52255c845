#pragma once
#include <cstdint>
#include <optional>
#include <string>

namespace zevrin::rooms {

class Chat;

/// What the chat of one player tells that of another, and nobody else. Only programs that make
/// themselves known (QuellinPawn::SayThisIsMe) understand it: others would show it as a line.
struct Aside {
  std::int64_t number = 0;
  std::int64_t age = 0;  // in milliseconds: clocks differ
  std::string text;

  /// Says that this was all.
  static Aside Ending() { return {.text = " "}; }
  bool IsEnding() const { return text == Ending().text; }

  bool SendTo(const Chat& person) const;
  /// None for a line.
  static std::optional<Aside> Read(const std::string& text);
};

}  // namespace zevrin::rooms
