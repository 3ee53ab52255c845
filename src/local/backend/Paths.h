#pragma once
#include <algorithm>

#include "local/backend/Backend.h"
#include "local/backend/City.h"

// The paths that the local backend answers, a function for each feature.

namespace zevrin::local {

void AddSignInPaths(Backend& backend);
void AddProfilePaths(Backend& backend);
void AddAvatarPaths(Backend& backend);
void AddMapPaths(Backend& backend);
void AddHousePaths(Backend& backend);
void AddMeetupPaths(Backend& backend);
void AddShopPaths(Backend& backend);
void AddRacePaths(Backend& backend);
void AddBookingPaths(Backend& backend);

/// Who sends a request. Refuses one that comes from nobody.
Person& Member(BackendData& data, const engine::HttpRequest& request);

/// Who has that id; none if nobody has.
auto* FindPerson(auto& data, int id) {
  const auto found = std::ranges::find_if(
      data.people, [id](const Person& person) { return person.profile.user_id == id; });
  return found == data.people.end() ? nullptr : &*found;
}

/// A field that must be there.
std::string Needed(const engine::WebForm& form, std::string_view field);

/// Seconds since 1970.
std::int64_t Now();

/// As they stand now: some have been sold since the city was founded.
std::vector<Plot> PlotsOf(const BackendData& data, const City::District& district);

/// Orders plots for a price, and answers how that stands. Refuses when the driver is "balance" and
/// that is too low.
engine::Json PlaceOrder(BackendData& data, Person& self, const engine::HttpRequest& request,
                        std::vector<int> plots, int amount, const std::string& driver);

}  // namespace zevrin::local
