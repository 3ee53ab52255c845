#pragma once

namespace quellin::periphery::server {

/// Makes this module's components known by name, and has a simulator's frame rate limited from its
/// start.
void RegisterServerTypes();

}  // namespace quellin::periphery::server
