#pragma once
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "map/HouseRequests.h"
#include "ui/media/CachedTextureDownloader.h"

namespace zevrin::map::houses {

/// One kind of house in the panel's list.
class HouseInfo : public engine::Component {
 public:
  engine::Ref<engine::Label> _houseName, _houseCount;
  engine::Ref<ui::media::CachedTextureDownloader> _downloader;
  engine::Ref<engine::SceneObject> _border;  // a frame that all entries share
  engine::Ref<engine::Button> _button;
  engine::Event<HousesData> OnPressed;

  void Setup(const HousesData& house);
  /// Takes the frame.
  void Choose();

 protected:
  /// The list may move under the frame.
  void EachFrameLate() override;

 private:
  void Press() { OnPressed.Raise(house_); }

  inline static engine::Ref<HouseInfo> chosen_;

  HousesData house_;
};
BOOST_DESCRIBE_STRUCT(HouseInfo, (),
                      (_houseName, _houseCount, _downloader, _border, _button, Setup, Choose))

/// The panel where a person chooses which of his houses he places.
class HousesView : public engine::Component {
 public:
  engine::Ref<HouseInfo> _housesInfo;  // is copied for each entry
  engine::Ref<engine::Label> _houseName, _size, _description, _amount;
  engine::Ref<engine::Transform> _objectParent;  // has a preview of each kind, by its name
  engine::Ref<PlaceHousesApiRequest> _placeHousesApiRequest;
  engine::Event<bool> HousesAvailable;
  // Whether the map has a model of the chosen one. Without it nobody can place it.
  engine::Event<> OnModelFound;
  engine::Event<> OnModelMissing;

  /// Adds them to the list, and chooses the first.
  void Setup(const HousesResponse& response);
  void ClearCurrentList();
  void CheckIfHousesAvailable(const HousesResponse& response);

  /// Chooses a house.
  void ButtonListener(const HousesData& house);
  void TurnPlacingMode(bool placing);

 private:
  std::vector<engine::Ref<engine::SceneObject>> entries_;
};
BOOST_DESCRIBE_STRUCT(HousesView, (),
                      (_housesInfo, _houseName, _size, _description, _amount, _objectParent,
                       _placeHousesApiRequest, HousesAvailable, OnModelFound, OnModelMissing, Setup,
                       ClearCurrentList, CheckIfHousesAvailable, ButtonListener, TurnPlacingMode))

}  // namespace zevrin::map::houses
