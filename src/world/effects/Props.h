#pragma once
#include "engine/json/MathForms.h"
#include "engine/media/Texture.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::world::effects {

/// The particle system of its object throws them out twice as fast as a ship flies.
class SpeedParticles : public engine::Component {
 public:
  engine::Ref<engine::Transform> Ship;

 protected:
  void EachFrame() override;

 private:
  engine::Vector3 lastShipPosition_;
};
BOOST_DESCRIBE_STRUCT(SpeedParticles, (), (Ship))

/// Whenever the clip player of its object stands still, it goes on from a certain second.
class TimelineLooper : public engine::Component {
 public:
  float LoopPoint = 0;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(TimelineLooper, (), (LoopPoint))

/// An object that comes back leaves no trail from where it was before.
class TrailRendererClear : public engine::Component {
 protected:
  void WhenEnabled() override;
};

/// Scatters clouds over an area at its start, and drifts backwards with them.
class CloudsGenerator : public engine::Component {
 public:
  float Density = 2;  // metres between them, roughly
  std::vector<engine::Ref<engine::SceneObject>> Templates;
  engine::Vector3 StartPos;
  engine::Vector3 EndPos{100, 0, 100};
  engine::Ref<engine::Texture> HeightMap;  // green says where there are clouds, blue how wide

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  int Scatter();
  bool AddCloud(float x, float z);
};
BOOST_DESCRIBE_STRUCT(CloudsGenerator, (), (Density, Templates, StartPos, EndPos, HeightMap))

/// Shows three arrows in turn.
class ArrowBlink : public engine::Component {
 public:
  static constexpr std::size_t CUBES_PER_ARROW = 2;

  std::vector<engine::Ref<engine::SceneObject>> arrowCubes;  // arrow after arrow
  float appearDuration = 0.5f;                               // seconds

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  static constexpr std::size_t kArrows = 3;
  bool IsComplete() const { return arrowCubes.size() == kArrows * CUBES_PER_ARROW; }
  void Show(std::size_t arrow, bool shown);

  double timer_ = 0;
  std::size_t arrow_ = 0;
};
BOOST_DESCRIBE_STRUCT(ArrowBlink, (), (arrowCubes, appearDuration))

}  // namespace zevrin::world::effects
