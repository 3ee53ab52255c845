/*
 * Declares the one call that makes this world's types known, which scenes that name them need.
 */
#pragma once

namespace zevrin::world::solmare {

void RegisterSolmareTypes();

}  // namespace zevrin::world::solmare
