#pragma once
#include "local/backend/Backend.h"

// The paths that the local backend answers, a function for each feature.

namespace zevrin::local {

void AddSignInPaths(Backend& backend);
void AddProfilePaths(Backend& backend);
void AddAvatarPaths(Backend& backend);
void AddMapPaths(Backend& backend);
void AddMeetupPaths(Backend& backend);

/// Who sends a request. Refuses one that comes from nobody.
Person& Member(BackendData& data, const engine::HttpRequest& request);

/// A field that must be there.
std::string Needed(const engine::WebForm& form, std::string_view field);

}  // namespace zevrin::local
