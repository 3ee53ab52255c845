/*
 * Tells scenes which address content is loaded from, and keeps an override of the base address in
 * the preferences. The addresses themselves come from AddressablesLoadPathObject and are asked for
 * anew each time. EachFrame waits for the first catalog before it announces the load path, while
 * the base address goes out in every frame.
 */
#include "content/AddressablesConfig.h"

#include <algorithm>

#include "content/AddressablesLoadPathObject.h"
#include "engine/content/Content.h"
#include "engine/core/Console.h"
#include "engine/platform/Preferences.h"

namespace zevrin::content {

using engine::LogInfo;

std::string AddressablesConfig::GetRemoteLoadPath() {
  return AddressablesLoadPathObject::LoadPathURL();
}

std::string AddressablesConfig::AddressOf(const std::string& url) {
  if (url.empty() || url.find("://") != std::string::npos) return url;
  const std::string root = GetRemoteLoadPath();
  // Exactly one slash joins the two parts: "root/a//" and "/b.json" give "root/a/b.json". If url
  // has nothing but slashes, the search returns npos, and min turns that into the length, so
  // substr gives an empty text instead of throwing.
  return root.substr(0, root.find_last_not_of('/') + 1) + '/' +
         url.substr(std::min(url.find_first_not_of('/'), url.size()));
}

void AddressablesConfig::SetBaseURL(const std::string& baseURLOverride) {
  const std::string key = AddressablesLoadPathObject::BASE_URL_PREF;
  if (baseURLOverride.empty()) {
    engine::Preferences::Delete(key);
    return LogInfo("[AddressablesConfig] Removed override for " + key);
  }
  engine::Preferences::Set(key, baseURLOverride);
  const std::string saved =
      "[AddressablesConfig] Saved override for " + key + " = '" + baseURLOverride + "'";
  if (engine::Content::HasStarted()) return engine::LogWarning(saved + " Restart required!");
  LogInfo(saved);
}

void AddressablesConfig::UpdateRemoveLoadPath() {
  onRemoteLoadPathInitialized.Raise(GetRemoteLoadPath());
}

void AddressablesConfig::EachFrame() {
  const auto& catalogs = engine::Content::Catalogs();
  // The flag is static, so of several such components the first to see a catalog makes this
  // announcement.
  if (!addressablesIntialized && !catalogs.empty()) {
    addressablesIntialized = true;
    LogInfo("[AddressablesConfig] Addressables has locator: " + catalogs.front()->address);
    LogInfo("[AddressablesConfig] RemotePath: " + GetRemoteLoadPath());
    UpdateRemoveLoadPath();
  }
  onBaseURLUpdate.Raise(AddressablesLoadPathObject::BaseURL());
}

}  // namespace zevrin::content
