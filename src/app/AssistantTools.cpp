/*
 * Acts through the player's current avatar, which Wave needs to exist, and puts answers together
 * from localized entries.
 */
#include "app/AssistantTools.h"

#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "engine/text/Format.h"
#include "rooms/QuellinRoomControl.h"

namespace zevrin::app {

void AssistantTools::Wave() {
  PlayerAvatar::Current->MakeGesture(Gesture::Wave);
}

std::string AssistantTools::WhoIsHere() {
  std::string answer;
  const auto* people = Presence::Instance->Owner().Get<rooms::QuellinRoomControl>();
  for (const auto& [id, isMine, name, pawn] : people->RoomClientInfos()) {
    // Without a pawn there is no distance to tell. If that holds for everybody, the answer is that
    // nobody is here.
    if (!pawn) continue;
    const float away = engine::Distance(pawn->GetTransform().Position(),
                                        PlayerAvatar::Current->GetTransform().Position());
    // In the order of {0} and {1}; 3.14 becomes "3.1" or "3,1", by culture.
    isHere.arguments = {name, engine::Format(engine::Culture::Current(), "{0:F1}", away)};
    answer += isHere.Text() + " ";
  }
  return answer.empty() ? nobodyIsHere.Text() : answer;
}

}  // namespace zevrin::app
