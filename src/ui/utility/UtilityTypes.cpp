#include "ui/utility/UtilityTypes.h"

#include "engine/scene/Types.h"
#include "ui/utility/OnDistanceEvent.h"

namespace zevrin::ui::utility {

using engine::Types;

void RegisterUtilityTypes() {
  Types::Add<OnDistanceEvent>();
}

}  // namespace zevrin::ui::utility
