#pragma once
#include <string>

namespace engine {

/// The text of a stranger's shader so that it comes to an end at each pixel, whatever it says: no
/// more than some rounds of all its loops together. Throws std::runtime_error for one in which that
/// can't be seen to.
std::string WithAnEnd(const std::string& shader);

}  // namespace engine
