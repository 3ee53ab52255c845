#pragma once

namespace engine {

/// Begins or ends to listen to an event. Who listens while he is enabled lists his events once.
template <class Event, class Self, class Method>
void Listen(bool listens, Event& event, Self* self, Method method) {
  listens ? event.Add(self, method) : event.Remove(self, method);
}

/// The same for both ends of a request, if that is there.
template <class Request, class Self, class OnSuccess, class OnError>
void Listen(bool listens, const Request& request, Self* self, OnSuccess onSuccess,
            OnError onError) {
  if (!request) return;
  Listen(listens, request->onSuccess, self, onSuccess);
  Listen(listens, request->onError, self, onError);
}

}  // namespace engine
