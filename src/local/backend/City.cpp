/*
 * Makes up the plots of a city by arithmetic, the same at each call, so that none need storing.
 * PlotsOf walks a grid of 28 by 22 cells per district, skips what lies outside an ellipse or on a
 * street, and MakePlot derives the rest from the cell and its id. The id also seeds the dice, so a
 * change to the grid's size renumbers plots and deals out their statuses anew.
 */
#include "local/backend/City.h"

#include <cmath>

namespace zevrin::local {

namespace {

// Half of a district, in plots; behind so many of them runs a street.
constexpr int kHalfWidth = 14, kHalfDepth = 11;
constexpr int kBlockWidth = 5, kBlockDepth = 4;

// Each is one more than the index of its name in Tags(), so both must keep the same order.
enum Tag { kWaterfront = 1, kPark, kCorner };

/// Looks like chance, but is the same each time.
int Dice(int seed, int sides) {
  // Unsigned, because the products are meant to wrap around. The result runs from 0 to sides - 1,
  // and sides must not be 0.
  auto mixed = static_cast<unsigned>(seed) * 2654435761u;
  mixed ^= mixed >> 15;
  mixed *= 2246822519u;
  return static_cast<int>((mixed ^ mixed >> 13) % static_cast<unsigned>(sides));
}

int StatusOf(int id) {
  const int dice = Dice(id, 100);
  return dice < 55   ? City::kFree
         : dice < 62 ? City::kBlocked
         : dice < 74 ? City::kBooked
         : dice < 98 ? City::kPaid
                     : City::kPaidConflict;
}

Plot MakePlot(const City::District& district, int column, int row, float fromMiddle) {
  // Row 0 and column 0 of district 1 give 1000 + 11 * 28 + 14 = 1322. The cell's part is at most
  // 615, so districts don't share ids.
  Plot plot{.id = district.id * 1000 + (row + kHalfDepth) * 2 * kHalfWidth + column + kHalfWidth};
  plot.x = district.x + column * 10 + 5;
  plot.y = district.y + row * 10 + 5;
  plot.status_id = StatusOf(plot.id);
  plot.price_zone = fromMiddle < 0.4f ? "A" : fromMiddle < 0.75f ? "B" : "C";
  plot.price = fromMiddle < 0.4f ? 900 : fromMiddle < 0.75f ? 600 : 300;
  plot.sale_percent = plot.price_zone == "C" && Dice(plot.id + 1, 4) == 0 ? 10 : 0;
  plot.price_sale = plot.price - plot.price * static_cast<int>(plot.sale_percent) / 100;
  if (fromMiddle > 0.85f) plot.tags_id.push_back(kWaterfront);
  if (std::abs(column) < 5 && row > 4) plot.tags_id.push_back(kPark);
  if ((column + kHalfWidth) % kBlockWidth == 0) plot.tags_id.push_back(kCorner);
  if (plot.status_id == City::kPaid) plot.owner.name = "Somebody";
  plot.district.id = district.id;
  plot.generators_fullness = plot.status_id == City::kPaid ? Dice(plot.id + 2, 101) : -1;
  return plot;
}

bool IsStreet(int column, int row) {
  // Adding the half first avoids negative remainders. Columns -10 and -5 are streets, as are rows
  // -8 and -4.
  return (column + kHalfWidth) % kBlockWidth == kBlockWidth - 1 ||
         (row + kHalfDepth) % kBlockDepth == kBlockDepth - 1;
}

}  // namespace

const std::vector<City::District>& City::Districts() {
  static const std::vector<District> all{
      {1, "Harbour", -160, 0, false}, {2, "Old Town", 160, 0, false}, {3, "Gardens", 0, 240, true}};
  return all;
}

/// Round ones, cut by streets.
std::vector<Plot> City::PlotsOf(const District& district) {
  std::vector<Plot> plots;
  for (int row = -kHalfDepth; row < kHalfDepth; ++row) {
    for (int column = -kHalfWidth; column < kHalfWidth; ++column) {
      // Measured from the middle of the cell, with 1 as the edge. Column 13 in row 1 gives about
      // 0.97 and stays; in row 10 it gives about 1.36 and is left out.
      const float fromMiddle = std::hypot((column + 0.5f) / kHalfWidth, (row + 0.5f) / kHalfDepth);
      if (fromMiddle > 1 || IsStreet(column, row)) continue;
      plots.push_back(MakePlot(district, column, row, fromMiddle));
    }
  }
  return plots;
}

const std::vector<std::string>& City::Statuses() {
  static const std::vector<std::string> all{"free", "blocked", "booked", "paid", "paid_conflict"};
  return all;
}

const std::vector<std::string>& City::Tags() {
  static const std::vector<std::string> all{"waterfront", "park", "corner"};
  return all;
}

}  // namespace zevrin::local
