/*
 * Writes a room's name and head count into its labels, and reads the count back from the text when
 * asked for a free place.
 */
#include "rooms/RoomListEntry.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Texts.h"

namespace zevrin::rooms {

void RoomListEntry::Initialize(const std::string& name, std::uint8_t current,
                               std::uint8_t maximum) {
  roomName = name;
  RoomNameText->text = name;
  RoomPlayersText->text = std::to_string(current) + "/" + std::to_string(maximum);
}

bool RoomListEntry::IsOpen() const {
  if (!Owner().IsActiveInHierarchy() || !RoomPlayersText) return false;
  // "3/10" gives 3 < 10 and is open; "10/10", or text that isn't two numbers, is not.
  const auto numbers = engine::Split(RoomPlayersText->text, "/");
  if (numbers.size() != 2) return false;
  const auto current = engine::ParseNumber<int>(numbers[0]);
  const auto maximum = engine::ParseNumber<int>(numbers[1]);
  return current && maximum && *current < *maximum;
}

}  // namespace zevrin::rooms
