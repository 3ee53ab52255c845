#pragma once
#include <string>
#include <vector>

#include "content/AddressableSceneLoader.h"
#include "content/GetSpaceAlias.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "ui/media/CachedTextureDownloader.h"

// A panel with the spaces of the world, in rows of cells.

namespace zevrin::rooms::dialogs {

/// Shows a space, and leads there when it is clicked.
class MoveToSpaceLocation : public engine::Component {
 public:
  engine::Ref<ui::media::CachedTextureDownloader> _cachedTextureDownloader;
  engine::Ref<engine::Button> _button;
  engine::Ref<content::AddressableSceneLoader> _addressableSceneLoader;
  engine::Ref<engine::Label> _nameText, _description;

  void Setup(const content::SpaceAliaseData& space);

 private:
  void Go();

  std::string sceneName_;
  std::string catalog_;  // empty: one that is loaded has the scene
};
BOOST_DESCRIBE_STRUCT(MoveToSpaceLocation, (),
                      (_cachedTextureDownloader, _button, _addressableSceneLoader, _nameText,
                       _description))

class MoveToSpaceRow : public engine::Component {
 public:
  engine::Ref<MoveToSpaceLocation> _locationTemplate;

  int CurrentLocationsCount() const { return static_cast<int>(currentLocations_.size()); }
  void CreateLocationCell(const content::SpaceAliaseData& space);
  void DestroyLocations();

 private:
  std::vector<engine::Ref<MoveToSpaceLocation>> currentLocations_;
};
BOOST_DESCRIBE_STRUCT(MoveToSpaceRow, (), (_locationTemplate, DestroyLocations))

/// Lists the spaces whenever it is enabled, but for those whose comment says "hidden": first as
/// they are known, then as the backend says.
class MoveToSpaceUI : public engine::Component {
 public:
  engine::Ref<content::GetSpaceAlias> _getSpaceAliasRequest;
  engine::Ref<MoveToSpaceRow> _rowTemplate;
  int columns = 2;

  void OnAliaseSuccess(const content::SpaceAliaseResponse& response);
  void OnAliaseError(engine::WebResult result, const std::string& error);
  void OnAliaseSuccessRaw(const std::string& answer);

  void ClearList();
  void CreateNewRows(const content::SpaceAliaseResponse& response);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  std::vector<engine::Ref<MoveToSpaceRow>> currentRows_;
  std::string shown_;
};
BOOST_DESCRIBE_STRUCT(MoveToSpaceUI, (),
                      (_getSpaceAliasRequest, _rowTemplate, columns, OnAliaseSuccessRaw, ClearList))

}  // namespace zevrin::rooms::dialogs
