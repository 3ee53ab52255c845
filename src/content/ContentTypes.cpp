#include "content/ContentTypes.h"

#include "content/AddressableAssetDownloader.h"
#include "content/AddressableSceneLoaderEventsListener.h"
#include "content/AddressablesConfig.h"
#include "content/AddressablesLoadPathObject.h"
#include "content/ContentCatalogCheckOperation.h"
#include "content/FPSLimit.h"
#include "content/LoadAddressableCatalog.h"
#include "content/SimpleSceneLoaders.h"
#include "content/Whereabouts.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Opening.h"
#include "engine/scene/SceneKey.h"
#include "engine/web/Address.h"

namespace zevrin::content {

using engine::Content;
using engine::Types;

namespace {

/// Where the open space lies on the content host, "spaces/Rooftop"; on another host, its address.
/// What its catalog says of its folder may be another's.
std::string PlaceOfSpace() {
  const auto catalog = engine::WithoutQuery(engine::CatalogOfOpenScene());
  if (catalog.empty()) return engine::Foreign::Space();
  const std::string place(catalog.substr(0, catalog.rfind('/')));
  const std::string host = AddressablesConfig::AddressOf("/");
  return place.starts_with(host) ? place.substr(host.size()) : place;
}

}  // namespace

void RegisterContentTypes() {
  // Where content comes from.
  Types::Add<AddressablesLoadPathObject>();
  Content::SetProperty("AddressablesLoadPathObject.BaseURL", AddressablesLoadPathObject::BaseURL);
  Content::SetProperty("AddressablesLoadPathObject.ContentVersion",
                       AddressablesLoadPathObject::ContentVersion);
  Types::Add<AddressablesConfig>();
  engine::Preferences::Reserve(AddressablesLoadPathObject::BASE_URL_PREF);
  engine::Preferences::Reserve(AddressablesLoadPathObject::CONTENT_VERSION);
  engine::SceneKey::SetNamer(PlaceOfSpace);

  Types::Add<GetSpaceAlias>();
  Types::Add<AddressableAssetDownloader>();

  Types::Add<AddressableSceneLoaderEventsListener>();
  Types::Add<AddressableSceneLoaderSimple>();
  Types::Add<LoadSceneAsyncBehaviour>();
  Types::Add<LoadAllCatalogs>();
  Types::Add<LoadAddressableCatalog>().Field<&LoadAddressableCatalog::OnSceneKeyDiscovered>(
      "onCatalogKeyLoaded");
  Types::Add<ContentCatalogCheckOperation>();

  const engine::ForSpaces rest;
  Types::Add<AddressableSceneLoader>().Field<&AddressableSceneLoader::loadMode>("LoadMode");
  Types::Add<SceneNameData>().Property<&SceneNameData::SceneName>("SceneName");
  Types::Add<FPSLimit>();
  Types::Add<CurrentRoomData>();
}

}  // namespace zevrin::content
