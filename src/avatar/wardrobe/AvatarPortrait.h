#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <string>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace zevrin::avatar::wardrobe {

/// Shows head and shoulders of the model behind a link. It fetches the model, takes one picture of
/// it in the scene's light, and lets it go again. The last pictures are kept for whoever shows the
/// same model next. What avatars may not wear isn't fetched.
class AvatarPortrait : public engine::Component {
 public:
  engine::Ref<engine::RawImage> image;  // hidden while there is nothing to show
  int size = 256;                       // pixels

  /// Also while it is inactive. What it shows or fetches already is not fetched again.
  void Show(const std::string& link);

 protected:
  void WhenDestroyed() override { Clear(); }

 private:
  void Clear();
  void TakePicture(engine::SceneObject& model);
  void Put(std::shared_ptr<engine::Texture> picture);

  std::string link_;
  engine::CancelSource loading_;
  std::shared_ptr<engine::Texture> picture_;
};
BOOST_DESCRIBE_STRUCT(AvatarPortrait, (), (image, size, Show))

}  // namespace zevrin::avatar::wardrobe
