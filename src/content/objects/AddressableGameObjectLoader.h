#pragma once
#include <map>
#include <string>

#include "content/objects/Placing.h"

namespace zevrin::content::objects {
namespace loading_utils {

/// Puts copies of a template into the world, where they have no parent, or only fetches it.
class AddressableGameObjectLoader : public engine::Component {
 public:
  engine::ContentReference assetReference;
  bool instantiateOnAwake = false;
  bool noChild = false;  // the template's place counts from the world's middle, not from its object

  engine::Event<> OnLoadStarted;
  engine::Event<float> InProgress;  // in every frame from the first placement on
  engine::Event<engine::Ref<engine::SceneObject>> onInstantiated;
  engine::Event<engine::Ref<engine::SceneObject>> onPreloaded;  // the template; none if it failed

  virtual void Instantiate();
  void Preload();

 protected:
  void WhenCreated() override;
  void EachFrame() override;

  void BeginPlacement();
  /// The copy is there, and the scene is about to hear of it.
  virtual void Placed(const std::string& /*key*/, engine::SceneObject&) {}

 private:
  Placement handle_;  // the last one
};
BOOST_DESCRIBE_STRUCT(AddressableGameObjectLoader, (),
                      (assetReference, instantiateOnAwake, noChild, OnLoadStarted, InProgress,
                       onInstantiated, onPreloaded, Instantiate, Preload))

}  // namespace loading_utils

/// The same, but it tells how much there is to fetch, and can share its copy: for as long as that
/// is there, every loader of the template hands it out in place of a new one.
class AddressableGameObjectLoader : public loading_utils::AddressableGameObjectLoader {
 public:
  inline static std::map<std::string, engine::Ref<engine::SceneObject>> singletons;  // by key

  bool isSingleton = false;
  engine::Event<std::string> onSizeDiscovered;  // "1.5MB", or "CACHE" when nothing is missing

  void Instantiate() override;

 protected:
  void Placed(const std::string& key, engine::SceneObject& copy) override;

 private:
  void TellSize(const std::string& key, const engine::ContentLoad<std::uint64_t>& size);
};
BOOST_DESCRIBE_STRUCT(AddressableGameObjectLoader, (loading_utils::AddressableGameObjectLoader),
                      (isSingleton, onSizeDiscovered))

}  // namespace zevrin::content::objects
