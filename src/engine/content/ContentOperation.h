#pragma once
#include <any>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/loop/Task.h"
#include "engine/web/WebRequest.h"

namespace engine {

/// Something that the content is asked for and that takes its time. Copies mean the same operation,
/// which goes on when nobody keeps one.
class ContentOperation {
 public:
  ContentOperation() = default;  // none

  /// There is one, and it has not been released.
  bool IsValid() const;
  /// Gives it up if it still runs: then it ends as cancelled. What it loaded stays.
  void Release();

  bool IsDone() const;
  TaskStatus Status() const;
  float Progress() const;  // 0 to 1
  /// Why it failed; empty if it didn't.
  std::string Error() const;

  /// Ends with the operation, in its way.
  Task<> Completion() const;
  /// Blocks until the operation is done, while the rest of the program stands still. A scene can't
  /// be waited for: it opens between two frames.
  void Await();

  /// For those who look into what goes on.
  const std::string& Name() const;
  const std::vector<ContentOperation>& Dependencies() const;
  std::uint64_t ReceivedOctets() const;  // of all that had to be fetched for it
  std::uint64_t ExpectedOctets() const;
  /// The result if it is there and a T, else none.
  template <class T>
  const T* ResultAs() const {
    return std::any_cast<T>(&Result());
  }

  struct State;
  explicit ContentOperation(std::shared_ptr<State> state) : state_(std::move(state)) {}
  const std::shared_ptr<State>& GetState() const;  // throws for none

 private:
  const std::any& Result() const;
  std::shared_ptr<State> state_;
};

/// An operation with its result.
template <class T>
class ContentLoad : public ContentOperation {
 public:
  using ContentOperation::ContentOperation;

  /// Throws what went wrong, or Cancelled.
  const T& Result() const {
    Completion().Result();
    return *ResultAs<T>();
  }
};

}  // namespace engine
