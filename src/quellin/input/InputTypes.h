#pragma once

namespace quellin::input {

void RegisterInputTypes();

}  // namespace quellin::input
