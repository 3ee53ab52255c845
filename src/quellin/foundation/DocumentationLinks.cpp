/*
 * Builds documentation addresses from a fixed host, the build's version and a path looked up by
 * key. The path table and the enum of keys expand the same .inc list, so a key's number is the
 * index of its path.
 */
#include "quellin/foundation/DocumentationLinks.h"

#include <iterator>
#include <stdexcept>

#include "quellin/foundation/RuntimeSettings.h"

namespace quellin {
namespace {

// The extra first entry takes the place of None and keeps the pages in step with the enum, where
// they start at 1.
constexpr const char* kPaths[] = {
    "",
#define PAGE(key, path) path,
#include "quellin/foundation/DocumentationLinks.inc"
#undef PAGE
};

/// Empty for a build without a version.
std::string VersionBehind(const std::string& separator) {
  // Without settings or version info the separator is dropped too, so no stray slash remains.
  const auto* settings = RuntimeSettings::TryGet();
  return settings && settings->versionInfo ? separator + settings->versionInfo->docsSlug : "";
}

}  // namespace

std::string GetDocsUrl(DocumentationKeys key) {
  const auto number = static_cast<std::size_t>(key);
  // A negative key turns into a huge number in the cast and is caught here as well.
  if (number >= std::size(kPaths)) {
    throw std::invalid_argument(
        TextOf("Key ", number,
               " not registered. Register it in 'DocumentationLinks.documentationLinks'."));
  }
  return "https://docs.quellin.example" + VersionBehind("/v/") + kPaths[number];
}

std::string GetUnpublishedDocsBaseUrl() {
  return "https://unpublished.docs.quellin.example" + VersionBehind("/");
}

std::vector<DocumentationKeys> ActiveKeys() {
  std::vector<DocumentationKeys> keys;
  for (std::size_t number = 1; number < std::size(kPaths); ++number) {
    keys.push_back(static_cast<DocumentationKeys>(number));
  }
  return keys;
}

}  // namespace quellin
