#pragma once
#include <string>
#include <vector>

#include "content/GetSpaceAlias.h"
#include "engine/core/OrderedMap.h"
#include "session/IAllCatalogs.h"

namespace zevrin::content {

/// Where the catalog of a scene is, as the dump of the map has it.
struct SceneCatalogPair {
  std::string sceneName;
  std::string catalogPath;
};
BOOST_DESCRIBE_STRUCT(SceneCatalogPair, (), (sceneName, catalogPath))

struct SceneCatalogsData {
  std::vector<SceneCatalogPair> sceneCatalogs;
};
BOOST_DESCRIBE_STRUCT(SceneCatalogsData, (), (sceneCatalogs))

/// Finds out which catalog has which scene, from the list of spaces. The list is asked for once,
/// and again after a space hasn't opened; other requests are answered within the call.
class LoadAllCatalogs : public engine::Component, public session::IAllCatalogs {
 public:
  /// By scene. Belongs to the run.
  inline static engine::OrderedMap<std::string, std::string> sceneCatalogs;
  /// What the list calls a scene of that catalog: a further one by the space's first, since spaces
  /// may call it as they like. If the catalog has several spaces, that is of the one where the
  /// person was led last. Nothing if the catalog isn't listed.
  static std::string ListedName(const std::string& sceneName, const std::string& catalogAddress);
  static bool IsFurther(const std::string& sceneName, const std::string& catalogAddress) {
    const std::string listed = ListedName(sceneName, catalogAddress);
    return !listed.empty() && listed != sceneName;
  }
  static void SetLastSpace(const std::string& listedName);
  /// Whether the list has a scene of that name for another space than the one that asks.
  static bool IsOfAnother(const std::string& sceneName);
  /// A space says itself under which name the backend counts what people find there, but not under
  /// that of another space.
  static session::SpacesMay MayCollectAs(const std::string& place) {
    return IsOfAnother(place) ? session::SpacesMay::NotSend : session::SpacesMay::Send;
  }
  /// The address of the catalog of the space that asks, or else of the open one. Spaces come from a
  /// content host, the program's other scenes with itself: they have none.
  static std::string AddressOfSpace();
  /// Whether that space has this number in the list.
  static bool IsOpenSpace(const std::string& id);
  static int loadedCatalogsCount() { return static_cast<int>(sceneCatalogs.size()); }

  std::string _path = "/api/v1/configurations?key=";  // without one nothing is asked for
  engine::Event<std::string> OnFailed;
  engine::Event<std::string> OnCatalogPathAdded;

  bool inProgress() const { return inProgress_; }

  void RequestCatalogsInfo() override { RequestCatalogsInfoAsync().Forget(); }
  void SendRequest() { RequestCatalogsInfo(); }
  /// Ends when the map is there, or can't be had.
  engine::Task<> RequestCatalogsInfoAsync();

  /// Not for a downloaded space.
  void AddSceneCatalogInfo(const std::string& sceneName, const std::string& catalogPath);
  /// Writes the map to "scene_catalogs.json" in the folder for what must last.
  void DumpSceneCatalogsJson();

 protected:
  void WhenDisabled() override;

 private:
  static void Note(const std::string& sceneName, const std::string& catalogPath);
  inline static std::string lastSpace_;  // as the list calls it
  static engine::Task<> Request(engine::Ref<LoadAllCatalogs> self);
  void ListenTo(GetSpaceAlias& request);
  void TakeSpaces(SpaceAliaseResponse response);
  void TakeError(engine::WebResult result, std::string error);
  void Fail(const std::string& error);

  bool inProgress_ = false;
  int attempt_ = 0;  // the last one
  bool isRefusing_ = false;
  engine::Ref<GetSpaceAlias> listenedTo_;
};
BOOST_DESCRIBE_STRUCT(LoadAllCatalogs, (session::IAllCatalogs),
                      (_path, OnFailed, OnCatalogPathAdded, SendRequest, AddSceneCatalogInfo,
                       DumpSceneCatalogsJson))

}  // namespace zevrin::content
