#pragma once
#include "engine/scene/Types.h"

namespace zevrin::content {

/// Tells a scene where its content comes from.
class AddressablesConfig : public engine::Component {
 public:
  /// Whether any content is known yet.
  inline static bool addressablesIntialized = false;

  engine::Event<std::string> onRemoteLoadPathInitialized;
  engine::Event<std::string> onBaseURLUpdate;  // each frame

  static std::string GetRemoteLoadPath();
  /// An address as it is; one without a scheme is a file of the content host, as in
  /// "spaces/Gallery/music/albums.json".
  static std::string AddressOf(const std::string& url);
  /// Holds from the next start on. An empty text takes back what was set before.
  static void SetBaseURL(const std::string& baseURLOverride);
  void UpdateRemoveLoadPath();

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(AddressablesConfig, (),
                      (onRemoteLoadPathInitialized, onBaseURLUpdate, UpdateRemoveLoadPath))

}  // namespace zevrin::content
