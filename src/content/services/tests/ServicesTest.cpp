/*
 * Tests the services on their own: registrations, parameters by name, loading of assets,
 * comma-separated tables and analytics. The Services fixture gives a test a world whose frames it
 * can run, a fake web that serves the test assets and a provider with the catalog of one space
 * loaded. Tests either Wait for a task, which runs frames, or take its Result() at once to show
 * that no frame was needed.
 */
#include <gmock/gmock.h>

#include "content/services/Analytics.h"
#include "content/services/Csv.h"
#include "content/services/ParametersProvider.h"
#include "engine/content/Content.h"
#include "engine/platform/Files.h"
#include "engine/scene/SceneTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"
#include "local/content/ServedSpaces.h"

namespace zevrin::content::services {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using Texts = std::vector<std::string>;

constexpr char kPrices[] = "spaces/Shop/tables/Prices";

struct Services : testing::Test {
  Services() {
    RegisterSceneTypes();
    web.Answer("http://content.test/1/**", local::ServedSpaces(TEST_ASSETS));
    Wait(Content::LoadCatalog("http://content.test/1/spaces/Shop/catalog.json").Completion());
  }
  // Runs the world until the task is done and hands out its result; the error of a failed load
  // comes out here as an exception.
  template <class T>
  T Wait(Task<T> task) {
    world.Until([&] { return task.IsDone(); });
    return task.Result();
  }
  // Counts loads by the line the provider logs for them, so the wording there and here must stay
  // the same.
  long Loads() const {
    return std::ranges::count_if(world.lines.Texts(), [](const std::string& line) {
      return line.starts_with("AddressablesAssetProvider - Loaded at address:");
    });
  }

  // Members are built in this order before the constructor's body, which needs the web, and go in
  // reverse: the provider first, the world last.
  TestWorld world;
  FakeWeb web;
  AddressablesAssetProvider provider;
};

// Opens allServices to the test, which compares the order of what is held, and is ready without
// waiting for anything.
class Numbers : public BaseMultiServiceSystemBehaviour<int> {
 public:
  using BaseMultiServiceSystemBehaviour::allServices;
  Task<> Initialize() override {
    SetInitialized(true);
    co_return;
  }
};

TEST_F(Services, ASystemLetsGoOfOneRegistrationAtATime) {
  auto& numbers = world.Add<Numbers>();
  IMultiSystem<int>& system = numbers;
  Wait(system.Initialize());
  EXPECT_TRUE(system.IsInitialized());
  for (int service : {1, 2, 1}) system.Register(service);
  // Takes out the first 1 only, so 1, 2, 1 becomes 2, 1. The unknown 7 changes nothing.
  system.Unregister(1);
  system.Unregister(7);
  EXPECT_THAT(numbers.allServices, ElementsAre(2, 1));
}

TEST(Parameters, AreFoundOutAnewAndTheFirstGetterStays) {
  ParametersProvider<int> parameters;
  int asked = 0;
  parameters.RegisterParameterGetter("visits", [&] { return ++asked; });
  parameters.RegisterParameterGetter("empty", nullptr);
  EXPECT_THROW(parameters.RegisterParameterGetter("visits", nullptr), std::invalid_argument);
  EXPECT_EQ(parameters.GetParameter("visits"), 1);
  EXPECT_EQ(parameters.GetParameter("visits"), 2);
  EXPECT_EQ(parameters.GetParameter("empty"), 0);
  EXPECT_THROW(parameters.GetParameter("Visits"), std::out_of_range);
  // In the order of registration; sorted, "empty" would come first.
  EXPECT_THAT(parameters.GetAllNamedParameters(), ElementsAre("visits", "empty"));
}

TEST_F(Services, AnAddressIsLoadedOnceUntilTheCleanUp) {
  EXPECT_EQ(Wait(LocalCSVLoader(provider, kPrices).LoadCSV())->text, "hat,3\n");
  EXPECT_TRUE(provider.Load<TextAsset>(kPrices).Result());
  // The address is remembered with its text asset, so asking for another type gives null within
  // the call.
  EXPECT_FALSE(provider.Load<SceneObject>(kPrices).Result());
  EXPECT_THROW(Wait(provider.Load<TextAsset>("nothing")), std::runtime_error);
  EXPECT_FALSE(provider.Load<TextAsset>("nothing").Result());
  // Five loads, two lines in the log: what is remembered is not loaded again, and neither is the
  // address that failed.
  EXPECT_EQ(Loads(), 2);

  provider.CleanUp();
  EXPECT_TRUE(Wait(provider.Load<TextAsset>(kPrices)));
  EXPECT_EQ(Loads(), 3);
}

TEST_F(Services, ALoadThatTheCleanUpCutsShortIsNotRemembered) {
  const auto cut = provider.Load<TextAsset>(kPrices);
  provider.CleanUp();
  EXPECT_EQ(cut.Status(), TaskStatus::Cancelled);
  // Gives whatever is left of the first load time to end; it must not stand in the way of the next
  // one.
  world.Frames(3);
  EXPECT_TRUE(Wait(provider.Load<TextAsset>(kPrices)));
}

TEST_F(Services, TheProgramsOwnAssetsComeWithinTheCall) {
  Assets::AddFolder(TEST_ASSETS);
  ResourcesAssetProvider own;
  EXPECT_EQ(own.Load<TextAsset>("tables/Names").Result()->text, "Ada,Bo\n");
  EXPECT_EQ(own.Load<SceneObject>("templates/Crate").Result()->name, "Crate");
  // Null at once, where the other provider throws on the first try.
  EXPECT_FALSE(own.Load<TextAsset>("tables/Nothing").Result());
}

TEST(Csv, SplitsALine) {
  // Quotes inside a field stay, as only SplitToGrid strips them. In "open,a nothing closes the
  // quote, so the comma splits as usual. In "a"",b nothing behind the pair closes the field, so
  // its first quote does, and the second starts a field of its own.
  const std::pair<const char*, Texts> cases[] = {
      {"a,,c", {"a", "", "c"}},
      {",b", {"", "b"}},
      {"a,b,", {"a", "b"}},
      {"a,b\r", {"a", "b", ""}},
      {"", {}},
      {R"("x,y",z)", {"x,y", "z"}},
      {R"("say ""hi""")", {R"(say ""hi"")"}},
      {R"("",a)", {R"("")", "a"}},
      {R"("open,a)", {R"("open)", "a"}},
      {R"("a"",b)", {"a", R"(")", "b"}},
  };
  for (const auto& [line, fields] : cases) EXPECT_EQ(CSVReader::SplitCsvLine(line), fields) << line;
}

TEST_F(Services, ASpreadsheetBecomesAGridAsWideAsItsLongestLine) {
  // Answered by path alone; the query is checked by the address below. The second line is shorter,
  // and the line feed at the end makes a third, empty row.
  web.Answer("GET /spreadsheets/d/X/export", "a,\"b,\"\"c\"\"\",d\ne\"f\n");
  const CsvGrid grid = CSVReader(Wait(GoogleSheetsCsvLoader("X").LoadCSV())).ReadAll();
  EXPECT_THAT(web.Requests().back().address, testing::EndsWith("/d/X/export?format=csv"));
  EXPECT_EQ(grid.Columns(), 3);
  EXPECT_EQ(grid.Rows(), 3);
  EXPECT_EQ(grid.At(1, 0), "b,c");
  EXPECT_EQ(grid.At(0, 1), "ef");
  EXPECT_EQ(grid.At(1, 1), std::nullopt);
}

TEST_F(Services, AFailedDownloadIsAWarningAndAnEmptyTable) {
  const auto table = Wait(UrlCsvLoader("http://nowhere.test/t.csv?key=secret").LoadCSV());
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning),
              testing::Contains(HasSubstr("from:http://nowhere.test/t.csv with error:")));
  EXPECT_EQ(CSVReader(table).ReadAll().Columns(), 0);
  // A text without any line feed is still one line, here one without fields.
  EXPECT_EQ(CSVReader(table).ReadAll().Rows(), 1);
}

TEST_F(Services, RowsAreWrittenAsTheyAre) {
  CSVWriter(world.platform.folder, "rows").WriteData({{"a", "b"}, {"c"}});
  EXPECT_EQ(ReadFile(world.platform.folder + "/rows.csv"), "a,b\nc\n");
  // The folder is the file written above, so nothing can be created in it.
  EXPECT_THROW(CSVWriter(world.platform.folder + "/rows.csv", "in").SaveToFile(""),
               std::runtime_error);
}

TEST_F(Services, AnalyticsKeepTheOrderAndKindOfParameters) {
  const IAnalyticsService::Parameters parameters{{"who", "\"A\""}, {"new", true}, {"floor", 2}};
  EXPECT_EQ(WebGLAnalyticsService::Payload("open", parameters),
            R"({"eventName":"open","parameters":{"who":"\"A\"","new":true,"floor":2}})");
  EXPECT_EQ(WebGLAnalyticsService::Payload("open", {}), R"({"eventName":"open","parameters":{}})");

  ToDebugConsoleAnalyticsService console;
  // The status is already Initialized though the task isn't done, so events can be logged without
  // waiting.
  EXPECT_FALSE(console.Initialize().IsDone());
  EXPECT_EQ(console.GetStatus(), Status::Initialized);
  console.LogEvent("open", {});
  console.LogEvent("open", parameters);
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre("Debug Event: open Data: no parameters",
                          "Debug Event: open Data:\nKey:who Value:\"A\"\nKey:new Value:True\n"
                          "Key:floor Value:2"));
}

}  // namespace
}  // namespace zevrin::content::services
