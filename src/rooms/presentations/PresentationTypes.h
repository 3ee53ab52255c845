/*
 * Declares the one call that registers the types of presentations.
 */
#pragma once

namespace zevrin::rooms::presentations {

void RegisterPresentationTypes();

}  // namespace zevrin::rooms::presentations
