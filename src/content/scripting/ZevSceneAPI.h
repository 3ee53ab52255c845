#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "content/scripting/WinterThemeAPI.h"
#include "engine/text/DateTime.h"

namespace zevrin::content::scripting {

/// Two dates that a host sets by the timer's name. What they mean is up to who listens.
class ZevTimerObject : public engine::Component {
 public:
  std::string apiName;
  std::string pattern = "dd'/'MM'/'yy HH:mm:ss";
  engine::Event<bool> UTCSet;
  engine::Event<engine::DateTime> StartDateSet;  // without a zone, see IsUTC()
  engine::Event<engine::DateTime> EndDateSet;

  std::string APIName() const;
  bool IsUTC() const { return isUtc_; }
  const std::optional<engine::DateTime>& startDate() const { return startDate_; }
  const std::optional<engine::DateTime>& endDate() const { return endDate_; }

  void SetUTC(bool isUtc);
  /// A text that doesn't fit the pattern is a warning.
  void SetStartDate(const std::string& text);
  void SetEndDate(const std::string& text);

 private:
  std::optional<engine::DateTime> Read(const std::string& text) const;

  bool isUtc_ = false;
  std::optional<engine::DateTime> startDate_;
  std::optional<engine::DateTime> endDate_;
};
BOOST_DESCRIBE_STRUCT(ZevTimerObject, (), (apiName, pattern, UTCSet, StartDateSet, EndDateSet))

/// Lets a host switch the scene's objects and set its timers. Each command takes a name, a comma
/// and a value: "Stage,1", "Concert,24/12/23 18:30:00".
class ZevSceneAPI : public engine::Component {
 public:
  // These count as they are when it is created.
  std::vector<engine::Ref<ZevSceneObject>> objContainer;
  std::vector<engine::Ref<ZevTimerObject>> timerObjContainer;
  bool isDisableAllOnAwake = false;

  void SetObject(const std::string& command);
  void SetStartTimer(const std::string& command);
  void SetEndTimer(const std::string& command);
  void SetUTC(const std::string& command);

 protected:
  void WhenCreated() override;
  void WhenStarted() override;

 private:
  std::map<std::string, engine::Ref<ZevSceneObject>> sceneObjects_;
  std::map<std::string, engine::Ref<ZevTimerObject>> timerObjects_;
};
BOOST_DESCRIBE_STRUCT(ZevSceneAPI, (),
                      (objContainer, timerObjContainer, isDisableAllOnAwake, SetObject,
                       SetStartTimer, SetEndTimer, SetUTC))

/// Hands what a host says of the water points on to their panel.
class WaterPointsAPI : public engine::Component {
 public:
  engine::Event<bool> OnForceWaterPoints;
  engine::Event<bool> OnUseTimer;
  engine::Event<std::string> OnTextChanged;
  engine::Event<std::string> OnButtonTextChanged;
  engine::Event<std::string> OnLinkTextChanged;

  /// "1" or "0"; what is no number counts as "0".
  void ForceWaterPoints(const std::string& flag);
  void SetTimerUse(const std::string& flag);
  void SetText(const std::string& text) { OnTextChanged.Raise(text); }
  void SetButtonText(const std::string& text) { OnButtonTextChanged.Raise(text); }
  void SetLink(const std::string& link) { OnLinkTextChanged.Raise(link); }

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(WaterPointsAPI, (),
                      (OnForceWaterPoints, OnUseTimer, OnTextChanged, OnButtonTextChanged,
                       OnLinkTextChanged, ForceWaterPoints, SetTimerUse, SetText, SetButtonText,
                       SetLink))

}  // namespace zevrin::content::scripting
