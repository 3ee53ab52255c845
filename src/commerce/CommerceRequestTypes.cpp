/*
 * Registers the commerce requests in two batches, separated by a ForSpaces object.
 */
#include "commerce/BuyRequests.h"
#include "commerce/CartRequests.h"
#include "commerce/CommerceTypes.h"
#include "commerce/GetBalanceApiRequest.h"
#include "commerce/IpLocationRequest.h"
#include "commerce/NftPurchaseStatusCheck.h"
#include "commerce/UserParcelsApiRequest.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::commerce {

using engine::Types;

void RegisterCommerceRequestTypes() {
  Types::Add<CartBuyApiRequest>();
  Types::Add<HouseAndGroundBuyApiRequest>();
  Types::Add<ZVNBuyApiRequest>();
  Types::Add<BuyItemRequest>();
  Types::Add<IpLocationRequest>();
  Types::Add<CartListGetApiRequest>();
  Types::Add<CartAddParcelApiRequest>();
  Types::Add<CartDeleteParcelApiRequest>();
  Types::Add<BalanceGetApiRequest>();
  Types::Add<UserParcelsApiRequest>();

  // This lives until the function returns, so the registrations below it happen within its
  // lifetime and those above don't. Moving a line across it changes the group that a request
  // belongs to.
  const engine::ForSpaces rest;
  Types::Add<NFTBuyApiRequest>();
  Types::Add<ProductBuyApiRequest>();
  Types::Add<PurchaseOrderApiRequest>();
  Types::Add<NFTZvnBuyApiRequest>();
  Types::Add<ZevBuyNFTRequest>();
  Types::Add<GetBalanceApiRequest>();
}

}  // namespace zevrin::commerce
