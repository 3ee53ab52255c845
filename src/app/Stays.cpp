#include "app/Stays.h"

#include <algorithm>

#include "engine/content/Content.h"
#include "engine/scene/Opening.h"
#include "quellin/bridge/QuellinBridge.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

using quellin::bridge::QuellinBridge;
using rooms::ZevPrivateMeetupConfig;

namespace {

/// Spaces come from a content host, the program's other scenes with itself.
bool IsSpace(const std::string& scene) {
  return std::ranges::any_of(engine::Content::Catalogs(), [&](const auto& catalog) {
    return !catalog->address.empty() && !catalog->Find(scene, engine::ContentKind::Scene).empty();
  });
}

/// A space may have a bridge of its own, which no room launcher here would use. It says what the
/// server calls the space.
void TakeOverBridge(engine::Scene scene, QuellinBridge& bridge) {
  for (const auto* root : scene.Roots()) {
    for (auto* other : root->GetAllDownwards<QuellinBridge>(engine::Seen::All)) {
      if (other == &bridge) continue;
      bridge.sceneIdentifier = other->sceneIdentifier;
      engine::DestroyNow(other);
    }
  }
}

}  // namespace

void Stays::WhenCreated() {
  engine::OnSceneOpening().Add(this, &Stays::Begin);
}

void Stays::Begin(engine::Scene scene, engine::LoadMode mode) {
  if (mode != engine::LoadMode::Single) return;
  // Whoever goes elsewhere gives up the meetup that he was in or on his way to.
  if (!ZevPrivateMeetupConfig::LeadsTo(scene.Name())) ZevPrivateMeetupConfig::DisablePrivateRoom();
  rooms::MeetupRightsCheck::EndRights();
  if (!session::ZevConfig::IsLoggedIn() || !IsSpace(scene.Name())) return;
  TakeOverBridge(scene, *engine::Copy(*stay).GetDownwards<QuellinBridge>());
}

}  // namespace zevrin::app
