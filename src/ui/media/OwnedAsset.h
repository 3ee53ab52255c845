#pragma once
#include <utility>

#include "engine/scene/Asset.h"

namespace zevrin::ui::media {

/// Releases an asset that code has made when it goes.
template <class T>
class OwnedAsset {
 public:
  OwnedAsset() = default;
  explicit OwnedAsset(engine::Ref<T> asset) : asset_(asset) {}
  OwnedAsset(OwnedAsset&& other) noexcept : asset_(std::exchange(other.asset_, {})) {}
  OwnedAsset& operator=(OwnedAsset other) noexcept {
    std::swap(asset_, other.asset_);
    return *this;
  }
  ~OwnedAsset() {
    if (asset_) engine::Assets::Release(asset_.Get());
  }

  T* Get() const { return asset_.Get(); }

 private:
  engine::Ref<T> asset_;
};

}  // namespace zevrin::ui::media
