#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/scene/Listed.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "rooms/QuellinPawn.h"

namespace zevrin::app {

/// As assets/animations/Avatar.json numbers them.
enum class Gesture { None, Wave, Cheer, Point };

/// Puts the player's avatar into a scene, on a spawn point or else where this object stands, and
/// goes with it: so the scene can refer to the player by this object. The avatar itself is at the
/// root, as everybody's is.
///
/// A scene that a space adds may bring this, too. The player is there already, so that this object
/// only goes along with him. When the one that has brought him ends, it takes him over and puts him
/// at the entrance again.
class PlayerAvatar : public engine::Listed<PlayerAvatar> {
 public:
  engine::Ref<engine::SceneObject> avatar;  // the template
  /// In its place where a headset is at hand: others see what this one's hands do.
  engine::Ref<engine::SceneObject> avatarWithHands;
  engine::Ref<engine::Transform> eye;  // turns to where the player looks

  /// The one in the present scene; none between two.
  inline static engine::Ref<PlayerAvatar> Current;
  rooms::QuellinPawn* Avatar() const { return own_.Get(); }

  void MakeGesture(Gesture gesture);

  /// If he still stands where he arrived, and one of these people, too, he goes to a free spawn
  /// point, or else a step to the side.
  void StepAsideFor(const std::vector<engine::Vector3>& people);

  /// The next one in the space that he was in last stands where he stood there.
  static void ComeBack() { comesBack_ = true; }

  /// Whether he is seen from the front.
  void SetFaced(bool isFaced) { isFaced_ = isFaced; }

  /// Whether keys and mouse steer it.
  void SetSteered(bool isSteered);

 protected:
  void WhenStarted() override;
  void EachFrameLate() override;
  void WhenDestroyed() override;

 private:
  void Arrive();
  rooms::QuellinPawn& MakeAvatar() const;
  void GoAlong();
  static void GoHome();
  void TakeOver();

  inline static engine::Ref<rooms::QuellinPawn> own_;  // whoever has brought him
  inline static engine::Vector3 arrival_;
  engine::Vector3 place_;  // of this object, before it went along
  bool isFaced_ = false;
  bool goesAlong_ = false;
  std::vector<engine::Ref<engine::SceneObject>> idle_;  // what it would bring, while it goes along

  struct Place {
    std::string scene;
    engine::Vector3 position;
    engine::Quaternion rotation;
  };
  inline static Place last_;  // where he last had ground underfoot
  inline static bool comesBack_ = false;
};
BOOST_DESCRIBE_STRUCT(PlayerAvatar, (), (avatar, avatarWithHands, eye, SetSteered))

}  // namespace zevrin::app
