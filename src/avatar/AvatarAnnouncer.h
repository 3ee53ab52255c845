#pragma once
#include <array>
#include <limits>
#include <optional>
#include <string>

#include "avatar/AvatarLoader.h"

namespace zevrin::avatar {

/// Tells how the player's own avatar looks and what it does. A model is a link, which replicates.
/// For a built-in body, its clothes and for gestures the schema has no field: they are events,
/// which event replicators repeat on the avatar's copies.
class AvatarAnnouncer : public engine::Component {
 public:
  engine::Ref<AvatarLoader> loader;
  engine::Event<int> OnBody;     // as AvatarLoader::OutfitWith(); again for who comes later
  engine::Event<int> OnGesture;  // the animator's "ActionID"

  /// From then on it tells this, and the clothes that the loader's parts show.
  void SetBody(int body);
  /// Counts while the body is that of the avatar service.
  void SetModelLink(const std::string& link) { modelLink_ = link; }

  /// An avatar that is too busy for it forgets it at once.
  void MakeGesture(int gesture);

 protected:
  void WhenStarted() override { OnAnyAppeared.Raise(); }
  void EachFrame() override;

 private:
  void WhenAnyAppeared();
  engine::Routine Gesticulate(int gesture);

  inline static engine::Event<> OnAnyAppeared;

  std::optional<int> body_;  // none: somebody else's avatar
  std::string modelLink_;
  int told_ = 0;  // as every avatar begins
  static constexpr double kNever = std::numeric_limits<double>::infinity();
  std::array<double, 2> tellsAgainAt_{kNever, kNever};
  engine::RunningRoutine gesticulating_;
};
BOOST_DESCRIBE_STRUCT(AvatarAnnouncer, (),
                      (loader, OnBody, OnGesture, SetBody, SetModelLink, MakeGesture))

}  // namespace zevrin::avatar
