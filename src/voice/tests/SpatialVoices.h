#pragma once
#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialAudioChat.h"
#include "voice/AgoraSpatialSpeaker.h"
#include "voice/VoiceTypes.h"
#include "voice/ZevAgoraRemoteClient.h"
#include "voice/rtc/tests/Voices.h"

namespace zevrin::voice {

using namespace rtc;

/// The player's own scene, and somebody else with an engine of his own.
class SpatialVoices : public Voices {
 protected:
  SpatialVoices() : other(7, *relay, ReadTemplate()) {
    engine::RegisterPhysicsTypes();
    VoiceServer::Current().port = relay->Port();
    engine::Copy(*engine::Template("templates/Voice"));
    world.Add<engine::AudioListener>("Ears");
  }
  ~SpatialVoices() override { engine::DestroyNow(&AgoraMainBehaviour::instance->Owner()); }

  /// Returns its AppId().
  static std::string ReadTemplate() {
    RegisterVoiceTypes();
    engine::Assets::AddFolder(ASSETS);
    return AppId();
  }
  /// What the program's own template has.
  static std::string AppId() {
    return engine::Template("templates/Voice")->Get<AgoraMainBehaviour>()->APPID;
  }

  AgoraSpatialSpeaker& AddAvatar(std::string name, bool isMine) {
    auto& object = engine::SceneObject::Make(std::move(name));
    object.Add<engine::BoxCollider>();
    object.Add<engine::Rigidbody>().isKinematic = true;
    auto& speaker = object.Add<AgoraSpatialSpeaker>();
    speaker.AllowJoinPersonalChannel(true);
    speaker.SetIsMine(isMine);
    return speaker;
  }

  /// Makes objects as a scene does, and wants no complaint about them.
  void Build(const std::string& objects) {
    engine::BuildObjects(engine::ParseJson(R"({"objects": )" + objects + "}"), "Scene");
    for (const auto& line : world.lines.Texts()) EXPECT_FALSE(line.starts_with("Scene")) << line;
  }
  template <class T>
  static T& On(const std::string& object) {
    return *engine::Scenes::FindObject(object)->Get<T>();
  }
  /// By name, as scenes call.
  template <class... Arguments>
  static engine::Value Call(engine::Object& object, std::string_view operation,
                            Arguments... arguments) {
    return engine::Types::Call(object, operation, {engine::Value(arguments)...});
  }

  /// Whether the other hears something, if he listens to the player.
  bool IsPlayerHeard() {
    Live(1.2);
    other.TakePeak();
    Live(1);
    return other.TakePeak() > 0.05f;
  }

  /// How loud the world is.
  float Loudness() {
    Live(0.5);
    const auto file = world.platform.folder + "/heard.wav";
    engine::AudioOutput::RecordTo(file);
    Live(2);  // the whole sentence
    engine::AudioOutput::StopRecording();
    float peak = 0;
    for (const float sample : engine::ReadSound(engine::Assets::ReadFile(file)).samples) {
      peak = std::max(peak, std::abs(sample));
    }
    return peak;
  }

  Client other;
};

}  // namespace zevrin::voice
