#pragma once
#include <vector>

#include "engine/scene/Types.h"
#include "engine/web/WebRequest.h"

namespace zevrin::games {

class GetCalendarRequest;

/// Rents hours of an event space, which are paid from the user's balance.
class PostCalendarRequest : public engine::Component {
 public:
  engine::Ref<GetCalendarRequest> getCalendarRequest;
  engine::Event<> UpdateBalance;  // it may have changed
  std::string RoomName;           // of the event space, at the backend

  /// In UTC: "2026-12-18 10:00". One booking at a time.
  void PostDate(const std::vector<std::string>& dates);

 protected:
  void WhenDisabled() override { inProgress_ = false; }

 private:
  engine::Routine Post(std::vector<std::string> dates);
  void Succeed(const engine::WebRequest& request);
  void Fail(const engine::WebRequest& request);

  bool inProgress_ = false;
};
BOOST_DESCRIBE_STRUCT(PostCalendarRequest, (), (getCalendarRequest, UpdateBalance, RoomName))

}  // namespace zevrin::games
