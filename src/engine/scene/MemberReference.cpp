#include "engine/scene/MemberReference.h"

#include <map>
#include <stdexcept>

namespace engine {
namespace {

struct ExposedEvent {
  std::type_index kind;
  void* (*find)(Object&);
};

std::multimap<std::string, ExposedEvent>& ExposedEvents() {
  static auto* events = new std::multimap<std::string, ExposedEvent>;
  return *events;
}

}  // namespace

void detail::ExposeEvent(const char* name, std::type_index kind, void* (*find)(Object&)) {
  ExposedEvents().emplace(name, ExposedEvent{kind, find});
}

Value MemberReference::Get() const {
  Object& object = *target;
  const Type* type = Types::Of(object);
  const MemberOfType* member = type ? type->FindMember(name) : nullptr;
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
  for (auto [at, end] = ExposedEvents().equal_range(name); at != end; ++at) {
    if (void* event = at->second.kind == kind ? at->second.find(object) : nullptr) return event;
  }
  throw std::invalid_argument(object.Describe() + " exposes no event " + name + " of this kind");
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
  Object* target = scene->Find(json["of"].Text(), [&](const Object& object) {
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
