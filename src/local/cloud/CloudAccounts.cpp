/*
 * Logs players in and keeps their accounts, linked identities and sessions in memory. Proof reads
 * an identity from a request, Login finds its account or makes one, and Welcome opens a session
 * and writes the answer; logins by code or by session end in Welcome too. Later requests carry the
 * token in a header, and ForAccount turns it back into the account before a handler runs.
 * ForMembers and ForPlayers lend that check to the routes of others.
 */
#include "local/cloud/CloudAccounts.h"

#include <algorithm>
#include <chrono>

#include "engine/text/Hash.h"

namespace zevrin::local {
namespace {

using engine::HttpRequest;
using engine::HttpResponse;
using engine::Json;

// A missing member or one that is not a boolean counts as false, and so does the text "true".
bool Flag(const Json& json) {
  const auto* flag = json.As<bool>();
  return flag && *flag;
}

// When unlinking, the wish comes in the query, not in the body, and "True" must be written just
// so.
bool IsForced(const HttpRequest& request) {
  return request.Query().Get("force") == "True";
}

HttpResponse Answer(const Json& json) {
  return engine::WriteJson(json);
}

}  // namespace

std::string PasswordDigest(std::string_view password) {
  // The key is drawn once per process, so equal passwords have equal digests during one run and
  // can be compared, but a digest means nothing to the next run.
  static const std::string key = engine::RandomOctets(32);
  return engine::HmacSha256(key, password);
}

HttpResponse CloudError(int status, std::string_view errorCode, std::string_view hint) {
  Json body;
  body.Set("error_code", errorCode);
  body.Set("hint", hint);
  return {status, engine::WriteJson(body)};
}

// Link leaves at most one identity of each type on an account, so the first found is the one.
// Without one the result is empty.
std::string CloudAccounts::Account::IdOf(std::string_view type) const {
  const auto found = std::ranges::find(identities, type, &Identity::type);
  return found == identities.end() ? "" : found->id;
}

Json CloudAccounts::Account::Describe() const {
  Json ways{Json::List()}, info;
  for (const auto& identity : identities) {
    Json entry;
    entry.Set("id", identity.id);
    entry.Set("type", identity.type);
    ways.Add(entry);
  }
  info.Set("id", id);
  info.Set("username", IdOf("userpass"));
  info.Set("email", email);
  info.Set("display_name", displayName);
  info.Set("avatar_url", avatarUrl);
  info.Set("identities", ways);
  info.Set("verified", false);
  info.Set("created_at", createdAt);
  return info;
}

void CloudAccounts::AddTo(engine::Routes<engine::HttpHandler>& routes) {
  routes.Add("POST /login/*", [this](const HttpRequest& request) {
    const auto& type = request.wildcards[0];
    // This case comes before the body is parsed, since it needs the session header alone.
    // ForAccount makes a handler, which is called on the spot.
    if (type == "session")
      return ForAccount([this](auto& self, auto&) { return Welcome(self); })(request);
    const auto body = engine::ParseJson(request.body);
    // A code names an account through codes_ and is no identity, so it must not get as far as
    // Proof.
    if (type == "code") return LoginWithCode(body["code"].Text());
    return Login(Proof(type, body), Flag(body["autosignup"]));
  });
  routes.Add("POST /account", [this](const HttpRequest& request) {
    const auto body = engine::ParseJson(request.body);
    // The same as a login with "userpass": with "autosignup" it makes the account, without it an
    // unknown name is refused.
    return Login(Proof("userpass", body), Flag(body["autosignup"]));
  });
  routes.Add("POST /session", ForAccount([this](auto& self, auto&) { return Welcome(self); }));

  routes.Add("GET /account/info",
             ForAccount([](Account& self, auto&) { return Answer(self.Describe()); }));
  const auto setDisplay = ForAccount([](Account& self, const HttpRequest& request) {
    const auto body = engine::ParseJson(request.body);
    self.displayName = body["display_name"].Text();
    self.avatarUrl = body["avatar_url"].Text();
    return HttpResponse("{}");
  });
  const auto setEmail = ForAccount([](Account& self, const HttpRequest& request) {
    self.email = engine::ParseJson(request.body)["email"].Text();
    return HttpResponse("{}");
  });
  // DELETE shares the handlers of POST, so there too the body says what the new values are.
  for (const std::string method : {"POST", "DELETE"}) {
    routes.Add(method + " /account/display", setDisplay);
    routes.Add(method + " /account/email", setEmail);
  }

  routes.Add("POST /link/*", ForAccount([this](Account& self, const HttpRequest& request) {
               const auto body = engine::ParseJson(request.body);
               return Link(self, Proof(request.wildcards[0], body), Flag(body["force"]));
             }));
  routes.Add("DELETE /link/*", ForAccount([this](Account& self, const HttpRequest& request) {
               return Unlink(self, request.wildcards[0], IsForced(request));
             }));
  routes.Add("POST /link/code", ForAccount([this](Account& self, auto&) {
               // The first eight characters of a fresh id are the code. It waits in codes_ until
               // LoginWithCode takes it out.
               const auto code = engine::NewGuidDigits().substr(0, 8);
               codes_[code] = self.id;
               Json answer;
               answer.Set("code", code);
               return Answer(answer);
             }));
}

engine::HttpHandler CloudAccounts::ForMembers(engine::HttpHandler handler) {
  return ForAccount([handler](auto&, const HttpRequest& request) { return handler(request); });
}

engine::HttpHandler CloudAccounts::ForPlayers(PlayerHandler handler) {
  return ForAccount([handler](const Account& account, const HttpRequest& request) {
    // The handler gets a copy of the id and name, not the account, so it cannot change it. The
    // name is empty for those without a "userpass" identity.
    return handler({account.id, account.IdOf("userpass")}, request);
  });
}

void CloudAccounts::TellAtLogin(std::string member, Knowledge knowledge) {
  toldAtLogin_[std::move(member)] = std::move(knowledge);
}

// This reads without the lock, since sessions_ is changed in Welcome alone, on the same network
// thread.
std::string CloudAccounts::AccountOf(std::string_view token) const {
  const auto session = sessions_.find(token);
  return session == sessions_.end() ? "" : session->second;
}

engine::HttpHandler CloudAccounts::ForAccount(MemberHandler handler) {
  return [this, handler](const HttpRequest& request) {
    // The session is looked up at each request, not when the route is added. The handler gets the
    // stored account by reference, so what it changes is kept.
    const auto session = sessions_.find(request.headers.Get("X-Quellin-Play-Session"));
    if (session == sessions_.end()) return CloudError(401, "ERR_INVALID_CREDENTIALS");
    // Accounts are not removed once made, so the account of a known session is there for at().
    return handler(accounts_.at(session->second), request);
  };
}

/// What a body says about an identity of some type.
CloudAccounts::Identity CloudAccounts::Proof(const std::string& type, const Json& body) {
  if (type == "userpass") {
    return {type, body["username"].Text(), PasswordDigest(body["password"].Text())};
  }
  // The type decides which member of the body holds the id: with "guest", {"guest_id": "g1"}
  // becomes type "guest", id "g1" and an empty password.
  const char* name = type == "guest" ? "guest_id" : type == "steam" ? "ticket" : "token";
  return {type, body[name].Text(), ""};
}

// Compares type and id but not the password, which is for Login to judge. The pointer stays good
// when accounts are added, because a std::map does not move its elements.
CloudAccounts::Account* CloudAccounts::Find(const Identity& identity) {
  for (auto& [id, account] : accounts_) {
    for (const auto& known : account.identities) {
      if (known.type == identity.type && known.id == identity.id) return &account;
    }
  }
  return nullptr;
}

HttpResponse CloudAccounts::Login(const Identity& proof, bool autoSignup) {
  if (proof.id.empty()) return CloudError(400, "ERR_INVALID_INPUT", "Something is missing.");
  if (const auto* account = Find(proof)) {
    // An identity without a password holds an empty one and so matches itself. A digest is not
    // empty, so a "userpass" proof can match nothing but the one stored "userpass" identity.
    const bool isRight = std::ranges::find(account->identities, proof.password,
                                           &Identity::password) != account->identities.end();
    return isRight ? Welcome(*account) : CloudError(401, "ERR_INVALID_CREDENTIALS");
  }
  // An unknown username gets the same answer as a wrong password, while for other types the client
  // learns that there is no such account.
  if (!autoSignup) {
    const bool hasPassword = proof.type == "userpass";
    return CloudError(hasPassword ? 401 : 404,
                      hasPassword ? "ERR_INVALID_CREDENTIALS" : "ERR_NOT_FOUND");
  }
  const auto id = engine::NewGuidDigits();
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  // The map makes the entry here, and its key must equal the account's id, as sessions and codes
  // lead back by it.
  auto& account = accounts_[id];
  account.id = id;
  account.identities.push_back(proof);
  account.createdAt = std::chrono::duration_cast<std::chrono::seconds>(now).count();
  return Welcome(account, true);
}

HttpResponse CloudAccounts::LoginWithCode(const std::string& code) {
  // Extracting takes the code out as it is read, so a second login with it gets 404.
  const auto found = codes_.extract(code);
  if (found.empty()) return CloudError(404, "ERR_CODE_NOT_FOUND", "This code is not known.");
  return Welcome(accounts_.at(found.mapped()));
}

bool CloudAccounts::HasSession(std::string_view token) const {
  const std::lock_guard lock(sessionsMutex_);
  return sessions_.contains(token);
}

HttpResponse CloudAccounts::Welcome(const Account& account, bool isNew) {
  const auto token = engine::NewGuidDigits();
  {
    // The lock is for HasSession, which other threads call. It is released before the functions in
    // toldAtLogin_ run, so they do not hold up those threads. Each login adds a token, and earlier
    // ones stay valid.
    const std::lock_guard lock(sessionsMutex_);
    sessions_[token] = account.id;
  }
  Json answer;
  for (const auto& [member, knowledge] : toldAtLogin_) answer.Set(member, knowledge(account.id));
  answer.Set("session_token", token);
  answer.Set("id", account.id);
  answer.Set("username", account.IdOf("userpass"));
  answer.Set("email", account.email);
  answer.Set("display_name", account.displayName);
  answer.Set("avatar_url", account.avatarUrl);
  answer.Set("verified", false);
  answer.Set("new_player", isNew);
  return Answer(answer);
}

HttpResponse CloudAccounts::Link(Account& account, const Identity& identity, bool force) {
  if (identity.id.empty()) return CloudError(400, "ERR_INVALID_INPUT", "Something is missing.");
  auto* other = Find(identity);
  // An identity that is already the account's own is no conflict. It goes on to be replaced below,
  // which is how a known username gets a new password.
  if (other && other != &account) {
    if (!force) {
      return identity.type == "userpass" ? CloudError(409, "ERR_USERNAME_NOT_AVAILABLE")
                                         : CloudError(409, "ERR_IDENTITY_TAKEN");
    }
    // By force the identity moves over. The other account stays, with its sessions, even if this
    // was its last identity.
    std::erase_if(other->identities, [&](const Identity& theirs) {
      return theirs.type == identity.type && theirs.id == identity.id;
    });
  }
  // The old identity of this type goes before the new one comes, which keeps to one per type.
  std::erase_if(account.identities, [&](const Identity& old) { return old.type == identity.type; });
  account.identities.push_back(identity);
  return "{}";
}

HttpResponse CloudAccounts::Unlink(Account& account, const std::string& type, bool force) {
  if (account.IdOf(type).empty()) return CloudError(404, "ERR_IDENTITY_NOT_FOUND");
  // The last identity is what a later login could find the account by, so it goes by force alone.
  // A type that is not linked has already been refused with 404.
  if (account.identities.size() == 1 && !force) return CloudError(409, "ERR_IDENTITY_REMOVAL");
  std::erase_if(account.identities, [&](const Identity& old) { return old.type == type; });
  return "{}";
}

}  // namespace zevrin::local
