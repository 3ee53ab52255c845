/*
 * Drives the dialog in which a player finds, makes, joins and leaves rooms, in a cloud region or
 * on a local server. Once the bridge is found, one routine waits for the cloud login and another
 * keeps asking whether the local server is there. The toggle, the region and that server's status
 * choose selectedRoomService_; fetching and creating rooms work on whatever is chosen. Answers
 * come back later through callbacks, and fetches_ tells a current list from an outdated one.
 * Joining is left to the bridge, whose events switch between the two dialogs.
 */
#include "quellin/periphery/samples/RoomsDialogUI.h"

#include <utility>

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "engine/text/Numbers.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/foundation/SimulatorUtility.h"

namespace quellin::periphery::samples {

using cloud::RoomData;
using engine::Task;

namespace {

constexpr int kUsualRoomLimit = 10;

bool HasCloud() {
  return !RuntimeSettings::Instance().projectID.empty();
}

}  // namespace

// Hands the finished task to a method, unless the dialog has gone in the meantime. The lambda
// keeps its own copy of the task, so the method can still read its result or failure. Outdated
// answers are not sorted out here; RefreshRooms does that for itself.
template <class T>
void RoomsDialogUI::WhenDone(Task<T> request, void (RoomsDialogUI::*method)(const Task<T>&)) {
  request.WhenDone([self = engine::Ref(this), request, method] {
    if (self) (self.Get()->*method)(request);
  });
}

void RoomsDialogUI::WhenCreated() {
  if (SimulatorUtility::IsSimulator()) Owner().SetActive(false);
}

void RoomsDialogUI::WhenEnabled() {
  // The bridge is looked up only until it is found. Enabling the dialog again skips FindBridge,
  // which would otherwise add its handlers a second time.
  if (!bridge_ && !FindBridge()) return;
  disconnectDialog->SetActive(bridge_->IsConnected());
  if (HasCloud()) {
    cloudServiceReady_ = StartRoutine(WaitForCloud());
  } else if (regionDropdown->Owner().IsActiveInHierarchy()) {
    noCloudPlaceholder->SetActive(true);
  }
  localToggleRefresher_ = StartRoutine(WatchLocalServer());
}

bool RoomsDialogUI::FindBridge() {
  bridge_ = bridge::QuellinBridge::Find(Owner().GetScene());
  if (!bridge_) {
    engine::LogError(
        "Couldn't find a QuellinBridge in your scene. This dialog will not function properly.");
    return false;
  }
  // Exists only once a bridge is found; WatchLocalServer relies on it and is started after that.
  localRooms_ = std::make_shared<cloud::ReplicationServerRoomsService>();
  bridge_->onConnected.Add(this, &RoomsDialogUI::UpdateDialogsVisibility);
  bridge_->onDisconnected.Add(this, &RoomsDialogUI::UpdateDialogsVisibility);
  bridge_->onConnectionError.Add(this, &RoomsDialogUI::OnConnectionError);
  return true;
}

void RoomsDialogUI::WhenStarted() {
  joinRoomButton->OnClick.Add(this, &RoomsDialogUI::JoinSelectedRoom);
  showCreateRoomPanelButton->OnClick.Add(this, &RoomsDialogUI::ShowCreateRoomPanel);
  hideCreateRoomPanelButton->OnClick.Add(this, &RoomsDialogUI::HideCreateRoomPanel);
  createAndJoinRoomButton->OnClick.Add(this, &RoomsDialogUI::CreateRoomAndJoin);
  refreshRegionsButton->OnClick.Add(this, &RoomsDialogUI::RefreshRegions);
  refreshRoomsButton->OnClick.Add(this, &RoomsDialogUI::RefreshRooms);
  popupDismissButton->OnClick.Add(this, &RoomsDialogUI::HideError);
  disconnectButton->OnClick.Add(this, &RoomsDialogUI::Disconnect);
  lanOnlineToggle->OnValueChanged.Add(this, &RoomsDialogUI::OnToggleChanged);
  regionDropdown->OnValueChanged.Add(this, &RoomsDialogUI::OnRegionChanged);

  for (const Panel& panel : {popupDialog, noRSPlaceholder, noRoomsAvailable}) {
    panel->SetActive(false);
  }
  for (const auto& button : {joinRoomButton, showCreateRoomPanelButton, refreshRegionsButton}) {
    button->interactable = false;
  }
  templateRoomView->Owner().SetActive(false);
  roomsListView_.Template = templateRoomView;
  roomsListView_.onSelectionChange = [this] { UpdateJoinButton(); };
  // Kept without a count, since each fetch appends one: "Rooms" becomes "Rooms (3)" and then
  // "Rooms (2)", not "Rooms (3) (2)".
  initialJoinRoomTitle_ = joinRoomTitleText->text;
}

void RoomsDialogUI::WhenDisabled() {
  // Both routines are started anew by WhenEnabled, so none may be left running here.
  localToggleRefresher_.Stop();
  cloudServiceReady_.Stop();
}

void RoomsDialogUI::WhenDestroyed() {
  // Removed first, so that clearing the list cannot call back into a dialog that is being
  // destroyed.
  roomsListView_.onSelectionChange = {};
  roomsListView_.Clear();
}

// Which service is meant.

bool RoomsDialogUI::IsLoggedIn() const {
  // False without a bridge, a project ID or a service, so callers may use bridge_ and its cloud
  // service once this is true.
  const auto service = bridge_ && HasCloud() ? bridge_->CloudService() : nullptr;
  return service && service->IsLoggedIn();
}

engine::Routine RoomsDialogUI::WaitForCloud() {
  SetLoading(true);
  // Checks once a frame and waits at least one, even if the login is already there.
  do {
    co_await engine::NextFrame();
  } while (!IsLoggedIn());
  noCloudPlaceholder->SetActive(false);
  RefreshRegions();
}

engine::Routine RoomsDialogUI::WatchLocalServer() {
  co_await engine::NextFrame();  // the dialog has started by then
  for (;;) {
    const auto isOnline = localRooms_->IsOnline();
    co_await isOnline;
    HandleLocalServerStatus(isOnline);
    // Counted from the answer, not from the question, so this routine never has two questions
    // open.
    co_await engine::Delay(1);
  }
}

void RoomsDialogUI::HandleLocalServerStatus(const Task<bool>& isOnline) {
  const bool online = isOnline.Result();
  // Nothing has changed, so the list is not fetched again every second. After an outage the
  // placeholder is still showing: the first good answer gets past this line, hides it and
  // refreshes, and the next one stops here.
  if (online && IsLocal() && selectedRoomService_ && !noRSPlaceholder->IsActive()) return;
  noRSPlaceholder->SetActive(IsLocal() && !online);
  if (!IsLocal()) return;
  if (!online) return noRoomsAvailable->SetActive(false);
  selectedRoomService_ = localRooms_;
  RefreshRooms();
}

void RoomsDialogUI::OnToggleChanged(bool local) {
  regionDropdown->interactable = !local;
  regionSection->SetActive(!local);
  noRSPlaceholder->SetActive(local);
  noRoomsAvailable->SetActive(false);
  noCloudPlaceholder->SetActive(!local && !IsLoggedIn());
  HideCreateRoomPanel();
  lanText->font = local ? boldFont : normalFont;
  cloudText->font = local ? normalFont : boldFont;

  selectedRoomService_.reset();
  // Makes a fetch still under way for the former service outdated. Its answer would have freed the
  // refresh button and ended the loading, so both are done here instead.
  ++fetches_;
  refreshRoomsButton->interactable = true;
  SetLoading(false);
  if (!local) return OnRegionChanged();
  // There is no local service before the bridge is found.
  if (localRooms_) WhenDone(localRooms_->IsOnline(), &RoomsDialogUI::HandleLocalServerStatus);
}

void RoomsDialogUI::OnRegionChanged() {
  // Without a login or regions nothing is chosen yet; OnRegionsChanged calls again once the list
  // is filled.
  if (!IsLoggedIn() || regionDropdown->options.empty()) return;
  const std::string& region = regionDropdown->options.at(regionDropdown->Value());
  selectedRoomService_ = bridge_->CloudService()->GetRoomServiceForRegion(region);
  RefreshRooms();
}

// The lists.

void RoomsDialogUI::RefreshRegions() {
  if (!IsLoggedIn()) return;
  SetLoading(true);
  WhenDone(bridge_->CloudService()->Regions().FetchRegions(), &RoomsDialogUI::OnRegionsChanged);
}

void RoomsDialogUI::OnRegionsChanged(const Task<std::vector<cloud::Region>>& regions) {
  SetLoading(false);
  if (!Succeeded("Error while fetching room regions", regions.Failure())) return;
  regionDropdown->ClearOptions();
  for (const auto& region : regions.Result()) regionDropdown->AddOptions({region.name});
  // While the local server is meant, new regions fill the dropdown but must not replace the chosen
  // service.
  if (!IsLocal()) OnRegionChanged();
}

void RoomsDialogUI::RefreshRooms() {
  if (!selectedRoomService_) return;
  SetLoading(true);
  noRoomsAvailable->SetActive(false);
  refreshRoomsButton->interactable = false;
  const Rooms rooms = selectedRoomService_->FetchRooms();
  // Each fetch remembers its own number. If fetches 4 and 5 are both under way, the answer to 4
  // finds fetches_ at 5 and is dropped, whichever arrives first.
  rooms.WhenDone([self = engine::Ref(this), rooms, fetch = ++fetches_] {
    if (self && self->fetches_ == fetch) self->OnFetchRooms(rooms);
  });
}

void RoomsDialogUI::OnFetchRooms(const Rooms& rooms) {
  refreshRoomsButton->interactable = true;
  const bool succeeded = Succeeded("Error while fetching available rooms", rooms.Failure());
  // A failed fetch counts as an empty one: the title shows 0 and the old rows go.
  const std::size_t count = succeeded ? rooms.Result().size() : 0;
  joinRoomTitleText->text = engine::Format("{0} ({1})", initialJoinRoomTitle_, count);
  noRoomsAvailable->SetActive(count == 0);
  if (count == 0) {
    roomsListView_.Clear();
  } else {
    // The new room's id is handed over once and then reset to 0. An empty list does not use it up.
    roomsListView_.SetSource(rooms.Result(), std::exchange(lastCreatedRoomUid_, 0));
  }
  // Comes after the list is changed, because it also sets the join button by the present
  // selection.
  SetLoading(false);
}

// Making, joining and leaving.

void RoomsDialogUI::CreateRoom() {
  HideCreateRoomPanel();
  if (!selectedRoomService_) return;
  cloud::RoomCreationOptions options;
  options.SetName(roomNameInputField->Text());
  // A limit that cannot be parsed becomes 10.
  options.maxClients =
      engine::ParseNumber<int>(roomLimitInputField->Text()).value_or(kUsualRoomLimit);
  WhenDone(selectedRoomService_->CreateRoom(options), &RoomsDialogUI::OnRoomCreated);
}

void RoomsDialogUI::CreateRoomAndJoin() {
  joinNextCreatedRoom_ = true;
  CreateRoom();
}

void RoomsDialogUI::OnRoomCreated(const Task<RoomData>& room) {
  // Cleared before the failure check, so that a failed attempt does not make the next room created
  // be joined as well.
  const bool joins = std::exchange(joinNextCreatedRoom_, false);
  if (!Succeeded("Error during room creation", room.Failure())) return;
  if (joins) return JoinRoom(room.Result());
  lastCreatedRoomUid_ = room.Result().uniqueId;
  RefreshRooms();
}

void RoomsDialogUI::JoinSelectedRoom() {
  // Joins with a copy, which does not depend on the row staying in the list.
  if (const auto row = roomsListView_.Selection()) JoinRoom(RoomData(row->RoomData()));
}

void RoomsDialogUI::JoinRoom(const RoomData& room) {
  // Ended by OnConnectionError if joining fails; on success the whole connect dialog is hidden.
  SetLoading(true);
  bridge_->JoinRoom(room);
}

void RoomsDialogUI::UpdateDialogsVisibility() {
  const bool isConnected = bridge_->IsConnected();
  connectDialog->SetActive(!isConnected);
  disconnectDialog->SetActive(isConnected);
  if (!isConnected) RefreshRooms();
}

void RoomsDialogUI::OnConnectionError(bridge::QuellinBridge::Ref,
                                      const ConnectionException& failure) {
  // Comes before the refresh, which starts loading again only if a service is chosen. In the other
  // order the spinner would stop during the fetch.
  SetLoading(false);
  RefreshRooms();
  ShowError("Error connecting to Room", failure.what());
}

// What it tells.

void RoomsDialogUI::SetLoading(bool loading) {
  loadingSpinner->SetActive(loading);
  showCreateRoomPanelButton->interactable = refreshRegionsButton->interactable = !loading;
  UpdateJoinButton();
  // Must follow UpdateJoinButton, which would enable the button for a selected room even while
  // loading.
  if (loading) joinRoomButton->interactable = false;
}

void RoomsDialogUI::UpdateJoinButton() {
  const auto row = roomsListView_.Selection();
  // A row whose room has the id 0 can be selected but not joined.
  joinRoomButton->interactable = row && row->RoomData().uniqueId != 0;
}

bool RoomsDialogUI::Succeeded(const std::string& title, const std::exception_ptr& failure) {
  try {
    // Rethrowing is how the message is got out of an exception_ptr. A null one means success and
    // shows nothing.
    if (failure) std::rethrow_exception(failure);
  } catch (const std::exception& problem) {
    ShowError(title, problem.what());
    engine::LogError(problem.what());
  }
  return !failure;
}

void RoomsDialogUI::ShowError(const std::string& title, const std::string& message) {
  popupTitleText->text = title;
  popupText->text = message;
  popupDialog->SetActive(true);
}

}  // namespace quellin::periphery::samples
