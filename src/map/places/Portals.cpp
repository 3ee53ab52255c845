/*
 * Builds portals from a response and keeps those of the open scenes findable by id. PortalsCreator
 * finds the ground for each space with a position, copies a template there, enters the copy in the
 * collection if there is one, and lets RoomPortal fill in name, picture and button. Positions in
 * the data are map units: GroundOf() multiplies them by MapScale(), and LogCoords() divides by it.
 */
#include "map/places/Portals.h"

#include "engine/physics/Physics.h"
#include "engine/scene/FindAllInScenes.h"
#include "engine/text/Format.h"
#include "map/ZevMapManager.h"

namespace zevrin::map::places {

using content::SpaceAliaseData;
using engine::Format, engine::LogInfo, engine::LogWarning;
using engine::Vector3;

namespace {

float MapScale() {
  return engine::Ref(ZevMapManager::instance())->MAP_SCALE();
}

}  // namespace

void RoomPortal::Setup(const SpaceAliaseData& space) {
  sceneName_ = space.engine_name;
  const auto& name = space.public_name;
  if (name.empty()) LogWarning("[RoomPortal] Public name is empty for " + sceneName_, this);
  // Without a public name the portal shows the scene's name.
  portalText->text = name.empty() ? sceneName_ : name;
  LogInfo("[RoomPortal] Setup portal engine_name: " + sceneName_ + " public_name: " + name, this);

  // The portal's own picture goes first, and the space's general one stands in for it.
  const auto& picture = space.portal_image_url.empty() ? space.image_url : space.portal_image_url;
  if (picture.empty()) {
    LogWarning("[RoomPortal] Portal image url is empty for " + sceneName_, this);
  } else {
    cachedTextureDownloader->DownloadOrApplyFromCache(picture);
  }
  // Setup() may run again, and Enter() should still be called once for a press.
  button->OnClick.Remove(this, &RoomPortal::Enter);
  button->OnClick.Add(this, &RoomPortal::Enter);
}

void RoomPortal::LogCoords() {
  // At a scale of 2, a portal at x 10 is logged with 5, the number that the data would have.
  const Vector3 place = GetTransform().Position() / MapScale();
  LogInfo(Format("[RoomPortal] '{0}':[{1}, {2}]", portalId, place.x, place.z), this);
}

void RoomPortalsCollection::WhenCreated() {
  Instance = this;
  Initialize();
}

void RoomPortalsCollection::Initialize() {
  // Otherwise a second run would report the portals it already knows as duplicates.
  portals_.clear();
  for (auto* portal : engine::FindAllInScenes<RoomPortal>()) {
    // The first portal with an id keeps it; a later one stays in the scene, but Find() won't
    // answer it.
    if (portals_.emplace(portal->portalId, portal).second) continue;
    engine::LogError("[Zevrin] Duplicate RoomPortal ID detected: " + portal->portalId +
                         ". Skipping this portal.",
                     portal);
  }
  isInitialized_ = true;
}

RoomPortal* RoomPortalsCollection::Find(const std::string& id) const {
  const auto found = portals_.find(id);
  return found == portals_.end() ? nullptr : found->second.Get();
}

void PortalsCreator::Setup(const std::string& json) {
  OnAliaseSuccess(engine::FromText<content::SpaceAliaseResponse>(json));
}

void PortalsCreator::OnAliaseSuccess(const content::SpaceAliaseResponse& response) {
  const auto& children = GetTransform().Children();
  // Starts at 1, so the first child stays. A template that is kept under this object has to be
  // that child, or it would go with the old portals.
  for (std::size_t i = 1; i < children.size(); ++i) Destroy(&children[i]->Owner());
  for (const auto& space : response.data) {
    // Just one zero is a valid position: 0, 5 gets a portal, 0, 0 doesn't.
    if (space.position.x != 0 || space.position.y != 0) {
      Create(space);
      continue;
    }
    LogWarning(
        "[PortalsCreator] Portal " + space.engine_name + " has zero position and won't be created",
        this);
  }
}

void PortalsCreator::Create(const SpaceAliaseData& space) {
  LogInfo(Format("[PortalsCreator] Create portal to '{0}' at {1} {2}, public name: '{3}'",
                 space.engine_name, space.position.x, space.position.y, space.public_name),
          this);
  // This object's own height is added to the ground's: ground at 3 and this object at 1 put the
  // portal at 4.
  const Vector3 place = GroundOf(space) + Vector3::up * GetTransform().Position().y;
  auto& object = Copy(_portalTemplate->Owner(), place, engine::Quaternion::identity);
  object.name = "[PORTAL] " + space.engine_name;
  auto* portal = object.Get<RoomPortal>();
  portal->SetPortalId(space.engine_name);
  if (const auto& all = RoomPortalsCollection::Instance) all->AddPortal(portal, space.id);
  object.SetActive(true);
  portal->Setup(space);
  // As a child of this object, the portal is removed when the next response comes.
  object.GetTransform().SetParent(&GetTransform());
}

Vector3 PortalsCreator::GroundOf(const SpaceAliaseData& space) const {
  // The data's y becomes the world's z. At a scale of 2 the ray starts at a height of 1000 and is
  // 1000 long, so it ends at height 0 and doesn't meet ground below that.
  const auto above =
      static_cast<Vector3>(engine::Vector3Int{space.position.x, 500, space.position.y}) *
      MapScale();
  if (const auto hit = engine::Physics::Raycast(above, -Vector3::up, above.y, raycastLayerMask)) {
    LogInfo(Format("[PortalsCreator] Hit point {0}", hit->point), this);
    return hit->point;
  }
  LogWarning("[PortalsCreator] No hit point for portal " + space.engine_name, this);
  // Without ground the portal is still made, as if the ground were at height 0.
  return {above.x, 0, above.z};
}

}  // namespace zevrin::map::places
