#pragma once
#include <boost/describe/class.hpp>

#include "quellin/bridge/QuellinQuery.h"

namespace quellin::bridge {

/// Asks for what is in a sphere around it, wherever it goes.
class QuellinLiveQuery : public QuellinQuery {
 public:
  float extent = 0;  // the sphere's radius; nothing without one
  float buffer = 0;  // what is in the sphere already stays until it is that much further away

  // The server hears of changes above these.
  float extentUpdateThreshold = 0.01f;
  float distanceUpdateThreshold = 0.01f;

 protected:
  bool NeedsUpdate() const override;
  bool Ask(core::IClient& client, AbsoluteSimulationFrame frame) override;
  void TakeBack(core::IClient& client) override;

 private:
  float lastExtent_ = 0, lastBuffer_ = 0;
  engine::Vector3 lastPosition_;
};
BOOST_DESCRIBE_STRUCT(QuellinLiveQuery, (),
                      (extent, buffer, extentUpdateThreshold, distanceUpdateThreshold))

}  // namespace quellin::bridge
