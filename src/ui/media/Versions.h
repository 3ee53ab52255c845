#pragma once
#include <array>
#include <boost/describe/class.hpp>
#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/OrderedMap.h"
#include "engine/math/Shapes.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Component.h"

namespace zevrin::ui::media {

/// Which build this is: the asset "AppInfo".
class AppInfo : public engine::Asset {
 public:
  std::string version;
  std::string Date;

  /// Where no file says otherwise: the program's version, and when it was linked.
  static engine::Asset* OfThisProgram();
};
BOOST_DESCRIBE_STRUCT(AppInfo, (), (version, Date))

/// When a module was built.
class ModuleVerisonInfo : public engine::Asset {
 public:
  std::string Date;
};
BOOST_DESCRIBE_STRUCT(ModuleVerisonInfo, (), (Date))

/// Writes version and date of the build over the screen.
class BuildDateGUI : public engine::Component {
 public:
  engine::Ref<AppInfo> appInfo;  // none: the program's
  /// Pixels from the left and from the top; negative ones from the right and from the bottom.
  engine::Vector2 rectPosition;
  std::string textFormat = "Application.version: {0} build date:{1}";

  /// Whoever wants a fact shown behind that puts it here, under a key of his own.
  static engine::OrderedMap<std::string, std::string>& additionalInfo();

  std::string Text() const;
  engine::Rect Place() const;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Draw();
};
BOOST_DESCRIBE_STRUCT(BuildDateGUI, (), (appInfo, rectPosition, textFormat))

// The document that says which versions have been published.
struct Plathform {
  std::string version;
  std::string linkToApp;
};
BOOST_DESCRIBE_STRUCT(Plathform, (), (version, linkToApp))
struct VersionsData {
  Plathform Android, iOS, MacOS;
};
BOOST_DESCRIBE_STRUCT(VersionsData, (), (Android, iOS, MacOS))
struct AppVersions {
  VersionsData data;
};
BOOST_DESCRIBE_STRUCT(AppVersions, (), (data))

/// Tells when a newer version than the running one has been published for Android.
class VersionsChecker : public engine::Component {
 public:
  using Version = std::array<std::int16_t, 3>;  // major, minor, patch

  engine::Event<std::string> NewVersionAvailable;  // with the link to the store

  /// Takes AppVersions as a text. One that makes no sense tells nothing.
  void CheckVersion(const std::string& json);

  /// "1.2.3", whatever follows a third dot; none for anything else.
  static std::optional<Version> GetVersions(const std::string& version);
  /// Whether the second is newer.
  static bool CompareVersions(const Version& first, const Version& second) {
    return second > first;
  }
};
BOOST_DESCRIBE_STRUCT(VersionsChecker, (), (NewVersionAvailable, CheckVersion))

}  // namespace zevrin::ui::media
