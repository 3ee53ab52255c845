/*
 * Registers the handlers, screens and labels of commerce, after calling for the request types.
 * RegisterCommerceTypes() is the entry and calls the two local helpers, which only split up the
 * list.
 */
#include "commerce/CommerceTypes.h"

#include "commerce/AmountPaymentHandlers.h"
#include "commerce/CartHandler.h"
#include "commerce/CartPaymentHandler.h"
#include "commerce/CartSummary.h"
#include "commerce/CartUI.h"
#include "commerce/HnDPaymentHandler.h"
#include "commerce/HouseAndGroundUI.h"
#include "commerce/KeltHandler.h"
#include "commerce/LatePayment.h"
#include "commerce/NftPaymentHandler.h"
#include "commerce/PurchaseGroup.h"
#include "commerce/PurchaseTab.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::commerce {

using engine::Types;

namespace {

void RegisterCartAndOrderScreens() {
  Types::Add<SingleParcelCartLabel>();
  Types::Add<GroupParcelCartLabel>();
  Types::Add<CartUI>();
  Types::Add<ZevOrdersRequest>();
  Types::Add<OrderItemListUI>();
  Types::Add<OrderItemUI>();
  Types::Add<OrderLabelUI>();
  Types::Add<PurchaseTab>();
  Types::Add<PurchaseLabel>();
  Types::Add<ButtonImageSwitch>();
  Types::Add<PurchaseGroup>();
}

// The battery requests are registered here beside the handler that works with batteries, not in
// RegisterCommerceRequestTypes().
void RegisterBatteries() {
  Types::Add<BatteriesGetApiRequest>();
  Types::Add<BatteriesStatisticsGetApiRequest>();
  Types::Add<BatteriesMoreGetRequest>();
  Types::Add<BatteriesHarvestPostRequest>();
  Types::Add<BatteriesActivateAllPostRequest>();
  Types::Add<BatteryActivatePostRequest>();
  Types::Add<KeltHandler>();
}

}  // namespace

void RegisterCommerceTypes() {
  // The ForSpaces object in there is gone when this call returns, so it doesn't reach the
  // registrations that follow here.
  RegisterCommerceRequestTypes();
  RegisterCartAndOrderScreens();
  RegisterBatteries();
  Types::Add<CartPaymentHandler>();
  Types::Add<ZVNPaymentHandler>();
  Types::Add<HnDPaymentHandler>();
  Types::Add<LatePayment>();
  Types::Add<CartHandler>();
  Types::Add<CartSummary>();
  Types::Add<HouseAndGroundUI>();

  // Begins the second batch, which lasts to the end of the function. A type that belongs to the
  // first has to stay above it.
  const engine::ForSpaces rest;
  Types::Add<NftPaymentHandler>();
  Types::Add<ProductPaymentHandler>();
  Types::Add<MapNftPaymentHandler>();
  Types::Add<NftPurchaseStatusCheck>();
  Types::Add<NftPaymentUI>();
  Types::Add<ZevPaymentUI>();
  // The registered name has a capital letter, unlike the member. Renaming the member must leave
  // this string alone.
  Types::Add<ZevPaymentButton>().Field<&ZevPaymentButton::paymentType>("PaymentType");
  Types::Add<ZevPaymentButtonGroup>();
}

}  // namespace zevrin::commerce
