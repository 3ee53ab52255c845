/*
 * Searches outward from a scene's own key for sync configs. Find keeps a stack of keys still to
 * read; Read adds the file's config, if it is one, and Follow hands each text in the file to
 * FollowText, which stacks the keys not met before. The set of seen keys ends the search even when
 * files name each other in a circle.
 */
#include "quellin/sync/NamedConfigs.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/json/Json.h"
#include "engine/scene/Opening.h"

namespace quellin::sync {
namespace {

using engine::Assets, engine::Json;

/// Reads file after file. In each, any text may be the key of a further one.
class NamedConfigs {
 public:
  // seen_ copies the key from unread_, so unread_ must stay declared before it.
  explicit NamedConfigs(std::string key) : unread_{std::move(key)}, seen_{unread_.front()} {}

  std::vector<engine::Ref<QuellinSyncConfig>> Find() {
    while (!unread_.empty()) {
      const std::string key = std::move(unread_.back());
      unread_.pop_back();
      const auto file = Assets::FindFile(key, ".json");
      if (!file.empty()) engine::Guarded(key, nullptr, [&] { Read(key, Assets::ReadJson(file)); });
    }
    return std::move(found_);
  }

 private:
  void Read(const std::string& key, const Json& file) {
    if (file["type"].Text() == "QuellinSyncConfig") Add(Assets::Load<QuellinSyncConfig>(key));
    Follow(file);
  }

  void Add(QuellinSyncConfig* config) {
    if (!config) return;
    const auto same = std::ranges::find(found_, config->GetNetworkAssetId(),
                                        [](const auto& each) { return each->GetNetworkAssetId(); });
    // Two configs with one network id could not be told apart, so the first one found stays and
    // the later one is only logged. In the message below, same is dereferenced only when the id
    // isn't empty, and then it does point at a config.
    if (!config->id.empty() && same == found_.end()) return found_.push_back(config);
    engine::LogWarning("Others can't see what is made by " + config->name + ": its id is " +
                       (config->id.empty() ? "missing" : "that of " + (*same)->name));
  }

  void Follow(const Json& json) {
    if (const auto* text = json.As<std::string>()) return FollowText(*text);
    for (const Json& item : json.Items()) Follow(item);
    for (const auto& member : json.Members()) Follow(member.value);
  }

  /// "templates/Lamp" and "@spaces/Park/quellin/Lamp", but also "Stage/Lamp", which is no file.
  void FollowText(std::string_view text) {
    // "@spaces/Park/Lamp#3" becomes "spaces/Park/Lamp", and "Lamp" is dropped for want of a slash.
    // A key without a file is sorted out later, in Find.
    if (text.find('/') == text.npos) return;
    if (text.starts_with('@')) text.remove_prefix(1);
    std::string key(text.substr(0, text.find('#')));
    if (seen_.insert(key).second) unread_.push_back(std::move(key));
  }

  std::vector<std::string> unread_;
  std::set<std::string> seen_;
  std::vector<engine::Ref<QuellinSyncConfig>> found_;
};

}  // namespace

std::vector<engine::Ref<QuellinSyncConfig>> ConfigsNamedBy(engine::Scene scene) {
  return NamedConfigs(engine::KeyOf(scene)).Find();
}

}  // namespace quellin::sync
