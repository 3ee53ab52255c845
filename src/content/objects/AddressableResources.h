#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/content/ContentReference.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::content::objects {

/// Fetches templates one after the other when it is created, so that code can take them by name.
class AddressableResources : public engine::Component {
 public:
  inline static engine::Ref<AddressableResources> Instance;  // the first one
  /// Of all of them, by the name of the template's object. The first of a name stays.
  inline static std::map<std::string, engine::Ref<engine::SceneObject>> loadedResources;

  std::vector<engine::ContentReference> resources;
  engine::Event<std::string> onStartLoading;  // the key
  engine::Event<std::string> onProgress;      // "40% (1.5MB)"
  engine::Event<float> onProgressPercent;     // 0 to 1
  engine::Event<> onAllLoaded;

  /// Throws std::out_of_range for a name that isn't there.
  static engine::SceneObject& GetResource(const std::string& resourceName);
  /// If so, it raises onAllLoaded again.
  bool IsAllLoaded();
  static std::string BytesToString(std::int64_t byteCount);

 protected:
  void WhenCreated() override;

 private:
  engine::Routine LoadAll();
  engine::Routine Load(std::string key);
  void Keep(const std::string& key, const engine::ContentLoad<engine::Ref<engine::Object>>& load);
  void TellProgress(int percent, const std::string& size, float fraction);

  bool isAllLoaded_ = false;
};
BOOST_DESCRIBE_STRUCT(AddressableResources, (),
                      (resources, onStartLoading, onProgress, onProgressPercent, onAllLoaded,
                       IsAllLoaded))

}  // namespace zevrin::content::objects
