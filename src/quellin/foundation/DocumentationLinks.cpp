#include "quellin/foundation/DocumentationLinks.h"

#include <iterator>
#include <stdexcept>

#include "quellin/foundation/RuntimeSettings.h"

namespace quellin {
namespace {

constexpr const char* kPaths[] = {
    "",
#define PAGE(key, path) path,
#include "quellin/foundation/DocumentationLinks.inc"
#undef PAGE
};

}  // namespace

std::string GetDocsUrl(DocumentationKeys key) {
  const auto number = static_cast<std::size_t>(key);
  if (number >= std::size(kPaths)) {
    throw std::invalid_argument(
        TextOf("Key ", number,
               " not registered. Register it in 'DocumentationLinks.documentationLinks'."));
  }
  std::string url = "https://docs.quellin.example";
  const auto* settings = RuntimeSettings::TryGet();
  if (settings && settings->versionInfo) url += "/v/" + settings->versionInfo->docsSlug;
  return url + kPaths[number];
}

}  // namespace quellin
