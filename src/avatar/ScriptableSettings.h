#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneReader.h"
#include "engine/scene/SharedReference.h"

namespace zevrin::avatar {

struct NamedSetting {
  std::string name;
  engine::Ref<engine::Asset> value;
};
BOOST_DESCRIBE_STRUCT(NamedSetting, (), (name, value))

/// Shared variables by name, in an order.
class ScriptableSettings : public engine::Asset {
 public:
  std::vector<NamedSetting> settings;

  /// The first of that name, or none.
  engine::Asset* TryGetSettingObject(std::string_view settingName) const {
    const auto found = std::ranges::find(settings, settingName, &NamedSetting::name);
    return found == settings.end() ? nullptr : found->value.Get();
  }
};
BOOST_DESCRIBE_STRUCT(ScriptableSettings, (), (settings))

/// The choices that make a character, for those who create one.
class ScriptableCharacterSet : public engine::Asset {
 public:
  std::vector<engine::IntReference> characterSet;
};
BOOST_DESCRIBE_STRUCT(ScriptableCharacterSet, (), (characterSet))

}  // namespace zevrin::avatar
