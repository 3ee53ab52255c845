#pragma once
#include "commerce/CartRequests.h"

namespace zevrin::commerce {

/// Says in short what lies in the cart, for a screen that has no room for each plot. Wire the
/// cart's answers to Show().
class CartSummary : public engine::Component {
 public:
  engine::Event<std::string> OnCount;
  engine::Event<std::string> OnTotal;  // to pay: "1500 ZVN"
  engine::Event<bool> OnFilled;        // whether there is something to buy

  void Show(const CartListResponse& cart);
};
BOOST_DESCRIBE_STRUCT(CartSummary, (), (OnCount, OnTotal, OnFilled, Show))

}  // namespace zevrin::commerce
