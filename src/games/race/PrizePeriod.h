#pragma once
#include "engine/scene/SharedVariable.h"
#include "engine/text/DateTime.h"
#include "engine/ui/Label.h"
#include "games/race/AnswerListener.h"

// Races are run in periods, and the fastest of a period share its fund.

namespace zevrin::games::race {

struct DrawingPeriod {
  int id = 0;
  std::string name;
  std::string room_uid;
  int fund = 0;
  // In UTC.
  std::string date_start;
  std::string date_end;
  std::string created_at;
  std::string updated_at;
};
BOOST_DESCRIBE_STRUCT(DrawingPeriod, (),
                      (id, name, room_uid, fund, date_start, date_end, created_at, updated_at))
using DrawingPeriodResponse = session::ZevResponse<DrawingPeriod>;
using RewardFundResponse = session::ZevResponse<float>;  // in ZVN

/// Asks something about the present period of a race room.
template <class Response>
class PeriodRequest : public session::BaseZevApiBearerGetRequest<Response> {
 public:
  std::string room_uid;

  void SetRoomUid(engine::Ref<engine::SharedText> room) { room_uid = room->Get(); }
  void SendIfIsGamingMode(engine::Ref<engine::SharedFlag> isGaming) {
    if (isGaming->Get()) this->Send();
  }

  BOOST_DESCRIBE_CLASS(PeriodRequest, (session::BaseZevApiBearerGetRequest<Response>),
                       (room_uid, SetRoomUid, SendIfIsGamingMode), (), ())
};

class GetDrawingPeriodApiRequest : public PeriodRequest<DrawingPeriodResponse> {
 public:
  engine::Event<int> onSuccessPeriodID;  // after onSuccess

 protected:
  std::string CreateUrl() override;
  void OnSuccessCallback(const DrawingPeriodResponse& response) override;
};
BOOST_DESCRIBE_STRUCT(GetDrawingPeriodApiRequest, (PeriodRequest<DrawingPeriodResponse>),
                      (onSuccessPeriodID))

class GetRewardFundApiRequest : public PeriodRequest<RewardFundResponse> {
 protected:
  std::string CreateUrl() override;
};
BOOST_DESCRIBE_STRUCT(GetRewardFundApiRequest, (PeriodRequest<RewardFundResponse>), ())

/// Tells how long the period still lasts, as "100:00:00": hours, minutes and seconds.
class DrawingPeriodManager : public AnswerListener<GetDrawingPeriodApiRequest> {
 public:
  DrawingPeriodManager() : AnswerListener("DrawingPeriodManager", "drawing period") {}

  engine::Event<std::string> OnBaseGrawingPeriodGet;
  engine::Event<std::string> OnLastMinutesGrawingPeriodGet;  // in its place
  int _deltaMinutesToEnd = 15;                               // how many the last minutes are
  engine::Ref<engine::Label> _timerText;
  int _timeToShowTimerText = 3;  // seconds
  engine::Ref<engine::SceneObject> _drawingPeriod;
  engine::Ref<GetDrawingPeriodApiRequest> _getDrawingPeriodApiRequest;

  /// Lets the text tick for some seconds, then deactivates _drawingPeriod.
  void CountdownTimerWithDelay() { StartRoutine(Tick()); }

 private:
  engine::Ref<GetDrawingPeriodApiRequest> Heard() const override {
    return _getDrawingPeriodApiRequest;
  }
  void Take(const DrawingPeriodResponse& answer) override;
  engine::Routine Tick();

  inline static engine::TimeSpan timeDifference_{};  // what is left of the period
};
BOOST_DESCRIBE_STRUCT(DrawingPeriodManager, (),
                      (OnBaseGrawingPeriodGet, OnLastMinutesGrawingPeriodGet, _deltaMinutesToEnd,
                       _timerText, _timeToShowTimerText, _drawingPeriod,
                       _getDrawingPeriodApiRequest, CountdownTimerWithDelay))

/// Tells the fund as "1000.5", in every language.
class RewardFundManager : public AnswerListener<GetRewardFundApiRequest> {
 public:
  RewardFundManager() : AnswerListener("ZevRewardFundManager", "RewardFund") {}

  engine::Event<std::string> OnRewardFundSet;
  engine::Ref<GetRewardFundApiRequest> _getRewardFundApiRequest;

 private:
  engine::Ref<GetRewardFundApiRequest> Heard() const override { return _getRewardFundApiRequest; }
  void Take(const RewardFundResponse& answer) override;
};
BOOST_DESCRIBE_STRUCT(RewardFundManager, (), (OnRewardFundSet, _getRewardFundApiRequest))

}  // namespace zevrin::games::race
