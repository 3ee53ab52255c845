/*
 * Shows the city's plots and lets members get houses in two ways: buying an offer together with
 * its plot, or placing one of the houses given to them on land they have paid for. AllPlots joins
 * the districts, so that a plot can be found by its id alone. Buying ends in PlaceOrder, while
 * placing goes through Left and MayBuildOn and then adds to data.houses. The plot of an offer is
 * closed to placed houses, even for whoever has bought it.
 */
#include <algorithm>

#include "engine/text/Format.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

/// Everybody has some houses to begin with.
struct Kind {
  // Placed houses keep this id as their kind, so it has to stay the same.
  int id;
  const char *name, *description;
  int width;  // in plots
  // How many each person has in all, the placed ones included; Left takes those off.
  int given;
};
constexpr Kind kKinds[] = {{1, "Cottage", "Room enough on a single plot.", 1, 3},
                           {2, "Villa", "Needs two plots side by side.", 2, 1}};

/// A cottage on the first plot of a district that is blocked for others.
struct Offer {
  int id;  // of the district, too
  const char *name, *description, *space;
  int price;
};
// Each id must be that of a district that has a blocked plot in City, as PlotOf uses what it finds
// without a check.
constexpr Offer kOffers[] = {{1, "Pilot's house", "A step from the water.", "Track", 1500},
                             {2, "Clerk's house", "Quiet, under old trees.", "Rooftop", 1800}};

/// By their ids.
std::map<int, Plot> AllPlots(const BackendData& data) {
  std::map<int, Plot> plots;
  for (const auto& district : City::Districts()) {
    // This PlotsOf is handed the data, unlike City::PlotsOf, which sees the district alone.
    // IsForSale relies on that difference.
    for (auto& plot : PlotsOf(data, district)) plots.emplace(plot.id, std::move(plot));
  }
  return plots;
}

// Text that isn't an int is refused with the name of its field, so callers can go on with a real
// number.
int NumberIn(const engine::WebForm& form, const std::string& field) {
  const auto number = engine::ParseNumber<int>(Needed(form, field));
  if (!number) throw Refusal(422, field + " must be a number");
  return *number;
}

Json GetPlot(BackendData& data, Person&, const HttpRequest& request) {
  const auto plots = AllPlots(data);
  // An id that can't be read is looked up as 0.
  const auto found = plots.find(engine::ParseNumber<int>(request.wildcards[0]).value_or(0));
  if (found == plots.end()) throw Refusal(404, "There is no such plot");
  return engine::ToJson(found->second);
}

// People's own land

Json Listed(const std::vector<int>& ids, const std::map<int, Plot>& plots) {
  // A missing id makes at() throw, so all ids have to be in the map that the caller brings.
  Json::List listed;
  for (const int id : ids) listed.push_back(engine::ToJson(plots.at(id)));
  return listed;
}

// One group for each paid order, all looked up in the one map that is built before the loop.
Json GetOwnPlots(BackendData& data, Person& self, const HttpRequest&) {
  const auto plots = AllPlots(data);
  Json::List groups;
  for (const auto& order : PaidOrders(data, self)) {
    Json group;
    group.Set("id", order.id);
    group.Set("square", order.plots.size());
    group.Set("parcels", Listed(order.plots, plots));
    groups.push_back(group);
  }
  return groups;
}

// Houses that come with their land

Plot PlotOf(const Offer& offer) {
  // Looks in the unchanged city and not in the data, so an offer keeps its plot after the sale,
  // too. It is the first blocked plot of the district, returned as a copy because the list ends
  // with this call.
  const auto plots =
      City::PlotsOf(*std::ranges::find(City::Districts(), offer.id, &City::District::id));
  return *std::ranges::find(plots, City::kBlocked, &Plot::status_id);
}

// The same plot, but looked up with the data: when it is no longer blocked there, the offer is
// gone.
bool IsForSale(const BackendData& data, const Offer& offer) {
  return AllPlots(data).at(PlotOf(offer).id).status_id == City::kBlocked;
}

Json GetOffers(BackendData& data, Person&, const HttpRequest& request) {
  Json::List all;
  for (const auto& offer : kOffers) {
    const Plot plot = PlotOf(offer);
    Json entry;
    entry.Set("id", offer.id);
    entry.Set("name", Say(request, offer.name));
    entry.Set("description", Say(request, offer.description));
    // Price, plots and position go out as text, the last two with JSON inside. Plot 17 at x 30 and
    // y -40 gives [17] and {"x": 30, "z": -40}: the y of the plot is sent as z.
    entry.Set("price", std::to_string(offer.price));
    entry.Set("plots", engine::Format("[{0}]", plot.id));
    entry.Set("virtual_space_id", offer.space);
    entry.Set("house_model", "Cottage");
    entry.Set("position", engine::Format(R"({{"x": {0}, "z": {1}}})", plot.x, plot.y));
    entry.Set("is_available", IsForSale(data, offer) ? 1 : 0);
    all.push_back(entry);
  }
  return all;
}

/// It is paid on a page. The order stands in the answer itself.
engine::HttpResponse BuyOffer(BackendData& data, const HttpRequest& request) {
  // Handlers added raw aren't handed the person, so this one has to ask for the member itself.
  Person& self = Member(data, request);
  const auto offer = std::ranges::find(kOffers, NumberIn(request.Form(), "product_id"), &Offer::id);
  // The end must be ruled out before the offer is used. Whether it is for sale is asked anew,
  // since somebody may have bought it after the list went out.
  if (offer == std::end(kOffers) || !IsForSale(data, *offer)) {
    throw Refusal(409, "That house is not for sale");
  }
  return WriteJson(PlaceOrder(data, self, request, {PlotOf(*offer).id}, offer->price, "card"));
}

// Houses that people place

int Left(const BackendData& data, const Person& owner, const Kind& kind) {
  // No stock is stored; the placed houses are counted each time. Of 3 cottages with one placed, 2
  // are left.
  const auto isPlaced = [&](const House& house) {
    return house.user_id == owner.profile.user_id && house.kind == kind.id;
  };
  return kind.given - static_cast<int>(std::ranges::count_if(data.houses, isPlaced));
}

Json Describe(const Kind& kind, const HttpRequest& request) {
  Json entry;
  entry.Set("id", kind.id);
  entry.Set("name", kind.name);
  entry.Set("description", Say(request, kind.description));
  entry.Set("size", Json::List{kind.width, 1});
  return entry;
}

// Everybody's houses, grouped by kind. A kind that nobody has placed still appears, with an empty
// list.
Json GetHouses(BackendData& data, const HttpRequest& request) {
  const auto plots = AllPlots(data);
  Json::List all;
  for (const auto& kind : kKinds) {
    Json::List placements;
    for (const auto& house : data.houses) {
      if (house.kind != kind.id) continue;
      placements.emplace_back().Set("angle", house.angle);
      placements.back().Set("parcels", Listed(house.plots, plots));
    }
    all.push_back(Describe(kind, request));
    all.back().Set("placement", placements);
  }
  return all;
}

Json GetAvailableHouses(BackendData& data, Person& self, const HttpRequest& request) {
  Json::List all;
  for (const auto& kind : kKinds) {
    const int left = Left(data, self, kind);
    if (left <= 0) continue;
    all.push_back(Describe(kind, request));
    all.back().Set("amount", left);
  }
  return all;
}

// Three things must hold: the plot is in a paid order of this person, no house stands on it,
// whoever placed it, and no offer comes with it. The first lambda is generic because orders and
// houses both have a list of plots.
bool MayBuildOn(const BackendData& data, const Person& self, int plot) {
  const auto hasIt = [plot](const auto& some) { return std::ranges::count(some.plots, plot) > 0; };
  const auto comesWithHouse = [plot](const Offer& offer) { return PlotOf(offer).id == plot; };
  return std::ranges::any_of(PaidOrders(data, self), hasIt) &&
         std::ranges::none_of(data.houses, hasIt) && std::ranges::none_of(kOffers, comesWithHouse);
}

// The house is put together apart and enters the data after the last check, so a refusal at the
// second plot leaves nothing behind.
Json PlaceHouse(BackendData& data, Person& self, const HttpRequest& request) {
  const auto form = request.Form();
  const auto kind = std::ranges::find(kKinds, NumberIn(form, "id"), &Kind::id);
  if (kind == std::end(kKinds) || Left(data, self, *kind) <= 0) {
    throw Refusal(409, "You have no such house");
  }
  House house{self.profile.user_id, kind->id, NumberIn(form, "angle"), {}};
  for (int i = 0; i < kind->width; ++i) {
    // A villa, 2 plots wide, needs the fields parcels[0] and parcels[1].
    const int plot = NumberIn(form, engine::Format("parcels[{0}]", i));
    // MayBuildOn knows just the houses in the data, so a plot named twice in this form has to be
    // looked for in the new house itself.
    if (!MayBuildOn(data, self, plot) || std::ranges::count(house.plots, plot) > 0) {
      throw Refusal(409, "You can't build there");
    }
    house.plots.push_back(plot);
  }
  data.houses.push_back(house);
  return engine::ToJson(house);
}

}  // namespace

void AddHousePaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/maps/parcels/*", GetPlot);
  backend.AnswerMembers("GET /api/v1/user/parcels", GetOwnPlots);
  backend.AnswerMembers("GET /api/v1/house-and-ground", GetOffers);
  backend.AnswerRaw("POST /api/v1/house-and-ground/buy", BuyOffer);
  backend.Answer("GET /api/v1/houses/list", GetHouses);
  backend.AnswerMembers("GET /api/v1/houses/available", GetAvailableHouses);
  backend.AnswerMembers("POST /api/v1/houses/place", PlaceHouse);
}

}  // namespace zevrin::local
