#pragma once
#include <boost/describe/class.hpp>

#include "engine/core/OrderedMap.h"
#include "engine/scene/Component.h"
#include "quellin/sync/QuellinSync.h"
#include "rooms/IDataSync.h"

namespace zevrin::rooms {

/// Replicates the scripts of a networked object that put their state into octets. The view beside
/// the QuellinSync has the list of them, sends their octets where this client has the input
/// authority, and hands on what arrives elsewhere. Those on objects below lead there.
class QuellinView : public engine::Component {
 public:
  static constexpr int NETWORK_FREQUENCY = 10;  // a second
  static constexpr double NETWORK_PERIOD = 1.0 / NETWORK_FREQUENCY;

  quellin::sync::QuellinSync* quellinSync() const;  // or none
  bool isRoot() const;
  bool isConnected() const;

  /// Only the first script of an identity takes part.
  void RegisterSync(IDataSync& script);
  void UnregisterSync(const IDataSync& script);

  /// Arrives from the client that steers the object. That one listens to nobody.
  void SyncData(std::int32_t uid, const Bytes& data);

 protected:
  void EachFrame() override;

 private:
  QuellinView* Root();  // none, with an error, without a networked object
  engine::Routine NetworkUpdate_Routine();
  void SendAll();

  mutable engine::Ref<quellin::sync::QuellinSync> quellinSync_;
  engine::OrderedMap<std::int32_t, engine::Ref<IDataSync>> registeredComponents_;  // of the root
  engine::RunningRoutine networkUpdateRoutine_;
};
BOOST_DESCRIBE_STRUCT(QuellinView, (), ())

}  // namespace zevrin::rooms
