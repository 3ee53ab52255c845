/*
 * Keeps the register of theme switches and named objects, and turns commands that come as text
 * into calls on them. Components enter it through RegisterMe and Register. SetTheme then goes
 * through the switches in the order of their registration, while EnableElement looks up one object
 * by name. Both leave it to ReadSwitch to say what is on or off, and change nothing when it gives
 * none. The host page is told of the creation and of the start by events.
 */
#include "content/scripting/WinterThemeAPI.h"

#include <algorithm>

#include "content/scripting/Commands.h"
#include "engine/core/Guard.h"
#include "engine/text/Texts.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::content::scripting {

using engine::LogInfo;
using session::ZevWebGLBrige;

constexpr char kApi[] = "WinterThemeAPI";

void AbstractRegistrable::RegisterMe() {
  if (registerSelf && WinterThemeAPI::Instance) WinterThemeAPI::Instance->Register(*this);
}

std::string ZevSceneObject::APIName() const {
  // Lower case because EnableElement lowers its text before the search: "Lamp,1" finds an object
  // whose apiName is "LAMP".
  return engine::ToLower(apiName);
}

void WinterThemeAPI::WhenCreated() {
  if (Instance) {
    engine::Destroy(&Owner());
  } else {
    Instance = this;
  }
  ZevWebGLBrige::DispatchEngineCustomEvent("OnWinterAwake", "");
  LogInfo("WinterThemeAPI Ready! OnWinterAwake", this);
}

void WinterThemeAPI::WhenStarted() {
  ZevWebGLBrige::DispatchEngineCustomEvent("OnWinterStart", "");
  LogInfo("WinterThemeAPI: OnWinterStart", this);
}

void WinterThemeAPI::Register(IRegistrable& registrable) {
  if (auto* object = dynamic_cast<ZevSceneObject*>(&registrable)) {
    auto& known = registeredSceneObjects_[object->APIName()];
    // The first living object keeps a name, and a second one is passed over without a word. An
    // entry that refers to nothing, new or left behind, is filled.
    if (known) return;
    known = object;
    LogInfo("WinterThemeAPI: New ZevSceneObject Registered! APIName: " + object->APIName(), this);
    return;
  }
  // Whatever is no ZevSceneObject has to be an IThemeSwitch, since a failed cast to a reference
  // throws std::bad_cast.
  const engine::Ref<IThemeSwitch> added = &dynamic_cast<IThemeSwitch&>(registrable);
  if (std::ranges::count(registeredSwitches_, added) > 0) return;
  registeredSwitches_.push_back(added);
  const auto& owner = dynamic_cast<Component&>(registrable).Owner();
  LogInfo("WinterThemeAPI: New IThemeSwitch Registered! " + owner.name, this);
}

void WinterThemeAPI::SetTheme(const std::string& text) {
  const auto on = ReadSwitch(kApi, text, Quote::Text);
  if (!on) return;
  isThemeEnabled = *on;
  // What a switch activates may register more of them.
  for (std::size_t i = 0; i < registeredSwitches_.size(); ++i) {
    // Taken by index because Register may grow the vector, which can make iterators invalid. The
    // size is read in each round, so switches added meanwhile get their turn too.
    if (IThemeSwitch* each = registeredSwitches_[i].Get()) {
      engine::Guarded("ToTheme", dynamic_cast<Object*>(each), [&] { each->ToTheme(*on); });
    }
  }
  if (winterThemeObjsHolder) winterThemeObjsHolder->Owner().SetActive(*on);
}

void WinterThemeAPI::EnableElement(const std::string& text) {
  const auto parts = engine::Split(engine::ToLower(text), ",");
  // A name with a comma cannot be reached: "a,b,1" makes three parts and ends here.
  if (parts.size() != 2) {
    return engine::LogError(
        R"(WinterThemeAPI: EnableElement parameters must be this type "[objectName],[0 or 1]"!)",
        this);
  }
  const auto found = registeredSceneObjects_.find(parts[0]);
  // A name whose object is gone is treated like one that was never registered.
  if (found == registeredSceneObjects_.end() || !found->second) {
    return engine::LogWarning(NoSuchObject(kApi, parts[0]), this);
  }
  if (const auto on = ReadSwitch(kApi, parts[1], Quote::Number)) found->second->EnableInScene(*on);
}

}  // namespace zevrin::content::scripting
