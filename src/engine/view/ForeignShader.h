#pragma once
#include <string>

namespace engine {

/// The text of a stranger's shader so that it comes to an end soon, whatever it says, both when it
/// is compiled and at each pixel: no more than some rounds of all its loops together. Throws
/// std::runtime_error for one in which that can't be seen to. The lines before it define words.
std::string WithAnEnd(const std::string& shader, const std::string& linesBefore);

}  // namespace engine
