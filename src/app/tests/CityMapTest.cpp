#include "app/tests/ProgramTest.h"
#include "map/DistrictBehaviour.h"

namespace zevrin::app {
namespace {

int PlotsSeen() {
  const auto* harbour = engine::Scenes::FindObject("Harbour");
  const auto* texture =
      harbour ? harbour->Get<map::DistrictBehaviour>()->districtTexture() : nullptr;
  return texture ? std::ranges::count_if(texture->Uploaded(),
                                         [](engine::Color32 pixel) { return pixel.a > 0; })
                 : 0;
}

TEST_F(ProgramTest, ButtonsOfTheCityMapChooseWhichPlotsAreSeen) {
  Start();
  engine::Scenes::FindObject("SignIn")->SetActive(false);
  engine::OpenScene("scenes/ZevMap");
  ASSERT_TRUE(Until([] { return PlotsSeen() > 0; }));
  const int all = PlotsSeen();
  for (const auto* filter : {"Free", "Waterfront", "Centre", "Generators"}) {
    Press(filter);
    EXPECT_GT(PlotsSeen(), 0) << filter;
    EXPECT_LT(PlotsSeen(), all) << filter;
    Press("All");
    EXPECT_EQ(PlotsSeen(), all);
    EXPECT_TRUE(IsSeen("Legend"));
  }
  Press("Prices");
  EXPECT_FALSE(IsSeen("Legend"));
}

}  // namespace
}  // namespace zevrin::app
