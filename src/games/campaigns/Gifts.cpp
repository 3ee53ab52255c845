/*
 * Offers gifts by a calendar and claims them at the backend. PrintJson() goes through the
 * campaign's list, and a gift of the right level and period gets the button at the point named by
 * its id. Offering it also hands its id to the claim and the counter, then asks the counter how
 * many are gone. The answer comes later and goes back to the scheduler, which shows what is left.
 */
#include "games/campaigns/Gifts.h"

#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "session/Environment.h"
#include "session/ReadAnswer.h"
#include "session/SessionEmail.h"

namespace zevrin::games::campaigns {

using namespace engine;

namespace {

struct NFTPostRequestData {
  int id = 0;
};
BOOST_DESCRIBE_STRUCT(NFTPostRequestData, (), (id))

struct ItemData {
  int sold = 0;
  int own = 0;
};
BOOST_DESCRIBE_STRUCT(ItemData, (), (sold, own))

struct NFTNemraList {
  // Optional, so that PrintJson() can tell a missing list, which is an error, from an empty one,
  // which offers nothing.
  std::optional<std::vector<NFTNemra>> nft;
};
BOOST_DESCRIBE_STRUCT(NFTNemraList, (), (nft))

NFTNemraList ReadGifts(const std::string& json) {
  try {
    return FromJson<NFTNemraList>(ParseJson(json));
  } catch (const JsonError&) {
    return {};
  }
}

// Converts only a date that was read as local time. One without a zone is taken to be UTC already,
// so "2026-05-01 10:00" stays 10:00.
std::optional<DateTime> ReadUtc(const std::string& text) {
  const auto date = ParseAnyDate(text);
  if (date && date->Kind() == DateKind::Local) return date->ToUtc();
  return date;
}

}  // namespace

void GiftClaim::Claim(std::string_view path, int gift) {
  // While a claim is on its way, Ordered() has to go on naming that claim's gift, so a further
  // call doesn't change it.
  if (!IsBusy()) gift_ = gift;
  if (!MayStart()) return;
  const Json body = ToJson(NFTPostRequestData{gift});
  LogInfo(WriteJson(body));
  Start(session::BearerPostJson(session::ApiUrl(path), body, session::SpacesMay::Send));
}

void GiftClaim::Succeed(const WebRequest& request) {
  session::LogAnswer(request);
  LogInfo("PostDate finished");
  CanvasOk->SetActive(true);
}

void MarrotGetNft::Succeed(const WebRequest& request) {
  GiftClaim::Succeed(request);
  email->text = session::SessionEmail();
}

void NemraGetCounter::PostDate() {
  if (MayStart()) Start(session::BearerGet(session::ApiUrl("/api/v1/nft/pruvellaCounter")));
}

void NemraGetCounter::Succeed(const WebRequest& request) {
  session::LogAnswer(request);
  LogInfo("PostDate finished");
  const auto answer = session::ReadAnswer<Json>(request);
  if (!answer) return;
  const Json& items = (*answer)["data"];
  LogInfo(">>>>>>>>>>>>>>>>>>>>>>>>>");
  LogInfo(WriteJson(items));
  LogInfo(ToText(items.Members().size()));
  // The answer holds the counts of several gifts, with the ids as keys. `NFTID` is compared when
  // the answer arrives, so the count shown belongs to the gift offered last.
  for (const auto& [id, json] : items.Members()) {
    const auto item = FromJson<ItemData>(json);
    LogInfo(Format("Item ID: {0}, Sold: {1}, Own: {2}", id, item.sold, item.own));
    if (ParseNumber<int>(id) == NFTID) nemraSheduler->CalculateLeftLimit(item.sold);
  }
}

void NemraSheduler::WhenCreated() {
  currentDateTime_ = DateTime(Clock::Utc());
}

void NemraSheduler::PrintJson(const std::string& json) {
  LogInfo("==========================================");
  LogInfo(json);
  LogInfo(ToText(currentDateTime_));
  LogInfo("==========================================");
  if (json.empty()) return LogError("JSON file is missing.", this);
  const auto list = ReadGifts(json);
  if (!list.nft) return LogError("Failed to parse JSON or JSON file is empty.", this);
  for (const auto& gift : *list.nft) Consider(gift);
}

void NemraSheduler::Consider(const NFTNemra& gift) {
  LogInfo(Format("ID: {0}, level: {1}, Name: {2}, limit: {3}, startDate: {4}, endDate: {5}",
                 gift.id, gift.level, gift.name, gift.limit, gift.startDate, gift.endDate));
  if (gift.level != Level) return;
  const auto start = ReadUtc(gift.startDate), end = ReadUtc(gift.endDate);
  if (!start || !end) return LogError("The dates of " + gift.name + " can't be read", this);
  if (*end < *start) return LogInfo("endDateTime is less than startDateTime");
  LogInfo("Start Date: " + ToText(*start));
  LogInfo("End Date: " + ToText(*end));
  // Both ends belong to the period. The time is the one taken in WhenCreated(), so a gift that
  // starts later isn't offered in this scene.
  if (currentDateTime_ < *start || currentDateTime_ > *end) return LogInfo("it is too early");

  LogInfo("show " + gift.name);
  for (const auto& point : buttonPoints) {
    // A gift without a point of its name is passed over without a message.
    if (point->Owner().name != ToText(gift.id)) continue;
    NFTButtonTextDateStart->text = FormatDate(*start, "MMM d", Culture::Current());
    NFTButtonTextDateEnd->text = FormatDate(*end, "MMM d", Culture::Current());
    Offer(gift, *point);
  }
}

void NemraSheduler::Offer(const NFTNemra& gift, const Transform& point) {
  GetNFTButton->SetActive(true);
  GetNFTButton->GetTransform().SetPositionAndRotation(point.Position(), point.Rotation());
  NFTButtonTextName->text = gift.name;
  NFTButtonTextLimitMax->text = ToText(gift.limit);
  CurrentLimitMax = gift.limit;
  // The limit and the ids have to be set before the counter asks, because its answer is matched by
  // `NFTID` and subtracted from `CurrentLimitMax`.
  CurrentID = nemraGetPresent->IdNftGift = nemraGetCounter->NFTID = gift.id;
  nemraGetCounter->PostDate();
}

void NemraSheduler::CalculateLeftLimit(int sold) {
  // Subtracts in 64 bits, so that extreme numbers can't overflow an int. A limit of 100 with 37
  // given leaves 63.
  NFTButtonTextLimitLeft->text = ToText(std::int64_t{CurrentLimitMax} - sold);
}

}  // namespace zevrin::games::campaigns
