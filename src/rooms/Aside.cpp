/*
 * Sends an aside as a chat message to one person and reads it back: number 5, age 20 and the text
 * "hi" become "5 20", a line break and "hi".
 */
#include "rooms/Aside.h"

#include <sstream>

#include "rooms/Chat.h"

namespace zevrin::rooms {

bool Aside::SendTo(const Chat& person) const {
  std::ostringstream out;
  out << number << ' ' << age << '\n' << text;
  const std::string octets = out.str();
  return person.sync->commands.SendCommand(
      &Chat::SendChatMessage,
      {quellin::MessageTarget::StateAuthorityOnly, quellin::ChannelID::Ordered},
      Bytes(octets.begin(), octets.end()));
}

std::optional<Aside> Aside::Read(const std::string& text) {
  std::istringstream in(text);
  Aside aside;
  in >> aside.number >> aside.age;
  // After a failed number, get finds no line break. An empty text fails too.
  if (in.get() != '\n' || !std::getline(in, aside.text)) return {};
  return aside;
}

}  // namespace zevrin::rooms
