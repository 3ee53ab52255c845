#pragma once
#include <string>

#include "avatar/AvatarLoader.h"

namespace zevrin::avatar {

/// Tells how the player's own avatar looks and what it does. A model is a link, which replicates.
/// For the number of a built-in body and for gestures the schema has no field: they are events,
/// which event replicators repeat on the avatar's copies.
class AvatarAnnouncer : public engine::Component {
 public:
  engine::Ref<AvatarLoader> loader;
  engine::Event<int> OnBody;     // again whenever somebody comes who hasn't heard it
  engine::Event<int> OnGesture;  // the animator's "ActionID"

  void SetBody(int body);
  /// Counts while the body is that of the avatar service.
  void SetModelLink(const std::string& link);
  /// Takes the model's place while the body is a built-in one.
  void SetBuiltInLink(const std::string& link);

  /// An avatar that is too busy for it forgets it at once.
  void MakeGesture(int gesture);

 protected:
  void WhenStarted() override { OnAnyAppeared.Raise(); }

 private:
  void Announce();
  engine::Routine Tell();
  engine::Routine Gesticulate(int gesture);

  inline static engine::Event<> OnAnyAppeared;

  int body_ = 0, toldBody_ = 0;
  std::string modelLink_, builtInLink_;
  bool isOwn_ = false;
  bool isDue_ = false;
  engine::RunningRoutine telling_, gesticulating_;
};
BOOST_DESCRIBE_STRUCT(AvatarAnnouncer, (),
                      (loader, OnBody, OnGesture, SetBody, SetModelLink, SetBuiltInLink,
                       MakeGesture))

}  // namespace zevrin::avatar
