#pragma once
namespace zevrin::world::media {

void RegisterMediaTypes();

}  // namespace zevrin::world::media
