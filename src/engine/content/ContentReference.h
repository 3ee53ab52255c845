#pragma once
#include <string>

#include "engine/content/Content.h"
#include "engine/json/JsonForm.h"

namespace engine {

/// Means something of the content by its key, in a scene file a text: "spaces/Park/templates/Tree".
/// It remembers its one load.
class ContentReference {
 public:
  ContentReference() = default;
  explicit ContentReference(std::string key) : key_(std::move(key)) {}

  const std::string& Key() const { return key_; }
  bool IsSet() const { return !key_.empty(); }

  /// Starts the load unless there is one already.
  const ContentLoad<Ref<Object>>& Load() {
    if (!load_.IsValid()) load_ = Content::Load(key_);
    return load_;
  }
  bool HasLoad() const { return load_.IsValid(); }
  void Release() { load_.Release(); }

 private:
  std::string key_;
  ContentLoad<Ref<Object>> load_;
};

template <>
struct JsonForm<ContentReference> {
  static bool Read(JsonReader& reader, const Json& json, ContentReference& reference) {
    std::string key;
    if (!JsonForm<std::string>::Read(reader, json, key)) return false;
    reference = ContentReference(key);
    return true;
  }
  static Json Write(const ContentReference& reference) { return reference.Key(); }
};

}  // namespace engine
