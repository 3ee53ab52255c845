#pragma once
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/text/DateTime.h"
#include "engine/ui/Label.h"
#include "session/Transaction.h"

// Partners give NFTs away: one fixed gift (Marrot), or one after the other by a calendar (Nemra).

namespace zevrin::games::campaigns {

class NemraSheduler;

/// Has the backend give a gift to the person who is signed in.
class GiftClaim : public session::SingleTransaction {
 public:
  engine::Ref<engine::SceneObject> CanvasOk;  // says that he has it

 protected:
  void Claim(std::string_view path, int gift);
  void Succeed(const engine::WebRequest& request) override;
  std::string Ordered() const override { return std::to_string(gift_); }
  const char* SuccessKey() const override { return ui::AppConstants::Done; }

 private:
  int gift_ = 0;  // the last
};
BOOST_DESCRIBE_STRUCT(GiftClaim, (), (CanvasOk))

class MarrotGetNft : public GiftClaim {
 public:
  int MarrotID = 0;
  engine::Ref<engine::Label> email;  // says who has got it

  void PostDate() { Claim("/api/v1/nft/addPruvella", MarrotID); }

 private:
  void Succeed(const engine::WebRequest& request) override;
};
BOOST_DESCRIBE_STRUCT(MarrotGetNft, (GiftClaim), (MarrotID, email, PostDate))

class NemraGetPresent : public GiftClaim {
 public:
  int IdNftGift = 0;

  void GetPresent() { Claim("/api/v1/nft/pruvella", IdNftGift); }
};
BOOST_DESCRIBE_STRUCT(NemraGetPresent, (GiftClaim), (IdNftGift, GetPresent))

/// Tells the scheduler how many of a gift have been given.
class NemraGetCounter : public session::SingleRequest {
 public:
  engine::Ref<NemraSheduler> nemraSheduler;
  int NFTID = 0;

  void PostDate();

 private:
  void Succeed(const engine::WebRequest& request) override;
};
BOOST_DESCRIBE_STRUCT(NemraGetCounter, (), (NFTID, PostDate))

struct NFTNemra {
  int id = 0;
  int level = 0;
  std::string name;
  int limit = 0;                   // how many there are to give
  std::string startDate, endDate;  // "2026-05-01 10:00"; UTC unless they name a zone
};
BOOST_DESCRIBE_STRUCT(NFTNemra, (), (id, level, name, limit, startDate, endDate))

/// Offers the gift of its level that was on when the scene opened; of several, the last.
class NemraSheduler : public engine::Component {
 public:
  int Level = 0;
  int CurrentLimitMax = 0, CurrentID = 0;
  engine::Ref<NemraGetCounter> nemraGetCounter;
  engine::Ref<NemraGetPresent> nemraGetPresent;
  engine::Ref<engine::SceneObject> GetNFTButton;
  engine::Ref<engine::Label> NFTButtonTextName, NFTButtonTextLimitMax, NFTButtonTextLimitLeft;
  engine::Ref<engine::Label> NFTButtonTextDateStart, NFTButtonTextDateEnd;
  /// Where the button stands for each gift: they are named by its id.
  std::vector<engine::Ref<engine::Transform>> buttonPoints;

  /// Takes the campaign's gifts: {"nft": [...]}.
  void PrintJson(const std::string& json);
  void CalculateLeftLimit(int sold);

 protected:
  void WhenCreated() override;

 private:
  void Consider(const NFTNemra& gift);
  void Offer(const NFTNemra& gift, const engine::Transform& point);

  engine::DateTime currentDateTime_;
};
BOOST_DESCRIBE_STRUCT(NemraSheduler, (),
                      (Level, CurrentLimitMax, CurrentID, GetNFTButton, NFTButtonTextName,
                       NFTButtonTextLimitMax, NFTButtonTextLimitLeft, NFTButtonTextDateStart,
                       NFTButtonTextDateEnd, buttonPoints, PrintJson, CalculateLeftLimit))

}  // namespace zevrin::games::campaigns
