/*
 * Makes descriptors that replicate a parameter of an animator by its name. Each public function
 * hands a value type with the animator's matching getter and setter to one template, whose
 * descriptor finds the Animator and makes a binding that reads and writes through them.
 */
#include "quellin/bindings/AnimatorBindings.h"

#include "engine/animation/Animator.h"

namespace quellin::bindings {
namespace {

using engine::Animator, engine::NameHash;

// The cast relies on Binding's constructor, which has replaced the given component by the Animator
// that was found.
Animator& AnimatorOf(const Binding& binding) {
  return As<Animator>(*binding.settings.engineComponent);
}

template <class T, T (Animator::*Get)(NameHash) const, void (Animator::*Set)(NameHash, T)>
Descriptor Parameter(std::string_view name) {
  return {name,
          GetSchemaType(T()),
          {},
          FindComponent<Animator>,
          [](const BindingParts& parts) -> std::unique_ptr<Binding> {
            // One table for each value type, living as long as the program. The lambdas capture
            // nothing, since the parameter's name comes from the binding.
            static constexpr MemberAccess<T> kAccess{
                [](const Binding& binding, T& value) {
                  value = (AnimatorOf(binding).*Get)(binding.Name());
                },
                [](const Binding& binding, const T& value) {
                  (AnimatorOf(binding).*Set)(binding.Name(), value);
                },
                nullptr};
            return std::make_unique<ValueBinding<T>>(parts, kAccess);
          }};
}

}  // namespace

Descriptor IntAnimatorParameter(std::string_view name) {
  return Parameter<int, &Animator::GetInteger, &Animator::SetInteger>(name);
}
Descriptor FloatAnimatorParameter(std::string_view name) {
  return Parameter<float, &Animator::GetFloat, &Animator::SetFloat>(name);
}
Descriptor BoolAnimatorParameter(std::string_view name) {
  return Parameter<bool, &Animator::GetBool, &Animator::SetBool>(name);
}

}  // namespace quellin::bindings
