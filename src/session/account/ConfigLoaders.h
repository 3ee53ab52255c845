#pragma once
#include <string>
#include <vector>

#include "engine/scene/Types.h"

// Values that the backend keeps under a name, for scenes to read when they start.

namespace zevrin::session::account {

/// Fetches one, and hands it to the scene as JSON.
class ZevConfigsLoader : public engine::Component {
 public:
  static constexpr const char* kPath = "/api/v1/configurations?key=";

  std::string key;
  std::string path = kPath;  // a space can't have another
  engine::Event<std::string> onConfigLoaded;
  engine::Event<> onConfigFailedToLoad;

  void SendRequest();

 protected:
  void WhenStarted() override { SendRequest(); }

 private:
  engine::Routine Load();
  void Fail(const std::string& reason);
};
BOOST_DESCRIBE_STRUCT(ZevConfigsLoader, (),
                      (key, path, onConfigLoaded, onConfigFailedToLoad, SendRequest))

struct ExternalCatalogInfo {
  std::string URI;
  std::vector<std::string> scenes;
};
BOOST_DESCRIBE_STRUCT(ExternalCatalogInfo, (), (URI, scenes))

struct ExternalCatalogsInfo {
  std::vector<ExternalCatalogInfo> catalogs;
};
BOOST_DESCRIBE_STRUCT(ExternalCatalogsInfo, (), (catalogs))

/// Reads one that lists catalogs, and tells the address of each.
class ZevModulesLoader : public engine::Component {
 public:
  engine::Event<std::string> OnURLReceived;

  void Parse(const std::string& data);
  /// Logs a sample, for whoever writes such a value.
  void DumpJSON();
};
BOOST_DESCRIBE_STRUCT(ZevModulesLoader, (), (OnURLReceived, Parse, DumpJSON))

}  // namespace zevrin::session::account
