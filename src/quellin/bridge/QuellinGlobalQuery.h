#pragma once
#include "quellin/sync/QuellinBehaviour.h"

namespace quellin::bridge {

/// Asks the server for all global entities, connections among them.
class QuellinGlobalQuery : public sync::QuellinBehaviour {
 protected:
  void WhenEnabled() override;
};

}  // namespace quellin::bridge
