/*
 * Takes the links that open the application and hands their parameters to the handler registered
 * for their type. Both receivers fill the handler table with StartListening and then pass on the
 * launch link themselves, in that order, since the lookup needs the table. DeepLinking also reads
 * command-line arguments and reports the result through events; DeepLinkingBehaviour takes
 * addresses alone.
 */
#include "links/DeepLinking.h"

#include "engine/core/Console.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace zevrin::links {

using engine::Application;
using engine::LogInfo;

namespace {

struct DeepLink {
  std::string type;
  std::string parameters;
};

/// "" where there are not that many.
std::string Piece(std::string_view text, std::string_view separator, std::size_t index) {
  const auto pieces = engine::Split(text, separator);
  return index < pieces.size() ? pieces[index] : "";
}

bool Has(std::string_view text, std::string_view part) {
  return text.find(part) != text.npos;
}

// Cuts at "?" first, so a "://" within the parameters can't disturb the type.
DeepLink ReadAddress(std::string_view url) {
  return {Piece(Piece(url, "?", 0), "://", 1), Piece(url, "?", 1)};
}

// Reads just the first argument after the program: "app --coord=12,40" gives "coord" and "12,40".
DeepLink ReadArguments(std::string_view commandLine) {
  const auto argument = Piece(commandLine, " ", 1);
  auto type = Piece(argument, "=", 0);
  // With nothing but dashes the search gives npos, and the whole type is erased.
  type.erase(0, type.find_first_not_of('-'));
  return {type, Piece(argument, "=", 1)};
}

/// What may be logged: parameters can be tokens.
std::string Shown(const std::string& link) {
  return link.substr(0, link.find_first_of("?="));
}

std::string Arguments() {
  auto all = engine::CommandLine::All();
  // A blank in the program's path would pass for the end of it.
  if (!all.empty()) all[0] = engine::Replace(all[0], " ", "%20");
  return engine::Join(all, " ");
}

}  // namespace

std::vector<std::string> DeepLinkReceiver::StartListening() {
  std::vector<std::string> types;
  for (const auto& handler : handlersList) {
    // Empty entries are skipped. Of two handlers with the same type the first one stays, and the
    // second isn't reported as added.
    if (handler && handlers_.emplace(handler->linkType, handler).second) {
      types.push_back(handler->linkType);
    }
  }
  listener_ =
      Application::LinkOpened().Add([this](const std::string& url) { OnDeepLinkActivated(url); });
  Owner().KeepAcrossScenes();
  return types;
}

// The listener captures this, so it must not outlive the receiver. It is unset if StartListening
// never ran.
void DeepLinkReceiver::WhenDestroyed() {
  if (listener_) Application::LinkOpened().Remove(*listener_);
}

AbstractDeepLinkHandler* DeepLinkReceiver::HandlerOf(const std::string& type) const {
  const auto found = handlers_.find(type);
  return found == handlers_.end() ? nullptr : found->second.Get();
}

void DeepLinking::WhenCreated() {
  // When the flag was set before, this returns ahead of StartListening, so the surplus object
  // never receives a link.
  if (std::exchange(initialized_, true)) {
    return engine::LogWarning("[DeepLinking] - Already initialized! Remove " + Describe(), this);
  }
  LogInfo("[DeepLinking] - Awake", this);
  for (const auto& type : StartListening()) {
    LogInfo("[DeepLinking] - Added handler for linkType: " + type, this);
  }
  const auto launchLink = Application::LaunchLink();
  OnDeepLinkActivated(launchLink.empty() ? Arguments() : launchLink);
}

void DeepLinking::OnDeepLinkActivated(const std::string& url) {
  deepLinkUrl_ = url;
  if (url.empty()) return Refuse("URL is null or empty.");
  LogInfo("[DeepLinking] OnDeepLinkActivated: " + Shown(url), this);
  // Raised before the link is read, so listeners also hear of links that are refused further down.
  onDeepLinkActivated.Raise(url);

  DeepLink link;
  // Addresses are tested first because they may contain a "-" too.
  if (Has(url, "://")) {
    LogInfo("[DeepLinking] Handling URL format.", this);
    link = ReadAddress(url);
    std::erase(link.type, '/');
  } else if (Has(url, "-")) {
    LogInfo("[DeepLinking] Handling file path format.", this);
    link = ReadArguments(url);
  } else {
    return Refuse("Unsupported URL format " + Shown(url));
  }

  if (link.type.empty()) return Refuse("Link type is null or empty.");
  auto* handler = HandlerOf(link.type);
  if (!handler) return Refuse("No handler found for linkType: " + Shown(link.type));
  LogInfo(engine::Format("[DeepLinking] linkType '{0}' handler found: {1}", link.type,
                         handler->Describe()),
          this);
  // The link counts as handled once this returns, even if the handler keeps it until the map
  // opens.
  handler->HandleDeepLink(link.parameters);
  onDeepLinkHandled.Raise();
}

void DeepLinking::Refuse(const std::string& reason) {
  engine::LogWarning("[DeepLinking] " + reason, this);
  onDeepLinkNotHandled.Raise();
}

void DeepLinkingBehaviour::WhenCreated() {
  StartListening();
  const auto launchLink = Application::LaunchLink();
  // "[none]" has no "://", so it is stored but goes to no handler.
  OnDeepLinkActivated(launchLink.empty() ? "[none]" : launchLink);
  LogInfo("[DeepLinking] - Awake! Application.absoluteURL:" + Shown(launchLink), this);
}

void DeepLinkingBehaviour::OnDeepLinkActivated(const std::string& url) {
  deepLinkUrl_ = url;
  // An address without "?" is dropped here without a log line or an event.
  if (!Has(Piece(url, "://", 1), "?")) return;
  const auto link = ReadAddress(url);
  if (auto* handler = HandlerOf(link.type)) handler->HandleDeepLink(link.parameters);
  LogInfo("[DeepLinking] - OnDeepLinkActivated! linkType:" + link.type, this);
}

}  // namespace zevrin::links
