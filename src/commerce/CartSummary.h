#pragma once
#include "commerce/CartRequests.h"

namespace zevrin::commerce {

/// Says how many plots lie in the cart, for a screen that has no room for each plot. Wire the
/// cart's answers to Show().
class CartSummary : public engine::Component {
 public:
  engine::Event<std::string> OnCount;

  void Show(const CartListResponse& cart);
};
BOOST_DESCRIBE_STRUCT(CartSummary, (), (OnCount, Show))

}  // namespace zevrin::commerce
