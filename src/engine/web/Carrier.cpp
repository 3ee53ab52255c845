#include "engine/web/Carrier.h"

#include "engine/web/TransferThread.h"

namespace engine {
namespace {

Carrier* standIn = nullptr;

}  // namespace

Carrier& Carrier::Current() {
  return standIn ? *standIn : TransferThread::Shared();
}

void Carrier::StandIn(Carrier* carrier) {
  standIn = carrier;
}

}  // namespace engine
