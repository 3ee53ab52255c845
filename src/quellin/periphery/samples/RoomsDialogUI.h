#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <exception>
#include <memory>
#include <string>

#include "engine/scene/Routine.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Toggle.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/cloud/ReplicationServerRoomsService.h"
#include "quellin/periphery/samples/RoomsList.h"

namespace quellin::periphery::samples {

/// A ready-made dialog that connects the bridge of its scene: it lists the rooms of a region of the
/// cloud or of a server nearby, makes new ones, joins and leaves. It listens to its controls by
/// itself; the scene only says which they are.
class RoomsDialogUI : public engine::Component {
 public:
  using Panel = engine::Ref<engine::SceneObject>;
  Panel connectDialog, disconnectDialog, createRoomPanel, regionSection;
  Panel noRSPlaceholder, noCloudPlaceholder, noRoomsAvailable, loadingSpinner;
  engine::Ref<engine::Font> boldFont, normalFont;  // mark the chosen one of these two:
  engine::Ref<engine::Label> cloudText, lanText;
  engine::Ref<engine::Label> joinRoomTitleText;  // gets the number of rooms behind its text
  engine::Ref<ConnectDialogRoomView> templateRoomView;
  engine::Ref<engine::InputField> roomNameInputField, roomLimitInputField;
  engine::Ref<engine::Toggle> lanOnlineToggle;  // on: the server nearby
  engine::Ref<engine::Dropdown> regionDropdown;
  engine::Ref<engine::Button> refreshRegionsButton, refreshRoomsButton, joinRoomButton,
      showCreateRoomPanelButton, hideCreateRoomPanelButton, createAndJoinRoomButton,
      disconnectButton, popupDismissButton;
  Panel popupDialog;
  engine::Ref<engine::Label> popupTitleText, popupText;

  /// Makes a room without joining, and selects it in the list.
  void CreateRoom();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenStarted() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  using Service = std::shared_ptr<cloud::IRoomsService>;
  using Rooms = engine::Task<std::vector<cloud::RoomData>>;

  bool FindBridge();
  bool IsLocal() const { return lanOnlineToggle->IsOn(); }
  bool IsLoggedIn() const;
  engine::Routine WaitForCloud();
  engine::Routine WatchLocalServer();
  void HandleLocalServerStatus(const engine::Task<bool>& isOnline);
  void OnToggleChanged(bool local);
  void OnRegionChanged();

  void RefreshRegions();
  void OnRegionsChanged(const engine::Task<std::vector<cloud::Region>>& regions);
  void RefreshRooms();
  void OnFetchRooms(const Rooms& rooms);

  void ShowCreateRoomPanel() { createRoomPanel->SetActive(true); }
  void HideCreateRoomPanel() { createRoomPanel->SetActive(false); }
  void CreateRoomAndJoin();
  void OnRoomCreated(const engine::Task<cloud::RoomData>& room);
  void JoinSelectedRoom();
  void JoinRoom(const cloud::RoomData& room);
  void Disconnect() { bridge_->Disconnect(); }
  void UpdateDialogsVisibility();
  void OnConnectionError(bridge::QuellinBridge::Ref bridge, const ConnectionException& failure);

  void SetLoading(bool loading);
  void UpdateJoinButton();
  bool Succeeded(const std::string& title, const std::exception_ptr& failure);
  void ShowError(const std::string& title, const std::string& message);
  void HideError() { popupDialog->SetActive(false); }

  /// Hands an ended request to a method, unless the dialog has gone by then.
  template <class T>
  void WhenDone(engine::Task<T> request, void (RoomsDialogUI::*method)(const engine::Task<T>&));

  engine::Ref<bridge::QuellinBridge> bridge_;
  std::shared_ptr<cloud::ReplicationServerRoomsService> localRooms_;
  Service selectedRoomService_;  // whose rooms are listed; may be none
  int fetches_ = 0;              // only the last one's answer counts
  ListView roomsListView_;
  std::string initialJoinRoomTitle_;
  bool joinNextCreatedRoom_ = false;
  std::uint64_t lastCreatedRoomUid_ = 0;
  engine::RunningRoutine localToggleRefresher_, cloudServiceReady_;
};
BOOST_DESCRIBE_STRUCT(RoomsDialogUI, (),
                      (connectDialog, disconnectDialog, createRoomPanel, regionSection,
                       noRSPlaceholder, noCloudPlaceholder, noRoomsAvailable, loadingSpinner,
                       boldFont, normalFont, cloudText, lanText, joinRoomTitleText,
                       templateRoomView, roomNameInputField, roomLimitInputField, lanOnlineToggle,
                       regionDropdown, refreshRegionsButton, refreshRoomsButton, joinRoomButton,
                       showCreateRoomPanelButton, hideCreateRoomPanelButton,
                       createAndJoinRoomButton, disconnectButton, popupDismissButton, popupDialog,
                       popupTitleText, popupText, CreateRoom))

}  // namespace quellin::periphery::samples
