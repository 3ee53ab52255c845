/*
 * Passes a link between two processes through one file. The program that waits writes it empty and
 * claims the scheme; the process that the desktop starts puts the link in it by HandOver;
 * EachFrame looks at the size until something is there. A link of the right type ends the wait and
 * is raised as LinkOpened, any other is wiped and the wait goes on.
 */
#include "links/LinkBack.h"

#include <cstdio>
#include <filesystem>
#include <optional>

#include "engine/core/Guard.h"
#include "engine/platform/Application.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/view/Window.h"
#include "links/SchemeClaim.h"

namespace zevrin::links {

namespace fs = std::filesystem;

using engine::Folders;

namespace {

constexpr char kScheme[] = "zevrin";

bool IsOfType(const std::string& link, const std::string& type) {
  const std::string start = std::string(kScheme) + "://" + type;
  return link.starts_with(start + '?') || link.starts_with(start + "/?");
}

}  // namespace

/// As long as its file is there, somebody waits for a link to stand in it.
struct LinkBack::Waiting {
  Waiting() {
    engine::WriteFile(Place(), "");
    if (!engine::Window::IsOpen()) return;  // nor is there a browser
    claim.emplace(kScheme, std::vector{Folders::Program() + "/zevrin", std::string("--hand-over"),
                                       Place(), std::string("--link")});
  }
  ~Waiting() {
    std::error_code gone;
    fs::remove(Place(), gone);
  }

  std::optional<SchemeClaim> claim;
};

std::string LinkBack::Place() {
  return engine::ProcessFolder::Path() + "/link";
}

void LinkBack::Open() {
  // The old wait must end first: both use the same path, and its destructor would otherwise remove
  // the file that the new one has just written.
  waiting_.reset();
  engine::Guarded("Waiting for a link from the browser", this,
                  [this] { waiting_ = std::make_shared<Waiting>(); });
}

void LinkBack::EachFrame() {
  std::error_code gone;
  if (waiting_ && waiting_->claim) waiting_->claim->Renew();
  if (!waiting_ || fs::file_size(Place(), gone) == 0 || gone) return;
  const std::string link = engine::ReadFile(Place());
  // Emptied before the type is checked, or a refused link would be read and logged again each
  // frame.
  engine::WriteFile(Place(), "");
  if (!IsOfType(link, linkType)) {
    return engine::LogWarning("Nobody waits for the link that the browser has opened", this);
  }
  // Ended before the event, so that a listener that calls Open again keeps its new wait.
  waiting_.reset();
  engine::Application::LinkOpened().Raise(link);
}

int LinkBack::HandOver(const std::string& place, const std::string& link) {
  try {
    if (!fs::exists(place)) throw std::runtime_error("Nobody waits for a link any more");
    engine::WriteFile(place, link);
    return 0;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return 1;
  }
}

}  // namespace zevrin::links
