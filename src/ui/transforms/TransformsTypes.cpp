#include "ui/transforms/TransformsTypes.h"

#include "engine/scene/Types.h"
#include "ui/transforms/TransformUtility.h"

namespace zevrin::ui::transforms {

using engine::Types;

void RegisterTransformsTypes() {
  Types::Add<TransformUtility>()
      .Property<&TransformUtility::ActiveSelf, &TransformUtility::SetActiveSelf>("activeSelf")
      .Method<&TransformUtility::DestroySelf>("DestroySelf", {"delay"}, {0.f});
  Types::Add<TransformSaveRestore>();
}

}  // namespace zevrin::ui::transforms
