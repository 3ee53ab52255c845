#include "commerce/CartSummary.h"

#include "engine/text/Format.h"

namespace zevrin::commerce {

void CartSummary::Show(const CartListResponse& cart) {
  std::size_t count = 0;
  float total = 0;
  for (const auto& group : cart.data) {
    count += group.parcels.size();
    total += group.total_sale;
  }
  OnCount.Raise(engine::ToText(count));
  OnTotal.Raise(engine::ToText(total) + " ZVN");
  OnFilled.Raise(count > 0);
}

}  // namespace zevrin::commerce
