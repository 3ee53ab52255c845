#pragma once
#include <functional>
#include <memory>
#include <string>

namespace engine {

/// A web page that is shown for the program, for as long as this lives. A platform that can lay
/// pages over the program's screen sets `maker`. Elsewhere the user's own browser shows them, which
/// has its own place, history and buttons, and tells nothing of what happens there.
class WebView {
 public:
  enum class Report { FromScript, Error, HttpError, Loaded, Started, Hooked, Cookies };

  struct Settings {
    int left = 0, top = 0, right = 0, bottom = 0;  // pixels from the edges of the screen
    int cornerRadius = 0;
    int textZoom = 100;  // percent
    bool canZoom = true;
    std::function<void(Report, const std::string& message)> listener;
  };

  inline static std::function<std::unique_ptr<WebView>(const Settings&)> maker;
  static std::unique_ptr<WebView> Make(const Settings& settings);

  virtual ~WebView() = default;

  /// Answers whether the address was taken.
  virtual bool Load(const std::string& address) = 0;
  virtual void Reload() = 0;
  virtual void GoBack() {}
  virtual void GoForward() {}
  virtual void SetInteractable(bool) {}
  /// Has the page work out a JavaScript expression, whose value is reported as FromScript.
  virtual void Evaluate(const std::string& /*expression*/) {}
};

}  // namespace engine
