/*
 * Enters the coin components in the engine's type registry: first the coin and its holders, then
 * the places with their requests, then each manager followed by the requests that belong to it. A
 * few entries also publish a property, a method or a field under a name given as text, which stays
 * the same when the C++ member is renamed.
 */
#include "commerce/coins/CoinsTypes.h"

#include "commerce/coins/LimitedCoins.h"
#include "commerce/coins/ModvikCoins.h"
#include "commerce/coins/OnboardingCoins.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::commerce::coins {

using engine::Types;

void RegisterCoinsTypes() {
  const engine::ForSpaces all;
  Types::Add<CoinCollect>().Property<&CoinCollect::wasCollected>("wasCollected");
  Types::Add<BaseCollectableCoins>();
  Types::Add<VantoriaCollectableCoins>();
  Types::Add<ModvikCollectableCoins>();

  using Place = CollectableCoinsBehaviour;
  // Each cast picks one overload. Both share a name, and differ in taking a number or a text.
  Types::Add<Place>()
      .Method<static_cast<void (Place::*)(int)>(&Place::EnableCoinsByMask)>("EnableCoinsByMask")
      .Method<static_cast<void (Place::*)(const std::string&)>(&Place::EnableCoinsByMask)>(
          "EnableCoinsByMask");
  Types::Add<CollectableCoinsRequest>();
  Types::Add<CollectableCoinsUpdate>();

  Types::Add<ZevVantoriaCoinsManager>();
  Types::Add<GetVantoriaLimitApiRequest>();
  Types::Add<GetVantoriaPersonalLimitApiRequest>();
  Types::Add<PostVantoriaCoinsApiRequest>();
  Types::Add<ZevZvnCoinsManager>();
  Types::Add<GetZVNCoinsLimitApiRequest>();
  Types::Add<PostZvnCoinsApiRequest>();

  Types::Add<ZevModvikCoinsManager>();
  Types::Add<GetModvikBalanceApiRequest>();
  // The member `type` is published as "transactionType".
  Types::Add<PostModvikCoinsTransactionApiRequest>()
      .Field<&PostModvikCoinsTransactionApiRequest::type>("transactionType");
  Types::Add<GetModvikPromoCode>();
}

}  // namespace zevrin::commerce::coins
