/*
 * Gives each account a shelf of its own, with texts by key and objects by type and id, all held in
 * memory. Each route parses the body and hands it to one method of the shelf that belongs to the
 * player making the request. At login the same shelf supplies the player's texts.
 */
#include "local/cloud/CloudStore.h"

#include "local/cloud/CloudAccounts.h"

namespace zevrin::local {

using engine::HttpResponse;
using engine::Json;

namespace {

constexpr std::size_t kMaxIdLength = 4096;

// Both parts make the key, so one id under two types names two objects.
std::pair<std::string, std::string> IdOf(const Json& object) {
  return {object["type"].Text(), object["id"].Text()};
}

}  // namespace

void CloudStore::AddTo(engine::Routes<engine::HttpHandler>& routes, CloudAccounts& accounts) {
  const auto add = [&](const char* pattern, HttpResponse (Shelf::*action)(const Json&)) {
    // The handler keeps this store's address, so the store must outlive the routes. The action is
    // copied, since it is gone once add returns.
    routes.Add(pattern,
               accounts.ForPlayers([this, action](const auto& player, const auto& request) {
                 return (ShelfOf(player.id).*action)(engine::ParseJson(request.body));
               }));
  };
  add("POST /kv", &Shelf::ChangeTexts);
  add("POST /cloudstorage", &Shelf::Load);
  add("PUT /cloudstorage", &Shelf::Save);
  add("POST /cloudstorage/delete", &Shelf::Delete);
  accounts.TellAtLogin("kv", [this](const auto& id) { return ShelfOf(id).DescribeTexts(); });
}

CloudStore::Shelf& CloudStore::ShelfOf(const std::string& accountId) {
  // An existing shelf is left as it is; the first request or login of an account makes an empty
  // one.
  return shelves_.try_emplace(accountId, Shelf{.ownerId = accountId}).first->second;
}

Json CloudStore::Shelf::DescribeTexts() const {
  Json::List pairs;
  for (const auto& [key, text] : texts)
    pairs.push_back(Json::Object{{"key", key}, {"value", text}});
  return pairs;
}

HttpResponse CloudStore::Shelf::ChangeTexts(const Json& body) {
  for (const auto& change : body["kv"].Items()) {
    // Changes apply in their order, so setting a key and then deleting it leaves nothing. Any op
    // but "del" sets the text.
    if (change["op"].Text() == "del") {
      texts.erase(change["key"].Text());
    } else {
      texts[change["key"].Text()] = change["val"].Text();
    }
  }
  return "{}";
}

HttpResponse CloudStore::Shelf::Load(const Json& body) {
  Json::List found;
  for (const auto& wanted : body["object_ids"].Items()) {
    const auto object = objects.find(IdOf(wanted));
    // What isn't there is left out without an error, so fewer objects may come back than were
    // asked for.
    if (object == objects.end()) continue;
    found.push_back(wanted);
    found.back().Set("data", object->second);
    found.back().Set("owner_id", ownerId);
  }
  return engine::WriteJson(Json::Object{{"data", std::move(found)}, {"owner_id", ownerId}});
}

HttpResponse CloudStore::Shelf::Save(const Json& body) {
  // All ids are checked before anything is stored: if the third is too long, the first two aren't
  // saved either. A length of 4096 still passes.
  for (const auto& object : body["objects"].Items()) {
    const auto [type, id] = IdOf(object);
    if (type.size() > kMaxIdLength || id.size() > kMaxIdLength) {
      return CloudError(400, "ERR_INVALID_INPUT", "The id of an object is too long.");
    }
  }
  for (const auto& object : body["objects"].Items()) objects[IdOf(object)] = object["data"];
  return "{}";
}

HttpResponse CloudStore::Shelf::Delete(const Json& body) {
  for (const auto& id : body["object_ids"].Items()) objects.erase(IdOf(id));
  return "{}";
}

}  // namespace zevrin::local
