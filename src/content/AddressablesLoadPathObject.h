#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Asset.h"

namespace zevrin::content {

/// Where content is fetched from: a setting, whose address and version can be overridden by the
/// preferences. Scenes and catalogs give their paths below the load path.
class AddressablesLoadPathObject : public engine::Asset {
 public:
  static constexpr auto BASE_URL_PREF = "AddressablesConfig.BaseURL";
  static constexpr auto CONTENT_VERSION = "AddressablesConfig.ContentVersion";

  std::string BaseURLDefault = "https://content.zevrin.example";
  std::string ContentVersionDefault = "1";
  /// May hold "{AddressablesLoadPathObject.BaseURL}" and "...ContentVersion}" for what holds now.
  std::string resolvedLoadPath;
  std::string resolvedBuildPath;

  static std::string BaseURL();
  /// The host that the preferences name doesn't answer: this run goes on with the usual one.
  inline static bool isOverrideDead = false;
  static bool IsOverridden();
  static std::string ContentVersion();
  static std::string LoadPathURL();

  /// The one of the program's assets; none, with an error line, if they don't have it.
  static AddressablesLoadPathObject* defaultLoadPathConfig();
};
BOOST_DESCRIBE_STRUCT(AddressablesLoadPathObject, (),
                      (BaseURLDefault, ContentVersionDefault, resolvedLoadPath, resolvedBuildPath))

}  // namespace zevrin::content
