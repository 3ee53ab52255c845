#pragma once
#include "commerce/collectables/StandNFT.h"
#include "commerce/collectables/StandRequests.h"
#include "engine/ui/InputField.h"

namespace zevrin::commerce::collectables {

/// A stand that the backend knows. Whenever it is enabled it waits for the list, goes where its
/// record says and shows its item. Only its owner changes it; that counts here at once, whatever
/// the backend answers. Until it has its record it is nobody's and not for rent.
class StandNFTRentBehaviour : public engine::Component {
 public:
  std::string stand_uid;
  engine::Ref<StandNFT> standNFT;
  std::optional<RentInfo> currentRentInfoCopy;  // as it was when the record came
  engine::Ref<NFTStandsCollectionRequest> standsCollection;
  engine::Event<> onActivated, onDeactivated;
  engine::Event<> onRented;       // nothing is booked: that is up to the scene
  engine::Event<> onRentExpired;  // it was free when the record came

  int owner_id() const { return standDescription->owner; }
  bool IsOwnedByUser() const;
  bool isActive() const { return rentPrice() > 0; }
  bool isRented() const { return GetCurrentRentInfo().has_value(); }
  int rentPrice() const { return standDescription->price; }

  void SetRentPrice(int price);
  /// Without a price it deactivates.
  void Activate();
  void Deactivate();
  /// Stores where it is now.
  void SaveProperties();
  void Rent(int userId);

  bool IsAvailableForRentNow() const { return isActive() && !isRented(); }
  std::optional<RentInfo> GetCurrentRentInfo() const;
  /// Whether that rent leaves it free at that time; so does one whose dates can't be read.
  static bool IsAvailableForRentAt(const engine::DateTime& time,
                                   const std::optional<RentInfo>& rent);
  static bool CheckDateIsInTimeSpan(const engine::DateTime& time, const engine::DateTime& start,
                                    const engine::DateTime& end) {
    return start <= time && time <= end;
  }

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine FindDescription();
  void TakePlace();
  void UpdateNFT();
  bool MayUser(const char* deed) const;

  std::shared_ptr<StandDescription> standDescription = std::make_shared<StandDescription>();
  std::optional<int> unsavedPrice_;  // of which the backend hasn't said yet that it has it
};
BOOST_DESCRIBE_STRUCT(StandNFTRentBehaviour, (),
                      (stand_uid, standNFT, standsCollection, onActivated, onDeactivated, onRented,
                       onRentExpired, Activate, Deactivate, SaveProperties, Rent))

/// The panel of a stand: shows its owner, its renter and all others what they can do with it. The
/// first two views are siblings, and so are the other four, inside the second.
class NFTStandRentUI : public engine::Component {
 public:
  engine::Ref<StandNFTRentBehaviour> standNFTRentBehaviour;
  engine::Ref<engine::InputField> rentPriceInputField;
  engine::Event<float> onRentPriceUpdated;
  engine::Ref<engine::Label> rentCostText;
  engine::Ref<engine::SceneObject> nftDisplayUI, nftManageUI;
  engine::Ref<engine::SceneObject> unavailableUI, setPriceUI, rentUI, setNftUI;
  engine::Ref<engine::Button> OwnerButton, RenterButton;
  engine::Event<> onActivated, onDeactivated;  // the owner has asked for it
  std::string displayedNftItemName;

  void UpdateUI();
  void OpenOwnerMenu() { EnableRentPriceUI(); }
  void OpenRenterMenu();
  void EnableRentPriceUI() { EnableOnlyChild(*setPriceUI); }
  void EnableUnavailableUI() { EnableOnlyChild(*unavailableUI); }
  void EnableSetNFTUI() { EnableOnlyChild(*setNftUI); }
  void EnableRentUI() { EnableOnlyChild(*rentUI); }

  /// What is no whole number changes nothing.
  void UpdateRentPrice(const std::string& text);
  void UpdateRentDaysCost(const std::string& days);

  void Rent();
  void Activate();
  void Deactivate();
  void SetNFTItemName(const std::string& name) { displayedNftItemName = name; }
  /// On this machine only.
  void ApplyNFTNameToStand();

 protected:
  void WhenEnabled() override { UpdateUI(); }

 private:
  static void EnableOnlyChild(engine::SceneObject& view);
  bool IsRentedByUser() const;
  void ShowToVisitor();
};
BOOST_DESCRIBE_STRUCT(NFTStandRentUI, (),
                      (standNFTRentBehaviour, rentPriceInputField, onRentPriceUpdated, rentCostText,
                       nftDisplayUI, nftManageUI, unavailableUI, setPriceUI, rentUI, setNftUI,
                       OwnerButton, RenterButton, onActivated, onDeactivated, displayedNftItemName,
                       UpdateUI, OpenOwnerMenu, OpenRenterMenu, EnableRentPriceUI,
                       EnableUnavailableUI, EnableSetNFTUI, EnableRentUI, UpdateRentPrice,
                       UpdateRentDaysCost, Rent, Activate, Deactivate, SetNFTItemName,
                       ApplyNFTNameToStand))

}  // namespace zevrin::commerce::collectables
