/*
 * Writes a given value, or another member's value, to the member that a reference names. An
 * unassigned reference leads to a warning and no write.
 */
#include "ui/utility/MemberBehaviours.h"

namespace zevrin::ui::utility {

using engine::LogWarning;

void ExposedMemberSetter::Set(const engine::Value& value) {
  if (!member.IsAssigned()) return LogWarning("[ExposedMemberSetter] Member not assigned", this);
  member.Set(value);
}

void StringFieldSetter::SetStringField(const std::string& value) {
  if (!memberToSet.IsAssigned())
    return LogWarning("[StringFieldSetter] Member to set is not assigned.", this);
  memberToSet.Set(value);
}

void StringFieldLoader::LoadStringField() {
  if (!memberToGet.IsAssigned() || !memberToSet.IsAssigned()) {
    return LogWarning("[StringFieldLoader] Member to get or set is not assigned.", this);
  }
  // Converted before it is set, so the target is handed a text whatever the source's type.
  memberToSet.Set(memberToGet.Get().ToText());
}

}  // namespace zevrin::ui::utility
