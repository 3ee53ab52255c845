/*
 * Fills the rows of a room list and keeps track of the one that is selected. SetSource sorts the
 * rooms, copies the template for each of them and finds the selection again by unique id, since
 * the old rows are destroyed. A click travels from the button through the action given to
 * SetOnClick to ListView::Select, which tells the listener and then recolours the rows.
 */
#include "quellin/periphery/samples/RoomsList.h"

#include <algorithm>
#include <utility>

#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace quellin::periphery::samples {

namespace {

constexpr std::size_t kLongestName = 30;

/// No strict order where ids lie far apart, which a merge sort bears.
bool ComesBefore(const cloud::RoomData& a, const cloud::RoomData& b) {
  if (a.RoomName() != b.RoomName()) return a.RoomName() < b.RoomName();
  // The difference wraps and is read as signed: ids 5 and 7 give -2, so 5 comes first, while 0 and
  // 3,000,000,000 give 1,294,967,296, so the larger comes first.
  return static_cast<std::int32_t>(a.uniqueId - b.uniqueId) < 0;
}

}  // namespace

void ConnectDialogRoomView::SetRoomData(const cloud::RoomData& room) {
  roomData_ = room;
  const std::string name = room.RoomName();
  roomNameText->text = name.empty() ? room.ToString() : TruncateName(name, kLongestName);
  roomPlayersText->text = engine::Format("{0}/{1}", room.connectedPlayers, room.maxPlayers);
}

void ConnectDialogRoomView::SetSelected(bool selected) {
  isSelected_ = selected;
  // Alpha is not divided, as it is already given from 0 to 1; a red of 243 becomes about 0.95.
  const auto& [r, g, b, a] = selected ? selectedColor : defaultColor;
  backgroundImage->color = {r / 255, g / 255, b / 255, a};
}

void ConnectDialogRoomView::SetOnClick(std::function<void()> action) {
  onClick_ = std::move(action);
  selectButton->OnClick.RemoveAll();
  if (onClick_) selectButton->OnClick.Add(this, &ConnectDialogRoomView::Click);
}

std::string ConnectDialogRoomView::TruncateName(const std::string& name, std::size_t maxLength) {
  if (engine::LengthInUnits(name) <= maxLength) return name;
  return engine::PartInUnits(name, 0, maxLength) + "...";
}

void ListView::Select(View view) {
  if (view == selection_) return;
  selection_ = view;
  // The listener already finds the new Selection(), but IsSelected() of the rows changes only in
  // the loop below.
  if (onSelectionChange) onSelectionChange();
  for (const View& each : views_) {
    if (each) each->SetSelected(each == view);
  }
}

void ListView::SetSource(std::vector<cloud::RoomData> rooms, std::uint64_t idToSelect) {
  if (Shows(rooms)) return;
  // This has to be read before Clear(), which drops the selection; 0 stands for no id.
  if (idToSelect == 0 && selection_) idToSelect = selection_->RoomData().uniqueId;
  Clear();
  std::ranges::stable_sort(rooms, ComesBefore);
  for (const auto& room : rooms) {
    views_.push_back(MakeViewItem(room));
    if (room.uniqueId == idToSelect) Select(views_.back());
  }
}

void ListView::Clear() {
  // The rows are taken out first, so a listener called by Select(nullptr) finds an empty list and
  // not rows about to be destroyed.
  const auto views = std::exchange(views_, {});
  Select(nullptr);
  for (const View& view : views) {
    if (!view) continue;
    if (view->selectButton) view->SetOnClick({});  // it is there until the frame ends
    engine::Destroy(&view->Owner());
  }
}

bool ListView::Shows(const std::vector<cloud::RoomData>& rooms) const {
  // Equal sizes and a match for each row mean the same set of rooms, provided that no id occurs
  // twice; their order does not matter.
  return rooms.size() == views_.size() && std::ranges::all_of(views_, [&](const View& view) {
           return view && std::ranges::count(rooms, view->RoomData().uniqueId,
                                             &cloud::RoomData::uniqueId) > 0;
         });
}

ListView::View ListView::MakeViewItem(const cloud::RoomData& room) {
  auto& copy = engine::Copy(Template->Owner(), Template->GetTransform().Parent());
  const View view = copy.Get<ConnectDialogRoomView>();
  view->SetRoomData(room);
  view->SetSelected(false);
  view->SetOnClick([this, view] { Select(view); });
  copy.SetActive(true);
  return view;
}

}  // namespace quellin::periphery::samples
