#pragma once

namespace quellin::bridge {

class QuellinBridge;

/// Steps all bridges with the frame. In each loop of the components, what has arrived is read and
/// shown before they have their turn, and their members are sampled after it; at the end of the
/// frame everything that has changed is sent.
class QuellinLoop {
 public:
  // Take effect at the next step.
  static void AddBridge(QuellinBridge& bridge);
  static void RemoveBridge(QuellinBridge& bridge);
};

}  // namespace quellin::bridge
