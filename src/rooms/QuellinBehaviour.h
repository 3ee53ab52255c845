#pragma once
#include <string_view>

#include "engine/scene/Component.h"
#include "quellin/sync/QuellinSync.h"
#include "rooms/IDataSync.h"

namespace zevrin::rooms {

class QuellinView;

/// The base of scripts on avatars that replicate in octets of their own, ten times a second. While
/// it is enabled, the QuellinView of its object sends what OnSerialize() gives and hands on what
/// arrives.
///
/// Register such a type with Requires<QuellinView>() and Order(kOrder).
class QuellinBehaviour : public engine::Component, public IDataSync {
 public:
  /// Before networked objects: those may rename the avatar, and names are part of the identity.
  static constexpr int kOrder = -20;

  std::int32_t UID() const override { return GetUID(); }
  void OnSerialize(Bytes& data) override { data.clear(); }
  void OnDeserialize(const Bytes&) override {}

  /// A hash of the names above its object and of its place among the components there, as they are
  /// when it is asked first.
  virtual std::int32_t GetUID() const;

  QuellinView* quellinView() const;
  quellin::sync::QuellinSync* quellinSync() const;  // or none

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  mutable std::int32_t _viewID = 0;  // 0: not known yet
  mutable engine::Ref<QuellinView> view_;
};

/// Every client must come to the same number. Counts UTF-16 units.
std::int32_t IdentityHash(std::string_view text);

}  // namespace zevrin::rooms
