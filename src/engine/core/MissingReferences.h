#pragma once
#include <string>

#include "engine/core/Object.h"

namespace engine {

/// Names an object's references that read as none, for the error line when one was used. Set by
/// who knows the members of classes.
inline std::string (*missingReferencesOf)(const Object&) = nullptr;

}  // namespace engine
