#pragma once
#include "engine/math/Gradient.h"
#include "engine/media/AudioOutput.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Types.h"

// What scenes set of picture and sound.

namespace zevrin::ui::utility {

/// So many frames a second, from when it is enabled.
class FPSLimit : public engine::Component {
 public:
  int limit = 60;

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(FPSLimit, (), (limit))

/// Asks a phone for more frames than it can show, so that it shows all that it can.
class FPS60 : public engine::Component {
 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(FPS60, (), ())

class AudioSettingsBehaviour : public engine::Component {
 public:
  engine::SpeakerMode speakerMode = engine::SpeakerMode::Stereo;

  void ApplySettings();

 protected:
  void WhenEnabled() override { ApplySettings(); }
};
BOOST_DESCRIBE_STRUCT(AudioSettingsBehaviour, (), (speakerMode, ApplySettings))

/// Stands between a volume control and the audio source of its object, and scales what it says.
class VolumeMod : public engine::Component {
 public:
  float modificator = 1;

  void SetVolume(float volume);

 protected:
  void WhenStarted() override { SetVolume(1); }
};
BOOST_DESCRIBE_STRUCT(VolumeMod, (), (modificator, SetVolume))

/// These two only mark their objects.
class AudioSourceBehaviour : public engine::Component {};
BOOST_DESCRIBE_STRUCT(AudioSourceBehaviour, (), ())
class MasterVolumeController : public engine::Component {};
BOOST_DESCRIBE_STRUCT(MasterVolumeController, (), ())

/// What an editor makes a picture of a course of colours from.
class RampAsset : public engine::Asset {
 public:
  engine::Gradient gradient;
  int size = 16;  // pixels
  bool up = false;
  bool overwriteExisting = true;
};
BOOST_DESCRIBE_STRUCT(RampAsset, (), (gradient, size, up, overwriteExisting))

}  // namespace zevrin::ui::utility
