#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "quellin/cloud/RoomData.h"

namespace quellin::periphery::samples {

/// One row of a list of rooms.
class ConnectDialogRoomView : public engine::Component {
 public:
  engine::Ref<engine::Button> selectButton;
  engine::Ref<engine::Image> backgroundImage;
  engine::Ref<engine::Label> roomNameText, roomPlayersText;
  // Red, green and blue from 0 to 255.
  engine::Color defaultColor{243, 247, 250, 1};
  engine::Color selectedColor{122, 184, 240, 1};

  const cloud::RoomData& RoomData() const { return roomData_; }
  void SetRoomData(const cloud::RoomData& room);
  bool IsSelected() const { return isSelected_; }
  void SetSelected(bool selected);
  /// In place of all that listened to its button.
  void SetOnClick(std::function<void()> action);

  static std::string TruncateName(const std::string& name, std::size_t maxLength);

 private:
  void Click() { onClick_(); }

  cloud::RoomData roomData_;
  bool isSelected_ = false;
  std::function<void()> onClick_;
};
BOOST_DESCRIBE_STRUCT(ConnectDialogRoomView, (),
                      (selectButton, backgroundImage, roomNameText, roomPlayersText, defaultColor,
                       selectedColor))

/// A row for each room, by name, of which one can be selected. Clear it before it goes.
class ListView {
 public:
  using View = engine::Ref<ConnectDialogRoomView>;

  View Template;  // the rows are its copies, beside it
  std::function<void()> onSelectionChange;

  const std::vector<View>& Views() const { return views_; }
  View Selection() const { return selection_; }
  void Select(View view);

  /// The same rooms as before change nothing. Without an id, the selected room stays so.
  void SetSource(std::vector<cloud::RoomData> rooms, std::uint64_t idToSelect = 0);
  void Clear();

 private:
  bool Shows(const std::vector<cloud::RoomData>& rooms) const;
  View MakeViewItem(const cloud::RoomData& room);

  std::vector<View> views_;
  View selection_;
};

}  // namespace quellin::periphery::samples
