#include "commerce/CartSummary.h"

namespace zevrin::commerce {

void CartSummary::Show(const CartListResponse& cart) {
  OnCount.Raise(std::to_string(cart.GetAllParcels().size()));
}

}  // namespace zevrin::commerce
