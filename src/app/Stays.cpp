#include "app/Stays.h"

#include <algorithm>
#include <filesystem>
#include <memory>
#include <utility>

#include "app/Presence.h"
#include "content/LoadAllCatalogs.h"
#include "content/PersonsWay.h"
#include "engine/content/Content.h"
#include "engine/core/Visit.h"
#include "engine/input/Cursor.h"
#include "engine/loop/Clock.h"
#include "engine/media/AudioOutput.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Application.h"
#include "engine/scene/Building.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Opening.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Camera.h"
#include "engine/view/Atmosphere.h"
#include "engine/view/ViewSettings.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/sync/QuellinBridgeStore.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/QuellinRoomLauncher.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "rooms/ZevRoomLauncher.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

using quellin::bridge::QuellinBridge;
using rooms::ZevPrivateMeetupConfig;

namespace {

/// What a space keeps across scenes lasts for all of its own, not into the next space, wherever it
/// hangs.
void EndWhatSpacesKeep() {
  std::vector<engine::Ref<engine::Component>> kept;
  for (const auto* root : engine::Scenes::Kept().Roots()) {
    for (auto* each : root->GetAllDownwards<engine::Component>(engine::Seen::All)) {
      if (engine::Foreign::Is(*each)) kept.emplace_back(each);
    }
  }
  for (const auto& each : kept) {
    if (!each) continue;
    const bool isWhole = each.Get() == &each->GetTransform();
    engine::DestroyNow(isWhole ? static_cast<engine::Object*>(&each->Owner()) : each.Get());
  }
}

/// A space sets these for the whole program. That ends with it, too, as does what a Visit keeps.
class ProgramSettings {
 public:
  void PutBack() const {
    engine::Application::SetFrameRate(frameRate_);
    engine::ViewSettings::SetRenderInterval(renderInterval_);
    engine::ViewSettings::SetVSyncCount(vSyncCount_);
    engine::ViewSettings::SetQualityLevel(qualityLevel_);
    engine::ViewSettings::SetSleepTimeout(sleepTimeout_);
    engine::ViewSettings::ClearKeywords();
    engine::AudioOutput::SetSpeakerMode(speakerMode_);
    if (auto* volume = StreamVolume()) volume->Set(streamVolume_);
    engine::Physics::SetRunning(true);
    engine::Physics::SetGravity(gravity_);
    engine::Clock::SetTimeScale(1);
    engine::Cursor::Free();
    engine::Atmosphere::MakeFair();
  }

 private:
  static engine::SharedFloat* StreamVolume() {
    return engine::Assets::Load<engine::SharedFloat>("variables/StreamVolume");
  }

  double frameRate_ = engine::Application::FrameRate();
  int renderInterval_ = engine::ViewSettings::RenderInterval();
  int vSyncCount_ = engine::ViewSettings::VSyncCount();
  int qualityLevel_ = engine::ViewSettings::QualityLevel();
  int sleepTimeout_ = engine::ViewSettings::SleepTimeout();
  engine::SpeakerMode speakerMode_ = engine::AudioOutput::GetSpeakerMode();
  float streamVolume_ = StreamVolume() ? StreamVolume()->Get() : 1;
  engine::Vector3 gravity_ = engine::Physics::Gravity();
};

/// Cameras that stay, such as a headset's, are the person's in each space; some of its things have
/// them see more or less.
class KeptCameras {
 public:
  KeptCameras() {
    for (engine::Camera* camera : engine::Camera::All()) {
      if (camera->Owner().GetScene() != engine::Scenes::Kept()) continue;
      before_.emplace_back(camera, new engine::Camera);
      before_.back().second->CopySettings(*camera);
    }
  }
  void PutBack() const {
    for (const auto& [camera, settings] : before_) {
      if (camera) camera->CopySettings(*settings);
    }
  }

 private:
  using Settings = std::unique_ptr<engine::Camera, engine::Expiring>;
  std::vector<std::pair<engine::Ref<engine::Camera>, Settings>> before_;
};

/// What an event was to tell a space, another one does. It leads into no room, as he has one.
void TakeWires(const engine::AnyEvent& from, engine::AnyEvent& to) {
  std::ranges::copy_if(from.Wired(), std::back_inserter(to.Wired()), [](const auto& wire) {
    return !dynamic_cast<const rooms::ZevRoomLauncher*>(wire.target.Get());
  });
}

/// Not what tells of servers and lists: by that scenes join a room. Nor what only tells of a lost
/// line: the program brings him back by itself, and leaves rooms also to lead him to others.
void Replace(const rooms::QuellinRoomLauncher& other, rooms::QuellinRoomLauncher& launcher) {
  TakeWires(other.onBridgeConnectionStatusChanged, launcher.onBridgeConnectionStatusChanged);
  TakeWires(other.onConnectedToRoom, launcher.onConnectedToRoom);
}

/// Not what asks who may join.
void Replace(const QuellinBridge& other, QuellinBridge& bridge) {
  TakeWires(other.onConnected, bridge.onConnected);
  TakeWires(other.onLiveQuerySynced, bridge.onLiveQuerySynced);
  TakeWires(other.onNetworkEntityCreated, bridge.onNetworkEntityCreated);
  TakeWires(other.onNetworkEntityDestroyed, bridge.onNetworkEntityDestroyed);
  bridge.sceneIdentifier = other.sceneIdentifier;
}

/// A space may have a bridge and a room launcher of its own. They would lead him somewhere else
/// than the stay's, which tell the space what its own were to tell; and its bridge says what the
/// server calls the space.
void TakeOverRoom(engine::Scene scene, QuellinBridge& bridge) {
  for (const auto* root : scene.Roots()) {
    for (auto* other : root->GetAllDownwards<rooms::QuellinRoomLauncher>(engine::Seen::All)) {
      if (&other->Owner() == &bridge.Owner()) continue;
      Replace(*other, bridge.Owner().Need<rooms::QuellinRoomLauncher>());
      engine::DestroyNow(other);
    }
    for (auto* other : root->GetAllDownwards<QuellinBridge>(engine::Seen::All)) {
      if (other == &bridge) continue;
      Replace(*other, bridge);
      engine::DestroyNow(other);
    }
  }
}

/// What others see of a scene that the space adds, they see in the room of the stay.
void JoinStay(engine::Scene scene) {
  auto* bridge = Presence::Instance ? Presence::Instance->Owner().Get<QuellinBridge>() : nullptr;
  if (!bridge || content::LoadAllCatalogs::AddressOfSpace().empty()) return;
  quellin::sync::QuellinBridgeStore::RegisterBridge(*bridge, scene, bridge->mainBridge);
}

}  // namespace

void Stays::WhenCreated() {
  engine::OnSceneOpening().Add(this, &Stays::Begin);
  content::PersonsWay::OnSetOut.Add(this, &Stays::SetOut);
  content::PersonsWay::OnGivenUp.Add(this, &Stays::GoOn);
}

/// Before the first space nothing is given up: the way there is tried again.
void Stays::GoOn() {
  space_.empty() ? ZevPrivateMeetupConfig::SetOnWay(false)
                 : ZevPrivateMeetupConfig::DisablePrivateRoom();
}

void Stays::SetOut() {
  ZevPrivateMeetupConfig::SetOut();
}

void Stays::Begin(engine::Scene scene, engine::LoadMode mode) {
  static const ProgramSettings settings;  // as they were before the first space
  if (mode != engine::LoadMode::Single) return JoinStay(scene);
  const std::string space = content::LoadAllCatalogs::AddressOfSpace();
  const bool isFurther = content::LoadAllCatalogs::IsFurther(scene.Name(), space);
  const std::string first =
      isFurther ? content::LoadAllCatalogs::ListedName(scene.Name(), space) : scene.Name();
  // Whoever goes elsewhere gives up the meetup that he was in or on his way to. A space's first
  // scene may only lead on, to where it takes place.
  if (!ZevPrivateMeetupConfig::LeadsTo(first)) ZevPrivateMeetupConfig::GiveUp();
  if (!space.empty()) ZevPrivateMeetupConfig::Arrive();
  rooms::MeetupRightsCheck::EndRights();
  if (std::exchange(space_, space) != space) {
    EndWhatSpacesKeep();
    engine::Visit::End();
  }
  static KeptCameras cameras;
  cameras.PutBack();
  settings.PutBack();
  cameras = KeptCameras();
  if (!session::ZevConfig::IsLoggedIn() || space.empty()) return;
  // Its callbacks come before those of the space, which may ask for anything of it.
  engine::Building building;
  auto& bridge = *engine::Copy(*stay).GetDownwards<QuellinBridge>();
  // ".../spaces/Rooftop/catalog.json": what is before that differs with the way to the host.
  const std::string name = std::filesystem::path(space).parent_path().filename();
  auto& launcher = bridge.Owner().Need<rooms::QuellinRoomLauncher>();
  launcher.space = name;
  launcher.UserRoomLimit = rooms::QuellinRoomLauncher::usualRoomLimit;  // the template is older
  bridge.Owner().Need<Presence>().voices = (isFurther ? name + '.' : "") + scene.Name() + "_scene";
  TakeOverRoom(scene, bridge);
  building.Finish();
}

}  // namespace zevrin::app
