#pragma once
#include <boost/describe/class.hpp>
#include <string>

#include "quellin/foundation/LogMessages.h"

namespace quellin::log {

enum class FilterMode { Include, Exclude };
BOOST_DESCRIBE_ENUM(FilterMode, Include, Exclude)

/// What the replication layer logs, and how.
struct Settings {
  LogLevel logLevel = LogLevel::Info;  // the console shows from here up
  FilterMode filterMode = FilterMode::Include;
  std::string sourceFilters;   // names of classes with commas between; empty: no filter
  bool logStackTrace = false;  // for what is less than a warning
  bool addTimestamp = false;
  bool addSourceType = false;
  std::string watermark = "(quellin)";  // stands before each line

  // No file is written. These only lower GetLowestLogLevel().
  bool logToFile = false;
  std::string logFilePath = "Logs/player_logs.txt";
  LogLevel fileLogLevel = LogLevel::Debug;

  LogLevel GetLowestLogLevel() const {
    return logToFile && fileLogLevel < logLevel ? fileLogLevel : logLevel;
  }
};
BOOST_DESCRIBE_STRUCT(Settings, (),
                      (logLevel, filterMode, sourceFilters, logStackTrace, addTimestamp,
                       addSourceType, watermark, logToFile, logFilePath, fileLogLevel))

}  // namespace quellin::log
