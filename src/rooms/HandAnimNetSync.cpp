/*
 * Sends the four targets of a hand as bare octets and restores them at its twin; nothing labels
 * them, so both methods must keep the order grip, trigger, thumb, point.
 */
#include "rooms/HandAnimNetSync.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "rooms/Octets.h"

namespace zevrin::rooms {

void HandAnimNetSync::OnSerialize(Bytes& data) {
  data.clear();
  auto* hand = Owner().Get<avatar::HandAnim>();
  if (!hand) return engine::LogError("[HandAnimNetSync] handAnim is null", this);
  hand->readInput = true;
  WriteAll(data, hand->_gripTarget, hand->_triggerTarget, hand->_thumbTarget, hand->_pointTarget);
}

void HandAnimNetSync::OnDeserialize(const Bytes& data) {
  auto* hand = Owner().Get<avatar::HandAnim>();
  if (!hand) return;
  hand->readInput = false;
  OctetReader reader(data);
  for (float* target :
       {&hand->_gripTarget, &hand->_triggerTarget, &hand->_thumbTarget, &hand->_pointTarget}) {
    // If the data ends early, the targets after this one keep their values.
    if (!reader.Read(*target)) return;
  }
}

}  // namespace zevrin::rooms
