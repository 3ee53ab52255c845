#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/SceneObject.h"

namespace zevrin::world::venues {

/// Opens content that comes in bundles (engine::Bundle) instead of catalogs: at its start, the
/// first scene of a file, in place of the open ones.
class GetBundle : public engine::Component {
 public:
  std::vector<std::string> loadPaths;  // files with what that scene needs
  std::string loadPath = "AssetBundles/StandaloneWindows64";

  /// Fetches the lamp from the content host and puts it into the scene.
  void Get() { StartRoutine(Download()); }

 protected:
  void WhenStarted() override;

 private:
  engine::Routine OpenFiles();
  engine::Routine LeadTo(std::string scene);
  engine::Routine Download();
};
BOOST_DESCRIBE_STRUCT(GetBundle, (), (loadPaths, loadPath, Get))

}  // namespace zevrin::world::venues
