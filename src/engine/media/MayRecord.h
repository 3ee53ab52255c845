#pragma once

namespace engine {

class Component;

/// Microphone, camera and screen are switched on by the program's own components alone. Only the
/// program's own buttons lead to those, never the wires of a downloaded space. So nobody is heard
/// or seen who hasn't pressed one. Says so when the answer is no.
bool MayRecord(const Component& asking);

}  // namespace engine
