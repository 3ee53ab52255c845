/*
 * Turns an object and a member's name into a value, a call or an event, and reads and writes such
 * pairs as JSON. Described members are used directly only where MayChangeByName() agrees; the rest
 * goes through Types::Call().
 */
#include "engine/scene/MemberReference.h"

#include <stdexcept>

#include "engine/scene/Rights.h"

namespace engine {
namespace {

const MemberOfType* MemberOf(const Object& object, const std::string& name) {
  const Type* type = MayChangeByName(object) ? Types::Of(object) : nullptr;
  return type ? type->FindMember(name) : nullptr;
}

}  // namespace

Value MemberReference::Get() const {
  Object& object = *target;
  const MemberOfType* member = MemberOf(object, name);
  // Methods, members that can't be read and objects that MemberOf() refuses all end in the call
  // below.
  if (member && member->get) return member->get(object);
  const Hold memory(&object);
  return Types::Call(object, name, {});
}

void MemberReference::Set(const Value& value) const {
  Object& object = *target;
  const Hold memory(&object);
  Types::Call(object, name, {value});
}

void* MemberReference::FindEvent(std::type_index kind) const {
  Object& object = *target;
  const MemberOfType* member = MemberOf(object, name);
  // GetEvent() casts the untyped pointer, so only exactly the same event type may pass.
  if (member && member->event && member->type == kind) return member->event(object);
  throw std::invalid_argument(object.Describe() + " has no event " + name + " of this kind");
}

bool JsonForm<MemberReference>::Read(JsonReader& reader, const Json& json,
                                     MemberReference& reference) {
  if (json.IsNull()) {
    reference = {};
    return true;
  }
  auto* scene = dynamic_cast<SceneReader*>(&reader);
  if (!scene || !json.IsObject()) return reader.Problem("expected a member of an object");
  const std::string name = json["member"].Text(), on = json["on"].Text();
  // An empty "on" accepts the first fit of any registered type; "Timer" accepts only that type. If
  // nothing fits, the reference keeps its old value.
  Object* target = scene->FindTarget(json["of"].Text(), [&](const Object& object) {
    const Type* type = Types::Of(object);
    return type && (on.empty() || type->name == on) &&
           (type->FindMember(name) || Types::Has(object, name));
  });
  if (target) reference = {target, name};
  return target != nullptr;
}

Json JsonForm<MemberReference>::Write(const MemberReference& reference) {
  return Json::Object{{"of", Value(reference.target).ToText()}, {"member", reference.name}};
}

}  // namespace engine
