/*
 * Works out where content is loaded from and in which version. A preference comes first, then the
 * config asset, then a constant if there is no such asset. LoadPathURL lets Content fill the
 * placeholders of the configured path, for which RegisterContentTypes names BaseURL and
 * ContentVersion as sources. Only the config is kept between calls, so preferences are read again
 * each time.
 */
#include "content/AddressablesLoadPathObject.h"

#include "engine/content/Content.h"
#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/platform/Preferences.h"
#include "engine/web/Address.h"

namespace zevrin::content {

using engine::LogError;
using engine::Preferences;

constexpr auto kFile = "AddressablesLoadPathObject";

// The copy is made at the first call that finds the asset and is then handed out again. As long as
// none is found, config stays empty and each further call tries anew.
AddressablesLoadPathObject* AddressablesLoadPathObject::defaultLoadPathConfig() {
  static engine::Ref<AddressablesLoadPathObject> config;
  if (config) return config.Get();
  // Scenes can change what they find by key, so what counts is a copy that has none.
  if (const auto* file = engine::Assets::Load<AddressablesLoadPathObject>(kFile)) {
    config = &engine::Assets::Make<AddressablesLoadPathObject>(kFile);
    // Going through JSON carries over the described fields, so a field that is left out of the
    // description would keep its default in the copy.
    engine::FromJson(engine::ToJson(*file), *config);
  }
  engine::LogInfo(
      "[AddressablesLoadPathObject] loaded AddressablesLoadPathObject from resources: " +
      (config ? config->Describe() : ""));
  return config.Get();
}

bool AddressablesLoadPathObject::IsOverridden() {
  // A text that doesn't parse as a web address is passed over in favour of the default. A dead
  // override stays in the preferences and is merely ignored for this run.
  return !isOverrideDead && engine::WebAddress::Parse(Preferences::Text(BASE_URL_PREF));
}

std::string AddressablesLoadPathObject::BaseURL() {
  if (IsOverridden()) return Preferences::Text(BASE_URL_PREF);
  if (const auto* config = defaultLoadPathConfig()) return config->BaseURLDefault;
  LogError(
      "[AddressablesLoadPathObject] Can't get BaseURL. AddressablesLoadPathObject not found in "
      "resources");
  return "http://localhost";
}

std::string AddressablesLoadPathObject::ContentVersion() {
  // Here the presence of the key decides, not its text.
  if (Preferences::Has(CONTENT_VERSION)) return Preferences::Text(CONTENT_VERSION);
  if (const auto* config = defaultLoadPathConfig()) return config->ContentVersionDefault;
  LogError(
      "[AddressablesLoadPathObject] Can't get ContentVersion. AddressablesLoadPathObject not found "
      "in resources");
  return "1";
}

std::string AddressablesLoadPathObject::LoadPathURL() {
  const auto* config = defaultLoadPathConfig();
  if (config) return engine::Content::Resolve(config->resolvedLoadPath);
  engine::LogWarning(
      "[AddressablesLoadPathObject] AddressablesLoadPathObject not found in resources");
  return "";
}

}  // namespace zevrin::content
