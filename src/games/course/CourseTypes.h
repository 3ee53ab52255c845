/*
 * Makes the components of courses known to the engine in one call.
 */
#pragma once

namespace zevrin::games::course {

void RegisterCourseTypes();

}  // namespace zevrin::games::course
