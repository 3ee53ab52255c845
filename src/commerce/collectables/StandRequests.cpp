/*
 * Reads the stands of all spaces into a list that a scene searches by uid, and posts changes of a
 * stand's price or properties. A new list takes the old one's place only when its answer could be
 * read. The two writing routines leave that list alone, so a caller who wants the new state gets
 * it through the callback or reads again. The request for the person's own stands keeps no list
 * here and hands its answer on through events.
 */
#include "commerce/collectables/StandRequests.h"

#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"

namespace zevrin::commerce::collectables {

using engine::LogInfo, engine::Routine, engine::WebForm;

namespace {

/// If not, the owner is told: his scene shows him the change already.
bool IsChanged(const engine::WebRequest& request) {
  // Both writing routines ask this before they do anything that takes the change as done.
  const auto outcome = session::Outcome::Of(request);
  if (!outcome.IsDone()) session::ShowFailedChange(outcome, ui::AppConstants::Error);
  return outcome.IsDone();
}

}  // namespace

RentInfo::RentInfo(int userId, const engine::DateTime& start, const engine::DateTime& end)
    : rent_start_at(ToText(start)), rent_end_at(ToText(end)), user_id(userId) {}

std::shared_ptr<StandDescription> NFTStandsCollectionRequest::GetStandDescription(
    const std::string& uid) const {
  // Searched from the front, so the first one wins if two stands had the same uid.
  for (const auto& stand : standDescriptions) {
    if (stand->uid == uid) return stand;
  }
  return nullptr;
}

Routine NFTStandsCollectionRequest::Read() {
  const auto request = session::BearerGet(session::ApiUrl("/api/v1/stand/all"));
  co_await session::SendAndLog(request);
  const auto answer = session::ReadAnswer<StandsAllResponse>(request);
  // Leaves before the list is cleared: after a failed read the scene goes on with the stands it
  // had.
  if (!answer) co_return;
  LogInfo("[NFTStandsCollection] stand/all response: " + request.Body(), this);
  standDescriptions.clear();
  for (const auto& stand : answer->data) {
    // New objects instead of overwritten ones, so a pointer given out earlier keeps its old values
    // until its holder asks for the uid again.
    standDescriptions.push_back(std::make_shared<StandDescription>(stand));
  }
  LogInfo(engine::Format(
              "[NFTStandsCollectionRequest] response.data.Count:{0} standDescriptions.count:{1}",
              answer->data.size(), standDescriptions.size()),
          this);
}

Routine NFTStandsCollectionRequest::SetPrice_Routine(
    int standID, int price, std::function<void(const std::string&)> callback) {
  const WebForm form{{"stand_id", std::to_string(standID)}, {"price", std::to_string(price)}};
  const auto request = session::BearerPost(session::ApiUrl("/api/v1/stand/set_price"), form,
                                           session::SpacesMay::SendAtClick);
  co_await session::SendAndLog(request);
  // The callback is not told of a failure; a caller that waits for it must not count on being
  // called.
  if (!IsChanged(request)) co_return;
  LogInfo("[NFTStandsCollection] set_price response: " + request.Body(), this);
  if (callback) callback(request.Body());
}

// The text is taken by value because the routine lives on across the wait, when the caller's
// string may be gone.
Routine NFTStandsCollectionRequest::StoreProperties_Routine(
    int standID, std::string json, std::function<void(const StandDescription&)> callback) {
  const WebForm form{{"stand_id", std::to_string(standID)}, {"properties", json}};
  const auto request = session::BearerPost(session::ApiUrl("/api/v1/stand/store_properties"), form,
                                           session::SpacesMay::SendAtClick);
  co_await session::SendAndLog(request);
  if (!IsChanged(request)) co_return;
  LogInfo("[NFTStandsCollection] store_properties response: " + request.Body(), this);
  if (!callback) co_return;
  // The answer is read as a bare stand here, not as a list within a response as in Read(). If it
  // can't be read, the callback is left out although the change was made.
  if (const auto stand = session::ReadAnswer<StandDescription>(request)) callback(*stand);
}

std::string NFTMyStandsRequest::CreateUrl() {
  const auto url = session::ApiUrl("/api/v1/stand/");
  LogInfo("[NFTStandsRequest] CreateUrl " + url, this);
  return url;
}

void NFTMyStandsRequest::OnSuccessCallback(const NFTStandsResponse& response) {
  LogInfo("[NFTStandsRequest] success: StandDescription[]", this);
  // Listeners of the whole response are raised before those that want just the list in it.
  onSuccess.Raise(response);
  onResponseReceived.Raise(response.data);
}

void NFTMyStandsRequest::OnErrorCallback(engine::WebResult result, const std::string& error) {
  onError.Raise(result, error);
  session::NoteFailure(outcome(), "[NFTStandsRequest] error", this);
}

}  // namespace zevrin::commerce::collectables
