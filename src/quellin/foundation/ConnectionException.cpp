/*
 * Builds the texts for failed connections: a detailed message, fixed at construction and returned
 * by what(), and a title with a text for people, made on request. The timeout and denial classes
 * add their details to the caller's message with Join and hand the result to the base class, which
 * puts an inner failure in front. Where no friendlier text exists, GetPrettyMessage falls back on
 * what().
 */
#include "quellin/foundation/ConnectionException.h"

namespace quellin {
namespace {

std::string Join(std::string_view message, std::string detail) {
  // "a" and "b" give "a, b"; an empty message leaves just "b", without a leading comma.
  return message.empty() ? detail : TextOf(message, ", ", detail);
}

}  // namespace

// An inner "refused" with the message "Connecting failed" reads "refused: Connecting failed". The
// inner pointer is copied, not moved, into its member.
ConnectionException::ConnectionException(std::string message, std::exception_ptr inner)
    : message_(inner ? TextOf(inner, ": ", message) : std::move(message)), inner_(inner) {}

ConnectionException::PrettyMessage ConnectionClosedException::GetPrettyMessage() const {
  return {"Connection closed unexpectedly", what()};
}

ConnectionTimeoutException::ConnectionTimeoutException(TimeSpan after, std::string_view message,
                                                       std::exception_ptr inner)
    : ConnectionException(Join(message, TextOf("Timeout: ", after)), std::move(inner)),
      after_(after) {}

ConnectionException::PrettyMessage ConnectionTimeoutException::GetPrettyMessage() const {
  // Made from the stored time alone, so the caller's message and the inner failure appear only in
  // what().
  return {"Connection timed out", TextOf("Connection timed out after ", after_, ".")};
}

// The base class is initialized before the members, so the payload is tested for being empty
// before it is moved away. The message tells only whether there is one, not its octets.
ConnectionDeniedException::ConnectionDeniedException(ConnectionCloseReason closeReason,
                                                     CustomPayload hostPayload,
                                                     std::string_view message,
                                                     std::exception_ptr inner)
    : ConnectionException(Join(message, TextOf("DenyReason: ", closeReason,
                                               ", HasPayload: ", !hostPayload.IsEmpty())),
                          std::move(inner)),
      closeReason_(closeReason),
      hostPayload_(std::move(hostPayload)) {}

ConnectionException::PrettyMessage ConnectionDeniedException::GetPrettyMessage() const {
  switch (closeReason_) {
    case ConnectionCloseReason::HostNotReady:
      return {"Host not ready",
              "The room or world you are trying to join has HostAuthority features enabled, but no "
              "simulator is connected yet."};
    case ConnectionCloseReason::ConnectionRejectedByHost:
      return {"Connection rejected by host",
              "The host or simulator has rejected your connection request."};
    case ConnectionCloseReason::ConnectionValidationTimeout:
      return {"Connection validation timeout",
              "The host or simulator took too long to validate your connection request."};
    case ConnectionCloseReason::KickedByHost:
      return {"Kicked by host", "You were kicked from the room by the host or simulator."};
    case ConnectionCloseReason::HostDisconnected:
      return {
          "Host disconnected",
          "The host or simulator has disconnected. Since HostAuthority features are enabled, all "
          "clients were kicked because there's no host anymore."};
    // Reasons without a case, such as RoomFull, show the detailed message with any inner failure.
    // Because of this default a compiler won't normally point out a newly added reason, so give it
    // a case by hand if people should see a better text.
    default:
      return {"Connection denied", what()};
  }
}

}  // namespace quellin
