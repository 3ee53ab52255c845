/*
 * Ties a replicated member to the component that has it, and tells when the member is predicted
 * and when it is due for sampling. The constructor resolves the component and completes the
 * settings, on which the later questions rely.
 */
#include "quellin/bindings/Binding.h"

#include <stdexcept>

#include "engine/scene/Types.h"
#include "quellin/bindings/Descriptor.h"

namespace quellin::bindings {

using interpolation::InterpolationSettings;

engine::Component& BoundComponent(const BindingSettings& settings, ComponentFinder find,
                                  std::string_view member) {
  engine::Component& given = *settings.engineComponent;
  if (engine::Component* found = find(given)) return *found;
  throw std::invalid_argument(TextOf(given.Describe(), " has no ", member, " to replicate"));
}

Binding::Binding(const BindingParts& parts)
    : object_(parts.object),
      name_(parts.member.name),
      settings(parts.settings),
      make_(parts.member.make),
      field_(parts.field) {
  // The component given may be just a neighbour of the one meant. If none is found this throws,
  // and no binding comes into being.
  settings.engineComponent = &BoundComponent(settings, parts.member.find, name_);
  if (!settings.interpolationSettings) {
    settings.interpolationSettings = &InterpolationSettings::Empty();
  }
  isInterpolated_ = !settings.interpolationSettings->IsInterpolationNone();
  settings.archetypeData.Complete(parts.member.type, parts.member.range);
}

std::string Binding::FullName() const {
  const engine::Component* component = settings.engineComponent.Get();
  if (!component) return std::string(name_);
  return TextOf(engine::FullNameOf(typeid(*component)), ".", name_);
}

bool Binding::IsFor(const Descriptor& member, engine::Component& component) const {
  return name_ == member.name && make_ == member.make && IsValid() &&
         settings.engineComponent == member.find(component);
}

bool Binding::IsCurrentlyPredicted() const {
  switch (settings.predictionMode) {
    case PredictionMode::Never:
      return false;
    case PredictionMode::Always:
      return true;
    case PredictionMode::InputAuthority:
      return object_.HasInputAuthority();
  }
  throw std::out_of_range("There is no such prediction mode");
}

bool Binding::IsReadyToSample(double time) {
  const double interval = 1 / settings.archetypeData.sampleRate;
  // At a rate of 10 the next time is never more than 0.1 ahead, unless the clock went back: with 5
  // due at time 0.2, a sample is taken and 0.3 is next.
  const bool clockStartedAnew = nextSampleTime_ > time + interval;
  if (nextSampleTime_ > time && !clockStartedAnew) return false;
  nextSampleTime_ += interval;
  // Due at 1.0 and asked at 1.03, the next is 1.1, which keeps the beat. Asked at 1.25, the missed
  // samples are dropped and the next is 1.35.
  if (nextSampleTime_ < time || clockStartedAnew) nextSampleTime_ = time + interval;
  return true;
}

}  // namespace quellin::bindings
