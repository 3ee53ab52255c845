#pragma once
#include <map>
#include <string>
#include <utility>

#include "engine/json/Json.h"
#include "engine/web/Routes.h"

namespace zevrin::local {

class CloudAccounts;

/// What players keep in the local cloud: texts under keys, and objects. Everybody has his own of
/// both and sees no others. Network thread only.
class CloudStore {
 public:
  /// Takes over "/kv" and "/cloudstorage", and has each login bring the player's texts.
  void AddTo(engine::Routes<engine::HttpHandler>& routes, CloudAccounts& accounts);

 private:
  struct Shelf {
    std::string ownerId;
    std::map<std::string, std::string> texts;
    std::map<std::pair<std::string, std::string>, engine::Json> objects;  // by type and id

    engine::Json DescribeTexts() const;
    engine::HttpResponse ChangeTexts(const engine::Json& body);
    engine::HttpResponse Load(const engine::Json& body);
    engine::HttpResponse Save(const engine::Json& body);
    engine::HttpResponse Delete(const engine::Json& body);
  };

  Shelf& ShelfOf(const std::string& accountId);

  std::map<std::string, Shelf> shelves_;  // by account
};

}  // namespace zevrin::local
