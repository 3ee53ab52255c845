#include "quellin/input/InputTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "quellin/input/QuellinInput.h"

namespace quellin::input {

void RegisterInputTypes() {
  const engine::ForSpaces all;
  engine::Types::Add<QuellinInput>().Order(1);  // asks its networked object who has authority
}

}  // namespace quellin::input
