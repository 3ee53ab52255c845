#include "app/Fitting.h"

#include "app/PlayerAvatar.h"

namespace zevrin::app {

void Fitting::Turn(bool isFaced) {
  if (PlayerAvatar::Current) PlayerAvatar::Current->SetFaced(isFaced);
}

}  // namespace zevrin::app
