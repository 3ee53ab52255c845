#pragma once
#include "engine/json/JsonForm.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateTime.h"

namespace zevrin::world::venues {

/// A message to an object of the scene.
struct ScheduleAction {
  std::string action;  // the operation; none: nothing happens
  std::string target;  // the object's name; none: that of the loader
  std::string args;
};
BOOST_DESCRIBE_STRUCT(ScheduleAction, (), (action, target, args))

/// Names the operations of its object and that one's components that a schedule may call. A
/// schedule comes from outside, and so reaches nothing but what a scene offers this way.
class ScheduleReceiver : public engine::Component {
 public:
  std::vector<std::string> messages;
};
BOOST_DESCRIBE_STRUCT(ScheduleReceiver, (), (messages))

/// Asks again and again what is due in a venue, and tells its objects: the next as soon as the time
/// of one is up, for all at the same moment. They may hear the same several times.
class ScheduleLoader : public engine::Component {
 public:
  float updatePeriod = 60;  // seconds
  engine::Event<int> onPeriodChanged;
  engine::Event<double> onPeriodRemainingTime;  // seconds, each frame; negative when it is over

  void SendRequest(const std::string& url) { StartRoutine(Fetch(url)); }
  /// UTC.
  engine::DateTime CurrentPeriodEndTime() const { return currentPeriodEndTime; }

 protected:
  explicit ScheduleLoader(std::string logName) : logName_(std::move(logName)) {}

  void EachFrame() override;
  virtual void Poll() = 0;
  virtual void WhenPeriodEnded() = 0;
  virtual engine::Routine Fetch(std::string url) = 0;

  void Dispatch(std::vector<ScheduleAction> actions);
  void Log(const std::string& text) const;
  void Complain(const std::string& text) const;

  int periodIndex = 0;
  engine::DateTime currentPeriodEndTime;

 private:
  void Send(engine::SceneObject& receiver, const ScheduleAction& action) const;

  std::string logName_;
  float timer = 0;
  engine::DateTime lastEnd_;  // that was noticed
};
BOOST_DESCRIBE_STRUCT(ScheduleLoader, (),
                      (updatePeriod, onPeriodChanged, onPeriodRemainingTime, SendRequest))

struct ScheduleRecord {
  std::int64_t timeSpanMinutes = 0;
  std::vector<ScheduleAction> actions;
};
BOOST_DESCRIBE_STRUCT(ScheduleRecord, (), (timeSpanMinutes, actions))

/// The plan of every day.
struct ScheduleTable {
  bool playIntro = false;                     // nothing depends on it
  std::optional<ScheduleRecord> introRecord;  // holds when no other does
  std::vector<ScheduleRecord> recordsList;    // end to end, from midnight UTC on
};
BOOST_DESCRIBE_STRUCT(ScheduleTable, (), (playIntro, introRecord, recordsList))

/// Follows a plan of the day: after each poll it sends the actions of the record that holds now.
/// Its periods are the records' numbers, -1 for the intro.
class ScheduleTableLoader : public ScheduleLoader {
 public:
  ScheduleTableLoader() : ScheduleLoader("[ScheduleTableLoader] ") {}

  std::string tableJsonURL;  // or a path on the content host; none: the scene's table stays
  ScheduleTable scheduleTable;
  engine::Event<> onTableUpdated;

  void UpdateTableRemote() { SendRequest(tableJsonURL); }
  void DumpTestScheduleTable() const;
  void DumpCurrentRecord() const;

 protected:
  void WhenStarted() override;

 private:
  struct Period {
    std::optional<ScheduleRecord> record;
    int index;
    engine::DateTime end;
  };

  void Poll() override { UpdateTableRemote(); }
  void WhenPeriodEnded() override { Apply(); }
  engine::Routine Fetch(std::string url) override;
  Period FindCurrent() const;
  void Apply();
};
BOOST_DESCRIBE_STRUCT(ScheduleTableLoader, (ScheduleLoader),
                      (tableJsonURL, scheduleTable, onTableUpdated, UpdateTableRemote,
                       DumpTestScheduleTable, DumpCurrentRecord))

struct SceduleSettings {
  std::vector<ScheduleAction> actions;
};
BOOST_DESCRIBE_STRUCT(SceduleSettings, (), (actions))

struct ScheduleResponseData {
  int id = 0;
  std::string start, end;
  SceduleSettings settings;
};
BOOST_DESCRIBE_STRUCT(ScheduleResponseData, (), (id, start, end, settings))

struct ScheduleResponse {
  ScheduleResponseData data;
};
BOOST_DESCRIBE_STRUCT(ScheduleResponse, (), (data))

/// Asks the partner service which period it is, and sends the actions of a new one. After a poll
/// that fails it sends the last ones again.
class ScheduleSettingsLoader : public ScheduleLoader {
 public:
  ScheduleSettingsLoader() : ScheduleLoader("[ScheduleSettingsLoader] ") {}

  std::string requestPath = "/hours/current";
  ScheduleResponseData scheduleResponseData;

  std::string requestURL() const;
  void GetScheduledSettings() { SendRequest(requestURL()); }

 protected:
  void WhenStarted() override;

 private:
  void Poll() override { GetScheduledSettings(); }
  void WhenPeriodEnded() override;
  engine::Routine Fetch(std::string url) override;
  void Take(const ScheduleResponseData& data);
};
BOOST_DESCRIBE_STRUCT(ScheduleSettingsLoader, (ScheduleLoader),
                      (requestPath, scheduleResponseData, GetScheduledSettings))

}  // namespace zevrin::world::venues
