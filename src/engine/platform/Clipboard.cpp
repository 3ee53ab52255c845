/*
 * Keeps one process-wide pair of functions and a text of its own: reading and writing go through
 * the functions once Connect() has supplied them, and otherwise to the text.
 */
#include "engine/platform/Clipboard.h"

namespace engine {
namespace {

struct ClipboardState {
  std::string own;
  std::function<std::string()> get;
  std::function<void(const std::string&)> set;
};

ClipboardState& TheClipboard() {
  // Never deleted, so that other static objects can still use it while they are destroyed at exit.
  static auto* state = new ClipboardState;
  return *state;
}

}  // namespace

std::string Clipboard::Get() {
  return TheClipboard().get ? TheClipboard().get() : TheClipboard().own;
}

void Clipboard::Set(const std::string& text) {
  if (TheClipboard().set) return TheClipboard().set(text);
  TheClipboard().own = text;
}

void Clipboard::Connect(std::function<std::string()> get,
                        std::function<void(const std::string&)> set) {
  TheClipboard().get = std::move(get);
  TheClipboard().set = std::move(set);
}

}  // namespace engine
