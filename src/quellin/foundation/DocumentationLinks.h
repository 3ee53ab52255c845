#pragma once
#include <string>
#include <vector>

namespace quellin {

/// Pages of the documentation that messages point to.
enum class DocumentationKeys {
  None,
#define PAGE(key, path) key,
#include "quellin/foundation/DocumentationLinks.inc"
#undef PAGE
};

/// A page's address, in the version of the documentation that belongs to this build. None is the
/// first page. Throws for a key that does not exist.
std::string GetDocsUrl(DocumentationKeys key);

/// The first page of the documentation that is still being written.
std::string GetUnpublishedDocsBaseUrl();

/// All that lead to a page of their own.
std::vector<DocumentationKeys> ActiveKeys();

}  // namespace quellin
