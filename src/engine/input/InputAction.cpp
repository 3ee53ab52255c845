/*
 * Turns changes of controls into the started, performed and canceled events of an action. Enabling
 * builds one source for each control or composite that the bindings find; each change or time step
 * reads a source and then decides which one drives the action, while a PassThrough action skips
 * that choice and reports the source directly. The phase, driver and value are shared by all these
 * steps, and listeners may enable or disable the action in the middle of one. That is why the
 * phase is set before an event is raised and looked at again after it.
 */
#include "engine/input/InputAction.h"

#include <algorithm>
#include <optional>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "engine/core/Visit.h"
#include "engine/input/ActionSource.h"
#include "engine/input/Input.h"
#include "engine/input/InputAsset.h"
#include "engine/loop/Clock.h"
#include "engine/scene/PersonsAct.h"

namespace engine {
namespace {

ActionType TypeOf(const InputActionData& data) {
  if (const auto type = ParseEnum<ActionType>(data.type)) return *type;
  throw std::invalid_argument("the action " + data.name + " has the unknown type " + data.type);
}

}  // namespace

// Keeps references to the map and the action data, which the asset owns and must neither move nor
// change while the action lives.
InputAction::InputAction(InputAsset& asset, const InputMapData& map, const InputActionData& data)
    : asset_(asset),
      map_(map),
      data_(data),
      type_(TypeOf(data)),
      processors_(ReadProcessors(data.processors)) {}

std::vector<const InputBinding*> InputAction::Bindings() const {
  std::vector<const InputBinding*> bindings;
  for (const auto& binding : map_.bindings) {
    if (binding.action == data_.name) bindings.push_back(&binding);
  }
  return bindings;
}

// Overrides are found by the binding's address, so it must be the asset's own binding and not a
// copy. Rebuilding the sources makes the change count at once; a disabled action picks it up when
// it is enabled.
void InputAction::OverrideProcessors(const InputBinding& binding, std::string processors) {
  overrides_[&binding] = std::move(processors);
  WhenDevicesChanged();
}

// What the bindings say about a source, added to it.
InputAction::Source InputAction::SourceOf(const InputBinding& binding, Source source) const {
  const auto found = overrides_.find(&binding);
  source->processors =
      ReadProcessors(found == overrides_.end() ? binding.processors : found->second);
  // The binding's interactions come before the action's. With both empty the text is a lone comma,
  // which has to give an empty list, since Decide() lets only a source without interactions follow
  // its value.
  source->interactions = ReadInteractions(binding.interactions + ',' + data_.interactions);
  source->isButton = type_ == ActionType::Button;
  return source;
}

void InputAction::FindSources() {
  sources_.clear();
  const auto bindings = Bindings();
  for (std::size_t i = 0; i < bindings.size(); ++i) {
    const InputBinding& binding = *bindings[i];
    if (!binding.isComposite) {
      for (const InputControl* control : asset_.FindControls(binding)) {
        sources_.push_back(SourceOf(binding, std::make_shared<ActionSource>(*control)));
      }
      continue;
    }
    std::vector<ActionSource::Role> roles;
    // Moves i over the parts so that they get no sources of their own. With a composite at 0 and
    // parts at 1 to 4, this ends with i at 4 and the outer loop goes on at 5.
    for (; i + 1 < bindings.size() && bindings[i + 1]->isPartOfComposite; ++i) {
      roles.push_back({bindings[i + 1]->name, asset_.FindControls(*bindings[i + 1])});
    }
    if (auto source = ActionSource::Composite(binding.path, roles)) {
      sources_.push_back(SourceOf(binding, std::move(source)));
    }
  }
}

void InputAction::WhenDevicesChanged() {
  if (!IsEnabled()) return;
  FindSources();
  // Goes on with what is held, and ends what was held on a device that has gone.
  if (phase_ != ActionPhase::Waiting) ReadAll();
}

void InputAction::Enable() {
  if (Acting::Now() == Actor::Program) isOnByItself_ = true;
  EnableWithMap();
}

void InputAction::EnableWithMap() {
  if (IsEnabled()) return;
  // Hands over the opposite step; the Ref makes it do nothing if the action has gone by then.
  Visit::Changes(this, [self = Ref(this)] {
    if (self) self->DisableWithMap();
  });
  FindSources();
  // Has to come before ReadAll(): Perform() tells OnStarted only when it sets out from Waiting.
  phase_ = ActionPhase::Waiting;
  if (data_.initialStateCheck) ReadAll();
}

void InputAction::DisableWithMap() {
  if (!isOnByItself_) Disable();
}

void InputAction::Disable() {
  if (Acting::Now() == Actor::Program) isOnByItself_ = false;
  if (!IsEnabled()) return;
  Visit::Changes(this, [self = Ref(this)] {
    if (self) self->EnableWithMap();
  });
  // Cancels while the action still counts as enabled; once the phase is Disabled, Rest() would
  // tell nobody.
  Rest();
  phase_ = ActionPhase::Disabled;
  sources_.clear();
}

void InputAction::ReadAll() {
  for (const auto& source : sources_) source->Read();
  if (type_ != ActionType::PassThrough) return Decide(nullptr);
  Source latest;
  for (const auto& source : sources_) {
    // Of the sources that are held, the one changed last speaks for the action; on a tie, the
    // later in the list.
    const bool isLater = !latest || source->Active().LastChange() >= latest->Active().LastChange();
    if (source->Strength() > 0 && isLater) latest = source;
  }
  if (latest) {
    Pass(latest);
  } else {
    Rest();
  }
}

void InputAction::WhenChanged(const Source& source) {
  // A listener may have changed everything since the control did.
  if (std::ranges::find(sources_, source) == sources_.end()) return;
  source->Read();
  if (type_ == ActionType::PassThrough) return Pass(source);
  // A finished source performs and goes back to Waiting here. Decide() passes over Done sources,
  // and if it then comes to Rest(), no cancel is told after the success. The check keeps a phase
  // that a listener has set to Disabled.
  if (source->Progress() == InputProgress::Done) {
    Take(source);
    Perform();
    if (phase_ == ActionPhase::Performed) phase_ = ActionPhase::Waiting;
  }
  Decide(source);
}

void InputAction::Take(const Source& source) {
  driver_ = source;
  value_ = source->Value();
  for (const auto& process : processors_) value_ = process(value_);
}

void InputAction::Pass(const Source& source) {
  Take(source);
  performed_ = Input::UpdateNumber();
  phase_ = ActionPhase::Performed;
  Tell(OnPerformed, ActionPhase::Performed);
  // A release is told as performed too, with no cancel. Only then does the action go idle, unless
  // a listener has disabled it, whose phase must stay.
  if (source->Strength() > 0 || !IsEnabled()) return;
  phase_ = ActionPhase::Waiting;
  driver_ = nullptr;
}

// The strongest source drives the action; of two that are equal, the one that does so already.
void InputAction::Decide(const Source& changed) {
  Source best;
  for (const auto& source : sources_) {
    const auto progress = source->Progress();
    if (progress == InputProgress::Idle || progress == InputProgress::Done) continue;
    // Starting at -1 lets a source of strength 0 be chosen if it is under way. Of 0.4 and 0.9 the
    // second wins; of two at 0.9 the present driver, or else the first.
    const float strength = source->Strength(), most = best ? best->Strength() : -1;
    if (strength > most || (strength == most && source == driver_)) best = source;
  }
  if (!best) return Rest();
  const InputValue before = value_;
  Take(best);
  if (best->Progress() == InputProgress::Started) {
    if (phase_ != ActionPhase::Waiting) return;
    phase_ = ActionPhase::Started;
    return Tell(OnStarted, phase_);
  }
  const bool follows = type_ == ActionType::Value && best->interactions.empty();
  // The same value from the driver is news again, as with repeated motion. The comparison covers a
  // change of driver: when a source at 0.9 lets go and one at 0.5 takes over, the action performs
  // with the new value although the other source changed.
  const bool isNews = follows && (best == changed || value_ != before);
  if (phase_ != ActionPhase::Performed || isNews) Perform();
}

void InputAction::Perform() {
  if (phase_ == ActionPhase::Waiting) {
    phase_ = ActionPhase::Started;
    Tell(OnStarted, phase_);
    if (phase_ != ActionPhase::Started) return;  // a listener has switched it off
  }
  phase_ = ActionPhase::Performed;
  performed_ = Input::UpdateNumber();
  Tell(OnPerformed, phase_);
}

void InputAction::Rest() {
  const bool wasUnderWay = phase_ == ActionPhase::Started || phase_ == ActionPhase::Performed;
  const Source driver = std::exchange(driver_, nullptr);
  value_ = {};
  if (!wasUnderWay) return;
  phase_ = ActionPhase::Waiting;
  // Tell() reads the kind and the control from the driver, so it must be set during the event,
  // while the value is zero already.
  driver_ = driver;  // its listeners may ask
  Tell(OnCanceled, ActionPhase::Canceled);
  if (phase_ == ActionPhase::Waiting) driver_ = nullptr;
}

void InputAction::Tell(Event<ActionContext>& event, ActionPhase phase) {
  const Hold memory(&asset_);  // and with it this
  const ActionContext context{this, phase, driver_->Kind(), value_};
  const InputControl& control = driver_->Active();
  std::optional<PersonsAct> act;  // to look about is none
  // Only a button that changed in this very update counts as the person's act, not a stick or a
  // step of time.
  const bool isAct = control.Kind() == InputKind::Button && control.HasChanged();
  if (isAct) act.emplace(PersonsAct::Kind::Key);
  Guarded("A listener", this, [&] { event.Raise(context); });
}

void InputAction::StepTime() {
  // Time alone can complete an interaction, so sources that have started are read without any
  // change. The copy keeps them alive if a listener clears the list.
  for (const auto& source : std::vector(sources_)) {
    if (source->Progress() == InputProgress::Started) WhenChanged(source);
  }
}

Vector2 InputAction::ReadMotion() const {
  constexpr double kPerSecond = 60;
  const bool isHeld = driver_ && !driver_->Active().IsMotion();
  // A held stick is scaled by the frame's length: at 1/30 s the factor is 2, so 0.5 gives 1; at
  // 1/120 s it is 0.5. The maximum delta limits the jump after a long frame, and real motion is
  // not scaled at all.
  const double seconds = std::min(Clock::UnscaledDelta(), Clock::MaximumDelta());
  return Read<Vector2>() * (isHeld ? static_cast<float>(kPerSecond * seconds) : 1);
}

bool InputAction::WasPerformed() const {
  return performed_ == Input::UpdateNumber();
}
const InputControl* InputAction::ActiveControl() const {
  return driver_ ? &driver_->Active() : nullptr;
}
std::optional<InputKind> InputAction::ActiveKind() const {
  return driver_ ? std::optional(driver_->Kind()) : std::nullopt;
}

}  // namespace engine
