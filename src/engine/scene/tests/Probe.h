/*
 * A component for tests that appends its object's name and the callback to one list shared by its
 * instances, and then runs an optional function that lets a test act from within that callback.
 */
#pragma once
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace engine {

/// Writes down which of its callbacks run.
class Probe : public Component {
 public:
  static std::vector<std::string>& Calls() {
    static std::vector<std::string> calls;
    return calls;
  }
  static std::vector<std::string> Take() { return std::exchange(Calls(), {}); }

  std::function<void(const std::string& callback)> then;  // does more in a callback

  int number = 0;
  Ref<Probe> other;
  Event<int> OnNumber;

  // The number is stored before the event is raised, so listeners already read the new one.
  void SetNumber(int value) { OnNumber.Raise(number = value); }
  void Tell() { Note("told"); }
  void Fail() { throw std::runtime_error("as asked"); }

 protected:
  void WhenCreated() override { Note("created"); }
  void WhenEnabled() override { Note("enabled"); }
  void WhenStarted() override { Note("started"); }
  void EachFrame() override { Note("frame"); }
  void WhenDisabled() override { Note("disabled"); }
  void WhenDestroyed() override { Note("destroyed"); }
  void WhenQuitting() override { Note("quitting"); }

 private:
  void Note(const std::string& callback) {
    // Written before the function runs, so a callback that throws or destroys its object is still
    // in the list.
    Calls().push_back(Owner().name + " " + callback);
    if (then) then(callback);
  }
};
BOOST_DESCRIBE_STRUCT(Probe, (), (number, other, OnNumber, SetNumber, Fail))

}  // namespace engine
