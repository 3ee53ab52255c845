#pragma once

namespace zevrin::games::race {

void RegisterRaceTypes();

}  // namespace zevrin::games::race
