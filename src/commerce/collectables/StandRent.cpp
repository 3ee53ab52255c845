/*
 * Ties a stand to its record in the backend's list and drives the panel that offers owner, renter
 * and visitor what each can do. Enabling the stand starts a wait for the list; with the record it
 * takes its place, passes the item's id to its StandNFT and sets the collider. An owner's change
 * goes into the record first and is sent afterwards, so later questions to the stand get the new
 * value without waiting. The panel keeps no rent state: UpdateUI asks the stand afresh and picks
 * the views from the answers.
 */
#include "commerce/collectables/StandRent.h"

#include "engine/loop/Clock.h"
#include "engine/physics/Collider.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce::collectables {

using engine::DateTime, engine::Format;
using engine::LogError, engine::LogInfo, engine::LogWarning;
using session::ZevConfig;

namespace {

// Gives 0 when nobody is signed in. IsOwnedByUser and IsRentedByUser check the sign-in as well, so
// that a record with a 0 in it doesn't match a guest.
int UserId() {
  return ZevConfig::IsLoggedIn() ? ZevConfig::userProfile()->user_id : 0;
}

// Only a date marked as local is converted; any other is taken as it stands. Text that can't be
// read gives an empty result, which IsAvailableForRentAt treats as no rent.
std::optional<DateTime> ParseUtc(const std::string& text) {
  const auto date = engine::ParseAnyDate(text);
  return date && date->Kind() == engine::DateKind::Local ? date->ToUtc() : date;
}

/// Takes it quoted, as it comes, or bare, as it is sent. Throws when it is neither.
NFTStandProperties ParseProperties(const std::string& text) {
  auto json = engine::ParseJson(text);
  // Quoted text parses to a string that holds the object as JSON, hence the second parse.
  if (const auto* quoted = json.As<std::string>()) json = engine::ParseJson(*quoted);
  if (!json.IsObject() || !json["position"].IsObject()) throw std::invalid_argument("No position");
  return engine::FromJson<NFTStandProperties>(json);
}

}  // namespace

void StandNFTRentBehaviour::WhenEnabled() {
  // Ends a wait left from the last time, so that switching the stand off and on doesn't leave two
  // running.
  StopRoutines();
  StartRoutine(FindDescription());
}

engine::Routine StandNFTRentBehaviour::FindDescription() {
  while (!standsCollection->hasDescriptions()) co_await engine::RealDelay(1);
  const auto found = standsCollection->GetStandDescription(stand_uid);
  // An empty record instead of null lets owner_id, rentPrice and the rest read it without a check.
  standDescription = found ? found : std::make_shared<StandDescription>();
  if (!found) {
    LogError("[StandNFTRentBehaviour] '" + stand_uid + "' stand description not found!", this);
    co_return;
  }
  // Listeners can ask the new record here, but the stand hasn't moved or got its item yet.
  if (IsAvailableForRentNow()) onRentExpired.Raise();
  LogInfo(Format("[StandNFTRentBehaviour] '{0}' stand description found! Owner: {1}", stand_uid,
                 owner_id()),
          this);
  TakePlace();
  UpdateNFT();
}

void StandNFTRentBehaviour::TakePlace() {
  const auto& text = standDescription->properties;
  if (text.empty()) return;
  LogInfo("[StandNFTRentBehaviour] standDescription.properties: " + text, this);
  // A faulty text costs the stand only its place: the error ends here, and FindDescription goes on
  // to UpdateNFT.
  try {
    const auto place = ParseProperties(text);
    GetTransform().SetPositionAndRotation(place.position, place.rotation);
  } catch (const std::exception& problem) {
    LogError(std::string("[StandNFTRentBehaviour] ") + problem.what(), this);
  }
}

void StandNFTRentBehaviour::UpdateNFT() {
  // Has to be read before the stand is switched on. One that was off looks for its item as it is
  // enabled, with the id set below, while one that was showing must be told.
  const bool wasShowing = standNFT->IsActiveAndEnabled();
  standNFT->collectionItemID = standDescription->catalog_nft_id;
  standNFT->SetEnabled(true);
  standNFT->Owner().SetActive(true);
  if (wasShowing && standNFT->nftCollectionHolder->initialized()) standNFT->UpdateDisplayedImage();
  currentRentInfoCopy = GetCurrentRentInfo();
  if (auto* collider = standNFT->Owner().Get<engine::Collider>()) {
    // The collider works only while nobody rents the stand, and a rent with the id 0 counts as
    // none here.
    collider->SetEnabled(!currentRentInfoCopy || currentRentInfoCopy->id == 0);
  }
}

bool StandNFTRentBehaviour::IsOwnedByUser() const {
  return ZevConfig::IsLoggedIn() && UserId() == owner_id();
}

bool StandNFTRentBehaviour::MayUser(const char* deed) const {
  if (IsOwnedByUser()) return true;
  LogError(Format("[StandNFTRentBehaviour] Only owner can {0}! You id {1} != {2}", deed, UserId(),
                  owner_id()),
           this);
  return false;
}

void StandNFTRentBehaviour::SetRentPrice(int price) {
  // Repeating a saved price does nothing, but repeating one that is still unconfirmed sends it
  // again. With 5 saved, setting 5 returns here; setting 7 sends it, and 7 once more before the
  // answer sends it a second time.
  if ((price == rentPrice() && price != unsavedPrice_) || !MayUser("set the price")) return;
  standDescription->price = price;
  unsavedPrice_ = price;
  LogInfo(Format("[StandNFTRentBehaviour] new rentPrice is {0}. Send update", price), this);
  // The stand may be gone when the answer comes, or have a newer price: if 5 and then 7 were set,
  // the answer for 5 must not mark 7 as saved.
  const auto save = [self = engine::Ref(this), price](const std::string&) {
    if (self && self->unsavedPrice_ == price) self->unsavedPrice_.reset();
  };
  // Runs on the collection, because StopRoutines in WhenEnabled would cut it off if it ran on this
  // stand.
  standsCollection->StartRoutine(
      standsCollection->SetPrice_Routine(standDescription->id, price, save));
}

void StandNFTRentBehaviour::Activate() {
  if (!MayUser("activate")) return;
  // Being active is nothing but having a price above 0, so there is no flag to set, and a stand
  // without a price ends in Deactivate.
  if (!isActive()) {
    LogWarning(Format("[StandNFTRentBehaviour] can't activate. Price is invalid: {0}", rentPrice()),
               this);
    return Deactivate();
  }
  LogInfo(Format("[StandNFTRentBehaviour] activated. Price is {0}", rentPrice()), this);
  onActivated.Raise();
}

void StandNFTRentBehaviour::Deactivate() {
  if (!MayUser("deactivate")) return;
  LogInfo("[StandNFTRentBehaviour] deactivated", this);
  // Sends nothing when 0 is saved already, yet onDeactivated is raised all the same.
  SetRentPrice(0);
  onDeactivated.Raise();
}

void StandNFTRentBehaviour::SaveProperties() {
  if (!MayUser("save properties")) return;
  const NFTStandProperties place{GetTransform().Position(), GetTransform().Rotation()};
  // Written bare, which ParseProperties reads as well as the quoted form.
  standDescription->properties = WriteJson(engine::ToJson(place));
  standsCollection->SendStandProperties(standDescription->id, standDescription->properties);
  LogInfo(standDescription->properties, this);
}

void StandNFTRentBehaviour::Rent(int userId) {
  if (!IsAvailableForRentNow()) {
    return LogWarning("[StandNFTRentBehaviour] stand is not available for renting", this);
  }
  const auto until = DateTime(engine::Clock::Utc()).ToLocal() + std::chrono::minutes(1);
  LogInfo(Format("[StandNFTRentBehaviour] rented by {0} untill {1} (LocalTime)", userId, until),
          this);
  onRented.Raise();
}

std::optional<RentInfo> StandNFTRentBehaviour::GetCurrentRentInfo() const {
  // Read once, so that all rents are held against the same moment. Where several cover it, the
  // first in the list counts.
  const DateTime now(engine::Clock::Utc());
  for (const auto& rent : standDescription->rents) {
    if (!IsAvailableForRentAt(now, rent)) return rent;
  }
  return std::nullopt;
}

bool StandNFTRentBehaviour::IsAvailableForRentAt(const DateTime& time,
                                                 const std::optional<RentInfo>& rent) {
  if (!rent) return true;
  const auto start = ParseUtc(rent->rent_start_at), end = ParseUtc(rent->rent_end_at);
  // Both ends belong to the rent: one from 10:00 to 12:00 still holds at 12:00 sharp and is over a
  // second later.
  return !start || !end || !CheckDateIsInTimeSpan(time, *start, *end);
}

// Switches off whatever else lies under the same parent, so an object that should stay visible
// can't be placed beside the views.
void NFTStandRentUI::EnableOnlyChild(engine::SceneObject& view) {
  const auto siblings = engine::Ref(view.GetTransform().Parent())->Children();
  for (auto* sibling : siblings) {
    if (&sibling->Owner() != &view) sibling->Owner().SetActive(false);
  }
  view.SetActive(true);
}

bool NFTStandRentUI::IsRentedByUser() const {
  const auto rent = standNFTRentBehaviour->GetCurrentRentInfo();
  return rent && ZevConfig::IsLoggedIn() && rent->user_id == UserId();
}

void NFTStandRentUI::UpdateUI() {
  const bool isOwner = standNFTRentBehaviour->IsOwnedByUser();
  const bool isRented = standNFTRentBehaviour->isRented();
  OwnerButton->interactable = isOwner && !isRented;
  RenterButton->interactable = IsRentedByUser();
  // Somebody else's rent leaves a visitor just the display view. The owner and the renter go on to
  // the second view, which must be on for those inside it to be seen.
  if (isRented && !isOwner && !IsRentedByUser()) return EnableOnlyChild(*nftDisplayUI);
  EnableOnlyChild(*nftManageUI);
  if (!isOwner) return ShowToVisitor();
  isRented ? EnableUnavailableUI() : EnableRentPriceUI();
}

void NFTStandRentUI::ShowToVisitor() {
  // Checked before the renter is, so without a price he too gets the unavailable view.
  if (!standNFTRentBehaviour->isActive()) {
    LogWarning(
        "[NFTStandRentUI] standNFTRentBehaviour is not active. Wait for owner to activate it",
        this);
    return EnableUnavailableUI();
  }
  LogInfo("[NFTStandRentUI] standNFTRentBehaviour is active", this);
  rentPriceInputField->SetText(std::to_string(standNFTRentBehaviour->rentPrice()));
  IsRentedByUser() ? EnableSetNFTUI() : EnableRentUI();
}

void NFTStandRentUI::OpenRenterMenu() {
  if (!standNFTRentBehaviour->isActive()) {
    return LogWarning("[NFTStandRentUI] can't rent. standNFTRentBehaviour is not active", this);
  }
  if (IsRentedByUser()) return EnableSetNFTUI();
  // When another person rents the stand, the views stay as they are.
  if (standNFTRentBehaviour->IsAvailableForRentNow()) EnableRentUI();
}

void NFTStandRentUI::UpdateRentPrice(const std::string& text) {
  const auto price = engine::ParseNumber<int>(text);
  if (!price) return;
  standNFTRentBehaviour->SetRentPrice(*price);
  // SetRentPrice doesn't say whether it refused, so the price is read back: a stranger's new one
  // isn't there, and no event follows.
  if (standNFTRentBehaviour->rentPrice() != *price) return;  // it isn't his
  onRentPriceUpdated.Raise(static_cast<float>(*price));
}

void NFTStandRentUI::UpdateRentDaysCost(const std::string& days) {
  const auto count = engine::ParseNumber<int>(days);
  if (!count) return;
  // Multiplied in 64 bits, since 100000 days at 30000 make 3000000000, more than a 32-bit int
  // holds.
  rentCostText->text = std::to_string(std::int64_t{*count} * standNFTRentBehaviour->rentPrice());
}

void NFTStandRentUI::Rent() {
  standNFTRentBehaviour->Rent(UserId());
  UpdateUI();
}

void NFTStandRentUI::Activate() {
  LogInfo("[NFTStandRentUI] standNFTRentBehaviour Activate", this);
  standNFTRentBehaviour->Activate();
  UpdateUI();
  // Comes after UpdateUI, so listeners find the panel up to date.
  if (standNFTRentBehaviour->IsOwnedByUser()) onActivated.Raise();
}

void NFTStandRentUI::Deactivate() {
  LogInfo("[NFTStandRentUI] standNFTRentBehaviour is unavailable", this);
  standNFTRentBehaviour->Deactivate();
  UpdateUI();
  if (standNFTRentBehaviour->IsOwnedByUser()) onDeactivated.Raise();
}

void NFTStandRentUI::ApplyNFTNameToStand() {
  if (displayedNftItemName.empty()) {
    return LogWarning("[NFTStandRentUI] displayedNftItemName is empty!", this);
  }
  LogWarning(Format("[NFTStandRentUI] Apply NFT name {0} to {1}", displayedNftItemName,
                    standNFTRentBehaviour->Describe()),
             this);
  auto& stand = *standNFTRentBehaviour->standNFT;
  // StandNFT puts a name before an id, so this one still counts when UpdateNFT sets the id of the
  // record again.
  stand.collectionItemName = displayedNftItemName;
  stand.UpdateDisplayedImage();
}

}  // namespace zevrin::commerce::collectables
