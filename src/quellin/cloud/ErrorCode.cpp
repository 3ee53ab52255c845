/*
 * Turns what the cloud answers into a code, and a code into its name or a message. The enum and
 * the table here are made from the same list by the CODE macro, so an entry added there reaches
 * both.
 */
#include "quellin/cloud/ErrorCode.h"

#include <algorithm>

#include "engine/text/Numbers.h"
#include "quellin/foundation/RuntimeSettings.h"

namespace quellin::cloud {
namespace {

// Marks the entry whose message is put together at run time. MessageOf() compares the texts, so
// the list has to use exactly these words.
constexpr std::string_view kSchemaNotFound = "a schema that the cloud does not have";

struct Entry {
  ErrorCode code;
  std::string_view name, wireName, text;
};

constexpr Entry kEntries[] = {
#define CODE(name, number, wireName, text) {ErrorCode::name, #name, wireName, text},
#include "quellin/cloud/ErrorCodes.inc"
#undef CODE
};

const Entry* Find(ErrorCode code) {
  const auto* found = std::ranges::find(kEntries, code, &Entry::code);
  return found == std::end(kEntries) ? nullptr : found;
}

std::string SchemaNotFoundText() {
  // The settings may not be loaded; the message then leaves their parts blank. Of the schema id
  // only the first five characters are shown.
  const auto* settings = RuntimeSettings::TryGet();
  return TextOf("Schema ", settings ? settings->schemaID.substr(0, 5) : "",
                " not found for quellin Project ", settings ? settings->projectName : "",
                ". Please check if the latest schema version was uploaded. The baking section of "
                "the quellin Hub can upload schemas automatically: when a player is built, on "
                "entering play mode, or after baking.");
}

}  // namespace

ErrorCode ParseErrorCode(std::string_view text) {
  // Without this, empty text could match an entry that has no wire name.
  if (text.empty()) return ErrorCode::Unknown;
  // Any number is taken, listed or not. An unlisted one keeps its value: ToText() gives its digits
  // and MessageOf() nothing.
  if (const auto number = engine::ParseNumber<int>(text)) return static_cast<ErrorCode>(*number);
  const auto* found = std::ranges::find(kEntries, text, &Entry::wireName);
  return found == std::end(kEntries) ? ErrorCode::Unknown : found->code;
}

std::string ToText(ErrorCode code) {
  const auto* entry = Find(code);
  return entry ? std::string(entry->name) : std::to_string(static_cast<int>(code));
}

std::string MessageOf(ErrorCode code) {
  const auto* entry = Find(code);
  if (!entry) return {};
  return entry->text == kSchemaNotFound ? SchemaNotFoundText() : std::string(entry->text);
}

}  // namespace quellin::cloud
