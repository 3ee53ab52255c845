/*
 * Remembers for the rest of the run which types count as known engine types and which fields a
 * record type has by name. One table holds both; it is made at the first call that needs it and
 * begins with the fields of vectors, quaternions and colours. Registrations add to it, and lookups
 * answer false or null for what was not entered.
 */
#include <map>
#include <set>

#include "content/objects/Reflection.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::content::objects {
namespace {

using namespace engine;

struct Known {
  std::set<std::type_index> types{typeid(Quaternion), typeid(Vector2), typeid(Vector3),
                                  typeid(Vector4),    typeid(Color),   typeid(Color32),
                                  typeid(Matrix4x4),  typeid(Rect),    typeid(Bounds),
                                  typeid(Ray),        typeid(Ray2D)};
  std::map<std::type_index, std::map<std::string, Member>> fields;
};

template <class Record, class Field, class... More>
void RegisterFields(std::initializer_list<const char*> names, Field Record::*first, More... more) {
  // Names and members are paired by position, so there must be a name for each member. The braced
  // list also demands that the members share one record and one field type.
  const auto* name = names.begin();
  for (auto field : {first, more...}) TypeRegistry::RegisterField(*name++, field);
}

void RegisterEngineValues() {
  RegisterFields({"x", "y"}, &Vector2::x, &Vector2::y);
  RegisterFields({"x", "y", "z"}, &Vector3::x, &Vector3::y, &Vector3::z);
  RegisterFields({"x", "y", "z", "w"}, &Vector4::x, &Vector4::y, &Vector4::z, &Vector4::w);
  RegisterFields({"x", "y", "z", "w"}, &Quaternion::x, &Quaternion::y, &Quaternion::z,
                 &Quaternion::w);
  RegisterFields({"r", "g", "b", "a"}, &Color::r, &Color::g, &Color::b, &Color::a);
}

Known& Shared() {
  static Known* known = nullptr;
  // The pointer is set before the fields are registered, because that registration comes back here
  // through TypeRegistry and must find the table.
  if (!known) {
    known = new Known;
    RegisterEngineValues();
  }
  return *known;
}

}  // namespace

void TypeRegistry::RegisterKnownType(std::type_index type) {
  Shared().types.insert(type);
}
bool TypeRegistry::IsKnownEngineType(std::type_index type) {
  return Shared().types.contains(type);
}

void TypeRegistry::Enter(std::type_index record, Member field) {
  // A second field of the same name replaces the first. Map nodes stay where they are, so a
  // pointer from FindField survives later entries.
  Shared().fields[record].insert_or_assign(field.name, field);
}
bool TypeRegistry::HasFields(std::type_index record) {
  return Shared().fields.contains(record);
}
const Member* TypeRegistry::FindField(std::type_index record, const std::string& name) {
  if (!HasFields(record)) return nullptr;
  const auto& fields = Shared().fields.at(record);
  const auto found = fields.find(name);
  return found == fields.end() ? nullptr : &found->second;
}

}  // namespace zevrin::content::objects
