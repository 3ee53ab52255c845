/*
 * Goes through the offers of houses with land, draws their models and finds the grid place for a
 * pin on each that can still be bought. PinsRoutine() has one lookup under way at a time and keeps
 * its offer in lastProductData_, from which AddPin() fills the pin when the answer arrives. Pins
 * stay hidden until the last lookup is over. Models outlast the pins: a new list replaces the
 * pins, while drawnModels_ keeps the same pose and model from being drawn twice.
 */
#include "map/houses/HouseProductPinner.h"

#include "commerce/HouseAndGroundUI.h"
#include "engine/ui/Button.h"
#include "map/BuildingModeBehaviour.h"
#include "map/HostTexts.h"

namespace zevrin::map::houses {

using engine::Json, engine::LogInfo;

namespace {

/// Null for what is no JSON.
Json Parsed(const std::string& text) {
  try {
    return engine::ParseJson(text);
  } catch (const engine::JsonError&) {
    return {};
  }
}

void TakeFromBuildable(const std::string& plots, bool isHouseSeen) {
  const Json list = Parsed(plots);
  const auto& building = BuildingModeBehaviour::instance;
  for (const Json& plot : list.Items()) {
    const auto id = engine::ParseNumber<int>(plot.Text());
    if (id && building) building->TakeForHouse(*id, isHouseSeen);
  }
}

}  // namespace

void ObjectDataToJsonWriter::LogObjectData() {
  // Divided by the scale, the place is in units of the grid, as ObjectData holds it.
  const auto [x, y, z] = GetTransform().Position() / kHouseScale;
  const auto [rx, ry, rz] = GetTransform().Angles();
  LogInfo("Object JSON " + WriteJson(engine::ToJson(ObjectData{x, y, z, rx, ry, rz})), this);
}

void HouseProductPinner::AddAllPins(const HouseAndGroundResponse& response) {
  // The old routine goes first: it waits for the lookup to be free and would otherwise send its
  // next offer.
  StopRoutines();
  _mapParcelsApiRequests->ForceStop();  // its answer would be taken for one of the new offers
  RemovePinsAtAll();
  LogInfo("[HouseProductPinner] AddAllPins", this);
  StartRoutine(PinsRoutine(response.data));
}

engine::Routine HouseProductPinner::PinsRoutine(std::vector<HouseAndGroundData> offers) {
  LogInfo("[HouseProductPinner] PinsRoutine", this);
  for (auto& offer : offers) {
    if (offer.is_available == 1) {
      // An answer still on its way reads lastProductData_, so that must not change before the
      // lookup is free.
      co_await AwaitLookup();
      // Must come before FixPlots(), which turns "[17, 18]" into "#17 #18 ", and that is no JSON
      // any more.
      _mapParcelsApiRequests->SetParcelId(GetFirstPlotId(offer.plots));
      FixPlots(offer.plots, offer);
      lastProductData_ = offer;
      _mapParcelsApiRequests->Send();
    }
    const std::string house = offer.position + '@' + offer.house_model;
    CreateHouseModel(house);
    // Also true for a model drawn from an earlier list; false if its template or pose was
    // unusable.
    if (offer.is_available != 1) TakeFromBuildable(offer.plots, drawnModels_.contains(house));
  }
  // The last offer's answer may still be out, and its pin has to be among those shown.
  co_await AwaitLookup();
  isAllSpawned_ = true;
  for (const auto& [place, pin] : pinsPositions_) pin->SetActive(true);
}

/// However it ends.
engine::Routine HouseProductPinner::AwaitLookup() {
  while (_mapParcelsApiRequests->IsBusy()) co_await engine::Delay(0.5);
}

void HouseProductPinner::AddAllPinsAfterGetCoord(const MapParcelsResponse& response) {
  const engine::Vector2Int place{response.data.x, response.data.y};
  // Offers whose lookups give the same place share one pin, which keeps the offer that came first.
  if (parcelsWithPins_.insert(place).second) AddPin(place);
}

void HouseProductPinner::AddPinsAt(const std::string& place) {
  if (const auto parsed = ParsePlace(place)) AddPin(*parsed);
}

void HouseProductPinner::AddPin(engine::Vector2Int place) {
  auto* object = pinsPositions_.Add(place, pinTemplate->Owner(), GetTransform());
  if (!object) return;
  object->SetActive(isAllSpawned_);
  auto& pin = object->Add<HousePin>();
  // The pin needs its own copy, since the next offer overwrites lastProductData_.
  pin.offer = lastProductData_;
  // Hidden objects are searched too, because the pin may just have been switched off. The template
  // must have a button.
  const engine::Ref button = object->GetDownwards<engine::Button>(engine::Seen::All);
  button->OnClick.Add(&pin, &HousePin::Open);
}

void HouseProductPinner::RemovePinAt(const std::string& place) {
  const auto parsed = ParsePlace(place);
  if (!parsed) return;
  parcelsWithPins_.erase(*parsed);
  pinsPositions_.Remove(*parsed);
}

void HouseProductPinner::RemovePinsAtAll() {
  LogInfo("[HouseProductPinner] RemovePinsAtAll", this);
  for (const auto place : std::exchange(parcelsWithPins_, {})) pinsPositions_.Remove(place);
  isAllSpawned_ = false;
}

std::int64_t HouseProductPinner::GetFirstPlotId(const std::string& plots) {
  const Json json = Parsed(plots);
  const Json& first = json.IsList() ? json[0] : json["plot"];
  return engine::ParseNumber<std::int64_t>(first.Text()).value_or(-1);
}

void HouseProductPinner::FixPlots(const std::string& plots, HouseAndGroundData& offer) {
  // PinsRoutine() passes the offer's own text as plots, so it is read before it is cleared. An
  // empty list leaves the text as it was.
  const Json list = Parsed(plots);
  if (list.Items().empty()) return;
  offer.plots.clear();
  for (const Json& plot : list.Items()) offer.plots += '#' + plot.Text() + ' ';
}

int HouseProductPinner::CheckHouseModel(const std::string& name) const {
  const auto found = std::ranges::find_if(
      _houseTemplates, [&](const auto& model) { return model && model->name == name; });
  return found == _houseTemplates.end() ? -1 : static_cast<int>(found - _houseTemplates.begin());
}

void HouseProductPinner::CreateHouseModel(const std::string& poseAndName) {
  const auto at = poseAndName.find('@');
  if (at == std::string::npos) return;
  const Json json = Parsed(poseAndName.substr(0, at));
  const int model = CheckHouseModel(poseAndName.substr(at + 1));
  // The insertion comes last, so a bad pose or an unknown name is not remembered as drawn, and
  // PinsRoutine() can rely on the set.
  if (!json.IsObject() || model < 0 || !drawnModels_.insert(poseAndName).second) return;
  const auto [x, y, z, rx, ry, rz] = engine::FromJson<ObjectData>(json);
  CopyFromGrid(*_houseTemplates[model], {x, y, z}, engine::Quaternion::Euler(rx, ry, rz),
               GetTransform());
}

void HousePin::Open() {
  commerce::HouseAndGroundUI::Instance->Setup(offer);
}

}  // namespace zevrin::map::houses
