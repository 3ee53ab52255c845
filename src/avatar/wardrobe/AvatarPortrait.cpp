/*
 * Takes a still picture of a downloaded model and shows it on an image. Show() drops the old
 * picture, looks for a kept one of the same link and size, and otherwise downloads the model,
 * which is moved far from the scene, drawn once by a camera before its face and destroyed.
 * Portraits share the finished pictures through one list.
 */
#include "avatar/wardrobe/AvatarPortrait.h"

#include <deque>

#include "engine/animation/Skeleton.h"
#include "engine/core/Guard.h"
#include "engine/models/ModelImporter.h"
#include "engine/ui/Camera.h"
#include "engine/view/View.h"
#include "session/Environment.h"

namespace zevrin::avatar::wardrobe {

using namespace engine;

namespace {

constexpr Vector3 kStudio{0, 1000, 0};  // where nothing else is seen or throws a shadow
constexpr Vector3 kUsualHead{0, 1.6f, 0};

// Expects the model in the studio already, since the head's position is taken as it is. The camera
// is a child of the model and goes with it. From 1 m away, 30 degrees take in 2 · tan 15°, about
// 0.54 m.
Camera& CameraBefore(SceneObject& model) {
  Skeleton skeleton;
  skeleton.Bind(model.GetTransform());
  const Transform* head = skeleton.Bone("Head");
  auto& camera = SceneObject::Make("Camera", &model.GetTransform()).Add<Camera>();
  camera.GetTransform().SetPositionAndRotation(
      (head ? head->Position() : kStudio + kUsualHead) + Vector3::forward,
      Quaternion::Euler(0, 180, 0));
  camera.fieldOfView = 30;
  camera.farDistance = 3;
  camera.clear = CameraClear::Color;
  return camera;
}

struct KeptPicture {
  std::string link;
  std::shared_ptr<Texture> texture;
};

/// Never destroyed: at the program's end there are no assets to release any more.
std::deque<KeptPicture>& KeptPictures() {
  static auto& pictures = *new std::deque<KeptPicture>;
  return pictures;
}

std::shared_ptr<Texture> FindPicture(const std::string& link, int size) {
  const auto fits = [&](const KeptPicture& picture) {
    return picture.link == link && picture.texture->Width() == size;
  };
  const auto found = std::ranges::find_if(KeptPictures(), fits);
  return found == KeptPictures().end() ? nullptr : found->texture;
}

void KeepPicture(KeptPicture picture) {
  constexpr std::size_t kMost = 20;
  KeptPictures().push_back(std::move(picture));
  // The oldest goes first; a portrait that still shows it holds its own share, so the texture
  // lives on.
  if (KeptPictures().size() > kMost) KeptPictures().pop_front();
}

}  // namespace

void AvatarPortrait::Show(const std::string& link) {
  if (link == link_ && !link.empty()) return;
  Clear();
  constexpr int kLargest = 512;  // pixels; many are kept
  link_ = link;
  // Limited before the search, which compares sizes: with 1024 left in place, a kept picture of
  // 512 would never fit.
  size = std::min(size, kLargest);
  if (!session::MayLoadFrom(link)) return;
  if (auto picture = FindPicture(link, size)) return Put(std::move(picture));
  const auto download = ModelImporter::Download(link, loading_.Token());
  download.WhenDone([self = Ref(this), download] {
    // After a cancellation link_ may already be that of a newer Show(), so it must not be cleared.
    if (download.Status() == TaskStatus::Cancelled) return;
    if (self && download.Status() == TaskStatus::Failed) self->link_.clear();  // to try again
    Guarded("The portrait of a model", self.Get(), [&] {
      SceneObject& model = *download.Result();
      // The model outlasts this call long enough to be drawn below. Asked for first, its end comes
      // even if the portrait is gone or the drawing throws.
      Destroy(&model);
      if (self) self->TakePicture(model);
    });
  });
}

void AvatarPortrait::TakePicture(SceneObject& model) {
  model.GetTransform().SetPosition(kStudio);
  Camera& camera = CameraBefore(model);
  camera.SetEnabled(false);
  const std::shared_ptr<Texture> picture(&Texture::Make("Portrait", size, size), Assets::Release);
  camera.target = picture.get();
  model.SetActive(true);
  View::Draw(camera);
  model.SetActive(false);
  KeepPicture({link_, picture});
  Put(picture);
}

void AvatarPortrait::Put(std::shared_ptr<Texture> picture) {
  picture_ = std::move(picture);
  image->texture = picture_.get();
  image->SetEnabled(true);
}

void AvatarPortrait::Clear() {
  // A fresh source takes the old one's place; with the cancelled one left there, the next download
  // would get a cancelled token.
  std::exchange(loading_, {}).Cancel();
  picture_.reset();
  if (image) image->SetEnabled(false);
}

}  // namespace zevrin::avatar::wardrobe
