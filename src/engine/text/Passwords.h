#pragma once
#include <string>
#include <string_view>

namespace engine {

/// What can be kept of a password, and whether a password is the one that it was made of.
std::string HashPassword(std::string_view password);
bool IsPassword(std::string_view password, std::string_view hash);

}  // namespace engine
