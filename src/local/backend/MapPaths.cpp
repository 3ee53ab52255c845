/*
 * Serves what a map of the city shows: the names of statuses and tags, some points of interest,
 * the districts and the plots in them. Nothing here changes the backend data. A client takes a uid
 * from a list of districts and sends it back to GetPlots, which finds the district by the same
 * UidOf.
 */
#include <algorithm>

#include "local/backend/Paths.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

/// [{"id": 1, "status": "free"}, ...]
Json Numbered(const std::vector<std::string>& names, const char* nameOfName) {
  // The id is the place in the list plus 1. For statuses that has to match City::Status, where
  // kFree is 1, so a name put in the middle would shift those after it.
  Json::List all;
  for (std::size_t i = 0; i < names.size(); ++i) {
    Json entry;
    entry.Set("id", i + 1);
    entry.Set(nameOfName, names[i]);
    all.push_back(entry);
  }
  return all;
}

Json GetStatuses(BackendData&, const HttpRequest&) {
  return Numbered(City::Statuses(), "status");
}

Json GetTags(BackendData&, const HttpRequest&) {
  return Numbered(City::Tags(), "name");
}

Json GetPoints(BackendData&, const HttpRequest& request) {
  auto points = engine::ParseJson(R"([
    {"id": 1, "name": "Lighthouse", "description": "Shows ships the way since 1871.",
     "owner": "The harbour master", "x": -300, "y": 98},
    {"id": 2, "name": "Town hall", "description": "Where plots are entered into the books.",
     "owner": "The city", "x": 165, "y": 150},
    {"id": 24, "name": "Battery works", "description": "Where batteries are put to work.",
     "owner": "The city", "x": -165, "y": 150}
  ])")
                    .Items();
  // The points are parsed anew for each request, so passing their words through Say changes this
  // answer alone.
  for (auto& point : points) {
    for (const auto* field : {"name", "description", "owner"}) {
      point.Set(field, Say(request, point[field].Text()));
    }
  }
  return points;
}

// District 3 becomes REGION-3. The lists send it and GetPlots compares with it, so both follow a
// change here.
std::string UidOf(const City::District& district) {
  return "REGION-" + std::to_string(district.id);
}

// With false it lists all districts, the hidden ones among them, which is why both callers are
// added for members.
Json ListDistricts(bool hiddenOnly) {
  Json::List all;
  for (const auto& district : City::Districts()) {
    if (hiddenOnly && !district.isHidden) continue;
    Json entry;
    entry.Set("uid", UidOf(district));
    entry.Set("name", district.name);
    entry.Set("lands_count", City::PlotsOf(district).size());
    all.push_back(entry);
  }
  return all;
}

Json GetDistricts(BackendData&, Person&, const HttpRequest&) {
  return ListDistricts(false);
}

Json GetHiddenDistricts(BackendData&, Person&, const HttpRequest&) {
  return ListDistricts(true);
}

Json GetPlots(BackendData& data, const HttpRequest& request) {
  const auto& districts = City::Districts();
  // Whole uids are compared: REGION-3 can be found, a bare 3 can't.
  const auto found = std::ranges::find(districts, request.wildcards[0], UidOf);
  if (found == districts.end()) throw Refusal(404, "There is no such district");
  return engine::ToJson(PlotsOf(data, *found));
}

}  // namespace

void AddMapPaths(Backend& backend) {
  backend.Answer("GET /api/v1/maps/statuses/parcels", GetStatuses);
  backend.Answer("GET /api/v1/maps/tags", GetTags);
  backend.Answer("GET /api/v1/maps/magic-points", GetPoints);
  backend.Answer("GET /api/v1/maps/districts/*/parcels", GetPlots);
  backend.AnswerMembers("GET /api/v1/maps/districts", GetDistricts);
  backend.AnswerMembers("GET /api/v1/maps/districts/hidden", GetHiddenDistricts);
}

}  // namespace zevrin::local
