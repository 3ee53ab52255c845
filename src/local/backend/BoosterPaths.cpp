/*
 * Sells high jumps for ZVN and counts them down as they are used. The stock is a single number in
 * the person's record: Buy adds to it, Use takes one away and GetAmount reads it. Requests name
 * the booster by its id or its type, which are the same number here, and NeedSprings turns away
 * others.
 */
#include "engine/text/Numbers.h"
#include "local/backend/Paths.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest;
using engine::Json;

namespace {

// The one booster that is for sale here: springs for some high jumps.
constexpr int kSprings = 1;  // its id, and that of its type
constexpr int kPrice = 10;   // ZVN
constexpr int kJumps = 5;
constexpr int kMostAtOnce = 100;

void NeedSprings(const engine::WebForm& form, std::string_view field) {
  // Compares text, so "01" is refused although it is the same number.
  if (Needed(form, field) != engine::ToText(kSprings)) throw Refusal(404, "No such booster");
}

Json GetBoosterCatalogue(BackendData&, Person&, const HttpRequest& request) {
  Json springs;
  springs.Set("id", kSprings);
  springs.Set("name", Say(request, "Springs"));
  springs.Set("type_id", kSprings);
  springs.Set("price", kPrice);
  springs.Set("uses", kJumps);
  return Json::List{springs};
}

Json GetAmount(BackendData&, Person& self, const HttpRequest& request) {
  NeedSprings(request.Query(), "type_id");
  return self.highJumps;
}

Json Buy(BackendData&, Person& self, const HttpRequest& request) {
  const auto form = request.Form();
  NeedSprings(form, "booster_id");
  // What is no number becomes 0 and is refused by the range below.
  const int amount = engine::ParseNumber<int>(Needed(form, "amount")).value_or(0);
  if (amount < 1 || amount > kMostAtOnce) throw Refusal(422, "That is no amount");
  if (self.balance < amount * kPrice) {
    throw Refusal(400, "You have insufficient balance to perform this operation.");
  }
  // The checks are over by now. An amount of 3 costs 30 ZVN and adds 15 jumps.
  AddToBalance(self, -amount * kPrice, "Springs");
  self.highJumps += amount * kJumps;
  Json purchase;
  purchase.Set("user_id", self.profile.user_id);
  purchase.Set("skyrush_booster_catalog_id", kSprings);
  purchase.Set("amount", engine::ToText(amount));
  return purchase;
}

Json Use(BackendData&, Person& self, const HttpRequest& request) {
  NeedSprings(request.Form(), "type_id");
  // Keeps the count from falling below zero. The answer is what remains: with 5 left it is 4.
  if (self.highJumps == 0) throw Refusal(400, "There is none left");
  return --self.highJumps;
}

}  // namespace

void AddBoosterPaths(Backend& backend) {
  const std::string boosters = "/api/v1/skyrush/boosters";
  backend.AnswerMembers("GET " + boosters + "/list", GetBoosterCatalogue);
  backend.AnswerMembers("GET " + boosters + "/by-type", GetAmount);
  backend.AnswerMembers("POST " + boosters + "/set", Buy);
  backend.AnswerMembers("POST " + boosters + "/use", Use);
}

}  // namespace zevrin::local
