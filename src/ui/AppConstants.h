/*
 * Holds fixed strings for other code to look texts up by, and has no logic. A lookup goes by the
 * value, odd spelling included, and not by the name of the constant. Each one is a const char*, so
 * == between two of them compares addresses; make one a std::string_view to compare characters.
 */
#pragma once

namespace zevrin::ui {

/// The keys of texts that code shows, and the name of the scene with the city map.
struct AppConstants {
  static constexpr auto ZevMapSceneName = "ZevMap";

  static constexpr auto DoubleAuthOnKey = "doubleauthon";
  static constexpr auto DoubleAuthOffKey = "doubleauthoff";
  static constexpr auto InvalidKey = "invalidkey";
  static constexpr auto SuccessWithdrowal = "successwithdrowal";
  static constexpr auto InsufficientBalance = "insufficientbalance";
  static constexpr auto ServerError = "servererror";
  static constexpr auto HarvestError = "harvesterror";
  static constexpr auto HarvestSuccessful = "harvestsuccessful";
  static constexpr auto Error = "error";
  static constexpr auto Done = "done";
  static constexpr auto LootPurchase = "lootpurchase";
  static constexpr auto LootOver = "lootover";
  static constexpr auto LootOverZVN = "lootoverzvn";
  static constexpr auto PaymentError = "paymenterror";
  static constexpr auto PaymentSuccess = "paymentsuccess";
  static constexpr auto OrderCreated = "ordercreated";
  static constexpr auto AlreadyInGoogle = "alreadyingoogle";
  static constexpr auto Income = "income";
  static constexpr auto Expense = "expense";
  static constexpr auto EnergyUnits = "energyunits";
  static constexpr auto HarvestNotif = "harvestnotif";
  // The first letter is the Cyrillic U+0441, which looks like a Latin c: a key typed as plain
  // "created" would not be equal to this one.
  static constexpr auto StatusCreated = "\u0441reated";  // the text tables have it with this letter
  static constexpr auto StatusCancelled = "cancelled";
  static constexpr auto StatusPaid = "paid";
  static constexpr auto Amount = "amount";
  static constexpr auto Parcels = "parcelsnotplur";
  static constexpr auto Pcs = "pcs";
  static constexpr auto Product = "product";
};

}  // namespace zevrin::ui
