#include "ui/AppUIHelper.h"

#include "engine/platform/Preferences.h"
#include "engine/text/Enumeration.h"

namespace zevrin::ui {

std::string AppUIHelper::GetLocaleByEnum() {
  const auto names = engine::EnumNames<LanguageLocales>();
  const auto chosen = static_cast<std::size_t>(engine::Preferences::Int("LocalKey"));
  return chosen < names.size() ? names[chosen].name : "";
}

}  // namespace zevrin::ui
