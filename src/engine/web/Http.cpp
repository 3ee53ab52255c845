/*
 * Holds what requests and answers have in common for whoever sends or serves them: looking up
 * headers, splitting an address, and calling handlers. Handlers run through Respond(), which turns
 * an exception into status 500, and Made() sends a postponed answer the same way.
 */
#include "engine/web/Http.h"

#include <algorithm>
#include <boost/beast/core/string.hpp>
#include <boost/beast/http/status.hpp>
#include <cctype>

#include "engine/core/Guard.h"
#include "engine/web/Address.h"
#include "engine/web/FilePart.h"

namespace engine {
namespace {

// Keeps only a view of the name, which must outlive the search.
auto Named(std::string_view name) {
  return [name](const HttpHeaders::Header& header) {
    return boost::beast::iequals(header.first, name);
  };
}

}  // namespace

void HttpHeaders::Set(std::string_view name, std::string_view value) {
  const auto found = std::find_if(headers_.begin(), headers_.end(), Named(name));
  if (found == headers_.end()) {
    Add(name, value);
  } else {
    found->second = value;
  }
}

void HttpHeaders::Add(std::string_view name, std::string_view value) {
  headers_.emplace_back(name, value);
}

std::string HttpHeaders::Get(std::string_view name) const {
  const auto found = std::find_if(headers_.begin(), headers_.end(), Named(name));
  return found == headers_.end() ? std::string() : found->second;
}

bool HttpHeaders::AreSound() const {
  return std::all_of(begin(), end(), [](const Header& header) {
    // A line break in a value would start another header, and a colon in a name would end the name
    // early.
    return !header.first.empty() && header.first.find_first_of(": \r\n") == std::string::npos &&
           header.second.find_first_of("\r\n") == std::string::npos;
  });
}

std::string_view HttpRequest::Path() const {
  auto path = WithoutQuery(address);
  if (const auto scheme = path.find("://"); scheme != path.npos) {
    path.remove_prefix(std::min(path.size(), path.find('/', scheme + 3)));
  }
  return path;
}

WebForm HttpRequest::Query() const {
  // "/a?x=1#y" leaves "?x=1#y", then "?x=1", then "x=1". For "/a#y" nothing is left.
  auto query = std::string_view(address).substr(WithoutQuery(address).size());
  query = query.substr(0, query.find('#'));
  return WebForm::DecodeQuery(query.empty() ? query : query.substr(1));
}

std::uint64_t HttpResponse::Size() const {
  return file ? file->Size() : body.size();
}

std::string HttpResponse::Part(std::uint64_t from, std::size_t most) const {
  // Past the end a file gives nothing, but substr() throws. Just at the end both are empty.
  return file ? file->Read(from, most) : body.substr(from, most);
}

HttpResponse Respond(const HttpHandler& handler, const HttpRequest& request) {
  // Stays when the handler throws before anything is assigned.
  HttpResponse response = 500;
  const auto what = request.method + ' ' + std::string(request.Path()) + " failed";
  Guarded(what, nullptr, [&] { response = handler(request); });
  return response;
}

HttpResponse Made(HttpResponse response, const HttpRequest& request) {
  if (!response.later) return response;
  // Goes one step only: if the answer made here has a `later` of its own, that is not called.
  return Respond([&](const HttpRequest&) { return response.later(); }, request);
}

std::string StatusText(int status) {
  namespace http = boost::beast::http;
  const auto known = http::int_to_status(static_cast<unsigned>(status));
  return known == http::status::unknown ? std::string() : std::string(http::obsolete_reason(known));
}

std::string StatusName(int status) {
  std::string name;
  for (const char letter : StatusText(status)) {
    if (std::isalnum(static_cast<unsigned char>(letter))) name += letter;
  }
  return name.empty() ? std::to_string(status) : name;
}

}  // namespace engine
