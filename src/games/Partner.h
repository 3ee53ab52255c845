#pragma once
#include <string>
#include <string_view>

// The partner who rewards people for what they do at his events.

namespace zevrin::games {

/// Not every world has one.
bool HasPartner();
/// The address of a path of his service: PartnerUrl("/watch").
std::string PartnerUrl(std::string_view path);

/// The e-mail address by which he knows the person: the one typed for him, else that of the
/// account. Nobody else gets to see what was typed, and it doesn't pass on to the next account.
std::string PartnerEmail();
/// Empty: that of the account again.
void SetPartnerEmail(const std::string& email);

}  // namespace zevrin::games
