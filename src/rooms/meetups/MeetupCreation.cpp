/*
 * Covers the way from choosing a space to entering a meetup. The pages handler turns through the
 * spaces and raises the chosen one's backend name; the creater has a meetup made for such a name,
 * puts its link into the input field and renews it on a timer. Starting goes the other way: the
 * link is read back into a meetup's name, which is checked before the profile check takes over.
 * The location name and the offered link are static, so they outlast the panel that set them.
 */
#include "rooms/meetups/MeetupCreation.h"

#include "engine/platform/Clipboard.h"
#include "engine/scene/FindInScenes.h"
#include "engine/scene/PersonsAct.h"
#include "engine/text/Format.h"
#include "rooms/MeetupLink.h"
#include "rooms/MeetupRefusal.h"
#include "rooms/ZevMeetupDateCheck.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/ProfileGates.h"
#include "session/Toast.h"

namespace zevrin::rooms::meetups {

using engine::Format, engine::LogInfo;

void MeetupPagesHandler::WhenEnabled() {
  // Added before the page is set, so that going back to page 0 from another one is also shown.
  OnCurrentPageNumberChangedEvent.Add(this, &MeetupPagesHandler::HandleCurrentPageNumberChanged);
  SetCurrentPageNumber(0);
  LogInfo(Format("[MeetupPagesHandler], OnEnable, CurrentPageNumber = {0}", _currentPageNumber));
}

void MeetupPagesHandler::WhenDisabled() {
  OnCurrentPageNumberChangedEvent.Remove(this, &MeetupPagesHandler::HandleCurrentPageNumberChanged);
}

void MeetupPagesHandler::SetCurrentPageNumber(int newPageNumber) {
  if (newPageNumber == _currentPageNumber || !IsPage(newPageNumber)) return;
  // Stored before the event is raised, because HandleCurrentPageNumberChanged reads this number
  // and ignores its argument.
  _currentPageNumber = newPageNumber;
  const std::string space = _meetupSpaces[_currentPageNumber].SpaceNameForBack;
  LogInfo(
      Format("[MeetupPagesHandler] SetCurrentPageNumber, "
             "_meetupSpaces[_currentPageNumber].SpaceNameForBack = {0}, _currentPageNumber={1}",
             space, _currentPageNumber));
  OnCurrentPageNumberChangedEvent.Raise(space);
}

void MeetupPagesHandler::Turn(int pages) {
  // Also keeps an empty list out, for which the % below would divide by zero.
  if (!IsPage(_currentPageNumber)) return;
  const int count = static_cast<int>(_meetupSpaces.size());
  // Adding count keeps the left side from going negative: from page 0 of 4, one back gives (0 - 1
  // + 4) % 4 = 3.
  SetCurrentPageNumber((_currentPageNumber + pages + count) % count);
  LogInfo(Format("[MeetupPagesHandler] CurrentPageNumber = {0}", _currentPageNumber));
}

void MeetupPagesHandler::HandleCurrentPageNumberChanged(const std::string&) {
  const MeetupSpace space = _meetupSpaces.at(_currentPageNumber);
  _spaceImage->sprite = space.SpaceTexture;
  _spaceName->text = space.SpaceName;
  OnSpaceCheckIfAvailableEvent.Raise(space.SpaceNameForBack.find("Asteroid") != std::string::npos);
  for (int page = 0; const auto& indicator : _indicatorsList) {
    const bool isCurrent = page++ == _currentPageNumber;
    indicator->color = isCurrent ? _selectedIndicatorsColor : _baseIndicatorsColor;
    indicator->GetTransform().SetLocalScale({isCurrent ? 3.f : 1.f, 1, 1});
  }
}

void ZevMeetupCreater::WhenEnabled() {
  _zevMeetupCreateTimedEvent->onSuccess.Add(this, &ZevMeetupCreater::OnCreateSucccess);
  _zevMeetupCreateTimedEvent->onError.Add(this, &ZevMeetupCreater::OnCreateError);
}

void ZevMeetupCreater::WhenDisabled() {
  // The request's component may be gone before this one is disabled; then there is nothing to
  // unsubscribe from.
  if (!_zevMeetupCreateTimedEvent) return;
  _zevMeetupCreateTimedEvent->onSuccess.Remove(this, &ZevMeetupCreater::OnCreateSucccess);
  _zevMeetupCreateTimedEvent->onError.Remove(this, &ZevMeetupCreater::OnCreateError);
}

void ZevMeetupCreater::Ask(bool isRenewal) {
  // Until the answer comes, the field holds a link with just the space's name. OnCreateSucccess
  // replaces it; after an error it stays.
  _inputField->SetText(MeetupLink(locationName_));
  _zevMeetupCreateTimedEvent->SetLocationName(locationName_);
  _zevMeetupCreateTimedEvent->isRenewal = isRenewal;
  _zevMeetupCreateTimedEvent->Send();
  isDue_ = false;
  // One timer runs at a time, counted from the latest request: asking again after 20 seconds puts
  // the renewal off to second 50.
  renewal_.Stop();
  renewal_ = StartRoutine(WaitForRenewal());
}

// Sets a flag and leaves the asking to EachFrame. If it called Ask itself, renewal_.Stop() would
// hit the very routine that is running.
engine::Routine ZevMeetupCreater::WaitForRenewal() {
  co_await engine::Delay(30);
  isDue_ = true;
}

void ZevMeetupCreater::OnCreateSucccess(const MeetupResponse& response) {
  LogInfo("[ZevMeetupCreater]: Zev meet create on success with result: " + response.data.name);
  _inputField->SetText(MeetupLink(response.data.name));
  OnMade.Raise(response.data.name);
}

// Nothing is retried here, but the timer that Ask started runs on and leads to the next request.
void ZevMeetupCreater::OnCreateError(engine::WebResult result, const std::string& error) {
  LogInfo(
      Format("[ZevMeetupCreater]: Zev meet create on Error type:{0}! message:{1}", result, error));
}

void ZevMeetupCreater::StartMeet() {
  const auto meetup = MeetupOfLink(_inputField->Text());
  if (!meetup) return Refuse("_inputField.text: '" + _inputField->Text() + "' ContainsError");
  StartMeetup(*meetup);
}

void ZevMeetupCreater::StartMeetup(const std::string& meetup) {
  // A newer start replaces one whose check is still under way, so the older can't refuse or lead
  // on afterwards.
  starting_.Stop();
  starting_ = StartRoutine(Start(meetup));
}

// Takes the name by value, since the routine goes on after the caller's string may be gone.
engine::Routine ZevMeetupCreater::Start(std::string meetup) {
  ZevPrivateMeetupConfig::Want(meetup);
  // A panel that goes along from space to space is in none of the scenes.
  engine::Ref<ZevPrivateMeetupConfig> config = Owner().GetUpwards<ZevPrivateMeetupConfig>();
  if (!config) config = engine::FindInScenes<ZevPrivateMeetupConfig>();
  if (!config) co_return Refuse("ZevPrivateMeetupConfig is not found", true);

  const engine::Ref<ZevMeetupDateCheck> dateCheck = config->Owner().Get<ZevMeetupDateCheck>();
  co_await dateCheck->Check_Routine(meetup);
  // IsValidId belongs to the class, not to this dateCheck, so it is read right after the wait,
  // before another check can change it.
  if (!AbstractMeetupDateCheck::IsValidId) co_return Refuse("meetId is not valid");

  auto* profileCheck = config->Owner().GetDownwards<session::ZevProfileCheck>();
  if (!profileCheck) {
    co_return Refuse("ZevProfileCheck is not found in ZevPrivateMeetupConfig", true);
  }
  profileCheck->CheckIfProfileReceived();
}

// A fault in the scene's setup is noted as Unknown, a meetup that can't be entered as Refused.
// OnRefused is raised for both.
void ZevMeetupCreater::Refuse(const std::string& reason, bool isScenesFault) {
  using session::Outcome;
  session::NoteFailure({.kind = isScenesFault ? Outcome::Unknown : Outcome::Refused},
                       "Can't start meetup. " + reason, this);
  OnRefused.Raise();
}

void MeetupLinkField::WhenStarted() {
  // An offer is used up by the first field that starts; later ones keep the text they have.
  const std::string link = std::exchange(offered_, "");
  if (!link.empty()) field->SetText(link);
}

void MeetupLinkField::ReadLink() {
  const auto meetup = MeetupOfLink(field->Text());
  if (!meetup) {
    MeetupRefusal::Note({.kind = session::Outcome::Refused});
    return OnNoLink.Raise();
  }
  OnMeetupNamed.Raise(*meetup);
}

void MeetupLinkField::Judge(const std::string& text) {
  // A meetup's name has a '_' after its space: "Rooftop_7" gives true, "Rooftop" false. Text
  // without a link counts as "" and gives false too.
  OnWhole.Raise(MeetupOfLink(text).value_or("").find('_') != std::string::npos);
}

void MeetupLinkField::CopyLink() {
  if (!engine::PersonsAct::AllowsClipboard(*this)) return;
  engine::Clipboard::Set(field->Text());
  OnCopied.Raise(field->Text());
}

}  // namespace zevrin::rooms::meetups
