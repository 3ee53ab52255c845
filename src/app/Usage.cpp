/*
 * Checks what the program was started with and builds the arguments for another start.
 * CheckCommandLine goes by the table of options, CheckSpace by the server's list of spaces and,
 * for a scene in one of them, by that space's catalog. Both throw what the person should read. A
 * list or catalog that can't be had refuses nothing. CheckCommandLine and StartWithoutPlace ask
 * the same IsFirstLink, so that they agree on whether the first argument is a link or an option.
 */
#include "app/Usage.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/WorldAddress.h"
#include "content/AddressableCatalogLoader.h"
#include "content/GetSpaceAlias.h"
#include "engine/content/ContentCatalog.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Device.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Options.h"
#include "engine/scene/Asset.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/LogLevels.h"
#include "session/BaseZevApiRequest.h"
#include "session/ReadAnswer.h"

namespace zevrin::app {

using engine::CommandLine, engine::Option, engine::UsageError;

namespace {

bool IsLength(const std::string& text) {
  // Zero will do. Infinity would pass the comparison, hence isfinite.
  const auto seconds = engine::ParseNumber<double>(text);
  return seconds && std::isfinite(*seconds) && *seconds >= 0;
}

bool IsPlatform(const std::string& text) {
  return std::ranges::any_of(engine::EnumNames<engine::Platform>(),
                             [&](const auto& platform) { return text == platform.name; });
}

bool IsLink(const std::string& text) {
  return text.find("://") != text.npos;
}

bool IsLogLevel(const std::string& text) {
  return quellin::ParseLogLevel(text).has_value();
}

std::vector<Option> Options() {
  return {{"--services", "a file"},
          {"--server", "a machine, as in 192.168.1.5 or 192.168.1.5:64010", WorldAddress::IsServer},
          {"--space", "the name of a space"},
          {"--seconds", "a number of seconds", IsLength},
          {"--picture", "a file"},
          {"--headless"},
          {"--alone"},
          {"--log"},
          {"--platform", "Android, Ios, Headset or Desktop", IsPlatform},
          {"--record", "a file"},
          {"--microphone", "a file"},
          {"--camera", "a file"},
          {"--link", "a link, as in zevrin://room?Rooftop", IsLink},
          {"--control", "a path"},
          {"--development"},
          {"--visitor", "a name"},
          {"--for", "a process", Option::WholeNumber(1, std::numeric_limits<int>::max())},
          {"--said", "a number of lines", Option::WholeNumber(0, std::numeric_limits<int>::max())},
          {"--left", "a scene"},
          {"--dev-blockudp"},
          {"--quellin-log-file-path", "a file"},
          {"--quellin-file-log-level", "Trace, Debug, Info, Warning or Error", IsLogLevel},
          {"--quellin-"}};
}

/// The first argument may be a link: "zevrin://room?Rooftop", or "--room=Rooftop".
bool IsFirstLink(const std::string& argument) {
  // For "--room=Rooftop" type is 2 and sign is 6, which cuts out "room". Without a dash in front
  // only "://" makes a link.
  const auto type = argument.find_first_not_of('-'), sign = argument.find('=');
  if (type == 0 && IsLink(argument)) return true;
  if (type == 0 || sign == argument.npos) return false;
  // An option such as "--space=Hall" gets here as well; only the link types in this template tell
  // the two apart.
  const auto links = engine::Assets::ReadJson(engine::Assets::FindFile("templates/Links", ".json"));
  return std::ranges::any_of(links["objects"][0]["children"].Items(), [&](const auto& handler) {
    return handler["components"][0]["linkType"].Text() == argument.substr(type, sign - type);
  });
}

void Await(engine::WebRequest& request) {
  // Holds for each request by itself, and the caller stands still meanwhile. CheckSpace may send
  // two: for the list, then for a catalog.
  constexpr double kPatience = 5;  // seconds
  request.SetTimeout(kPatience);
  request.Send();
  request.Await();
}

/// Which scenes a space has, only its catalog tells.
std::vector<std::string> ScenesIn(const std::string& catalog) {
  engine::WebRequest request("GET", content::AddressableCatalogLoader::AddressOf(catalog));
  Await(request);
  // An empty answer means unknown, not that there are no scenes: CheckScene lets the place pass
  // then.
  if (request.Result() != engine::WebResult::Success) return {};
  std::vector<std::string> scenes;
  try {
    const auto content = engine::ContentCatalog::Read(request.Body(), "");
    for (const auto& location : content.Locations()) {
      if (location.kind == engine::ContentKind::Scene) scenes.push_back(location.key);
    }
  } catch (const std::exception&) {  // who opens the space says what is wrong with it
  }
  return scenes;
}

void CheckScene(const std::string& scene, const std::string& space, const std::string& catalog) {
  const auto scenes = ScenesIn(catalog);
  if (scenes.empty() || std::ranges::find(scenes, scene) != scenes.end()) return;
  throw UsageError("The space " + space + " has no scene " + scene + ", only " +
                   engine::Join(scenes, ", ") + '.');
}

}  // namespace

void CheckCommandLine() {
  const auto all = CommandLine::All();
  // The first is the program itself. A link after it is no option, so the check starts behind it.
  const int skipped = all.size() > 1 && IsFirstLink(all[1]) ? 2 : 1;
  engine::CheckOptions({all.begin() + skipped, all.end()}, Options());
  if (CommandLine::Value("--services") && CommandLine::Value("--server")) {
    throw UsageError("--services and --server each name a world; choose one.");
  }
}

std::vector<std::string> StartWithoutPlace() {
  auto all = CommandLine::All();
  all[0] = engine::Folders::Program() + "/zevrin";
  if (all.size() > 1 && IsFirstLink(all[1])) all.erase(all.begin() + 1);
  for (const std::string option : {"--space", "--link"}) {
    // Needs arguments that CheckCommandLine has let through: "--space Hall" goes as two of them,
    // so a value has to follow, "--space=Hall" as one.
    const auto at = std::ranges::find_if(all, [&](const std::string& argument) {
      return argument == option || argument.starts_with(option + '=');
    });
    if (at != all.end()) all.erase(at, at + (*at == option ? 2 : 1));
  }
  return all;
}

void CheckSpace(const std::string& place) {
  // A scene among the program's own files needs no server.
  if (!engine::Assets::FindFile("scenes/" + place, ".json").empty()) return;
  engine::WebRequest request("GET", session::ApiUrl(content::GetSpaceAlias::kPath));
  session::AddLanguage(request);
  Await(request);
  const auto list = session::ReadAnswer<content::SpaceAliaseResponse>(request);
  if (!list || list->data.empty()) return;

  const auto find = [&](const std::string& name) {
    return std::ranges::find_if(list->data, [&](const auto& listed) {
      // The name counts as typed or in small letters: "Hall" finds "Hall" or "hall", but "hall"
      // doesn't find "Hall".
      return listed.engine_name == name || listed.engine_name == engine::ToLower(name);
    });
  };
  // The whole place comes first, as a listed name may have a slash in it. Only then is it split at
  // the first one: "Hall/Cellar" gives the space "Hall" and the scene "Cellar".
  if (find(place) != list->data.end()) return;
  // Without a slash, find gives npos; the smaller number then makes the whole place the space.
  const auto cut = std::min(place.find('/'), place.size());
  const std::string space = place.substr(0, cut);
  const auto listed = find(space);
  if (listed == list->data.end()) {
    std::vector<std::string> names;
    for (const auto& known : list->data) names.push_back(known.engine_name);
    throw UsageError("There is no space " + space + ", only " + engine::Join(names, ", ") + '.');
  }
  // Here the place has a slash for certain: without one, space equals place, and the search that
  // failed for the one has failed for the other and thrown. So cut + 1 is at most the length of
  // the place.
  CheckScene(place.substr(cut + 1), space, listed->module_link);
}

}  // namespace zevrin::app
