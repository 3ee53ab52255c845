#pragma once
#include <string>
#include <vector>

#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "rooms/ZevMeetupCreateTimedEvent.h"

// The panel on which somebody chooses a space, gets a link to a new meetup there, and starts the
// meetup that a link names.

namespace zevrin::rooms::meetups {

struct MeetupSpace {
  std::string SpaceName;
  std::string SpaceNameForBack;  // the names of its meetups begin so
  engine::Ref<engine::Texture> SpaceTexture;
};
BOOST_DESCRIBE_STRUCT(MeetupSpace, (), (SpaceName, SpaceNameForBack, SpaceTexture))

/// Shows one of the spaces at a time, the first when it is enabled. Only a change of page shows
/// anything, so the scene has to look like the page that it begins with.
class MeetupPagesHandler : public engine::Component {
 public:
  std::vector<MeetupSpace> _meetupSpaces;
  std::vector<engine::Ref<engine::Image>> _indicatorsList;  // one for each page
  int _currentPageNumber = 0;
  engine::Event<std::string> OnCurrentPageNumberChangedEvent;  // the space's name for the backend
  engine::Event<bool> OnSpaceCheckIfAvailableEvent;
  engine::Ref<engine::Image> _spaceImage;
  engine::Ref<engine::Label> _spaceName;
  engine::Color _baseIndicatorsColor = engine::Color(engine::Color32{175, 175, 199, 255});
  engine::Color _selectedIndicatorsColor = engine::Color(engine::Color32{38, 38, 96, 255});

  int CurrentPageNumber() const { return _currentPageNumber; }
  /// Pages that aren't there are ignored.
  void SetCurrentPageNumber(int newPageNumber);
  // The first page follows the last.
  void IncreasePageNumber() { Turn(1); }
  void DecreasePageNumber() { Turn(-1); }
  void HandleCurrentPageNumberChanged(const std::string& spaceName);

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  bool IsPage(int number) const { return number >= 0 && number < std::ssize(_meetupSpaces); }
  void Turn(int pages);
};
BOOST_DESCRIBE_STRUCT(MeetupPagesHandler, (),
                      (_meetupSpaces, _indicatorsList, _currentPageNumber,
                       OnCurrentPageNumberChangedEvent, OnSpaceCheckIfAvailableEvent, _spaceImage,
                       _spaceName, _baseIndicatorsColor, _selectedIndicatorsColor,
                       SetCurrentPageNumber, IncreasePageNumber, DecreasePageNumber))

/// Has the backend make meetups, and starts the one whose link is in its field.
class ZevMeetupCreater : public engine::Component {
 public:
  engine::Ref<ZevMeetupCreateTimedEvent> _zevMeetupCreateTimedEvent;
  engine::Ref<engine::InputField> _inputField;
  engine::Event<std::string> OnMade;  // a meetup whose link is now in the field
  engine::Event<> OnRefused;          // there is no such meetup, or it is over

  /// For all of them, and for the whole run.
  void SetLocationName(const std::string& locationName) { locationName_ = locationName; }
  /// Asks for a link, and from then on for another every 30 seconds while it is enabled. Once
  /// somebody may have read one, switch it off.
  void StartupCheck() { Ask(false); }
  /// Makes the meetup the one that the user is on his way to. The object of a
  /// ZevPrivateMeetupConfig does the rest: its date check looks the meetup up, and its profile
  /// check leads on.
  void StartMeet();
  /// The same with a meetup's name, whatever the field says.
  void StartMeetup(const std::string& meetup);

  void OnCreateSucccess(const MeetupResponse& response);
  void OnCreateError(engine::WebResult result, const std::string& error);

 protected:
  void WhenEnabled() override;
  void EachFrame() override {
    if (isDue_) Ask(true);
  }
  void WhenDisabled() override;

 private:
  void Ask(bool isRenewal);
  engine::Routine WaitForRenewal();
  engine::Routine Start(std::string meetup);
  void Refuse(const std::string& reason, bool isScenesFault = false);

  inline static std::string locationName_;
  bool isDue_ = false;  // a new link is due
  engine::RunningRoutine renewal_, starting_;
};
BOOST_DESCRIBE_STRUCT(ZevMeetupCreater, (),
                      (_zevMeetupCreateTimedEvent, _inputField, OnMade, OnRefused, SetLocationName,
                       StartupCheck, StartMeet, StartMeetup))

/// What else can be done with the link in a field.
class MeetupLinkField : public engine::Component {
 public:
  engine::Ref<engine::InputField> field;
  engine::Event<std::string> OnMeetupNamed;
  engine::Event<> OnNoLink;
  engine::Event<std::string> OnCopied;  // the link
  engine::Event<bool> OnWhole;          // whether the text names a meetup, not just its space

  /// The next field that comes up shows this link.
  static void Offer(const std::string& link) { offered_ = link; }

  void ReadLink();
  void Judge(const std::string& text);
  void CopyLink();

 protected:
  void WhenStarted() override;

 private:
  inline static std::string offered_;
};
BOOST_DESCRIBE_STRUCT(MeetupLinkField, (),
                      (field, OnMeetupNamed, OnNoLink, OnCopied, OnWhole, ReadLink, Judge,
                       CopyLink))

}  // namespace zevrin::rooms::meetups
