/*
 * Three entities with consecutive indices, which tests can share by name.
 */
#pragma once
#include "quellin/foundation/Entity.h"

namespace quellin::core {

constexpr Entity kAnna{0x8000}, kBert{0x8001}, kCleo{0x8002};

}  // namespace quellin::core
