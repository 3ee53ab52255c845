#pragma once

namespace engine {

enum class HostSystem { Other, MacOs, Web };

/// What the program runs on, where that matters whatever it takes itself for. Tests may set it.
inline HostSystem hostSystem =
#if defined(__EMSCRIPTEN__)
    HostSystem::Web;
#elif defined(__APPLE__)
    HostSystem::MacOs;
#else
    HostSystem::Other;
#endif

}  // namespace engine
