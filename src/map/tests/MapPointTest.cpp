#include "engine/media/Picture.h"
#include "map/MapPointBehaviour.h"
#include "map/tests/CityTest.h"

namespace zevrin::map {
namespace {

using testing::ElementsAre;

class Watcher : public session::Heard {
 public:
  void Icon(engine::Ref<engine::Texture> icon) { icons.push_back(icon); }
  void Left() { Hear("left"); }
  std::vector<engine::Ref<engine::Texture>> icons;
};

struct MapPointTest : CityTest {
  void SetUp() override {
    Open(R"({"name": "Point", "position": [0, -4800, 0],
             "components": [{"type": "MapPointBehaviour", "pivot": "Sign"}],
             "children": [{"name": "Sign", "scale": [2, 2, 2]}]})");
    point = &Find<MapPointBehaviour>("Point");
    watcher = &world.Add<Watcher>();
    point->onTextureDownloaded.Add(watcher, &Watcher::Icon);
    point->onPointerExitTimeout.Add(watcher, &Watcher::Left);
  }
  MapPointBehaviour* point = nullptr;
  Watcher* watcher = nullptr;
};

TEST_F(MapPointTest, FacesTheCameraAndGrowsWithItsHeight) {
  EXPECT_FLOAT_EQ(Find("Sign").LocalScale().y, 11);
  EXPECT_LT(Angle(Find("Sign").Forward(), Find("Eye").Forward()), 0.1);
}

TEST_F(MapPointTest, TellsOfAPointerThatStaysAway) {
  point->OnPointerExit();
  world.Seconds(2);
  point->OnPointerEnter();
  world.Seconds(2);
  EXPECT_THAT(watcher->lines, ElementsAre());
  point->OnPointerExit();
  world.Seconds(3.1);
  EXPECT_THAT(watcher->lines, ElementsAre("left"));
}

TEST_F(MapPointTest, AnIconIsFetchedOnceUnlessThatFails) {
  web.Answer("/icon.png", 404);
  point->SetIconURL("https://icons.test/icon.png");
  world.Frames(5);
  web.Answer("/icon.png", engine::WritePng({1, 1, {{1, 2, 3, 255}}}));
  point->SetIconURL("https://icons.test/icon.png");
  point->SetIconURL("https://icons.test/icon.png");
  while (watcher->icons.size() < 2) world.Frames();  // it is read on another thread
  EXPECT_TRUE(watcher->icons[0]);
  EXPECT_EQ(watcher->icons[0], watcher->icons[1]);
  EXPECT_EQ(Asked("icon.png"), 2);
}

}  // namespace
}  // namespace zevrin::map
