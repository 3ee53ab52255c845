#pragma once
#include <deque>
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/ui/Label.h"
#include "session/Asker.h"
#include "session/Transaction.h"

// The partner's service that rewards people for watching advertisements. It knows them by the
// address of PartnerEmail().

namespace zevrin::games::campaigns {

/// Reports that a coin has been collected, one at a time. One that gets no answer is reported
/// again, with the time at which it was collected, and others wait behind it.
class BrinelPost : public session::SingleTransaction {
 public:
  /// Proves that a report comes from this program. The partner gives it.
  static std::string signingSecret;

  int currentLocalBalance = 0;               // credited during this visit
  engine::Ref<engine::SceneObject> PopUp;    // says that the event is over
  engine::Ref<engine::Label> EventNotStart;  // says why a report is refused
  engine::Event<std::string> onBalanceUpdate;
  int videoId = 0;  // the advertiser of the last report

  /// For the film at that place of the room's list.
  void GetCoinPost(int position);
  /// For that advertiser.
  void PostDate(int idVideo);

  static std::string GetMD5Hash(std::string_view text);
  /// Of letters and digits.
  static std::string GenerateRandomString(int length);

 private:
  struct Coin {
    engine::Json report;
    std::string email;
    session::Asker finder;
    bool isLate = false;  // it has been reported in vain
  };

  void ReportNext();
  bool IsAnyLate() const { return !coins_.empty() && coins_.front().isLate; }
  bool IsClicked() const override { return false; }
  bool TellsFailure() const override { return !IsAnyLate(); }
  void Succeed(const engine::WebRequest& request) override;
  void Fail(const engine::WebRequest& request) override;

  std::deque<Coin> coins_;  // that are still to be reported
};
BOOST_DESCRIBE_STRUCT(BrinelPost, (),
                      (currentLocalBalance, PopUp, EventNotStart, onBalanceUpdate, videoId,
                       GetCoinPost, PostDate))

/// Reads the person's balance now and then, and notes in the session whether he is verified.
class BrinelGet : public engine::Component {
 public:
  engine::Event<std::string> onBalanceUpdate;
  float updateTimerPeriod = 300;  // seconds

  void SendRequest();

 protected:
  void WhenStarted() override { SendRequest(); }
  void EachFrame() override;

 private:
  bool Take(const engine::Json& answer);

  double lastUpdateTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(BrinelGet, (), (onBalanceUpdate, updateTimerPeriod, SendRequest))

/// Reads how far the person has come in his viewing session.
class BrinelGetSession : public engine::Component {
 public:
  engine::Event<float> onSessionProgressUpdate;  // 0 to 1
  engine::Event<float> onSessionMinUpdate;       // how far he must come at least
  engine::Event<int> onSessionCoinsUpdate;
  engine::Event<> onMinThresholdReached;  // also when that holds no longer

  bool MinThresholdReached() const { return minThresholdReached_; }
  void SetMinThresholdReached(bool reached);
  void SendRequest();

 protected:
  void WhenStarted() override { SendRequest(); }

 private:
  bool Take(const engine::Json& answer);
  void Tell(float progress, float minProgress, int coins, bool reached);

  bool minThresholdReached_ = false;
};
BOOST_DESCRIBE_STRUCT(BrinelGetSession, (),
                      (onSessionProgressUpdate, onSessionMinUpdate, onSessionCoinsUpdate,
                       onMinThresholdReached, SendRequest))

}  // namespace zevrin::games::campaigns
