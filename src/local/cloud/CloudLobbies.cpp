/*
 * Runs lobbies in memory, from creating, finding and joining them to opening a room for their
 * game. Each route that AddTo makes needs a session and hands its method a Call with the player,
 * the request and the parsed body. Requests about one lobby pass through Act, which finds it,
 * checks the player's right, runs the action and drops the lobby once nobody is left. Match and
 * Search share Find for filters and sorting, and Tell pushes changes to those inside.
 */
#include "local/cloud/CloudLobbies.h"

#include <algorithm>
#include <ctime>
#include <set>

#include "engine/json/JsonForm.h"
#include "engine/text/Hash.h"
#include "engine/text/Texts.h"
#include "local/cloud/CloudAccounts.h"
#include "local/cloud/CloudRoomList.h"

namespace zevrin::local {

using engine::FromJson;
using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

namespace {

// Stands in when the one who creates a lobby asks for fewer than 1 player.
constexpr int kUsualMaxPlayers = 10;
// Filters after the third are dropped, not refused. Those nested in an "and" or "or" do not count.
constexpr std::size_t kHeededFilters = 3;

HttpResponse NotAllowed() {
  return CloudError(403, "ERR_LOBBY_ACTION_NOT_ALLOWED");
}

// Attributes are told apart by "key". A known one is replaced as a whole, so members that the
// change leaves out are gone, and a new one goes to the end. With a = 1 stored, the changes a = 2
// and b = 3 leave two attributes, a = 2 and b = 3. If a key comes twice in the changes, the later
// one stays.
void Merge(Json::List& attributes, const Json& changes) {
  for (const auto& change : changes.Items()) {
    const auto known = std::ranges::find_if(
        attributes, [&](const Json& attribute) { return attribute["key"] == change["key"]; });
    if (known == attributes.end()) {
      attributes.push_back(change);
    } else {
      *known = change;
    }
  }
}

std::strong_ordering Compare(const Json& a, const Json& b) {
  const auto *first = a.As<std::int64_t>(), *second = b.As<std::int64_t>();
  // Two integers compare as numbers, so 9 comes before 10. Otherwise both compare as text, where
  // "10" comes before "9".
  return first && second ? *first <=> *second : a.Text() <=> b.Text();
}

/// Whether a lobby, given by what filters can ask of it, passes one.
bool Passes(const Json& facts, const Json& filter) {
  // A filter is either a group, whose "value" lists further filters, or a test of one fact against
  // a list of values.
  const auto op = filter["op"].Text();
  const auto& values = filter["value"];
  const auto passes = [&](const Json& member) { return Passes(facts, member); };
  // An empty "and" passes and an empty "or" does not; Find relies on the former when there are no
  // filters.
  if (op == "and") return std::ranges::all_of(values.Items(), passes);
  if (op == "or") return std::ranges::any_of(values.Items(), passes);

  const auto& fact = facts[filter["key"].Text()];
  // One match in the list is enough: region "eu" passes "=" with ["eu", "us"].
  const bool isAmong = std::ranges::count(values.Items(), fact) > 0;
  if (op == "=" || op == "any") return isAmong;
  // A lobby that lacks the fact passes here too, unless null is among the values.
  if (op == "!=") return !isAmong;
  // What follows needs something to compare and at least one value, or front() and back() would
  // have nothing to give.
  if (fact.IsNull() || values.Items().empty()) return false;
  const auto order = Compare(fact, values.Items().front());
  // The first and last values are the bounds, and both belong to the range: [2, 4] lets 2, 3 and 4
  // through. The other comparisons look at the first value alone.
  if (op == "between") return order >= 0 && Compare(fact, values.Items().back()) <= 0;
  // An operator that is not known passes nothing.
  return (op == "<" && order < 0) || (op == "<=" && order <= 0) || (op == ">" && order > 0) ||
         (op == ">=" && order >= 0);
}

}  // namespace

// The player and the request are references, so a call must not be kept beyond the handler that it
// was made for. The body is null if the request had none.
struct CloudLobbies::Call {
  const CloudPlayer& player;
  const HttpRequest& request;
  Json body;
};

// A lobby's players stand in the order in which they joined, and Remove relies on it to choose the
// next owner. From outside a lobby has at least one player: Create adds the first, and Act erases
// it after the last.
struct CloudLobbies::Lobby {
  struct Player {
    std::string id, username;
    Json::List attributes;

    Json Describe() const {
      return Json::Object{{"id", id}, {"username", username}, {"attributes", attributes}};
    }
  };

  int number = 0;  // rises with each new one
  std::string id, name, region, tag, simSlug, ownerId;
  std::string password;  // a digest, or empty
  int maxPlayers = 0;
  bool closed = false;
  bool unlisted = false;
  std::vector<Player> players;
  Json::List attributes;
  Json room;  // once its game has begun

  bool Has(const std::string& playerId) const {
    return std::ranges::count(players, playerId, &Player::id) > 0;
  }
  int FreeSlots() const { return maxPlayers - static_cast<int>(players.size()); }

  /// Its room is for its players to know.
  Json DescribeTo(const CloudPlayer& asker) const {
    // Anybody who may ask sees the players and the room's id, but the room itself is null for
    // those who are not inside. Of the password they learn just whether there is one.
    Json::List listed;
    for (const auto& player : players) listed.push_back(player.Describe());
    return Json::Object{{"id", id},
                        {"name", name},
                        {"region", region},
                        {"tag", tag},
                        {"max_players", maxPlayers},
                        {"closed", closed},
                        {"unlisted", unlisted},
                        {"private", !password.empty()},
                        {"owner_id", ownerId},
                        {"sim_slug", simSlug},
                        {"room_id", FromJson<std::int64_t>(room["unique_id"])},
                        {"room", Has(asker.id) ? room : Json()},
                        {"players", listed},
                        {"attributes", attributes}};
  }

  /// What filters and sorting can ask of it.
  Json Facts() const {
    // The running number serves as the time of creation, so two lobbies made within the same
    // second still have an order.
    Json facts = Json::Object{{"createdAt", number},
                              {"region", region},
                              {"tag", tag},
                              {"maxPlayers", maxPlayers},
                              {"numPlayers", players.size()},
                              {"availableSlots", FreeSlots()},
                              {"simSlug", simSlug},
                              {"private", !password.empty()}};
    for (const auto& attribute : attributes) {
      // An attribute can be asked for by its "idx", not by its "key": {"key": "mode", "val":
      // "race", "idx": "a"} gives the fact a = "race". Without an "idx" it stays out of reach of
      // filters.
      const auto index = attribute["idx"].Text();
      // A name that is already taken is left alone, so an attribute cannot pass itself off as the
      // region, say, and of two with the same index the first counts.
      if (!index.empty() && !facts.Find(index)) facts.Set(index, attribute["val"]);
    }
    return facts;
  }
};

CloudLobbies::CloudLobbies(CloudRoomList& rooms, Connections connections)
    : rooms_(rooms), connections_(std::move(connections)) {}

CloudLobbies::~CloudLobbies() = default;

void CloudLobbies::AddTo(engine::Routes<engine::HttpHandler>& routes, CloudAccounts& accounts) {
  // The body is parsed before the method is called, and an empty one becomes null, since several
  // of these requests carry none.
  const auto add = [&](const std::string& pattern, std::function<HttpResponse(const Call&)> call) {
    routes.Add(pattern, accounts.ForPlayers([call](const auto& player, const auto& request) {
      return call(
          {player, request, request.body.empty() ? Json() : engine::ParseJson(request.body)});
    }));
  };
  // The right and the action are bound now, and Act gets the call when a request comes.
  const auto act = [&](const std::string& pattern, Right right, Action action) {
    add(pattern, std::bind_front(&CloudLobbies::Act, this, right, std::move(action)));
  };
  const auto own = [this](auto method) { return std::bind_front(method, this); };
  // Makes an action that sets one flag, so that opposite routes such as "open" and "close" differ
  // in the value alone.
  const auto set = [](bool Lobby::*flag, bool value) {
    return [=](Lobby& lobby, const Call&) {
      lobby.*flag = value;
      return HttpResponse("{}");
    };
  };

  add("POST /lobbies", own(&CloudLobbies::Create));
  add("POST /lobbies/match", own(&CloudLobbies::Match));
  add("POST /lobbies/search", own(&CloudLobbies::Search));
  add("POST /lobbies/stats", own(&CloudLobbies::Stats));
  add("GET /lobbies", own(&CloudLobbies::List));
  act("GET /lobbies/*", Right::Anybody,
      [](Lobby& lobby, const Call& call) { return WriteJson(lobby.DescribeTo(call.player)); });
  act("POST /lobbies/*/players", Right::Anybody, [this](Lobby& lobby, const Call& call) {
    // The digest of the secret is compared, as the password itself is not kept. Match needs no
    // such check, since Find passes over lobbies with a password.
    if (!lobby.password.empty() && lobby.password != PasswordDigest(call.body["secret"].Text())) {
      return CloudError(403, "ERR_LOBBY_INVALID_SECRET");
    }
    return Join(lobby, call, call.body["attributes"]);
  });
  // Being inside is enough to get as far as the method. Whom a player may remove or change is
  // checked there, with the second wildcard.
  act("DELETE /lobbies/*/players/*", Right::Member, own(&CloudLobbies::Remove));
  act("POST /lobbies/*/messages", Right::Member, own(&CloudLobbies::PassOn));
  act("PATCH /lobbies/*/players/*/attrs", Right::Member, own(&CloudLobbies::SetPlayerAttributes));
  act("PATCH /lobbies/*/attrs", Right::Owner, own(&CloudLobbies::SetAttributes));
  act("POST /lobbies/*/list", Right::Owner, set(&Lobby::unlisted, false));
  act("POST /lobbies/*/unlist", Right::Owner, set(&Lobby::unlisted, true));
  act("POST /lobbies/*/open", Right::Owner, set(&Lobby::closed, false));
  act("POST /lobbies/*/close", Right::Owner, set(&Lobby::closed, true));
  act("POST /lobbies/*/play", Right::Owner, own(&CloudLobbies::Play));

  // The list is put together at each login, so somebody who lost his connection learns which
  // lobbies still hold him.
  accounts.TellAtLogin("lobbies", [this](const std::string& playerId) {
    Json::List ids;
    for (const auto& lobby : lobbies_) {
      if (lobby.Has(playerId)) ids.push_back(lobby.id);
    }
    return ids;
  });
}

HttpResponse CloudLobbies::Create(const Call& call) {
  const auto& body = call.body;
  const auto password = body["password"].Text();
  const int maxPlayers = FromJson<int>(body["max_players"]);
  Lobby& lobby = lobbies_.emplace_back();
  lobby.number = ++lastNumber_;
  lobby.id = engine::NewGuidDigits();
  lobby.name = body["name"].Text();
  lobby.region = body["region"].Text();
  lobby.tag = body["tag"].Text();
  lobby.simSlug = body["sim_slug"].Text();
  lobby.ownerId = call.player.id;
  lobby.password = password.empty() ? "" : PasswordDigest(password);
  // Asking for 0 or -1 gives 10. With at least one place and the lobby not closed, the Join below
  // cannot refuse the creator, so no empty lobby is left behind.
  lobby.maxPlayers = maxPlayers < 1 ? kUsualMaxPlayers : maxPlayers;
  lobby.unlisted = FromJson<bool>(body["unlisted"]);
  Merge(lobby.attributes, body["lobby_attr"]);
  return Join(lobby, call, body["player_attr"]);
}

HttpResponse CloudLobbies::Match(const Call& call) {
  for (auto* lobby : Find(call.body)) {
    // The first in the wanted order with a free place is taken. Find leaves out closed lobbies, so
    // Join does not refuse here.
    if (lobby->FreeSlots() > 0) return Join(*lobby, call, call.body["player_attr"]);
  }
  // The same body then describes the new lobby, so it should hold the members that Create reads
  // besides filters and sorting.
  return Create(call);
}

HttpResponse CloudLobbies::Search(const Call& call) {
  Json::List found;
  for (const auto* lobby : Find(call.body)) {
    // The limit is checked before a lobby is added: with 2, two are listed and the third ends the
    // loop.
    if (std::ssize(found) >= FromJson<int>(call.body["limit"])) break;
    found.push_back(lobby->DescribeTo(call.player));
  }
  return engine::WriteJson(found);
}

HttpResponse CloudLobbies::List(const Call& call) {
  Json::List found;
  for (const auto& id : engine::Split(call.request.Query().Get("ids"), ",")) {
    // Whoever knows an id may ask for it, so unlisted and private lobbies are found here as well.
    // The answer keeps the order of the ids and leaves out unknown ones.
    const auto lobby = std::ranges::find(lobbies_, id, &Lobby::id);
    if (lobby != lobbies_.end()) found.push_back(lobby->DescribeTo(call.player));
  }
  return engine::WriteJson(Json::Object{{"lobbies", found}});
}

HttpResponse CloudLobbies::Stats(const Call& call) {
  // Sets of ids count a player once even if he is in several lobbies. Players count as in rooms as
  // soon as their lobby has one, whether or not they have entered it.
  const auto count = [this](auto counts) -> Json {
    std::set<std::string> inLobbies, inRooms;
    for (const auto& lobby : lobbies_) {
      if (!counts(lobby)) continue;
      for (const auto& player : lobby.players) {
        inLobbies.insert(player.id);
        if (!lobby.room.IsNull()) inRooms.insert(player.id);
      }
    }
    return Json::Object{{"in_lobbies", inLobbies.size()}, {"in_rooms", inRooms.size()}};
  };
  const auto countEach = [&](const Json& wanted, std::string Lobby::*member) {
    Json::List counts;
    for (const auto& one : wanted.Items()) {
      counts.push_back(count([&](const Lobby& lobby) { return lobby.*member == one.Text(); }));
      // Each count carries the value that it was made for: the regions ["eu", "us"] give two
      // entries in this order.
      counts.back().Set("filter", one);
    }
    return counts;
  };
  // The total takes in all lobbies, unlisted and closed ones too.
  Json players = count([](const Lobby&) { return true; });
  players.Set("online", connections_.countPlayers());
  players.Set("regions", countEach(call.body["regions"], &Lobby::region));
  players.Set("tags", countEach(call.body["tags"], &Lobby::tag));
  return engine::WriteJson(Json::Object{{"players", players}});
}

HttpResponse CloudLobbies::Act(Right right, const Action& action, const Call& call) {
  const auto lobby = std::ranges::find(lobbies_, call.request.wildcards[0], &Lobby::id);
  // An unknown lobby is told apart from a forbidden one: 404 comes before the rights are looked
  // at, 403 after.
  if (lobby == lobbies_.end()) return CloudError(404, "ERR_LOBBY_NOT_FOUND");
  if (right == Right::Member && !lobby->Has(call.player.id)) return NotAllowed();
  if (right == Right::Owner && lobby->ownerId != call.player.id) return NotAllowed();
  // The iterator is used again below, so an action must not add or remove lobbies itself.
  auto response = action(*lobby, call);
  // This waits until the action is over, since the action still works on the lobby after taking
  // out the last player.
  if (lobby->players.empty()) lobbies_.erase(lobby);
  return response;
}

HttpResponse CloudLobbies::Join(Lobby& lobby, const Call& call, const Json& attributes) {
  // Whoever is inside already gets the description again, even if the lobby is closed or full by
  // now. His attributes stay as they were.
  if (!lobby.Has(call.player.id)) {
    if (lobby.closed) return NotAllowed();
    if (lobby.FreeSlots() < 1) return CloudError(409, "ERR_LOBBY_FULL");
    Lobby::Player player{call.player.id, call.player.username};
    Merge(player.attributes, attributes);
    // The others are told before the newcomer is added, so he gets no news of himself. His own
    // answer comes after it and shows him among the players.
    Tell(lobby, "/lobbies/player/join", Json::Object{{"player", player.Describe()}});
    lobby.players.push_back(std::move(player));
  }
  return WriteJson(lobby.DescribeTo(call.player));
}

HttpResponse CloudLobbies::Remove(Lobby& lobby, const Call& call) {
  const auto& id = call.request.wildcards[1];
  const bool isHimself = id == call.player.id;
  // A player may take out himself, and the owner anybody. An id that is not in the lobby gets the
  // same refusal.
  if (!lobby.Has(id) || (!isHimself && lobby.ownerId != call.player.id)) return NotAllowed();
  // The news goes out while the player is still in the list, so one who is kicked hears of it. One
  // who leaves by himself is left out, as he knows.
  Tell(lobby, "/lobbies/player/leave",
       Json::Object{{"player_id", id}, {"reason", isHimself ? "left" : "kicked"}},
       isHimself ? id : "");
  std::erase_if(lobby.players, [&](const Lobby::Player& player) { return player.id == id; });
  // The one who has been there longest takes over. If A owns a lobby of A, B and C and leaves, B
  // becomes the owner, and B and C are both told.
  if (lobby.ownerId == id && !lobby.players.empty()) {
    lobby.ownerId = lobby.players.front().id;
    Tell(lobby, "/lobbies/owner", Json::Object{{"player_id", lobby.ownerId}});
  }
  return "{}";
}

HttpResponse CloudLobbies::PassOn(Lobby& lobby, const Call& call) {
  const Json news = Json::Object{{"lobby_id", lobby.id},
                                 {"player_id", call.player.id},
                                 {"time", std::time(nullptr)},
                                 {"messages", call.body["messages"]}};
  const auto& targets = call.body["targets"];
  for (const auto& player : lobby.players) {
    // Without targets the message goes to all but its sender. With targets it goes to just those,
    // the sender too if he is named, and ids from outside the lobby are ignored because the loop
    // goes over its players.
    const bool isMeant = targets.IsNull()
                             ? player.id != call.player.id
                             : std::ranges::count(targets.Items(), Json(player.id)) > 0;
    if (isMeant) connections_.push(player.id, "/lobbies/messages", news);
  }
  return "{}";
}

HttpResponse CloudLobbies::SetPlayerAttributes(Lobby& lobby, const Call& call) {
  const auto& id = call.player.id;
  // These attributes are the player's own, so even the owner cannot change those of others.
  if (call.request.wildcards[1] != id) return NotAllowed();
  const auto& changes = call.body["attributes"];
  // Act has already made sure that the player is inside, so the search finds him.
  Merge(std::ranges::find(lobby.players, id, &Lobby::Player::id)->attributes, changes);
  // The others get the changes alone, not the full list, and have to merge them as is done here.
  Tell(lobby, "/lobbies/players/attrs", Json::Object{{"player_id", id}, {"attributes", changes}},
       id);
  return "{}";
}

HttpResponse CloudLobbies::SetAttributes(Lobby& lobby, const Call& call) {
  const auto& changes = call.body["attributes"];
  Merge(lobby.attributes, changes);
  Tell(lobby, "/lobbies/attrs", Json::Object{{"attributes", changes}}, call.player.id);
  return "{}";
}

HttpResponse CloudLobbies::Play(Lobby& lobby, const Call& call) {
  auto room =
      rooms_.OpenUnlisted(lobby.region, lobby.simSlug, FromJson<int>(call.body["max_players"]));
  // No room means that the number of players was not accepted. The lobby has not been touched yet
  // and can try again.
  if (room.IsNull()) return CloudError(400, "ERR_ROOMS_INVALID_MAX_PLAYERS");
  lobby.room = std::move(room);
  // Both wishes can raise a flag but not lower it: a lobby that was closed before stays closed if
  // the body says false.
  lobby.unlisted |= FromJson<bool>(call.body["unlist_lobby"]);
  lobby.closed |= FromJson<bool>(call.body["close_lobby"]);
  // Nobody is left out here, since the answer to the owner is empty and he too learns of the room
  // through this news.
  Tell(lobby, "/lobbies/play", Json::Object{{"room", lobby.room}});
  return "{}";
}

std::vector<CloudLobbies::Lobby*> CloudLobbies::Find(const Json& body) {
  // This is a copy, so that cutting it short leaves the body alone.
  auto filters = body["filters"].Items();
  if (filters.size() > kHeededFilters) filters.resize(kHeededFilters);
  const Json all = Json::Object{{"op", "and"}, {"value", filters}};
  std::vector<Lobby*> found;
  for (auto& lobby : lobbies_) {
    // Whoever searches sees no lobby that is unlisted, closed or behind a password, whatever the
    // filters say.
    const bool isPublic = !lobby.unlisted && !lobby.closed && lobby.password.empty();
    if (isPublic && Passes(lobby.Facts(), all)) found.push_back(&lobby);
  }
  // Stable, so lobbies that are equal in all options, or all of them if there are none, keep the
  // order in which they were created.
  std::ranges::stable_sort(found, [&](const Lobby* a, const Lobby* b) {
    for (const auto& option : body["sort"].Items()) {
      const auto key = option["key"].Text();
      const auto order = Compare(a->Facts()[key], b->Facts()[key]);
      // The first option in which two lobbies differ decides. Sorting by "availableSlots" and then
      // by "createdAt" with "desc" puts the fullest first, and the newest first among equals.
      if (order != 0) return FromJson<bool>(option["desc"]) ? order > 0 : order < 0;
    }
    return false;
  });
  return found;
}

void CloudLobbies::Tell(const Lobby& lobby, const char* path, Json news,
                        const std::string& except) const {
  // The news was taken by value, so the lobby's id goes into a copy and the callers need not add
  // it.
  news.Set("lobby_id", lobby.id);
  for (const auto& player : lobby.players) {
    if (player.id != except) connections_.push(player.id, path, news);
  }
}

}  // namespace zevrin::local
