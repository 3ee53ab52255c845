#pragma once

namespace zevrin::commerce {

/// Begins or ends to listen to an event. Who listens while he is enabled lists his events once.
template <class Event, class Self, class Method>
void Listen(bool listens, Event& event, Self* self, Method method) {
  listens ? event.Add(self, method) : event.Remove(self, method);
}

}  // namespace zevrin::commerce
