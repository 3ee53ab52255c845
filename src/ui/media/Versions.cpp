/*
 * Draws the build's version and date on the screen, and compares the running version with a
 * published one. BuildDateGUI finds its AppInfo on creation and draws only while enabled; Draw
 * measures and writes the same Text. VersionsChecker reads a JSON document, turns both versions
 * into three numbers, and raises its event only if both can be read and the published one is
 * greater.
 */
#include "ui/media/Versions.h"

#include <filesystem>

#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/platform/Application.h"
#include "engine/platform/Screen.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "engine/ui/Gui.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

AppVersions ReadVersions(const std::string& json) {
  try {
    return FromJson<AppVersions>(ParseJson(json));
  } catch (const std::exception&) {
    // The empty result has no version that GetVersions could read, so a broken document raises no
    // event.
    return {};
  }
}

}  // namespace

// A date in the code would make each build another one.
Asset* AppInfo::OfThisProgram() {
  // On Linux this path links to the running executable, and the time is that of the file it leads
  // to.
  const auto linked = std::filesystem::last_write_time("/proc/self/exe");
  auto* info = new AppInfo;
  info->version = Application::Version();
  info->Date = FormatDate(DateTime(std::chrono::file_clock::to_sys(linked)), "yyyy-MM-dd HH:mm");
  return info;
}

OrderedMap<std::string, std::string>& BuildDateGUI::additionalInfo() {
  // Made at first use and never deleted, so it can still be used while other statics are
  // destroyed.
  static auto* facts = new OrderedMap<std::string, std::string>;
  return *facts;
}

void BuildDateGUI::WhenCreated() {
  if (appInfo) return;
  appInfo = Assets::Load<AppInfo>("AppInfo");
  if (!appInfo) {
    LogError("[BuildDateGUI] appInfo loading error. AppInfo.asset missing from Resources?", this);
    return;
  }
  LogInfo(Format("[BuildDateGUI] appInfo loaded: {0}: {1}, {2}", appInfo->Describe(),
                 appInfo->version, appInfo->Date));
}

void BuildDateGUI::WhenEnabled() {
  Gui::OnDraw().Add(this, &BuildDateGUI::Draw);
}

void BuildDateGUI::WhenDisabled() {
  Gui::OnDraw().Remove(this, &BuildDateGUI::Draw);
}

// Needs appInfo, which may be missing after a failed load; Draw tests it first.
std::string BuildDateGUI::Text() const {
  std::string text = Format(textFormat, Application::Version(), appInfo->Date);
  for (const auto& [key, fact] : additionalInfo()) text += " " + fact;
  return text;
}

Rect BuildDateGUI::Place() const {
  const auto from = [](float position, int screen, float size) {
    // A negative position leaves a gap behind the text: on a screen of 1920, a position of -10 and
    // a text width of 200 give 1710, so the text ends at 1910.
    return position < 0 ? static_cast<float>(screen) + position - size : position;
  };
  const Vector2 size = Gui::TextSize(Text());
  return {from(rectPosition.x, Screen::Width(), size.x),
          from(rectPosition.y, Screen::Height(), size.y), size.x, size.y};
}

void BuildDateGUI::Draw() {
  if (appInfo) Gui::Text(Place(), Text());
}

void VersionsChecker::CheckVersion(const std::string& json) {
  const Plathform android = ReadVersions(json).data.Android;
  const auto current = GetVersions(Application::Version());
  const auto published = GetVersions(android.version);
  // Numbers are compared from the left, so 1.10.0 is newer than 1.9.9, which a comparison of texts
  // would deny.
  if (current && published && CompareVersions(*current, *published)) {
    NewVersionAvailable.Raise(android.linkToApp);
  }
}

std::optional<VersionsChecker::Version> VersionsChecker::GetVersions(const std::string& version) {
  const auto parts = Split(version, ".");
  Version numbers{};
  if (parts.size() < numbers.size()) return std::nullopt;
  for (std::size_t i = 0; i < numbers.size(); ++i) {
    const auto number = ParseNumber<std::int16_t>(parts[i]);
    if (!number) return std::nullopt;
    numbers[i] = *number;
  }
  return numbers;
}

}  // namespace zevrin::ui::media
