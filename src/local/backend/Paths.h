#pragma once
#include <algorithm>

#include "local/backend/Backend.h"
#include "local/backend/City.h"

// The paths that the local backend answers, a function for each feature.

namespace zevrin::local {

/// Takes a file; all others take short texts.
inline constexpr std::string_view kPicturePath = "/api/v1/profile/avatar";

void AddSignInPaths(Backend& backend);
/// With the folder for people's pictures.
void AddProfilePaths(Backend& backend, const std::filesystem::path& pictures);
void AddAvatarPaths(Backend& backend);
void AddMapPaths(Backend& backend);
void AddMarketPaths(Backend& backend);
void AddHousePaths(Backend& backend);
void AddMeetupPaths(Backend& backend);
void AddShopPaths(Backend& backend);
void AddWalletPaths(Backend& backend);
void AddEarningPaths(Backend& backend);
void AddRacePaths(Backend& backend);
void AddBoosterPaths(Backend& backend);
void AddQuestPaths(Backend& backend);
void AddPartnerPaths(Backend& backend);
void AddDocumentPaths(Backend& backend);
void AddBookingPaths(Backend& backend, const Backend::Spaces& spaces);

/// Who sends a request. Refuses one that comes from nobody.
Person& Member(BackendData& data, const engine::HttpRequest& request);

/// Who has that id; none if nobody has.
auto* FindPerson(auto& data, int id) {
  const auto found = std::ranges::find_if(
      data.people, [id](const Person& person) { return person.profile.user_id == id; });
  return found == data.people.end() ? nullptr : &*found;
}

/// Refuses, with that status, a code that is not the person's second factor. Six digits are soon
/// guessed, so after a few wrong ones there is a break, however often somebody signs in.
void CheckSecondFactor(Person& person, const std::string& code, int status);

/// A field that must be there.
std::string Needed(const engine::WebForm& form, std::string_view field);

/// The record that a request brings as JSON. Refuses anything else.
engine::Json BodyOf(const engine::HttpRequest& request);

/// Seconds since 1970, and days.
std::int64_t Now();
std::int64_t Today();
/// Such a time as answers tell it: "2026-12-18 09:30:00", in UTC.
std::string DateOf(std::int64_t seconds);

/// As they stand now: some have been sold since the city was founded.
std::vector<Plot> PlotsOf(const BackendData& data, const City::District& district);

/// Changes a balance, and notes why.
void AddToBalance(Person& person, double amount, std::string description);
/// {"success": ...}
engine::Json Success(bool isDone = true);
/// Those ten of a long list that the query asks for with its "page".
engine::Json PageOf(const engine::Json::List& all, const engine::HttpRequest& request);

/// Whether all of the festival's ravens have given him theirs.
bool HasAllKeys(const Person& person);

/// His orders of plots whose payment has come through.
std::vector<Order> PaidOrders(const BackendData& data, const Person& buyer);
/// Orders plots for a price, and answers how that stands. Refuses when the driver is "balance" and
/// that is too low.
engine::Json PlaceOrder(BackendData& data, Person& self, const engine::HttpRequest& request,
                        std::vector<int> plots, int amount, const std::string& driver);

}  // namespace zevrin::local
