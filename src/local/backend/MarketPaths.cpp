/*
 * Runs the small economy around a member's balance: coins that are found, a catalogue of things to
 * buy, gifts, and lootboxes with flowers in them. What a person has is kept in his collection, and
 * AddToBalance books the tokens. Handlers that give or sell make all their checks first and change
 * something afterwards, so a refusal costs nothing. How many gifts and boxes are gone isn't stored
 * but counted over all people, so entries must not be removed from the collections.
 */
#include <algorithm>
#include <bit>

#include "engine/text/Numbers.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest, engine::Json;

namespace {

// For results that the client gets as an ordinary answer, with "error" in it, where a Refusal
// would end the request.
Json Outcome(const char* result, const std::string& message = "") {
  Json answer;
  answer.Set("result", result);
  answer.Set("message", message);
  return answer;
}

// Coins: everybody finds so many a day, wherever that is.

constexpr int kCoinsADay = 20;

// The stored count is good for the day it was made on. With 7 coins from today 13 are left; with 7
// from an earlier day it is the full 20.
int CoinsLeft(const Collection& own) {
  return kCoinsADay - (own.coinDay == Today() ? own.coins : 0);
}

// The three limits are one and the same number, since the place of a coin makes no difference.
Json GetCoinLimits(BackendData&, Person& self, const HttpRequest&) {
  Json limits;
  for (const auto* limit : {"total_limit", "room_limit", "user_limit"}) {
    limits.Set(limit, CoinsLeft(self.collection));
  }
  return limits;
}

Json CollectCoin(BackendData&, Person& self, const HttpRequest&) {
  auto& own = self.collection;
  if (CoinsLeft(own) < 1) throw Refusal(400, "That is all for today");
  // Must come before the day is set, or the old day's coins would be counted as today's.
  if (own.coinDay != Today()) own.coins = 0;
  own.coinDay = Today();
  ++own.coins;
  AddToBalance(self, 1, "Coin");
  return Success();
}

// Other coins everybody finds once. The client tells all of a place that he has by now.

Json GetCoinsOnce(BackendData&, Person& self, const HttpRequest& request) {
  const auto& found = self.collection.coinsOnce;
  // Looked up with find, so that asking about a place doesn't enter it and use up one of the
  // kMostPlaces.
  const auto place = found.find(request.Query().Get("place"));
  return place == found.end() ? "" : std::to_string(place->second);
}

// Each bit of the mask is one coin of the place, and just the bits not known yet are paid. With 5
// (101) found and 7 (111) sent, 7 & ~5 = 2 has one bit, so one coin is paid and 7 is stored.
// Sending 7 again pays nothing.
Json CollectCoinsOnce(BackendData&, Person& self, const HttpRequest& request) {
  constexpr std::size_t kMostPlaces = 100, kLongestName = 100;
  const auto form = request.Form();
  const auto place = Needed(form, "place");
  // Text that can't be read becomes -1 and is refused with the other negative numbers. That leaves
  // 31 bits for the coins of a place.
  const auto mask = engine::ParseNumber<int>(Needed(form, "bitmask")).value_or(-1);
  if (mask < 0 || place.size() > kLongestName) throw Refusal(422, "There are no such coins");
  auto& places = self.collection.coinsOnce;
  // Keeps a person's map from growing without end. Places already in it can still be added to when
  // it is full.
  if (places.size() >= kMostPlaces && !places.contains(place)) {
    throw Refusal(400, "You have found coins in too many places");
  }
  // This enters a new place with 0, so it has to wait until the checks are through.
  int& found = places[place];
  const int reward = std::popcount(static_cast<unsigned>(mask & ~found));
  found |= mask;
  if (reward > 0) AddToBalance(self, reward, "Coin");
  return reward;
}

// The catalogue

struct Thing {
  int id;
  // The file name without its ending; Describe adds .jpg.
  const char* picture;
  const char* name;
  const char* description;
  int price;  // 0: it is a gift, and not for sale

  bool IsGift() const { return price == 0; }
};

// Has a name of its own because TakeGift asks for the keys before giving this one.
constexpr int kFeather = 5;
constexpr Thing kThings[] = {
    {1, "Wardrobe", "The first morning", "A postcard from the room where everybody begins.", 120},
    {2, "Rooftop", "Above the city", "A postcard of an evening by the fire.", 300},
    {3, "Track", "Around the pond", "A postcard for those who have run against the clock.", 200},
    {4, "Lantern", "Paper lantern", "Everybody who comes to the festival gets one.", 0},
    {kFeather, "Feather", "Golden feather", "It lay in the ravens' chest.", 0},
};

// The reference points into the constant table, so it stays good after the call. An unknown id
// ends the request with 404, and so does 0, which callers pass for an id they can't read.
const Thing& ThingOf(int id) {
  const auto* thing = std::ranges::find(kThings, id, &Thing::id);
  if (thing == std::end(kThings)) throw Refusal(404, "The catalogue has no such thing");
  return *thing;
}

bool Owns(const Person& person, int id) {
  return std::ranges::count(person.collection.items, id, &Possession::id) > 0;
}

// Built from the Host header, so the picture comes from the same address that the client has just
// asked.
std::string PictureUrl(const HttpRequest& request, const std::string& file) {
  return "http://" + request.headers.Get("Host") + "/pictures/" + file;
}

Json Describe(const Thing& thing, const HttpRequest& request) {
  Json item;
  item.Set("id", thing.id);
  item.Set("name", Say(request, thing.name));
  item.Set("description", Say(request, thing.description));
  item.Set("picture", PictureUrl(request, std::string(thing.picture) + ".jpg"));
  item.Set("price", thing.price);
  return item;
}

/// A flower was in a lootbox. The catalogue doesn't sell any.
Json DescribeFlower(int number, const HttpRequest& request) {
  // Flower 3 gets the id 1003. Things in the table have to stay below 1001, or the client would
  // take one for the other.
  constexpr int kFirst = 1000;  // beyond the catalogue
  Json item;
  item.Set("id", kFirst + number);
  item.Set("name", Say(request, "Flower") + " #" + std::to_string(number));
  item.Set("description", Say(request, "It was in a lootbox."));
  item.Set("picture", PictureUrl(request, "Flower.png"));
  return item;
}

Json GetCatalogue(BackendData&, const HttpRequest& request) {
  const auto name = request.Query().Get("name");
  Json::List items;
  for (const auto& thing : kThings) {
    if (thing.IsGift()) continue;
    // The name is compared as it stands in the table, before Say, and has to match in full.
    if (name.empty() || name == thing.name) items.push_back(Describe(thing, request));
  }
  return items;
}

Json GetInventory(BackendData&, Person& self, const HttpRequest& request) {
  Json::List items;
  // The id is the place in this answer, from 1 on, and isn't stored. Things come before flowers,
  // so another thing moves the ids of the flowers; catalog_nft_id is the one that lasts.
  const auto add = [&items](const Json& thing, std::int64_t since) {
    Json item;
    item.Set("id", static_cast<int>(items.size()) + 1);
    item.Set("catalog_nft_id", thing["id"]);
    item.Set("catalog_nft", thing);
    item.Set("amount", 1);
    item.Set("created_at", DateOf(since));
    items.push_back(item);
  };
  for (const auto& owned : self.collection.items) {
    add(Describe(ThingOf(owned.id), request), owned.bought);
  }
  for (const auto& box : self.collection.boxes) {
    // A box without a flower hasn't been opened, and doesn't show here.
    if (box.flower != 0) add(DescribeFlower(box.flower, request), box.bought);
  }
  return items;
}

Json BuyItem(BackendData&, Person& self, const HttpRequest& request) {
  const auto& thing = ThingOf(engine::ParseNumber<int>(Needed(request.Form(), "id")).value_or(0));
  if (thing.IsGift()) throw Refusal(404, "That is not for sale");
  // Asked before the balance, so that an owner hears that he has it even when he couldn't pay. It
  // also keeps a thing from being bought twice.
  if (Owns(self, thing.id)) return Outcome("error", "already owned");
  if (self.balance < thing.price) throw Refusal(400, "The balance is too low");
  AddToBalance(self, -thing.price, thing.name);
  self.collection.items.push_back({thing.id, Now()});
  auto answer = Outcome("success");
  answer.Set("catalog_nft_id", thing.id);
  return answer;
}

// Gifts: one of each for everybody, as long as there are any.

constexpr int kGifts = 100;

// Counts people, not things, which is the same as long as nobody gets a gift twice; TakeGift sees
// to that.
int CountGiven(const BackendData& data, int id) {
  const auto has = [id](const Person& person) { return Owns(person, id); };
  return static_cast<int>(std::ranges::count_if(data.people, has));
}

// The keys of the answer are the ids as text, so that of the lantern is "4".
Json CountGifts(BackendData& data, Person& self, const HttpRequest&) {
  Json counts;
  for (const auto& thing : kThings) {
    if (!thing.IsGift()) continue;
    Json count;
    count.Set("sold", CountGiven(data, thing.id));
    count.Set("own", Owns(self, thing.id) ? 1 : 0);
    counts.Set(std::to_string(thing.id), count);
  }
  return counts;
}

/// Who asks again because he has heard nothing is told that he has it.
Json TakeGift(BackendData& data, Person& self, const HttpRequest& request) {
  const Thing& gift = ThingOf(engine::ParseNumber<int>(BodyOf(request)["id"].Text()).value_or(0));
  if (!gift.IsGift()) throw Refusal(404, "That is no gift");
  // Has to come before the keys and the stock: an owner who asks again gets his answer even when
  // all gifts are gone.
  if (Owns(self, gift.id)) return Outcome("success");
  if (gift.id == kFeather && !HasAllKeys(self)) throw Refusal(403, "The chest is locked");
  // The limit holds for each gift by itself: 100 lanterns and 100 feathers.
  if (CountGiven(data, gift.id) >= kGifts) throw Refusal(400, "There is none left");
  self.collection.items.push_back({gift.id, Now()});
  return Outcome("success");
}

// Lootboxes: one pool for all, which is full again each day.

constexpr int kPool = 1, kBoxesADay = 30, kBoxPrice = 50;

// Goes through the boxes of all people and counts those for which the given test is true.
int CountBoxes(const BackendData& data, auto counts) {
  std::ptrdiff_t count = 0;
  for (const auto& person : data.people) {
    count += std::ranges::count_if(person.collection.boxes, counts);
  }
  return static_cast<int>(count);
}

// No reset is needed for a new day: boxes bought before midnight just stop counting. With 12
// bought since then, 18 are left.
int BoxesLeft(const BackendData& data) {
  const auto midnight = Today() * 24 * 60 * 60;
  return kBoxesADay - CountBoxes(data, [&](const Lootbox& box) { return box.bought >= midnight; });
}

Json GetPools(BackendData& data, Person&, const HttpRequest&) {
  Json round, pool;
  round.Set("current_amount", BoxesLeft(data));
  pool.Set("id", kPool);
  pool.Set("loot_box_round", round);
  pool.Set("cost", kBoxPrice);
  return Json::List{pool};
}

Json BuyBoxes(BackendData& data, Person& self, const HttpRequest& request) {
  if (request.wildcards[0] != std::to_string(kPool)) throw Refusal(404, "There is no such pool");
  const int amount = engine::ParseNumber<int>(Needed(request.Form(), "amount")).value_or(0);
  if (amount < 1) throw Refusal(422, "Buy one at least");
  // Comes before the price on purpose: from here on the amount is 30 at most, so amount *
  // kBoxPrice stays within 1500 and can't overflow.
  if (amount > BoxesLeft(data)) return Outcome("error", "not enough lootboxes to buy");
  if (self.balance < amount * kBoxPrice) return Outcome("error", "not enough ZVN to buy");
  AddToBalance(self, -amount * kBoxPrice, "Lootboxes");
  // Counted once before the loop, which adds to the same boxes. Ids go on across all people: after
  // 40 boxes sold, the next three are 41, 42 and 43.
  const int sold = CountBoxes(data, [](const Lootbox&) { return true; });
  for (int i = 1; i <= amount; ++i) self.collection.boxes.push_back({sold + i, Now()});
  return Outcome("success");
}

Json GetBoxes(BackendData&, Person& self, const HttpRequest&) {
  Json::List boxes;
  for (const auto& owned : self.collection.boxes) {
    Json box;
    box.Set("id", owned.id);
    box.Set("is_opened", owned.flower != 0 ? 1 : 0);
    // Is 0 as long as the box is closed, as flowers are numbered from 1.
    box.Set("reward", owned.flower);
    box.Set("created_at", DateOf(owned.bought));
    boxes.push_back(box);
  }
  return boxes;
}

/// Who asks again because he has heard nothing is told of the same flower.
Json OpenBox(BackendData& data, Person& self, const HttpRequest& request) {
  auto& boxes = self.collection.boxes;
  const int id = engine::ParseNumber<int>(request.wildcards[0]).value_or(0);
  // Searches the person's own boxes, so the id of somebody else's is answered like one that
  // doesn't exist.
  const auto box = std::ranges::find(boxes, id, &Lootbox::id);
  if (box == boxes.end()) throw Refusal(404, "You have no such box");
  if (box->flower == 0) {
    // Flowers are numbered in the order of opening, over all people. This box still has 0 while
    // they are counted, so after 6 opened ones it gets 7.
    box->flower = 1 + CountBoxes(data, [](const Lootbox& other) { return other.flower != 0; });
  }
  Json flower;
  flower.Set("id", box->flower);
  return flower;
}

}  // namespace

// Both gift paths lead to TakeGift, which tells the gifts apart by the id in the body. The
// catalogue is added with Answer, as it needs no person.
void AddMarketPaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/zvn-coins/limits", GetCoinLimits);
  backend.AnswerMembers("POST /api/v1/zvn-coins/collect", CollectCoin);
  backend.AnswerMembers("GET /api/v1/onboard-coin/", GetCoinsOnce);
  backend.AnswerMembers("POST /api/v1/onboard-coin/set/", CollectCoinsOnce);
  backend.Answer("GET /api/v1/nft/catalog", GetCatalogue);
  backend.AnswerMembers("GET /api/v1/nft/inventory", GetInventory);
  backend.AnswerMembers("POST /api/v1/nft/inventoryZvn", BuyItem);
  backend.AnswerMembers("GET /api/v1/nft/pruvellaCounter", CountGifts);
  backend.AnswerMembers("POST /api/v1/nft/pruvella", TakeGift);
  backend.AnswerMembers("POST /api/v1/nft/addPruvella", TakeGift);
  backend.AnswerMembers("GET /api/v1/lootbox", GetBoxes);
  backend.AnswerMembers("GET /api/v1/lootbox/pool", GetPools);
  backend.AnswerMembers("POST /api/v1/lootbox/buy/*", BuyBoxes);
  backend.AnswerMembers("POST /api/v1/lootbox/open/*", OpenBox);
}

}  // namespace zevrin::local
