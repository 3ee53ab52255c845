/*
 * Declares the one call that registers the meetups' components.
 */
#pragma once

namespace zevrin::rooms::meetups {

void RegisterMeetupTypes();

}  // namespace zevrin::rooms::meetups
