/*
 * Turns a host's text commands into calls on scene objects and timers. At creation the lists from
 * the scene are entered into maps by name; a command is then split into name and value, its name
 * is looked up, and the value goes to the object found. A timer stores what it is given before it
 * raises its event. What can't be used is logged, and the command changes nothing. The water
 * points have no names: their flags and texts go straight to events.
 */
#include "content/scripting/ZevSceneAPI.h"

#include "content/scripting/Commands.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Texts.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::content::scripting {

using engine::LogError;
using session::ZevWebGLBrige;

namespace {

constexpr char kApi[] = "ZevSceneAPI";

template <class T>
using ByName = std::map<std::string, engine::Ref<T>>;

// The first to come keeps a name, since emplace leaves an existing entry alone. Empty places in
// the list are passed over without a message.
template <class T>
void Enter(ByName<T>& known, const engine::Ref<T>& added) {
  if (!added || known.emplace(added->APIName(), added).second) return;
  LogError("ZevSceneAPI: The name '" + added->APIName() + "' is taken already", added.Get());
}

// A Ref whose object has since been destroyed is empty, so its name is reported like one that was
// never entered.
template <class T>
T* Find(const ByName<T>& known, const std::string& name) {
  const auto found = known.find(name);
  if (found != known.end() && found->second) return found->second.Get();
  LogError(NoSuchObject(kApi, name));
  return nullptr;
}

// More than two parts are an error that is borne.
std::optional<APIRequest> ReadRequest(const std::string& command) {
  // The value is put in small letters too, not just the name. "MAINSTAGE,0" gives "mainstage" and
  // "0"; "mainstage," still has two parts, the second one empty.
  const auto parts = engine::Split(engine::ToLower(command), ",");
  if (parts.size() != 2) {
    LogError(R"(ZevSceneAPI: Parameters must be this type "[objectName],[value]"!)");
  }
  if (parts.size() < 2) return std::nullopt;
  return APIRequest{parts[0], parts[1]};
}

// The value is read before the name is looked up, so with a useless value an unknown name isn't
// mentioned.
template <class T>
void Switch(const ByName<T>& known, void (T::*set)(bool), const std::string& command) {
  const auto request = ReadRequest(command);
  if (!request) return;
  const auto on = ReadSwitch(kApi, request->Values, Quote::Number);
  if (!on) return;
  if (T* found = Find(known, request->Id)) (found->*set)(*on);
}

// The value stays text here, because the timer parses it with its own pattern.
void SetDate(const ByName<ZevTimerObject>& known, void (ZevTimerObject::*set)(const std::string&),
             const std::string& command) {
  const auto request = ReadRequest(command);
  if (!request) return;
  if (ZevTimerObject* timer = Find(known, request->Id)) (timer->*set)(request->Values);
}

// No number means off: "yes" raises false. A number that ReadSwitch refuses, such as "05", raises
// nothing.
void RaiseFlag(engine::Event<bool>& event, const std::string& text) {
  if (!engine::ParseNumber<int>(text)) return event.Raise(false);
  if (const auto on = ReadSwitch("WaterPointsAPI", text, Quote::Text)) event.Raise(*on);
}

}  // namespace

std::string ZevTimerObject::APIName() const {
  return engine::ToLower(apiName);
}

// The field is set first, so a listener that asks IsUTC() gets the new value.
void ZevTimerObject::SetUTC(bool isUtc) {
  isUtc_ = isUtc;
  UTCSet.Raise(isUtc);
}

// emplace stores the date and hands it to the event. A text that can't be read leaves the earlier
// date in place and raises nothing.
void ZevTimerObject::SetStartDate(const std::string& text) {
  if (const auto date = Read(text)) StartDateSet.Raise(startDate_.emplace(*date));
}

void ZevTimerObject::SetEndDate(const std::string& text) {
  if (const auto date = Read(text)) EndDateSet.Raise(endDate_.emplace(*date));
}

std::optional<engine::DateTime> ZevTimerObject::Read(const std::string& text) const {
  const auto date = engine::ParseDate(text, pattern, engine::Culture::Current());
  if (!date) {
    engine::LogWarning("Can't parse \"" + text + "\" date! Use this pattern:\"" + pattern + '"',
                       this);
  }
  return date;
}

// Objects that are switched off here are entered all the same, so a command can switch them on
// later. EnableInScene follows objTransform, which therefore has to be set.
void ZevSceneAPI::WhenCreated() {
  for (const auto& object : objContainer) {
    if (object && isDisableAllOnAwake) object->EnableInScene(false);
    Enter(sceneObjects_, object);
  }
  for (const auto& timer : timerObjContainer) Enter(timerObjects_, timer);
}

// The host is told here and not in WhenCreated, where the names are still being entered.
void ZevSceneAPI::WhenStarted() {
  ZevWebGLBrige::DispatchEngineCustomEvent("OnZevSceneStart", "");
  engine::LogInfo("ZevSceneAPI - Ready to use! Use SetObject/SetStartTimer/SetEndTimer/SetUTC",
                  this);
}

void ZevSceneAPI::SetObject(const std::string& command) {
  Switch(sceneObjects_, &ZevSceneObject::EnableInScene, command);
}
void ZevSceneAPI::SetUTC(const std::string& command) {
  Switch(timerObjects_, &ZevTimerObject::SetUTC, command);
}
void ZevSceneAPI::SetStartTimer(const std::string& command) {
  SetDate(timerObjects_, &ZevTimerObject::SetStartDate, command);
}
void ZevSceneAPI::SetEndTimer(const std::string& command) {
  SetDate(timerObjects_, &ZevTimerObject::SetEndDate, command);
}

void WaterPointsAPI::WhenStarted() {
  ZevWebGLBrige::DispatchEngineCustomEvent("OnWaterPointsAPI", "");
  engine::LogInfo("OnWaterPointsAPI Ready!", this);
}

void WaterPointsAPI::ForceWaterPoints(const std::string& flag) {
  RaiseFlag(OnForceWaterPoints, flag);
}
void WaterPointsAPI::SetTimerUse(const std::string& flag) {
  RaiseFlag(OnUseTimer, flag);
}

}  // namespace zevrin::content::scripting
