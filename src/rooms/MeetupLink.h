#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace zevrin::rooms {

/// The link to a meetup, and the meetup of a link: none if it is no such link. Others may have
/// written something around it.
std::string MeetupLink(const std::string& meetup);
std::optional<std::string> MeetupOfLink(const std::string& link);
/// What no link ends with: it belongs to the sentence around it.
inline constexpr std::string_view kSentenceEnds = ".,;:!?)]'";

}  // namespace zevrin::rooms
