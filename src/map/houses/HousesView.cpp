/*
 * Fills a list with a copied entry for each house of a response and shows the details of the house
 * that is chosen. An entry keeps the house it was given and raises OnPressed with it;
 * ButtonListener() then sets the labels, the id for the place request and the model on the map.
 * Setup() sends the first house through that same listener, so the panel starts with a choice.
 * Setup() adds to the entries that are there, so ClearCurrentList() comes first when a new
 * response should replace them.
 */
#include "map/houses/HousesView.h"

#include "engine/text/Format.h"
#include "engine/ui/LayoutPart.h"
#include "map/BuildingModeBehaviour.h"
#include "map/HostTexts.h"

namespace zevrin::map::houses {

namespace {

/// Answers the one that is shown; none if no child has that name.
engine::SceneObject* ShowOnly(const std::string& name, const engine::Transform& parent) {
  // If two children share the name, both are switched on and the later one is the answer.
  engine::SceneObject* shown = nullptr;
  for (const auto* child : parent.Children()) {
    auto& object = child->Owner();
    object.SetActive(object.name == name);
    if (object.IsActive()) shown = &object;
  }
  return shown;
}

}  // namespace

void HouseInfo::Setup(const HousesData& house) {
  house_ = house;
  _houseName->text = house.name;
  _houseCount->text = std::to_string(house.amount);
  if (!house.picture.empty()) _downloader->DownloadOrApplyFromCache(house.picture);
  // Leaves Press() as the one listener, however often Setup() runs on this entry.
  _button->OnClick.RemoveAll();
  _button->OnClick.Add(this, &HouseInfo::Press);
}

void HouseInfo::Choose() {
  chosen_ = this;
  // Puts the frame in place before it is switched on, instead of waiting for the end of this
  // frame.
  EachFrameLate();
  _border->SetActive(true);
}

void HouseInfo::EachFrameLate() {
  // The frame is shared, so entries that aren't chosen must leave it alone.
  if (chosen_ == this && _border) {
    _border->GetTransform().SetPosition(GetTransform().Position());
  }
}

void HousesView::Setup(const HousesResponse& response) {
  auto* list = _housesInfo->GetTransform().Parent();
  HouseInfo* first = nullptr;
  for (const auto& house : response.data) {
    auto& entry = *Copy(_housesInfo->Owner(), list).Get<HouseInfo>();
    // A template that is hidden in the scene gives hidden copies.
    entry.Owner().SetActive(true);
    entry.Setup(house);
    entry.OnPressed.Add(this, &HousesView::ButtonListener);
    entries_.push_back(&entry.Owner());
    if (!first) first = &entry;
  }
  // An empty response leaves the labels and the request's id as they were.
  if (!first) return;
  ButtonListener(response.data.front());
  // The frame goes where the entry will be.
  if (auto* rect = dynamic_cast<engine::RectTransform*>(list)) RebuildLayout(*rect);
  first->Choose();
}

void HousesView::ClearCurrentList() {
  for (const auto& entry : std::exchange(entries_, {})) {
    if (entry) entry->SetActive(false);  // it takes no room from here on
    Destroy(entry.Get());
  }
}

void HousesView::CheckIfHousesAvailable(const HousesResponse& response) {
  HousesAvailable.Raise(!response.data.empty());
}

void HousesView::ButtonListener(const HousesData& house) {
  const auto& size = house.size;
  _houseName->text = house.name;
  // Fewer than two numbers give an empty text; {2, 1} gives "2x1".
  _size->text = size.size() < 2 ? "" : engine::Format("{0}x{1}", size[0], size[1]);
  _amount->text = std::to_string(house.amount);
  _description->text = house.description;
  _placeHousesApiRequest->Id = house.id;
  TellHost("HouseButtonPressed", std::to_string(house.id));
  auto& placed = *BuildingModeBehaviour::instance->HouseTemplate;
  const auto* model = ShowOnly(house.name, placed.GetTransform());
  // Without a model the previous renderer stays set, and OnModelMissing tells listeners that this
  // house can't be placed.
  if (model) placed.boxRenderer = model->GetDownwards<engine::Renderer>(engine::Seen::All);
  (model ? OnModelFound : OnModelMissing).Raise();
  if (_objectParent) ShowOnly(house.name, *_objectParent);
}

void HousesView::TurnPlacingMode(bool placing) {
  BuildingModeBehaviour::instance->SetPlacingMode(placing);
}

}  // namespace zevrin::map::houses
