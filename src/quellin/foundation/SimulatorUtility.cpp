/*
 * Answers what a simulator process was started with. Getters look an option up through
 * OptionValue(), which asks the changes made by code first and the command line second, and then
 * parse or decode the text. Nothing parsed is kept, so a SetArgument() or RemoveArgument() shows
 * in the next call. SimulatorType() and IsInvokedInCommandLine() go straight to the command line
 * and ignore such changes. The changes and the flag of SetIsSimulator() are shared by the whole
 * process and have no lock.
 */
#include "quellin/foundation/SimulatorUtility.h"

#include <mutex>
#include <set>
#include <stdexcept>

#include "engine/platform/CommandLine.h"
#include "engine/text/Encoding.h"
#include "engine/text/Numbers.h"
#include "engine/text/Texts.h"
#include "quellin/foundation/EndpointData.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin {
namespace {

using engine::CommandLine;

// Only options that begin with this are looked up on the command line. GetArgument("--headless")
// gives none even when it was passed, unless code has set it.
constexpr std::string_view kArgumentPrefix = "--quellin";

bool isMadeSimulator = false;

/// The options that code has set, or removed (none), in place of those of the command line.
auto& ChangedOptions() {
  // Not deleted, so it can still be read while other statics are destroyed. std::less<> lets
  // find() take a string_view without building a string.
  static auto* changed = new std::map<std::string, std::optional<std::string>, std::less<>>;
  return *changed;
}

/// Of an option that is given twice, the first counts.
void ReportRepeatedOptions() {
  std::set<std::string> seen;
  for (const auto& argument : CommandLine::All()) {
    // Arguments without the prefix are passed over, so two options may share a value such as
    // "world". insert() yields false from the second occurrence on; an option given three times is
    // reported twice.
    if (!argument.starts_with(kArgumentPrefix) || seen.insert(argument).second) continue;
    Log::GetLogger<SimulatorUtility>().Error(log::Error::SimulatorUtilityFailedToAddArgument,
                                             {{"faultyArg", argument}});
  }
}

std::optional<std::string> OptionValue(std::string_view option) {
  static std::once_flag isChecked;
  // Runs with the first lookup and only logs; the lookup itself goes on as usual.
  std::call_once(isChecked, ReportRepeatedOptions);
  const auto changed = ChangedOptions().find(option);
  // An entry that holds none means removed. It is returned as it is and hides what the command
  // line says.
  if (changed != ChangedOptions().end()) return changed->second;
  return option.starts_with(kArgumentPrefix) ? CommandLine::Value(option) : std::nullopt;
}

/// Also when no value follows it.
bool HasOption(std::string_view option) {
  if (OptionValue(option)) return true;
  // A removed option has an entry without a value. Without the contains() test the command line
  // would bring it back.
  return !ChangedOptions().contains(option) && option.starts_with(kArgumentPrefix) &&
         CommandLine::Has(option);
}

template <class Number>
Number NumberOf(std::string_view option, Number fallback) {
  // A text that is no number counts like a missing option: "--quellin-port abc" gives the fallback
  // 0.
  const auto text = OptionValue(option);
  return text ? engine::ParseNumber<Number>(*text).value_or(fallback) : fallback;
}

/// Empty when the option is missing.
std::string DecodedValueOf(std::string_view option) {
  const auto text = OptionValue(option);
  if (!text) return {};
  if (auto decoded = engine::FromBase64(*text)) return *std::move(decoded);
  // Thrown so that a damaged value is not mistaken for a missing option, which gives an empty
  // text.
  throw std::invalid_argument(TextOf("The value of ", option, " is no Base64"));
}

}  // namespace

SimulatorUtility::Type SimulatorUtility::SimulatorType() {
  const auto type = CommandLine::Value("--quellin-simulator-type");
  // The match is exact; another spelling ends as Undefined, like a missing option.
  if (type == "world") return Type::World;
  return type == "rooms" ? Type::Rooms : Type::Undefined;
}

std::optional<std::string> SimulatorUtility::Region() {
  // Presence decides, not the value: a "--quellin-region" without a value gives none and does not
  // fall back to the play region.
  return OptionValue(HasOption("--quellin-region") ? "--quellin-region" : "--quellin-play-region");
}

std::optional<std::string> SimulatorUtility::Ip() {
  return OptionValue("--quellin-ip");
}
int SimulatorUtility::Port() {
  return NumberOf("--quellin-port", 0);
}

int SimulatorUtility::RoomId() {
  const auto text = OptionValue("--quellin-room-id");
  // Read as 16 bits, so an id lies in 0 to 65535 and -1 cannot be one. NumberOf() would not do
  // here, because a fallback of -1 would turn into 65535 in this type.
  const auto id = text ? engine::ParseNumber<std::uint16_t>(*text) : std::nullopt;
  return id ? *id : -1;
}

std::uint64_t SimulatorUtility::UniqueRoomId() {
  // The type is named because a plain 0 would make NumberOf() parse an int, too small for large
  // ids.
  return NumberOf<std::uint64_t>("--quellin-unique-room-id", 0);
}
std::uint64_t SimulatorUtility::WorldId() {
  return NumberOf<std::uint64_t>("--quellin-world-id", 0);
}
int SimulatorUtility::HttpServerPort() {
  return NumberOf("--quellin-http-server-port", -1);
}

std::optional<std::string> SimulatorUtility::AuthToken() {
  return OptionValue("--quellin-auth-token");
}

std::string SimulatorUtility::Payload() {
  return DecodedValueOf("--quellin-payload");
}

std::vector<std::string> SimulatorUtility::RoomTags() {
  const auto tags = DecodedValueOf("--quellin-room-tags");
  // Without an option there are no tags at all, whatever Split() makes of an empty text.
  return tags.empty() ? std::vector<std::string>() : engine::Split(tags, " ");
}

std::map<std::string, std::string> SimulatorUtility::RoomKV() {
  const auto json = DecodedValueOf("--quellin-room-kv-json");
  // An empty text is not valid JSON, so a missing option must not reach the parser.
  if (json.empty()) return {};
  return QuellinJson::DeserializeObject<std::map<std::string, std::string>>(json);
}

bool SimulatorUtility::HasSimulatorCommandLineParameter() {
  // Either option is enough, with or without a value. One that was added by SetArgument() counts
  // too.
  return HasOption("--quellin-simulation-server") || HasOption("--quellin-simulator");
}
bool SimulatorUtility::IsSimulator() {
  return isMadeSimulator || HasSimulatorCommandLineParameter();
}
void SimulatorUtility::SetIsSimulator(bool isSimulator) {
  // False only takes back an earlier true; a process started with a simulator option stays a
  // simulator.
  isMadeSimulator = isSimulator;
}

bool SimulatorUtility::UseSharedCloudCredentials() {
  // A token that is present but empty counts as none.
  return !AuthToken().value_or("").empty();
}
bool SimulatorUtility::IsCloudSimulator() {
  // A missing region differs from the local one, so a token without a region means the cloud.
  return UseSharedCloudCredentials() && Region() != EndpointData::LocalRegion;
}

bool SimulatorUtility::IsInvokedInCommandLine() {
  return CommandLine::Has("--headless");
}

std::optional<std::string> SimulatorUtility::GetArgument(std::string_view option) {
  return OptionValue(option);
}

void SimulatorUtility::SetArgument(std::string_view option, std::string value) {
  // A removed option no longer counts as present, so RemoveArgument() followed by SetArgument()
  // replaces a value.
  if (HasOption(option))
    throw std::invalid_argument(TextOf("The option ", option, " is set already"));
  ChangedOptions()[std::string(option)] = std::move(value);
}

bool SimulatorUtility::RemoveArgument(std::string_view option) {
  if (!HasOption(option)) return false;
  // Stores none instead of erasing the entry; erasing it would let the value of the command line
  // show again.
  ChangedOptions()[std::string(option)].reset();
  return true;
}

TransportType SimulatorUtility::EnsureCorrectCloudSimulatorTransport(const Logger& logger,
                                                                     TransportType transportType) {
  if (transportType != TransportType::UDPOnly) {
    logger.Info(
        TextOf("Transport type was set to ", transportType,
               ", but cloud-hosted simulators support only UDP transport. Defaulting to UDP "
               "transport."));
  }
  return TransportType::UDPOnly;
}

std::string SimulatorUtility::ToString() {
  // Missing texts print as nothing, missing numbers as their fallback. The Base64 options are left
  // out, so their decoding errors cannot arise here.
  return TextOf("Type:", SimulatorType(), " Region:", Region(), " IP:", Ip(), " Port:", Port(),
                " RoomId:", RoomId(), " UniqueRoomId:", UniqueRoomId(), " WorldId:", WorldId(),
                " HttpsServerPort:", HttpServerPort(),
                " AuthToken:", AuthToken() ? "not null" : "null");
}

}  // namespace quellin
