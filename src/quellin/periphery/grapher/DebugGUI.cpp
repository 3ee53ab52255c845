/*
 * Shows log lines and graphs on top of the screen for debugging. Callers hand in lines that stay
 * under a key, lines that expire, and graph values under a key; a callback that is registered
 * while the component is enabled draws them. Expired lines leave the queue once a frame, and
 * drawing removes further ones when the screen is full. Pressing the mouse button over a graph
 * freezes all of them until it is let go, and values that arrive meanwhile are dropped.
 */
#include "quellin/periphery/grapher/DebugGUI.h"

#include <algorithm>
#include <utility>

#include "engine/input/LegacyInput.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Application.h"
#include "engine/platform/Screen.h"
#include "engine/text/NumberFormat.h"
#include "engine/ui/Gui.h"

namespace quellin::periphery::grapher {

using engine::Clock, engine::Color, engine::FormatNumber, engine::Gui, engine::LegacyInput;
using engine::Rect, engine::Screen, engine::Vector2;

namespace {

constexpr float kWidth = GraphContainer::graphWidth, kHeight = GraphContainer::graphHeight;
constexpr float kRowDistance = kHeight + 3;
constexpr float kMargin = 5;
constexpr float kLineHeight = 15, kSmallLineHeight = 8;

// The group number is the row, so graphs of one group share a strip and an unused number leaves a
// gap.
Rect StripOf(int row, float left) {
  return {left, static_cast<float>(row) * kRowDistance, kWidth, kHeight};
}

engine::GuiStyle SmallStyle(const GraphContainer& graph) {
  return {.fontSize = 10, .bold = true, .color = graph.Properties().color};
}

}  // namespace

bool DebugGUI::LogsEnabled() const {
  // A development build needs only displayLogs; any other needs drawInBuild as well.
  return displayLogs && (drawInBuild || engine::Application::IsDevelopmentBuild());
}

bool DebugGUI::GraphsEnabled() const {
  return displayGraphs && (drawInBuild || engine::Application::IsDevelopmentBuild());
}

void DebugGUI::InstanceLogPersistent(const std::string& key, const std::string& message) {
  persistentLogs_[key] = message;
}

void DebugGUI::InstanceLog(const std::string& text) {
  // The expiry is fixed here, so a later change of temporaryLogLifetime counts only for new lines.
  // EachFrame has to compare with the same unscaled clock.
  transientLogs_.push_back({text, Clock::UnscaledNow() + temporaryLogLifetime});
}

std::vector<std::string> DebugGUI::Lines() const {
  std::vector<std::string> lines;
  for (const auto& [key, line] : persistentLogs_) lines.push_back(line);
  // The divider counts as a line when DrawLogs works out what fits.
  if (!lines.empty() && !transientLogs_.empty()) lines.emplace_back("-------------------");
  for (const auto& log : transientLogs_) lines.push_back(log.text);
  return lines;
}

void DebugGUI::InstanceGraph(const std::string& key, float value) {
  // The first use of a key creates its graph, even during a freeze; only the value is dropped
  // then.
  GraphContainer& graph = graphs_[key];
  if (!freezeGraphs_) graph.Push(value);
}

void DebugGUI::InstanceSetGraphProperties(const std::string& key, GraphProperties properties) {
  graphs_[key].SetProperties(std::move(properties));
}

void DebugGUI::InstanceClearGraph(const std::string& key) {
  // Looking the key up with [] would create an empty graph for an unknown one.
  if (graphs_.contains(key)) graphs_.at(key).Clear();
}

void DebugGUI::InstanceClearAllGraphs() {
  for (auto& [key, graph] : graphs_) graph.Clear();
}

void DebugGUI::WhenEnabled() {
  Gui::OnDraw().Add(this, &DebugGUI::Draw);
}

void DebugGUI::EachFrame() {
  if (!LogsEnabled()) return;
  // Looks only at the front: with an unchanged lifetime the lines expire in the order they came. A
  // line behind one that lives longer waits for it.
  while (!transientLogs_.empty() && transientLogs_.front().expiryTime <= Clock::UnscaledNow()) {
    transientLogs_.pop_front();
  }
}

void DebugGUI::WhenDisabled() {
  Gui::OnDraw().Remove(this, &DebugGUI::Draw);
  // Only Draw ends a freeze otherwise, and it is no longer called after the removal above.
  freezeGraphs_ = false;
}

void DebugGUI::WhenDestroyed() {
  graphs_.clear();
  // The texture is made by the first box drawn, so there may be none.
  if (boxTexture_) engine::Assets::Release(boxTexture_.Get());
}

void DebugGUI::Draw() {
  Gui::SetColor(Color::white);
  // The freeze lasts as long as the button is held, even when the pointer leaves the graphs. Hover
  // can start a new one later in the same pass.
  if (!LegacyInput::IsHeld(0)) freezeGraphs_ = false;
  if (LogsEnabled()) DrawLogs();
  if (GraphsEnabled()) DrawGraphs();
}

void DebugGUI::DrawLogs() {
  const auto screenHeight = static_cast<float>(Screen::Height());
  const auto fitting = static_cast<std::size_t>(screenHeight / kLineHeight);
  auto lines = Lines();
  if (lines.size() > fitting) {
    // Only lines that expire make room, the oldest first; persistent ones stay even if they do not
    // fit. At a height of 1080 there is room for 72 lines, so 75 lines cost the oldest three.
    const auto surplus = std::min(lines.size() - fitting, transientLogs_.size());
    transientLogs_.erase(transientLogs_.begin(), transientLogs_.begin() + surplus);
    // Built anew rather than cut, because the divider goes too when no expiring line is left.
    lines = Lines();
  }
  if (lines.empty()) return;

  float width = 0;
  for (const auto& line : lines) width = std::max(width, Gui::TextSize(line).x);
  const float height = static_cast<float>(lines.size()) * kLineHeight;
  // Drawn before the text, which would otherwise lie beneath it.
  DrawBox({0, 0, width + 2 * kMargin, height + kMargin}, backgroundColor);
  Rect place{kMargin, 0, static_cast<float>(Screen::Width()), screenHeight};
  for (const auto& line : lines) {
    Gui::Text(place, line);
    place.y += kLineHeight;
  }
}

void DebugGUI::DrawGraphs() {
  std::map<int, Row> rows;
  for (auto& [key, graph] : graphs_) rows[graph.Properties().group].push_back(&graph);
  // How wide the labels are is known only once they are drawn. This pass therefore places the
  // strips by the width of the last one and measures again from 0.
  const float labelWidth = std::exchange(graphLabelWidth_, 0);
  const float left =
      IsOnRight ? static_cast<float>(Screen::Width()) - kWidth : labelWidth + kMargin;
  for (const auto& [number, row] : rows) {
    const Rect strip = StripOf(number, left);
    DrawBox({left - kMargin - labelWidth, strip.y, labelWidth, kHeight}, backgroundColor);
    DrawBox(strip, backgroundColor);
    for (GraphContainer* graph : row) Gui::Picture(strip, graph->Strip(), /*mirrored=*/true);
    graphLabelWidth_ = std::max(graphLabelWidth_, DrawLabels(row, strip));
  }
  Hover(rows, left);
}

/// Left of the strip: the ranges side by side at its top and bottom, the names between them.
/// Returns how wide that is.
float DebugGUI::DrawLabels(const Row& row, const Rect& strip) {
  float ranges = 0, names = 0;
  float y = strip.y + kSmallLineHeight;
  for (const GraphContainer* graph : row) {
    const auto style = SmallStyle(*graph);
    const auto min = FormatNumber(graph->Min(), "F2"), max = FormatNumber(graph->Max(), "F2");
    const Vector2 minSize = Gui::TextSize(min, style);
    // Each graph's range gets a column further left. Texts 30 and 40 wide with a margin of 5 begin
    // 35 and 80 left of the strip.
    ranges += std::max(minSize.x, Gui::TextSize(max, style).x) + kMargin;
    Gui::Text({strip.x - ranges, strip.y, ranges, kHeight}, max, style);
    Gui::Text({strip.x - ranges, strip.y + kHeight - minSize.y, ranges, kHeight}, min, style);

    const auto name = graph->Properties().label + ": " + FormatNumber(graph->ValueAt(1), "F5");
    const float width = Gui::TextSize(name).x + kMargin;
    Gui::Text({strip.x - width, y, width, kHeight}, name, {.color = style.color});
    y += kLineHeight;
    names = std::max(names, width);
  }
  return std::max(ranges, names);
}

void DebugGUI::Hover(const std::map<int, Row>& rows, float left) {
  const Vector2 mouse = LegacyInput::MousePosition();
  // The mouse counts its height from the bottom of the screen, the drawing from the top.
  const Vector2 pointer{mouse.x, static_cast<float>(Screen::Height()) - mouse.y};
  const auto isUnder = [&](const auto& row) { return StripOf(row.first, left).Contains(pointer); };
  if (std::ranges::none_of(rows, isUnder)) return;
  // Only a press that begins over a strip freezes the graphs, as the return above leaves out all
  // others.
  if (LegacyInput::WentDown(0)) freezeGraphs_ = true;

  // Age counts from the right edge: over the first pixel it is graphWidth, over the last it is 1,
  // the same value that the label shows.
  const int age = GraphContainer::graphWidth - static_cast<int>(pointer.x - left);
  // Marks every row and not just the one under the pointer, so that all graphs can be compared at
  // the same age.
  for (const auto& [number, row] : rows) {
    float y = StripOf(number, left).y;
    DrawBox({pointer.x, y, 1, kHeight}, {1, 1, 0, 0.75f});
    DrawBox({pointer.x - 60, y, 55, 55}, {0, 0, 0, 0.5f});
    for (const GraphContainer* graph : row) {
      Gui::Text({pointer.x - 55, y, 55, 50}, FormatNumber(graph->ValueAt(age), "F5"),
                SmallStyle(*graph));
      y += kSmallLineHeight;
    }
  }
}

void DebugGUI::DrawBox(const Rect& place, const Color& color) {
  // A single white pixel serves every box: it is stretched to the place and takes on the colour
  // set below.
  if (!boxTexture_) {
    boxTexture_ = &engine::Texture::Make("Box", 1, 1);
    boxTexture_->SetPixel(0, 0, Color::white);
    boxTexture_->Upload();
  }
  Gui::SetColor(color);
  Gui::Picture(place, *boxTexture_);
  // Back to white, or the pictures and texts that follow would be tinted.
  Gui::SetColor(Color::white);
}

}  // namespace quellin::periphery::grapher
