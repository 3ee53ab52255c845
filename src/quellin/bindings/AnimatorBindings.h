#pragma once
#include "quellin/bindings/Descriptor.h"

namespace quellin::bindings {

// For the tables of templates: a parameter of an animator, by its name.
Descriptor IntAnimatorParameter(std::string_view name);
Descriptor FloatAnimatorParameter(std::string_view name);
Descriptor BoolAnimatorParameter(std::string_view name);

}  // namespace quellin::bindings
