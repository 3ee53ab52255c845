#pragma once
#include "engine/media/VideoPlayer.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/Renderer.h"

namespace engine {

/// Shows the film of its object's video player on its object's renderer.
class FilmSurface : public Component {
 protected:
  void WhenCreated() override { Player().OnPrepared.Add(this, &FilmSurface::Show); }

 private:
  VideoPlayer& Player() const { return *Ref(Owner().Get<VideoPlayer>()); }
  void Show() {
    Ref(Owner().Get<Renderer>())->OwnMaterial().textures["_MainTex"] = Player().texture;
  }
};

}  // namespace engine
