#pragma once
#include "quellin/bridge/QuellinQuery.h"

namespace quellin::bridge {

/// Asks for all global entities, connections among them. The bridge makes one by itself.
class QuellinGlobalQuery : public QuellinQuery {
 protected:
  bool NeedsUpdate() const override { return false; }
  bool Ask(core::IClient& client, AbsoluteSimulationFrame frame) override;
  void TakeBack(core::IClient& client) override;
};

}  // namespace quellin::bridge
