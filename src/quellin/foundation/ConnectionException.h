#pragma once
#include <exception>
#include <string>
#include <utility>

#include "quellin/foundation/Connection.h"

namespace quellin {

/// A connection could not be made or was lost. Reaches the client through the connection's error
/// event; GetPrettyMessage() is what people see.
class ConnectionException : public std::exception {
 public:
  struct PrettyMessage {
    std::string title;
    std::string text;
  };

  explicit ConnectionException(std::string message, std::exception_ptr inner = {});

  /// The inner failure's message first, if there is one.
  const char* what() const noexcept override { return message_.c_str(); }
  const std::exception_ptr& InnerException() const { return inner_; }
  virtual PrettyMessage GetPrettyMessage() const { return {"Error connecting", message_}; }

 private:
  std::string message_;
  std::exception_ptr inner_;
};

/// The other side closed the connection.
class ConnectionClosedException : public ConnectionException {
 public:
  using ConnectionException::ConnectionException;
  PrettyMessage GetPrettyMessage() const override;
};

/// Nothing came from the other side for too long.
class ConnectionTimeoutException : public ConnectionException {
 public:
  explicit ConnectionTimeoutException(TimeSpan after, std::string_view message = {},
                                      std::exception_ptr inner = {});
  TimeSpan After() const { return after_; }
  PrettyMessage GetPrettyMessage() const override;

 private:
  TimeSpan after_;
};

/// The server or the host refused or ended the connection, and said why.
class ConnectionDeniedException : public ConnectionException {
 public:
  explicit ConnectionDeniedException(ConnectionCloseReason closeReason,
                                     CustomPayload hostPayload = {}, std::string_view message = {},
                                     std::exception_ptr inner = {});
  ConnectionCloseReason CloseReason() const { return closeReason_; }
  const CustomPayload& HostPayload() const { return hostPayload_; }
  PrettyMessage GetPrettyMessage() const override;

 private:
  ConnectionCloseReason closeReason_;
  CustomPayload hostPayload_;
};

}  // namespace quellin
