#pragma once
#include "engine/media/Material.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::world::venues {

/// Fades a sky from each of its pictures to the next, and stays on the last.
class SkySequence : public engine::Component {
 public:
  engine::Ref<engine::Material> skybox;  // "_Blend" leads from "_Tex" to "_Tex2"
  std::vector<engine::Ref<engine::Texture>> textures;
  int currentSkyboxIndex = 0;  // goes on when a fade is complete

 protected:
  void WhenStarted() override { ShowSky(0); }
  void ShowSky(int index);
  /// To the next one, but not beyond `lastIndex`.
  void FadeSky(int lastIndex = std::numeric_limits<int>::max());
};
BOOST_DESCRIBE_STRUCT(SkySequence, (), (skybox, textures, currentSkyboxIndex))

/// A sky that the scene changes.
class ChangeSkybox : public SkySequence {
 public:
  void ChangeSky() { FadeSky(); }
};
BOOST_DESCRIBE_STRUCT(ChangeSkybox, (SkySequence), (ChangeSky))

/// A show in four stages, each under its own sky: sets rise from below the floor and sink again.
/// The pieces of the first one stand in the scene where they are to rise to.
class ShowControl : public SkySequence {
 public:
  engine::Ref<engine::Transform> modernHall;
  engine::Ref<engine::Transform> mainPodium, leftTower, rightTower, roundStairs, bigDecor,
      decorGate, glassFloor;
  engine::Ref<engine::SceneObject> elysium, shogun, gae;
  engine::Ref<engine::SceneObject> buttonTemp;  // starts the next stage; shown after a pause
  float Timer = 50;                             // seconds that are left of the pause
  bool OnTimer = true;

  /// Starts the next stage.
  void ChangeSkybox();

  // The moves of each stage.
  void MoveToTowers();
  void MoveToShogun();
  void MoveToGae();
  void StartAgain();

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  using Next = std::function<void()>;

  void HidePieces();
  void RaiseTowers();
  void RaiseDecor();
  void SinkPieces();
  /// The last move of a stage.
  void SinkAway(engine::Transform& set, float y, double seconds);
  void BeginPause();
  Next WhileThere(Next next);

  engine::Vector3 elysiumPos, mainPodiumPos, leftTowerPos, rightTowerPos, roundStairsPos,
      bigDecorPos, decorGatePos, glassFloorPos;
};
BOOST_DESCRIBE_STRUCT(ShowControl, (SkySequence),
                      (modernHall, mainPodium, leftTower, rightTower, roundStairs, bigDecor,
                       decorGate, glassFloor, elysium, shogun, gae, buttonTemp, Timer, OnTimer,
                       ChangeSkybox, MoveToTowers, MoveToShogun, MoveToGae, StartAgain))

}  // namespace zevrin::world::venues
