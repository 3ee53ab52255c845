#pragma once
#include <memory>

#include "player/InputMaps.h"

namespace zevrin::player {

/// The program's input asset with a name for everything in it: `input.Player().Jump()`. It reads an
/// asset of its own, and leaves it disabled. Throws when a map or action is missing there.
class ZevrinInputAsset {
 public:
  ZevrinInputAsset();
  ~ZevrinInputAsset();
  ZevrinInputAsset(const ZevrinInputAsset&) = delete;
  ZevrinInputAsset& operator=(const ZevrinInputAsset&) = delete;

  engine::InputAsset& Asset() const { return *asset_; }
  /// The scheme with all kinds of devices.
  const engine::InputScheme& ALLScheme() const;

  // As the asset does them. Its mask and devices are set there.
  void Enable() { asset_->Enable(); }
  void Disable() { asset_->Disable(); }
  bool Contains(const engine::InputAction& action) const { return asset_->Contains(action); }
  std::vector<engine::InputAction*> Actions() const { return asset_->Actions(); }
  std::vector<const engine::InputBinding*> Bindings() const { return asset_->Bindings(); }
  const std::vector<engine::InputScheme>& Schemes() const { return asset_->Schemes(); }
  engine::InputAction* FindAction(std::string_view nameOrId, bool throwIfNotFound = false) const {
    return asset_->FindAction(nameOrId, throwIfNotFound);
  }
  int FindBinding(const engine::BindingMask& mask, engine::InputAction** action) const {
    return asset_->FindBinding(mask, action);
  }

#define ZEVRIN_MAP(Map, map, ACTIONS) \
  Map##Actions& Map() const {         \
    return *map_of_##Map;             \
  }
  ZEVRIN_INPUT_MAPS(ZEVRIN_MAP)
#undef ZEVRIN_MAP

 private:
  struct Releasing {
    void operator()(engine::InputAsset* asset) const { engine::Assets::Release(asset); }
  };
  // Not in the initialisers: there g++ 12 loses the memory of what throws.
  template <class Map>
  Map* MakeMap() const {
    return new Map(*asset_);
  }

  std::unique_ptr<engine::InputAsset, Releasing> asset_;

#define ZEVRIN_MAP(Map, map, ACTIONS) \
  std::unique_ptr<Map##Actions, engine::Expiring> map_of_##Map{MakeMap<Map##Actions>()};
  ZEVRIN_INPUT_MAPS(ZEVRIN_MAP)
#undef ZEVRIN_MAP
};

}  // namespace zevrin::player
