#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace zevrin::ui::motion {

/// Takes the children of its object for alternatives: shows one of them, or one after the other.
class EnableChildren : public engine::Component {
 public:
  int selectedN = 0;
  bool invokeWhenChildrenChange = false;  // then the selected one is shown anew

  /// Shows that one alone, or none if there is no such. The selection stays.
  void EnableChild(float n);
  void EnableChildByName(const std::string& childName);
  void ToggleChildByName(const std::string& childName);
  void DisableAll() { ShowOnly(-1); }
  /// Round and round.
  void SelectNext();
  void SelectPrev();
  /// Leaves it to the children: that one is sent "OnActivation", the others "OnDeactivation". Where
  /// a child has a CustomEventsListener, its event of that name is raised.
  void EnableChildWithFade(float n);

  /// Shows one more every so many seconds; in a circle it then starts over from none. These two end
  /// other sequences and the animators below.
  void StartEnablingAll(float interval);
  void StartEnablingInCircle(float interval);
  /// Shows one in place of the other, without end. With a message, the one before is not hidden but
  /// sent "OnScreenDisappeared" in the same way.
  void StartEnablingIterative(float interval);
  void StartEnablingIterativeWithMessage(float interval);
  /// Hides one every so many seconds; where it has an animator, its state "Disappear" does that.
  void StartDisablingAll(float interval);
  void StopEnabling() { StopRoutines(); }

 protected:
  void WhenChildrenChanged() override;

 private:
  enum class Previous { Stays, IsHidden, IsTold };

  int Count() const;
  engine::SceneObject& Child(int index) const;
  /// As they are now: what they do when they come or go may change that.
  std::vector<engine::Ref<engine::SceneObject>> Children() const;
  void ShowOnly(int index);
  void StopAll();
  int FirstToReveal(Previous previous) const;
  engine::Routine Reveal(float interval, Previous previous, bool loop);
  void Dismiss(engine::SceneObject& child, Previous how);
  engine::Routine Hide(float interval);
};
BOOST_DESCRIBE_STRUCT(EnableChildren, (),
                      (selectedN, invokeWhenChildrenChange, EnableChild, EnableChildByName,
                       ToggleChildByName, DisableAll, SelectNext, SelectPrev, EnableChildWithFade,
                       StartEnablingAll, StartEnablingInCircle, StartEnablingIterative,
                       StartEnablingIterativeWithMessage, StartDisablingAll, StopEnabling))

}  // namespace zevrin::ui::motion
