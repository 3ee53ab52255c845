/*
 * Finds the known name closest to a mistyped one and words a hint from it. NearestName compares in
 * lower case and keeps the candidate with the fewest edits; DidYouMean falls back to listing the
 * names when there is none. The count of guesses is shared by all calls, so after 200 of them
 * NearestName returns nothing until GuessAnew sets it back.
 */
#include "engine/text/NearestName.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "engine/text/Texts.h"

namespace engine {
namespace {

// Files come from strangers, and the work grows with the name and with how many are wrong.
constexpr std::size_t kLongestName = 80;
constexpr int kMostGuesses = 200;
int guesses = 0;

/// How many letters must be changed, put in or left out.
std::size_t LettersBetween(std::string_view a, std::string_view b) {
  // One row of the edit-distance table is enough: row[j] is the distance from the letters of a
  // read so far to the first j of b, and diagonal saves the value just overwritten.
  std::vector<std::size_t> row(b.size() + 1);
  std::iota(row.begin(), row.end(), std::size_t{0});
  for (std::size_t i = 0; i < a.size(); ++i) {
    std::size_t diagonal = std::exchange(row[0], i + 1);
    for (std::size_t j = 0; j < b.size(); ++j) {
      const std::size_t changed = diagonal + (a[i] != b[j]);
      diagonal = row[j + 1];
      row[j + 1] = std::min({changed, diagonal + 1, row[j] + 1});
    }
  }
  return row.back();
}

}  // namespace

void GuessAnew() {
  guesses = 0;
}

std::string NearestName(std::string_view written, const std::vector<std::string>& names) {
  if (written.empty() || written.size() > kLongestName || ++guesses > kMostGuesses) return {};
  const std::string wanted = ToLower(written);
  std::string nearest;
  // The bound is exclusive: 4 letters allow one edit, 12 allow three. As it shrinks to the best so
  // far, the first of equally near names wins.
  std::size_t least = 1 + std::max<std::size_t>(1, wanted.size() / 4);
  for (const auto& name : names) {
    const std::string candidate = ToLower(name);
    const bool goesOn = wanted.size() >= 4 && candidate.starts_with(wanted);
    // A longer name that begins with what was written counts as one edit, however much follows:
    // "lamp" is as near to "lampshade" as to "lamps".
    const std::size_t letters = goesOn ? candidate != wanted : LettersBetween(wanted, candidate);
    if (letters >= least) continue;
    least = letters;
    nearest = name;
  }
  return nearest;
}

std::string DidYouMean(std::string_view written, const std::vector<std::string>& names) {
  constexpr std::size_t kFew = 12;
  const std::string nearest = NearestName(written, names);
  if (!nearest.empty()) return " (did you mean " + nearest + "?)";
  return names.empty() || names.size() > kFew ? "" : " (there are " + Join(names, ", ") + ")";
}

}  // namespace engine
