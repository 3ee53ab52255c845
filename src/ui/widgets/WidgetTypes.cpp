#include "ui/widgets/WidgetTypes.h"

#include "engine/scene/Types.h"
#include "ui/widgets/TabGroup.h"

namespace zevrin::ui::widgets {

using engine::Types;

void RegisterWidgetTypes() {
  Types::Add<TabGroup>();
}

}  // namespace zevrin::ui::widgets
