#pragma once
#include <string>

// For tools that record overrides: from the names under which an editor stores members to those
// that PrefabOverrides looks for.

namespace zevrin::content::objects {

/// "points.Array.data[2]" is "points.[2]", and "points.Array.size" is "points.size".
std::string SanitizePropertyPath(const std::string& path);
/// "m_IsActive" is "active". Most names stay.
std::string ConvertMemberName(const std::string& name);
/// That for each step of a path, and "m_Color.r" is "color.r".
std::string ConvertMemberNameToLowerCase(const std::string& path);
/// By the rule that goes for a type. Empty for a member that is not to be recorded.
std::string ConvertMemberNameForType(const std::string& name, const std::string& objectType);

}  // namespace zevrin::content::objects
