/*
 * Signs people in and keeps the proofs of it. HandOut() files a secret under its digest in one of
 * three maps of the backend's data: tokens for full sign-ins, halfwayTokens for those who still
 * owe a second factor, and codes for short numbers. Owner() turns a secret that the client shows
 * back into a person, or refuses with 401. Login, registration and the exchange of a code end in
 * Welcome(), which issues the next token. Now(), Member(), CheckSecondFactor() and Needed() also
 * serve the wallet's paths.
 */
#include <algorithm>
#include <chrono>

#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/text/Passwords.h"
#include "engine/text/Texts.h"
#include "local/backend/Paths.h"
#include "local/backend/WebPage.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;
using engine::WebForm;

namespace {

using Proofs = std::map<std::string, Proof>;

// In seconds, like Now(), so that they can be added to its result.
constexpr std::int64_t kMinute = 60, kDay = 24 * 60 * kMinute;
// Shared by CountWrongTry(), which counts per proof, and CheckSecondFactor(), which counts per
// person.
constexpr int kMostWrongTries = 5;

// The maps of proofs are keyed by this digest and not by the secret, so every lookup and every
// erase has to go through here as well.
std::string Digest(std::string_view secret) {
  return engine::ToHex(engine::Sha256(secret));
}

// Returns the secret in plain, and that is the one chance to pass it on, since the map keeps
// nothing but its digest.
std::string HandOut(Proofs& proofs, int userId, std::int64_t seconds, std::string secret) {
  // Lapsed proofs are swept out whenever a new one is added to the same map; no timer does it.
  // Those that CountWrongTry() has set to 0 go the same way.
  std::erase_if(proofs, [](const auto& proof) { return proof.second.until < Now(); });
  proofs[Digest(secret)] = {userId, Now() + seconds};
  return secret;
}

// 32 octets make 64 hexadecimal digits.
std::string NewToken() {
  return engine::ToHex(engine::RandomOctets(32));
}

Person* Find(BackendData& data, const std::string& email) {
  const auto found = std::ranges::find_if(data.people, [&](const Person& person) {
    return engine::EqualIgnoringCase(person.profile.email, email);
  });
  return found == data.people.end() ? nullptr : &*found;
}

/// Whose a secret is that the client shows.
Person& Owner(BackendData& data, const Proofs& proofs, std::string_view secret) {
  // An unknown secret and a lapsed one get the same answer. In the very second of "until" a proof
  // still holds, as in HandOut().
  const auto proof = proofs.find(Digest(secret));
  if (proof == proofs.end() || proof->second.until < Now()) throw Refusal(401, "Sign in again");
  Person* person = FindPerson(data, proof->second.user_id);
  if (!person) throw Refusal(401, "There is no such account any more");
  return *person;
}

/// Six digits are soon guessed: a proof lapses after a few wrong tries.
void CountWrongTry(Proof& proof) {
  // The fifth wrong try sets the end to 0, which lies before any present time: Owner() refuses the
  // proof from then on, and the next HandOut() removes it.
  if (++proof.wrongTries >= kMostWrongTries) proof.until = 0;
}

// A halfway token lasts 300 seconds and lands in a map that Member() does not search, so it opens
// nothing but the second step of the login. A full one lasts 30 days, 2,592,000 seconds.
Json Welcome(BackendData& data, const Person& person, bool isHalfway = false) {
  auto& tokens = isHalfway ? data.halfwayTokens : data.tokens;
  Json answer;
  answer.Set("token", HandOut(tokens, person.profile.user_id, isHalfway ? 5 * kMinute : 30 * kDay,
                              NewToken()));
  answer.Set("require_2fa", isHalfway);
  return answer;
}

Json LoginWithPassword(BackendData& data, const WebForm& form) {
  const auto password = Needed(form, "password");
  const Person* person = Find(data, Needed(form, "email"));
  // The test for null has to come first, as the password is read through the pointer. Both
  // failures share one message, which doesn't tell whether the address is known.
  if (!person || !engine::IsPassword(password, person->password)) {
    throw Refusal(401, "The e-mail address or the password is wrong");
  }
  return Welcome(data, *person, !person->secondFactor.empty());
}

// The second step, after LoginWithPassword() has handed out a halfway token.
Json LoginWithSecondFactor(BackendData& data, const WebForm& form) {
  const auto token = Needed(form, "token");
  const auto code = Needed(form, "code");
  auto& person = Owner(data, data.halfwayTokens, token);
  // Throws on a wrong code, before the token is erased, so the client can try again with the same
  // token while it lasts.
  CheckSecondFactor(person, code, 401);
  // Each halfway token is good for one sign-in. The person is a reference into data.people, not
  // into this map, and outlives the erased proof.
  data.halfwayTokens.erase(Digest(token));
  return Welcome(data, person);
}

Json Login(BackendData& data, const HttpRequest& request) {
  const auto form = request.Form();
  const auto driver = Needed(form, "driver");
  if (driver == "password") return LoginWithPassword(data, form);
  if (driver == "google_2fa") return LoginWithSecondFactor(data, form);
  throw Refusal(422, "Nobody can sign in here by " + driver);
}

Json Register(BackendData& data, const HttpRequest& request) {
  const auto form = request.Form();
  const auto email = Needed(form, "email");
  const auto at = email.find('@');
  // Without an "@" the position is npos, the largest value there is, so the second test catches
  // that too. "@b" fails the first test and "a@" the second (1 >= 1), while "a@b" passes (1 < 2).
  // Needed() has ruled out an empty address, so size() - 1 can't wrap around.
  if (at == 0 || at >= email.size() - 1) throw Refusal(422, "That is no e-mail address");
  // Whoever registers again with a known address of this ending gets the existing account back
  // instead of a refusal.
  if (const Person* known = Find(data, email); known && email.ends_with(kVisitorsHome)) {
    const int id = known->profile.user_id;
    // The old tokens must go before Welcome() adds the new one, or that would be erased with them.
    std::erase_if(data.tokens, [&](const auto& token) { return token.second.user_id == id; });
    return Welcome(data, *known);
  }
  if (Find(data, email)) throw Refusal(400, "There is an account for this e-mail address");

  Person person;
  // If the password is missing, this throws before anything has been added to the data.
  person.password = engine::HashPassword(Needed(form, "password"));
  // Relies on the list being in order of ids, which adding at the end preserves: after a last id
  // of 7 comes 8.
  person.profile.user_id = data.people.empty() ? 1 : data.people.back().profile.user_id + 1;
  person.profile.email = email;
  person.profile.name = email.substr(0, at);
  data.people.push_back(person);
  return Welcome(data, person);
}

/// There is no mail on this machine; it says what would be sent.
Json ForgotPassword(BackendData& data, const HttpRequest& request) {
  Json answer;
  answer.Set("result", Find(data, Needed(request.Form(), "email")) != nullptr);
  return answer;
}

Json Exists(BackendData& data, const HttpRequest& request) {
  const auto form = request.Form();
  // For any other driver the answer is false at once, and the e-mail field isn't even asked for.
  return Needed(form, "driver") == "password" && Find(data, Needed(form, "email"));
}

// The token is mere random text here: it isn't filed through HandOut(), so Owner() knows nothing
// of it.
Json Sign(BackendData&, const HttpRequest& request) {
  return "Sign in to Zevrin as " + Needed(request.Form(), "address") + ": " + NewToken();
}

Json GenerateCode(BackendData& data, Person& self, const HttpRequest&) {
  Json answer;
  // Adding 100,000 gives six digits without a leading zero, up to 999999 as long as SecureRandom()
  // stays below its argument.
  const auto code = std::to_string(100'000 + engine::SecureRandom(900'000));
  answer.Set("verification_code", HandOut(data.codes, self.profile.user_id, 5 * kMinute, code));
  return answer;
}

// Trades a code from GenerateCode() for a full token, so that a second device can sign in without
// a password.
Json GetTokenByCode(BackendData& data, const HttpRequest& request) {
  const auto code = Needed(request.Form(), "verification_code");
  // A wrong code doesn't show whose it was meant to be, so it counts against all open ones: five
  // misses in total end every code that was open throughout. This has to come before Owner(),
  // which throws on an unknown code.
  if (!data.codes.contains(Digest(code))) {
    for (auto& [digest, open] : data.codes) CountWrongTry(open);
  }
  const auto& person = Owner(data, data.codes, code);
  // A code works once.
  data.codes.erase(Digest(code));
  return Welcome(data, person);
}

engine::HttpResponse TermsOfSale(BackendData&, const HttpRequest& request) {
  // Say() finds the translations by the exact English wording, so a change here needs the same
  // change in the table of words.
  const WebPage page{
      "Terms of sale",
      "This world runs on a machine of its own, and its money is play money. Nothing here can be "
      "bought or sold for any other.",
      ""};
  return page.For(request);
}

engine::HttpResponse PrivacyPolicy(BackendData&, const HttpRequest& request) {
  const WebPage page{
      "Privacy policy",
      "What you enter stays on the machine that runs this world, in a file that its owner can "
      "read. Passwords are kept there as hashes only.",
      ""};
  return page.For(request);
}

}  // namespace

std::int64_t Now() {
  return std::chrono::system_clock::to_time_t(std::chrono::system_clock::now());
}

// The number of whole days since 1 January 1970. A new day starts at midnight UTC, whatever the
// local time: 172,799 seconds give 1, and 172,800 give 2.
std::int64_t Today() {
  return Now() / (24 * 60 * 60);
}

// The person behind a request, by the token in its header. It looks in data.tokens alone, so
// halfway tokens and codes are refused with 401 like unknown ones.
Person& Member(BackendData& data, const HttpRequest& request) {
  const auto authorization = request.headers.Get("Authorization");
  const std::string_view bearer = "Bearer ";
  if (!authorization.starts_with(bearer)) throw Refusal(401, "Sign in first");
  return Owner(data, data.tokens, std::string_view(authorization).substr(bearer.size()));
}

// Returns if the code is right and throws otherwise, with the status that suits the caller: 401
// during login, 422 for someone already signed in. The count belongs to the person, so wrong codes
// at login, at switching off and at withdrawals add up.
void CheckSecondFactor(Person& person, const std::string& code, int status) {
  constexpr std::int64_t kBreak = 15 * kMinute;
  // The break runs from the last wrong code that was counted. Tries during the lock are refused
  // further down without touching lastWrongCode, so they don't prolong it.
  if (Now() - person.lastWrongCode > kBreak) person.wrongCodes = 0;
  // Comes before the comparison, so during the lock even the right code is refused.
  if (person.wrongCodes >= kMostWrongTries) {
    throw Refusal(status, "There were too many wrong codes. Try again in a quarter of an hour");
  }
  // Without a second factor no code is right. Hence Withdraw() refuses whoever hasn't turned one
  // on.
  if (person.secondFactor.empty() || code != person.secondFactor) {
    ++person.wrongCodes;
    person.lastWrongCode = Now();
    throw Refusal(status, "The code is wrong");
  }
  person.wrongCodes = 0;
}

// An empty value counts as missing. The result is a string of its own, so callers may pass a form
// that lives no longer than the call.
std::string Needed(const WebForm& form, std::string_view field) {
  const auto value = form.Get(field);
  if (value.empty()) throw Refusal(422, "The field " + std::string(field) + " is missing");
  return value;
}

// Broken JSON and valid JSON of another kind end in the same refusal: "[1]" parses, but isn't an
// object, and falls through to the throw.
engine::Json BodyOf(const HttpRequest& request) {
  try {
    auto body = engine::ParseJson(request.body);
    if (body.IsObject()) return body;
  } catch (const engine::JsonError&) {
  }
  throw Refusal(422, "The request brings no record");
}

// Answer() takes handlers that work without a signed-in person, AnswerMembers() those that are
// given one as "self", and AnswerRaw() those that build the whole response. Only the making of a
// code needs somebody signed in; the other paths serve people who have no token yet.
void AddSignInPaths(Backend& backend) {
  backend.AnswerRaw("GET /terms", TermsOfSale);
  backend.AnswerRaw("GET /privacy", PrivacyPolicy);
  backend.Answer("POST /api/v1/auth/login", Login);
  backend.Answer("POST /api/v1/auth/register", Register);
  backend.Answer("POST /api/v1/auth/forgot-password", ForgotPassword);
  backend.Answer("POST /api/v1/auth/exists", Exists);
  backend.Answer("POST /api/v1/auth/sign", Sign);
  backend.AnswerMembers("POST /api/v1/vr/generate-code", GenerateCode);
  backend.Answer("POST /api/v1/vr/get-token/", GetTokenByCode);
}

}  // namespace zevrin::local
