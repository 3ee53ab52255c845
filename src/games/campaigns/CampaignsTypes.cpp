/*
 * Registers the campaigns' components with the engine, so that scenes can name them and set their
 * fields. The names given as text are the ones scenes use, and they often differ from the C++
 * members, so renaming one here breaks the scenes that have it.
 */
#include "games/campaigns/CampaignsTypes.h"

#include "engine/scene/ForSpaces.h"
#include "games/campaigns/BrinelRoom.h"
#include "games/campaigns/Gifts.h"
#include "games/campaigns/ModvikArea.h"
#include "games/campaigns/PortalPassword.h"

namespace zevrin::games::campaigns {

using engine::Types;

namespace {

/// Scenes name each arc: "arc0" to "arc31".
template <std::size_t... number>
void AddModvikGetText(std::index_sequence<number...>) {
  // The arcs lie in a private array, so each number gets a property with its own pair of
  // accessors. The fold adds them one by one, from 0 to 31.
  auto type = Types::Add<ModvikGetText>();
  (type.Property<&ModvikGetText::Arc<number>, &ModvikGetText::SetArc<number>>(ArcName(number)),
   ...);
}

}  // namespace

void RegisterCampaignsTypes() {
  const engine::ForSpaces all;
  Types::Add<BrinelGet>();
  Types::Add<BrinelGetSession>()
      .Property<&BrinelGetSession::MinThresholdReached, &BrinelGetSession::SetMinThresholdReached>(
          "MinThresholdReached");
  Types::Add<BrinelPost>();

  Types::Add<BrinelCoin>()
      .Field<&BrinelCoin::audioSource>("AudioSource")
      .Field<&BrinelCoin::audioClip>("AudioClip");
  // A scene sets the manager's films under the first of these names, not as
  // `videoStreamController`.
  Types::Add<BrinelCoinsManager>()
      .Field<&BrinelCoinsManager::videoStreamController>("VideoStreamControllerBrinel")
      .Field<&BrinelCoinsManager::brinelPost>("BrinelPost");
  Types::Add<BrinelConfigLoader>();
  Types::Add<BrinelPortal>();
  Types::Add<BrinelTextChanging>();
  Types::Add<VideoStreamControllerBrinel>();

  Types::Add<MarrotGetNft>();
  Types::Add<NemraGetCounter>().Field<&NemraGetCounter::nemraSheduler>("NemraSheduler");
  Types::Add<NemraGetPresent>();
  Types::Add<NemraSheduler>()
      .Field<&NemraSheduler::nemraGetCounter>("NemraGetCounter")
      .Field<&NemraSheduler::nemraGetPresent>("NemraGetPresent");

  Types::Add<GatesModvik>();
  Types::Add<ModvikArc>();
  AddModvikGetText(std::make_index_sequence<ModvikGetText::kArcs>());
  Types::Add<ModvikTimerGate>();
  Types::Add<ModvikTravelPlatform>();
  Types::Add<ticketsModvik>();

  Types::Add<PortalPassword>();
}

}  // namespace zevrin::games::campaigns
