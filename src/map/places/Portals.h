#pragma once
#include <map>

#include "content/AddressableSceneLoader.h"
#include "content/GetSpaceAlias.h"
#include "engine/physics/LayerMask.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "ui/media/CachedTextureDownloader.h"

namespace zevrin::map::places {

/// Stands on the map for a space, and leads there when it is tapped.
class RoomPortal : public engine::Component {
 public:
  engine::Event<> OnFocus;
  std::string portalId;  // the space's scene
  engine::Ref<engine::Label> portalText;
  engine::Ref<engine::Button> button;
  engine::Ref<ui::media::CachedTextureDownloader> cachedTextureDownloader;
  engine::Ref<content::AddressableSceneLoader> addressableSceneLoader;

  void Setup(const content::SpaceAliaseData& space);
  void SetPortalId(const std::string& id) { portalId = id; }
  void FocusOnMe() { OnFocus.Raise(); }
  void LogCoords();

 private:
  void Enter() { addressableSceneLoader->LoadSceneAsync(sceneName_); }

  std::string sceneName_;
};
BOOST_DESCRIBE_STRUCT(RoomPortal, (),
                      (OnFocus, portalId, portalText, button, cachedTextureDownloader,
                       addressableSceneLoader, Setup, SetPortalId, FocusOnMe, LogCoords))

/// Knows the map's portals: those that the scene came with by their `portalId`, those of the list
/// of spaces by their space's number.
class RoomPortalsCollection : public engine::Component {
 public:
  inline static engine::Ref<RoomPortalsCollection> Instance;

  bool IsInitialized() const { return isInitialized_; }
  /// Forgets all, and looks which there are.
  void Initialize();
  /// In place of an earlier one.
  void AddPortal(RoomPortal* portal, int id) { portals_[std::to_string(id)] = portal; }
  /// None if there is none, or no longer.
  RoomPortal* Find(const std::string& id) const;
  bool IsExists(const std::string& id) const { return Find(id) != nullptr; }

 protected:
  void WhenCreated() override;

 private:
  std::map<std::string, engine::Ref<RoomPortal>> portals_;
  bool isInitialized_ = false;
};
BOOST_DESCRIBE_STRUCT(RoomPortalsCollection, (), (Initialize, AddPortal, IsExists))

/// Puts a portal on the ground for each space that has a place on the map. They become its
/// children, in place of all but the first.
class PortalsCreator : public engine::Component {
 public:
  engine::Ref<RoomPortal> _portalTemplate;
  engine::LayerMask raycastLayerMask = engine::LayerMask::Of(0);  // of the ground

  void OnAliaseSuccess(const content::SpaceAliaseResponse& response);
  void Setup(const std::string& json);

 private:
  engine::Vector3 GroundOf(const content::SpaceAliaseData& space) const;
  void Create(const content::SpaceAliaseData& space);
};
BOOST_DESCRIBE_STRUCT(PortalsCreator, (),
                      (_portalTemplate, raycastLayerMask, OnAliaseSuccess, Setup))

}  // namespace zevrin::map::places
