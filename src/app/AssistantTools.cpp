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
    if (!pawn) continue;
    const float away = engine::Distance(pawn->GetTransform().Position(),
                                        PlayerAvatar::Current->GetTransform().Position());
    answer += engine::Format("{0} is here, {1:F1} metres away. ", name, away);
  }
  return answer.empty() ? "Nobody else is here." : answer;
}

}  // namespace zevrin::app
