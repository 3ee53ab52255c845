// Writes a picture of a scene as it is after two seconds: scene_picture spaces/Rooftop/scenes/Rooftop
// rooftop.png
#include <cstdio>

#include "app/AllTypes.h"
#include "engine/loop/Frame.h"
#include "engine/media/Picture.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneFile.h"
#include "engine/view/View.h"

int main(int count, char** arguments) {
  if (count != 3) return std::puts("scene_picture SCENE FILE"), 1;
  engine::Folders::SetRoot(std::filesystem::temp_directory_path() / "scene_picture");
  engine::Assets::AddFolder(ASSETS);
  engine::Screen::Set(1280, 720);
  zevrin::app::RegisterAllTypes();
  const auto open = engine::OpenScene(arguments[1]).WhenOpen();
  for (int i = 0; i < 120; ++i) engine::Frame::Run(1.0 / 60);
  open.Result();
  engine::WriteFile(arguments[2], engine::WritePng(engine::View::TakePicture()));
}
