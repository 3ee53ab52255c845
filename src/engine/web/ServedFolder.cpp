/*
 * Turns a route's last wildcard into a file of the folder and answers with all of it or one range.
 * The call operator lets Find() resolve the name, reads the size from a FilePart and asks
 * AskedRange() which octets are wanted. The same part is then narrowed and handed to the response.
 */
#include "engine/web/ServedFolder.h"

#include <charconv>
#include <optional>

#include "engine/web/FilePart.h"

namespace engine {
namespace {

struct Range {
  std::uint64_t first, last;
};

// The whole text must be a number that fits 64 bits; "", "12x" and an overflow give none.
std::optional<std::uint64_t> Number(std::string_view text) {
  std::uint64_t number;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return {};
  return number;
}

// Of a header like "bytes=0-99", "bytes=100-" or "bytes=-50". None when all is wanted; it can lie
// behind the end.
std::optional<Range> AskedRange(std::string_view header, std::uint64_t size) {
  constexpr std::string_view kUnit = "bytes=";
  const auto dash = header.find('-');
  if (!header.starts_with(kUnit) || dash == header.npos) return {};
  const auto first = Number(header.substr(kUnit.size(), dash - kUnit.size()));
  const auto last = Number(header.substr(dash + 1));
  // With 1000 octets "bytes=100-" becomes 100 to 999. "bytes=2000-" becomes 2000 to 999, and first
  // behind last is how the caller knows that nothing can be sent.
  if (first) return Range{*first, std::min(last.value_or(size), size - 1)};
  // With 1000 octets "bytes=-50" becomes 950 to 999, and "bytes=-5000" the whole file.
  if (last && dash == kUnit.size()) return Range{size - std::min(*last, size), size - 1};
  return {};
}

}  // namespace

ServedFolder::ServedFolder(const std::filesystem::path& folder)
    : folder_(std::filesystem::weakly_canonical(folder)) {}

std::optional<std::filesystem::path> ServedFolder::Find(const std::filesystem::path& name) const {
  // With links and ".." resolved, the file must still lie in the folder.
  std::error_code error;
  const auto file = std::filesystem::weakly_canonical(folder_ / name, error);
  // Compares name by name, not letter by letter, so "/assets2/a" doesn't count as inside
  // "/assets".
  const auto inside = std::mismatch(folder_.begin(), folder_.end(), file.begin(), file.end());
  const bool isInside = !error && inside.first == folder_.end();
  if (!isInside || !std::filesystem::is_regular_file(file, error)) return {};
  return file;
}

HttpResponse ServedFolder::operator()(const HttpRequest& request) const {
  const auto file = request.wildcards.empty() ? std::nullopt : Find(request.wildcards.back());
  if (!file) return 404;
  const auto part = std::make_shared<FilePart>(*file);
  const auto size = part->Size();
  // Must come before AskedRange(), whose size - 1 would wrap around at zero.
  if (size == 0) return {};
  const auto range = AskedRange(request.headers.Get("Range"), size);
  if (!range) {
    HttpResponse response(200, part);
    response.headers.Set("Accept-Ranges", "bytes");
    return response;
  }
  HttpResponse response = 416;
  auto answered = "*/" + std::to_string(size);
  if (range->first <= range->last) {
    // The last octet belongs to the range, hence the 1: 0 to 99 are 100 octets.
    part->Narrow(range->first, range->last + 1 - range->first);
    response = HttpResponse(206, part);
    answered = std::to_string(range->first) + '-' + std::to_string(range->last) + '/' +
               std::to_string(size);
  }
  response.headers.Set("Content-Range", "bytes " + answered);
  return response;
}

}  // namespace engine
