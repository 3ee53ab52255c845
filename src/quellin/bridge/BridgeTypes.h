#pragma once

namespace quellin::bridge {

/// Enters this module's types into the registry, and those of the networked objects below it.
void RegisterBridgeTypes();

}  // namespace quellin::bridge
