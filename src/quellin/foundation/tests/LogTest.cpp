#include "quellin/foundation/Log.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <stdexcept>

#include "engine/core/CaughtLines.h"
#include "engine/platform/CommandLine.h"
#include "quellin/foundation/Entity.h"

namespace quellin {
namespace {

using testing::ElementsAre;
using testing::ExitedWithCode;
using testing::MatchesRegex;

class ClientCore {};

struct LogTest : testing::Test {
  log::Settings settings;
  engine::CaughtLines lines;

  ~LogTest() override {
    Logger::OnLog.RemoveAll();
    Logger::OnLogDebugEvent.RemoveAll();
  }

  Logger Make() {
    Log::SetSettings(settings);
    return Log::GetLogger<ClientCore>();
  }
};

TEST_F(LogTest, WritesRecurringMessagesWithTheirArgumentsAndId) {
  auto logger = Make();
  const std::runtime_error failure("no route");
  logger.Error(log::Error::CoreConnectionError, {{"exception", failure}});
  logger.Warning(log::Warning::FendleUnknownOOB, "Strange signal.",
                 {{"entity", Entity{12, 3}}, {"isNew", true}, {"logId", 7}, {"", "left out"}});
  EXPECT_THAT(
      lines.Texts(),
      ElementsAre("(quellin) Connection error.\nexception=no route logId=CoreConnectionError",
                  "(quellin) Strange signal.\nentity=12(3) isNew=True logId=7"));
}

TEST_F(LogTest, SettingsSayHowALineBegins) {
  settings.addTimestamp = settings.addSourceType = true;
  auto logger = Make();
  logger.WithArgs({{"connId", "a:1"}, {"port", 1}}).WithArgs({{"connId", "b:2"}});
  logger.With<Entity>().NoWatermark().WithArgs({{"x", 0.5}}).Info("Hello");
  EXPECT_THAT(lines.Texts(),
              ElementsAre(MatchesRegex("[0-9][0-9]:[0-9][0-9]:[0-9][0-9]\\.[0-9][0-9][0-9] "
                                       "Entity: Hello  connId=b:2 port=1  x=0.5\n"
                                       "connId=b:2 port=1 x=0.5")));
}

TEST_F(LogTest, SourceFilterAdmitsOrDropsClassesByName) {
  settings.sourceFilters = " Entity , ClientCore";
  Make().Info("in");
  Make().With<LogTest>().Info("out");
  settings.filterMode = log::FilterMode::Exclude;
  Make().Info("excluded");
  Make().With<LogTest>().Info("others");
  EXPECT_THAT(lines.Texts(), ElementsAre("(quellin) in", "(quellin) others"));
}

TEST_F(LogTest, TellsListenersWhatTheConsoleDoesNotShow) {
  settings.logLevel = LogLevel::Warning;
  const auto logger = Make();
  std::vector<std::string> heard;
  Logger::OnLog.Add(
      [&](LogLevel level, bool filtered, std::string_view text, std::string_view source,
          LogArgView) { heard.push_back(TextOf(level, " ", filtered, " ", source, " ", text)); });
  Logger::OnLogDebugEvent.Add([&](const engine::Object*, std::string_view text, LogArgView) {
    heard.push_back(TextOf("debug event ", text));
  });
  logger.Debug("1");
  logger.Info("2");
  logger.Error("3");
  EXPECT_THAT(heard,
              ElementsAre("debug event 1", "Info True ClientCore 2", "Error False ClientCore 3"));
  EXPECT_THAT(lines.Texts(), ElementsAre("(quellin) 3"));
}

TEST_F(LogTest, ASceneObjectAmongTheArgumentsIsTheContext) {
  class Bridge : public engine::Object {
  } bridge;
  engine::ObjectId context;
  const int listener =
      engine::Console::AddListener([&](const engine::LogLine& line) { context = line.context; });
  Make().Info("Connected", {{"bridge", &bridge}, {"port", 1}});
  EXPECT_EQ(context, bridge.Id());
  EXPECT_THAT(lines.Texts(), ElementsAre("(quellin) Connected\nport=1"));

  context = {};
  Log::GetLogger<ClientCore>(&bridge).With<Entity>().Info("Closed");
  EXPECT_EQ(context, bridge.Id());
  engine::Console::RemoveListener(listener);
}

TEST_F(LogTest, OwnTargetsGetWhatTheConsoleRefuses) {
  struct Target : ILogTarget {
    std::vector<std::string> texts;
    LogLevel Level() const override { return LogLevel::Info; }
    void Log(LogLevel, std::string_view message, LogArgView, const Logger&) override {
      texts.emplace_back(message);
    }
  };
  settings.logLevel = LogLevel::Error;
  auto logger = Make();
  const auto target = std::make_shared<Target>();
  logger.AddLogTarget(target);
  logger.Warning("for the target");
  logger.Error("for the console");
  EXPECT_THAT(target->texts, ElementsAre("for the target"));
}

// The log comes up once in a process, so each of these has its own.

TEST(LogStartDeathTest, ComesUpWithoutSettingsAndSaysSo) {
  const auto start = [] {
    Log::GetLogger<ClientCore>().Info("Hello");
    std::exit(0);
  };
  EXPECT_EXIT(start(), ExitedWithCode(0),
              "^warning: \\(quellin\\) Logger was initialized before its settings were loaded.*"
              "\n\\(quellin\\) Hello\n$");
}

TEST(LogStartDeathTest, WarnsOnceOfLevelsThatShowNothing) {
  const auto start = [] {
    engine::CommandLine::Set(
        {"zevrin", "--quellin-log-file-path", "x", "--quellin-file-log-level", "trace"});
    Log::SetProvider([] { return log::Settings{.watermark = "*"}; });
    Log::GetLogger<ClientCore>();
    Log::GetLogger<ClientCore>().Info(Log::GetSettings().logFilePath);
    std::exit(0);
  };
  EXPECT_EXIT(start(), ExitedWithCode(0),
              "^warning: \\* [^\n]*\nlogId=MissingTraceDefine\n"
              "warning: \\* [^\n]*\nlogId=MissingDebugDefine\n\\* x\n$");
}

TEST(LogStartDeathTest, RefusesAnOptionWithoutValueOnce) {
  const auto start = [] {
    engine::CommandLine::Set({"zevrin", "--quellin-file-log-level"});
    Log::SetSettings({});
    try {
      Log::GetLogger<ClientCore>();
    } catch (const std::exception& error) {
      Log::GetLogger<ClientCore>().Info(error.what());
    }
    std::exit(0);
  };
  EXPECT_EXIT(start(), ExitedWithCode(0),
              "^\\(quellin\\) Missing value of --quellin-file-log-level argument.\n$");
}

TEST(LogMessages, NumbersNeverChange) {
  EXPECT_EQ(static_cast<int>(log::Error::ToolkitPlayerAccountError), 277);
  EXPECT_EQ(static_cast<int>(log::Warning::CoreFragmentationVeryBigData), 199);
  EXPECT_EQ(static_cast<int>(log::Error::SerializeSimulationFrameZero), 169);
  EXPECT_EQ(log::GetText(log::Warning::ToolkitNodePathTooLong),
            "The parent to child path is too long to be serialized.");
  EXPECT_THROW(log::GetText(log::Warning{200}), std::out_of_range);
  EXPECT_EQ(TextOf(log::Warning{200}), "200");
}

}  // namespace
}  // namespace quellin
