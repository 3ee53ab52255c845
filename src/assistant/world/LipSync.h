#pragma once
#include <atomic>

#include "engine/media/AudioSource.h"
#include "engine/view/SkinnedMeshRenderer.h"

namespace zevrin::assistant::world {

/// Opens a mouth as far as a voice is loud.
class LipSync : public engine::Component {
 public:
  engine::Ref<engine::AudioSource> voice;  // taken when this is switched on; none: its object's
  engine::Ref<engine::SkinnedMeshRenderer> skinnedMeshRenderer;  // with BlendShapes beside it
  int openMouth = 0;                                             // which of those
  float fullLoudness = 0.2f;  // of 1; from here on it is wide open
  float speed = 12;           // times a second that it can go from shut to open

 protected:
  void WhenEnabled() override;
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  void Show(float opening);

  std::atomic<float> loudness_ = 0;  // written by the thread that mixes
  engine::AudioTap tap_;
  float opening_ = 0;  // 0 to 1
};
BOOST_DESCRIBE_STRUCT(LipSync, (), (voice, skinnedMeshRenderer, openMouth, fullLoudness, speed))

/// Each time it is switched on, gives the LipSync beside it a mesh: the last one with blend shapes
/// that is active at or below its object's parent.
class LipSyncMeshFinder : public engine::Component {
 public:
  void SetupSkinnedMeshFromSiblings();

 protected:
  void WhenEnabled() override { SetupSkinnedMeshFromSiblings(); }
};
BOOST_DESCRIBE_STRUCT(LipSyncMeshFinder, (), (SetupSkinnedMeshFromSiblings))

}  // namespace zevrin::assistant::world
