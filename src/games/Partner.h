#pragma once
#include <string>
#include <string_view>

// The partner who rewards people for what they do at his events.

namespace zevrin::games {

/// The address of a path of his service: PartnerUrl("/watch").
std::string PartnerUrl(std::string_view path);

}  // namespace zevrin::games
