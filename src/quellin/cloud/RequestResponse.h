#pragma once
#include <exception>
#include <functional>

#include "engine/loop/Task.h"

namespace quellin::cloud {

enum class RequestStatus { Fail, Success };

/// What came of a request, for those who gave a callback instead of waiting for a task.
template <class T>
struct RequestResponse {
  RequestStatus status = RequestStatus::Fail;
  T result{};  // empty if it failed
  std::exception_ptr exception;
};

template <class T>
using RequestCallback = std::function<void(const RequestResponse<T>&)>;

/// Tells a callback, if there is one, how a request has ended.
template <class T>
void Report(engine::Task<T> request, RequestCallback<T> callback) {
  request.WhenDone([request, callback = std::move(callback)] {
    const auto failure = request.Failure();
    if (!callback) return;
    if (failure) return callback({.exception = failure});
    callback({RequestStatus::Success, request.Result()});
  });
}

}  // namespace quellin::cloud
