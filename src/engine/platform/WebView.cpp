/*
 * Makes web views: by the platform's maker if one is set, else by handing each address to
 * OpenPage. The listener hears of it before Load returns.
 */
#include "engine/platform/WebView.h"

#include "engine/platform/Pages.h"

namespace engine {
namespace {

class Browser : public WebView {
 public:
  explicit Browser(Settings settings) : settings_(std::move(settings)) {}

  bool Load(const std::string& address) override {
    address_ = address;
    const bool isTaken = OpenPage(address);
    if (settings_.listener) settings_.listener(isTaken ? Report::Started : Report::Error, address);
    return isTaken;
  }

  void Reload() override {
    // The address is kept even if it was refused, so this tries it again; before the first Load
    // there is none.
    if (!address_.empty()) Load(address_);
  }

 private:
  Settings settings_;
  std::string address_;
};

}  // namespace

std::unique_ptr<WebView> WebView::Make(const Settings& settings) {
  if (maker) return maker(settings);
  return std::make_unique<Browser>(settings);
}

}  // namespace engine
