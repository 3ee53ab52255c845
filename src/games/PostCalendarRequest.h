#pragma once
#include <vector>

#include "engine/scene/Types.h"
#include "session/PlainRequests.h"

namespace zevrin::games {

class GetCalendarRequest;

/// Rents hours of an event space, which are paid from the user's balance.
class PostCalendarRequest : public session::SingleRequest {
 public:
  engine::Ref<GetCalendarRequest> getCalendarRequest;
  engine::Event<> UpdateBalance;  // it may have changed
  std::string RoomName;           // of the event space, at the backend

  /// In UTC: "2026-12-18 10:00". One booking at a time.
  void PostDate(const std::vector<std::string>& dates);

 private:
  void Succeed(const engine::WebRequest& request) override;
  void Fail(const engine::WebRequest& request) override;
};
BOOST_DESCRIBE_STRUCT(PostCalendarRequest, (), (getCalendarRequest, UpdateBalance, RoomName))

}  // namespace zevrin::games
