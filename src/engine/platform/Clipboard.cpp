#include "engine/platform/Clipboard.h"

namespace engine {
namespace {

struct State {
  std::string own;
  std::function<std::string()> get;
  std::function<void(const std::string&)> set;
};

State& Shared() {
  static auto* state = new State;
  return *state;
}

}  // namespace

std::string Clipboard::Get() {
  return Shared().get ? Shared().get() : Shared().own;
}

void Clipboard::Set(const std::string& text) {
  if (Shared().set) return Shared().set(text);
  Shared().own = text;
}

void Clipboard::Connect(std::function<std::string()> get,
                        std::function<void(const std::string&)> set) {
  Shared().get = std::move(get);
  Shared().set = std::move(set);
}

}  // namespace engine
