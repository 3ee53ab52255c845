/*
 * Sends actions by name to objects in the scene, according to the period that is running. The base
 * loader polls at intervals, counts down to currentPeriodEndTime on the common clock and delivers
 * the actions. The table loader works out the period itself from a list of spans that starts at
 * midnight. The settings loader gets its period from a service and asks again after the end. Both
 * keep the running period in periodIndex, to tell a change from a repeat.
 */
#include "world/venues/Schedule.h"

#include "content/AddressablesConfig.h"
#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/loop/FrameSeconds.h"
#include "engine/scene/SceneReader.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "engine/web/Address.h"
#include "session/CommonClock.h"
#include "session/Environment.h"
#include "session/ReadAnswer.h"

namespace zevrin::world::venues {

using namespace engine;
using session::CommonClock;

namespace {

// Stops at the ends of the calendar.
DateTime AddMinutes(const DateTime& date, std::int64_t count) {
  using std::chrono::minutes;
  const DateTime last(DateTime::Parts{9999, 12, 31});
  // Rounded towards the date at both ends, so the result never passes the limit. From midnight on
  // 30 December 9999, 5000 minutes are cut to 1440, which leads to the 31st.
  const auto least = std::chrono::ceil<minutes>(DateTime() - date);
  const auto most = std::chrono::floor<minutes>(last - date);
  return date + std::clamp(minutes(count), least, most);
}

// Only names that a ScheduleReceiver on the object lists may be called, compared letter for
// letter. An object without that component offers nothing.
bool Offers(const SceneObject& object, const std::string& message) {
  return std::ranges::any_of(object.GetAll<ScheduleReceiver>(), [&](const auto* receiver) {
    return std::ranges::count(receiver->messages, message) > 0;
  });
}

/// To the object itself, as with "SetActive", and to its components. Returns how many took it.
int Deliver(SceneObject& receiver, const ScheduleAction& action) {
  const bool isItsOwn = Types::Has(receiver, action.action);
  if (isItsOwn) Types::Call(receiver, action.action, {action.args});
  return receiver.SendNamed(action.action, {action.args}) + isItsOwn;
}

/// An active object of that name, or else a hidden one that a schedule may call: to show it, say.
SceneObject* FindTarget(const std::string& name) {
  if (SceneObject* active = Scenes::FindObject(name)) return active;
  for (const Scene& scene : Scenes::All()) {
    for (const SceneObject* root : scene.Roots()) {
      for (const auto* hidden : root->GetAllDownwards<ScheduleReceiver>(Seen::All)) {
        if (hidden->Owner().name == name) return &hidden->Owner();
      }
    }
  }
  return nullptr;
}

}  // namespace

void ScheduleLoader::EachFrame() {
  timer += FrameSeconds();
  if (timer > updatePeriod) {
    timer = 0;
    Poll();
  }
  const std::chrono::duration<double> left = currentPeriodEndTime - CommonClock::Now();
  onPeriodRemainingTime.Raise(left.count());
  // The exchange remembers the end that was handled, so WhenPeriodEnded runs once for each end and
  // not on each frame after it. A new end time makes it possible again.
  if (left.count() < 0 && std::exchange(lastEnd_, currentPeriodEndTime) != currentPeriodEndTime) {
    WhenPeriodEnded();
  }
}

void ScheduleLoader::Dispatch(std::vector<ScheduleAction> actions) {
  for (const auto& each : actions) {
    if (each.action.empty()) continue;
    // Without a target, the action goes to the loader's own object.
    if (each.target.empty()) {
      Log(Format("action SendMessage({0},{1})", Owner().name, each.args));
      Send(Owner(), each);
    } else if (SceneObject* target = FindTarget(each.target)) {
      Log(Format("action {0}.SendMessage({1},{2})", each.target, each.action, each.args));
      Send(*target, each);
    } else {
      Complain("action target not found: " + each.target + " ");
    }
  }
}

void ScheduleLoader::Send(SceneObject& receiver, const ScheduleAction& action) const {
  Guarded(action.action, this, [&] {
    // The offer is checked first, so an action that isn't listed is never called. One that is
    // listed but taken by nobody gets the same complaint.
    if (Offers(receiver, action.action) && Deliver(receiver, action) > 0) return;
    Complain(Format("{0} has no receiver for {1}", receiver.name, action.action));
  });
}

void ScheduleLoader::Log(const std::string& text) const {
  LogInfo(logName_ + text, this);
}

void ScheduleLoader::Complain(const std::string& text) const {
  LogError(logName_ + text, this);
}

void ScheduleTableLoader::WhenStarted() {
  // Without an address the table stored in the component is used as it is.
  tableJsonURL.empty() ? Apply() : UpdateTableRemote();
}

Routine ScheduleTableLoader::Fetch(std::string url) {
  WebRequest request("GET", content::AddressablesConfig::AddressOf(url));
  request.Send();
  co_await request.Completion();
  if (request.Result() == WebResult::Success) {
    Log("schedule table updated");
    const auto table = session::ReadAnswer<Json>(request);
    if (!table) co_return;
    const Json& records = (*table)["recordsList"];
    // A missing list is accepted and gives an empty table; anything else that isn't a list leaves
    // the old table in place.
    if (!table->IsObject() || !(records.IsList() || records.IsNull())) {
      Complain("The answer is no schedule table");
      co_return;
    }
    SceneReader reader(url.substr(url.rfind('/') + 1));  // tells mistakes with their place
    // Emptied first, so that fields missing from the answer don't keep their old values.
    scheduleTable = {};
    FromJson(*table, scheduleTable, reader);
    onTableUpdated.Raise();
  } else {
    Complain(Format("Error getting request from {0}", WithoutQuery(url)));
  }
  // Also reached after a failed request: the periods go on with the last table.
  Apply();
}

// The records follow each other from midnight without gaps. With spans of 60 and 90 minutes, 01:30
// lies in the second, from 01:00 to 02:30, so the index is 1. Both ends belong to a span, so at
// exactly 01:00 the earlier record wins. Outside all spans the intro record applies with index -1,
// until the next midnight.
ScheduleTableLoader::Period ScheduleTableLoader::FindCurrent() const {
  const DateTime now = CommonClock::Now();
  DateTime end = now.Date();
  int index = 0;
  for (const auto& record : scheduleTable.recordsList) {
    const DateTime start = std::exchange(end, AddMinutes(end, record.timeSpanMinutes));
    if (start <= now && now <= end) {
      Log(Format("currentTime {0} is in range {1} - {2}", now, start, end));
      return {record, index, end};
    }
    ++index;
  }
  return {scheduleTable.introRecord, -1, now.Date() + std::chrono::days(1)};
}

void ScheduleTableLoader::Apply() {
  const auto [record, index, end] = FindCurrent();
  currentPeriodEndTime = end;
  // The event is raised only for a new period, but the actions below are sent on each call, so
  // receivers must cope with repeats.
  if (index != periodIndex) {
    Log(Format("period changed from {0} to {1}. currentPeriodEndTime: {2}. remainingTime: {3} ",
               periodIndex, index, end, end - CommonClock::Now()));
    periodIndex = index;
    onPeriodChanged.Raise(index);
  }
  if (!record) return Log("current period not found!");
  Dispatch(record->actions);
}

void ScheduleTableLoader::DumpTestScheduleTable() const {
  LogInfo(WriteJson(ToJson(scheduleTable)), this);
}

void ScheduleTableLoader::DumpCurrentRecord() const {
  const auto record = FindCurrent().record;
  if (!record) return;
  for (const auto& each : record->actions) {
    Log(Format("current period action: {0}({1}) ", each.action, each.args));
  }
}

std::string ScheduleSettingsLoader::requestURL() const {
  return session::Environment::Instance().Current().brinElApiURL + requestPath;
}

void ScheduleSettingsLoader::WhenStarted() {
  if (!requestURL().empty()) GetScheduledSettings();
}

void ScheduleSettingsLoader::WhenPeriodEnded() {
  constexpr float kGrace = 1;  // seconds, or the service might still be in the last one
  CallLater(&ScheduleSettingsLoader::GetScheduledSettings, kGrace);
}

Routine ScheduleSettingsLoader::Fetch(std::string url) {
  Log(Format("request {0}", WithoutQuery(url)));
  WebRequest request("GET", url);
  request.Send();
  co_await request.Completion();
  if (request.Result() == WebResult::Success) {
    const auto answer = session::ReadAnswer<ScheduleResponse>(request);
    if (!answer) co_return;
    const auto& data = answer->data;
    // The actions of a schedule that is already running aren't sent again.
    if (data.id == periodIndex) {
      Log(Format("same schedule id: {0} period: {1} - {2}", data.id, data.start, data.end));
      co_return;
    }
    Take(data);
  } else {
    Complain(Format("Error getting request from {0}", WithoutQuery(url)));
  }
  // After a failed request or a refused answer, this is still the last accepted schedule, and its
  // actions are sent once more.
  const auto& actions = scheduleResponseData.settings.actions;
  actions.empty() ? Log("no actions") : Dispatch(actions);
}

void ScheduleSettingsLoader::Take(const ScheduleResponseData& data) {
  // Checked before anything is stored, so a refused answer leaves the running period untouched.
  if (data.start.empty()) return Complain("newScheduleResponseData.start is empty!");
  scheduleResponseData = data;
  Log(Format("new schedule id: {0} period: {1} - {2}", data.id, data.start, data.end));
  periodIndex = data.id;
  onPeriodChanged.Raise(data.id);

  const auto parsed = ParseAnyDate(data.end);
  if (!parsed) Complain("couldn't parse date: '" + data.end + "'");
  // An end that can't be read becomes the start of the calendar, so the period counts as over.
  const DateTime end = parsed.value_or(DateTime());
  // The countdown compares with UTC. A local time is converted; one without a zone keeps its
  // digits, so 12:00 is taken as 12:00 UTC.
  currentPeriodEndTime = end.Kind() == DateKind::Local ? end.ToUtc() : end.As(DateKind::Utc);
}

}  // namespace zevrin::world::venues
