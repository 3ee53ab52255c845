#include "commerce/BuyRequests.h"
#include "commerce/CartRequests.h"
#include "commerce/CommerceTypes.h"
#include "commerce/GetBalanceApiRequest.h"
#include "commerce/IpLocationRequest.h"
#include "commerce/NftPurchaseStatusCheck.h"
#include "commerce/UserParcelsApiRequest.h"

namespace zevrin::commerce {

using engine::Types;

void RegisterCommerceRequestTypes() {
  Types::Add<NFTBuyApiRequest>();
  Types::Add<NFTZvnBuyApiRequest>();
  Types::Add<ProductBuyApiRequest>();
  Types::Add<CartBuyApiRequest>();
  Types::Add<HouseAndGroundBuyApiRequest>();
  Types::Add<ZVNBuyApiRequest>();
  Types::Add<ZevBuyNFTRequest>();
  Types::Add<BuyItemRequest>();
  Types::Add<PurchaseOrderApiRequest>();
  Types::Add<IpLocationRequest>();
  Types::Add<CartListGetApiRequest>();
  Types::Add<CartAddParcelApiRequest>();
  Types::Add<CartDeleteParcelApiRequest>();
  Types::Add<BalanceGetApiRequest>();
  Types::Add<GetBalanceApiRequest>();
  Types::Add<UserParcelsApiRequest>();
}

}  // namespace zevrin::commerce
