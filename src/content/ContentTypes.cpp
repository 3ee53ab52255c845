/*
 * Registers the module's assets and components with the engine and ties the load path settings to
 * the content system. Everything happens in one function, whose order matters, as the object made
 * halfway through covers the registrations after it.
 */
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

namespace zevrin::content {

using engine::Content;
using engine::Types;

void RegisterContentTypes() {
  // Where content comes from.
  Types::Add<AddressablesLoadPathObject>();
  // The functions are handed over, not their present results, so a value can be worked out when it
  // is needed. The names must match the placeholders in resolvedLoadPath letter for letter.
  Content::SetProperty("AddressablesLoadPathObject.BaseURL", AddressablesLoadPathObject::BaseURL);
  Content::SetProperty("AddressablesLoadPathObject.ContentVersion",
                       AddressablesLoadPathObject::ContentVersion);
  Types::Add<AddressablesConfig>();
  engine::Preferences::Reserve(AddressablesLoadPathObject::BASE_URL_PREF);
  engine::Preferences::Reserve(AddressablesLoadPathObject::CONTENT_VERSION);

  Types::Add<GetSpaceAlias>();
  Types::Add<AddressableAssetDownloader>();

  Types::Add<AddressableSceneLoaderEventsListener>();
  Types::Add<AddressableSceneLoaderSimple>();
  Types::Add<LoadSceneAsyncBehaviour>();
  Types::Add<LoadAllCatalogs>();
  // This name for the event differs from that of its member. It is a plain text, so renaming the
  // member doesn't change it.
  Types::Add<LoadAddressableCatalog>().Field<&LoadAddressableCatalog::OnSceneKeyDiscovered>(
      "onCatalogKeyLoaded");
  Types::Add<ContentCatalogCheckOperation>();

  // Lives until the function returns, so the types below are added while it exists and those above
  // are not. Moving a line across this one changes that.
  const engine::ForSpaces rest;
  // The class description leaves loadMode out, so it is named here.
  Types::Add<AddressableSceneLoader>().Field<&AddressableSceneLoader::loadMode>("LoadMode");
  Types::Add<SceneNameData>().Property<&SceneNameData::SceneName>("SceneName");
  Types::Add<FPSLimit>();
  Types::Add<CurrentRoomData>();
}

}  // namespace zevrin::content
