/*
 * Builds a small HTML page from a title, an optional text and an optional button, each translated
 * by Say() for the request at hand.
 */
#include "local/backend/WebPage.h"

#include "engine/text/Format.h"
#include "local/backend/Words.h"

namespace zevrin::local {

namespace {

// Format() puts the language into {0} and the title into both {1}. Doubled braces come out as
// single ones, so every new CSS rule needs them doubled too.
constexpr auto kPage = R"(<!DOCTYPE html>
<html lang="{0}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>{1} - Zevrin</title>
<style>
  body {{ font: 20px/1.5 sans-serif; max-width: 24em; margin: 15vh auto; padding: 0 1em;
         text-align: center; color: white; background: #1c2233 }}
  button {{ font: inherit; color: white; background: #3d6bff; border: 0; border-radius: 0.4em;
           padding: 0.6em 2em; cursor: pointer }}
</style>
<h1>{1}</h1>
)";

}  // namespace

engine::HttpResponse WebPage::For(const engine::HttpRequest& request) const {
  std::string html = engine::Format(kPage, LanguageOf(request), Say(request, title));
  if (!text.empty()) html += "<p>" + Say(request, text) + "</p>\n";
  if (!button.empty()) {
    html += "<form method=\"post\"><button>" + Say(request, button) + "</button></form>\n";
  }
  engine::HttpResponse page(html);
  page.headers.Set("Content-Type", "text/html; charset=utf-8");
  return page;
}

}  // namespace zevrin::local
