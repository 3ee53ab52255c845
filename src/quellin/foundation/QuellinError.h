#pragma once
#include <stdexcept>
#include <string>
#include <utility>

#include "quellin/foundation/LogMessages.h"
#include "quellin/foundation/Text.h"

namespace quellin {

/// The error of a cloud operation, shared by all who hold the operation. One that nobody has looked
/// at by the time its last holder lets go logs itself. Every look counts: at the message, the kind
/// or the text, comparing it, or Ignore().
class QuellinError {
 public:
  explicit QuellinError(log::Error error, bool hasBeenObserved = false);
  QuellinError(std::string message, log::Error error, bool hasBeenObserved = false);
  QuellinError(const QuellinError&) = delete;
  QuellinError& operator=(const QuellinError&) = delete;
  virtual ~QuellinError();

  const std::string& Message() const;
  void Ignore() const { hasBeenObserved_ = true; }

  std::string ToString() const;  // its kind, and its message if it has one
  std::runtime_error ToException() const { return std::runtime_error(ToString()); }
  [[noreturn]] void Throw() const { throw ToException(); }
  void Log() const { Log(ToString()); }
  void Log(std::string_view message) const;

 protected:
  QuellinError(std::string kind, std::string message, log::Error error, bool hasBeenObserved);

 private:
  const std::string kind_;
  const std::string message_;
  const log::Error error_;
  const UtcTime timestamp_;
  mutable bool hasBeenObserved_;
};

/// An error that tells its kind, a value of some enumeration.
template <class TId>
class QuellinErrorOf : public QuellinError {
 public:
  QuellinErrorOf(TId type, log::Error error, bool hasBeenObserved = false)
      : QuellinErrorOf(type, std::string(log::GetText(error)), error, hasBeenObserved) {}
  QuellinErrorOf(TId type, std::string message, log::Error error, bool hasBeenObserved = false)
      : QuellinError(TextOf(type), std::move(message), error, hasBeenObserved), type_(type) {}

  TId Type() const {
    Ignore();
    return type_;
  }
  friend bool operator==(const QuellinErrorOf& a, const QuellinErrorOf& b) {
    return a.Type() == b.Type();
  }
  friend bool operator==(const QuellinErrorOf& error, TId type) { return error.Type() == type; }

 private:
  const TId type_;
};

}  // namespace quellin
