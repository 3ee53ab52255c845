#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "engine/scene/Component.h"
#include "engine/text/Enumeration.h"

namespace zevrin::rooms {

enum class MeetupRights { SUPER_ADMIN = 1, ADMIN, PARTICIPANT };
BOOST_DESCRIBE_ENUM(MeetupRights, SUPER_ADMIN, ADMIN, PARTICIPANT)
enum class MeetupStreamingRights { RESTRICTED = 1, ALLOWED };
BOOST_DESCRIBE_ENUM(MeetupStreamingRights, RESTRICTED, ALLOWED)

/// Knows the user's rights in the meetup that was asked about last, and switches the scene
/// accordingly: at once when it is enabled, and at each answer.
class MeetupRightsCheck : public engine::Component {
 public:
  engine::Event<MeetupRights> OnRightCommon;
  engine::Event<> OnSuperAdmin;
  engine::Event<> OnAdmin;
  engine::Event<> OnParticipant;
  engine::Event<bool> OnIsStreamingAllowed;

  inline static MeetupRights currRights = MeetupRights::PARTICIPANT;
  inline static MeetupStreamingRights currStreamingRights = MeetupStreamingRights::RESTRICTED;

  /// Rights count for one user in one meetup: those in another one end.
  static void BeginMeetup(const std::string& meetup, int userId);
  static void EndRights();

  // In the backend's words.
  void CheckRightsFromResponse(const std::string& rights);
  void CheckStreamingRightsFromResponse(const std::string& streamingRights);
  void InvokeEvents();

  // For developers.
  void SetAdminInspector() { CheckRightsFromResponse("event administrator"); }
  void SetParticipantInspector() { CheckRightsFromResponse("event participant"); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void WhenRightsEnded();
  void TellStreaming();

  inline static engine::Event<> OnRightsEnded;
  inline static std::string meetup_;
  inline static int userId_ = 0;
};
BOOST_DESCRIBE_STRUCT(MeetupRightsCheck, (),
                      (OnRightCommon, OnSuperAdmin, OnAdmin, OnParticipant, OnIsStreamingAllowed,
                       CheckRightsFromResponse, CheckStreamingRightsFromResponse, InvokeEvents,
                       SetAdminInspector, SetParticipantInspector))

}  // namespace zevrin::rooms
