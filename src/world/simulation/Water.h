#pragma once
#include <array>

#include "engine/media/Material.h"
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"

namespace zevrin::world::simulation {

/// The shape of the sea. "@shaders/Ocean" draws it by the same formula.
struct WaveDisplacement {
  struct Wave {
    float frequency = 0;        // radians a second
    float amplitude = 0;        // radians a metre
    float height = 0;           // metres
    engine::Vector2 direction;  // x and z
  };
  std::array<Wave, 4> waves;

  // A picture of the water around the player, whose green raises it.
  engine::Ref<engine::Texture> ripples;
  engine::Vector3 playerPos;
  float cameraSize = 0;  // metres from its middle to its edge
  float rippleHeight = 0;

  /// The place, at the height that the waves have there now.
  engine::Vector3 SineWaves(const engine::Vector3& position) const;
  /// The same with the ripples, and moved as the water's object is.
  engine::Vector3 GetWaveHeight(const engine::Vector3& position,
                                const engine::Transform& waterObject) const;
};

/// Tells how high the water stands that a material draws.
class WaterManager : public engine::Component {
 public:
  engine::Ref<engine::Material> oceanMat;
  engine::Ref<engine::Transform> waterObject;
  float waterHeight = 0;  // above that object

  float WaterHeightAtPosition(const engine::Vector3& position);
  /// Reads the material anew. Without one the waves stay as they are.
  void SetVariables();
  void ChangeOcean(engine::Ref<engine::Material> thisWater);

 protected:
  void WhenStarted() override { SetVariables(); }

 private:
  WaveDisplacement sea_;
};
BOOST_DESCRIBE_STRUCT(WaterManager, (),
                      (oceanMat, waterObject, waterHeight, SetVariables, ChangeOcean))

/// Fetches what the ripple camera has drawn in each physics step, for all water managers.
class WaterData : public engine::Component {
 public:
  inline static engine::Ref<WaterData> instance;  // the last that was created

  engine::Ref<engine::Texture> ripplesTexture;  // that camera's target
  engine::Ref<engine::Texture> ripples;         // its own copy
  engine::Vector3 playerPos;                    // the middle of that

  static engine::Texture& ToTexture2D(engine::Texture& rTex, engine::Texture& tex);

 protected:
  void WhenCreated() override;
  void EachPhysicsStep() override;
  void WhenDestroyed() override;
};
BOOST_DESCRIBE_STRUCT(WaterData, (), (ripplesTexture))

/// Keeps the ripple camera above its object, and tells all materials where that is.
class WaterRipplesObserver : public engine::Component {
 public:
  engine::Ref<engine::Transform> rippleCamera;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(WaterRipplesObserver, (), (rippleCamera))

}  // namespace zevrin::world::simulation
