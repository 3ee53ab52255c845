#pragma once
#include <vector>

#include "engine/scene/Types.h"
#include "engine/text/Texts.h"
#include "session/Transaction.h"

namespace zevrin::booking {

class GetCalendarRequest;

/// Rents hours of an event space, which are paid from the user's balance.
class PostCalendarRequest : public session::SingleTransaction {
 public:
  engine::Ref<GetCalendarRequest> getCalendarRequest;
  engine::Event<> UpdateBalance;  // it may have changed
  std::string RoomName;           // of the event space, at the backend

  /// In UTC: "2026-12-18 10:00". One booking at a time. Whether it goes out.
  bool PostDate(const std::vector<std::string>& dates);

 private:
  void Succeed(const engine::WebRequest& request) override;
  void Fail(const engine::WebRequest& request) override;
  session::Outcome Judge(const engine::WebRequest& request) const override;
  const char* RefusalKey() const override;
  std::string Ordered() const override { return RoomName + ' ' + engine::Join(dates_, " "); }
  bool IsBalanceTooLow() const;
  const char* SuccessKey() const override { return ui::AppConstants::PaymentSuccess; }

  std::vector<std::string> dates_;  // of the last booking
};
BOOST_DESCRIBE_STRUCT(PostCalendarRequest, (), (getCalendarRequest, UpdateBalance, RoomName))

}  // namespace zevrin::booking
