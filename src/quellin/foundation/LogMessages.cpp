/*
 * Keeps names and texts of the recurring messages in tables made from the same lists as the enums
 * in the header. Both expand in the same order, so an id's number is its index here, and each enum
 * must keep counting from zero without gaps.
 */
#include "quellin/foundation/LogMessages.h"

#include <span>
#include <stdexcept>
#include <string>

namespace quellin::log {
namespace {

struct Message {
  std::string_view name, text;
};

constexpr Message kErrors[] = {
#define MESSAGE(name, text) {#name, text},
#include "quellin/foundation/LogErrors.inc"
#undef MESSAGE
};

constexpr Message kWarnings[] = {
#define MESSAGE(name, text) {#name, text},
#include "quellin/foundation/LogWarnings.inc"
#undef MESSAGE
};

std::string Name(std::span<const Message> messages, std::size_t id) {
  // A negative id becomes a huge index in the callers' casts and so ends up as a number too.
  return id < messages.size() ? std::string(messages[id].name) : std::to_string(id);
}

std::string_view Text(std::span<const Message> messages, std::size_t id) {
  if (id < messages.size()) return messages[id].text;
  throw std::out_of_range("There is no log message " + std::to_string(id));
}

}  // namespace

std::string_view GetText(Error id) {
  return Text(kErrors, static_cast<std::size_t>(id));
}
std::string_view GetText(Warning id) {
  return Text(kWarnings, static_cast<std::size_t>(id));
}
std::string ToText(Error id) {
  return Name(kErrors, static_cast<std::size_t>(id));
}
std::string ToText(Warning id) {
  return Name(kWarnings, static_cast<std::size_t>(id));
}

}  // namespace quellin::log
