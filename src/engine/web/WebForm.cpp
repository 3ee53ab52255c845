/*
 * Turns a list of form fields into a request body and back. Encode picks URL encoding or parts
 * with a random boundary; Decode goes by the content type and hands whatever is not in parts to
 * DecodeQuery. Both decoders cut a view over the text from the front with TakeUntil, without going
 * back, and fill a form through Add and AddFile.
 */
#include "engine/web/WebForm.h"

#include <random>

#include "engine/text/Encoding.h"

namespace engine {
namespace {

constexpr std::string_view kInParts = "multipart/form-data; boundary=";
constexpr std::size_t kMostFields = 1000;  // that are read of a form; the rest is passed over

std::string NewBoundary() {
  std::random_device random;
  std::string boundary = "part-";
  // Four random numbers make it improbable that the boundary turns up inside a value, where it
  // would end the part early.
  for (int i = 0; i < 4; ++i) boundary += std::to_string(random());
  return boundary;
}

// Between the quotes of a part's header.
std::string Quoted(std::string_view text) {
  std::string quoted = "\"";
  for (const char letter : text) {
    if (letter == '"') {
      quoted += "%22";
    } else if (letter == '\r') {
      quoted += "%0D";
    } else if (letter == '\n') {
      quoted += "%0A";
    } else {
      quoted += letter;
    }
  }
  return quoted + '"';
}

// The text up to a mark, which is taken off the front together with the mark.
std::string_view TakeUntil(std::string_view& text, std::string_view mark) {
  // When the mark is absent, all of the text is taken and nothing is left, which ends the loops of
  // the decoders.
  const auto end = text.find(mark);
  const auto taken = text.substr(0, end);
  text.remove_prefix(end == text.npos ? text.size() : end + mark.size());
  return taken;
}

std::string Attribute(std::string_view header, std::string_view name) {
  // The space before the name keeps "name" from matching inside "filename"; the 3 added below
  // stands for the space, the equals sign and the quote.
  const auto start = header.find(" " + std::string(name) + "=\"");
  if (start == header.npos) return {};
  header.remove_prefix(start + name.size() + 3);
  return std::string(TakeUntil(header, "\""));
}

WebForm DecodeParts(std::string_view boundary, std::string_view body) {
  WebForm form;
  const std::string mark = "\r\n--" + std::string(boundary);
  // The first boundary opens the body without a line break before it, so the mark loses its "\r\n"
  // here. After the closing boundary comes "--" instead of a line break, which ends the loop.
  TakeUntil(body, mark.substr(2));
  while (body.starts_with("\r\n") && form.Fields().size() < kMostFields) {
    std::string_view part = TakeUntil(body, mark);
    const auto head = TakeUntil(part, "\r\n\r\n");
    const auto name = Attribute(head, "name");
    if (head.find("filename=") == head.npos) {
      form.Add(name, std::string(part));
    } else {
      // Without a content type find gives npos, min turns that into the end of the head, and the
      // type comes out empty.
      auto type = head.substr(std::min(head.size(), head.find("Content-Type: ")));
      TakeUntil(type, ": ");
      form.AddFile(name, std::string(part), Attribute(head, "filename"),
                   std::string(TakeUntil(type, "\r\n")));
    }
  }
  return form;
}

}  // namespace

void WebForm::Add(std::string name, std::string value) {
  fields_.push_back({std::move(name), std::move(value), {}, {}});
}

void WebForm::AddFile(std::string name, std::string content, std::string fileName,
                      std::string contentType) {
  fields_.push_back(
      {std::move(name), std::move(content), std::move(fileName), std::move(contentType)});
}

std::string WebForm::Get(std::string_view name) const {
  for (const auto& field : fields_) {
    if (field.name == name) return field.value;
  }
  return {};
}

WebForm::Encoded WebForm::Encode() const {
  const bool inParts = std::any_of(fields_.begin(), fields_.end(),
                                   [](const Field& field) { return !field.contentType.empty(); });
  std::string body;
  if (!inParts) {
    for (const auto& field : fields_) {
      if (!body.empty()) body += '&';
      body += PercentEncode(field.name) + '=' + PercentEncode(field.value);
    }
    return {"application/x-www-form-urlencoded", body};
  }
  const auto boundary = NewBoundary();
  for (const auto& field : fields_) {
    body += "--" + boundary + "\r\nContent-Disposition: form-data; name=" + Quoted(field.name);
    if (!field.contentType.empty()) {
      body += "; filename=" + Quoted(field.fileName) + "\r\nContent-Type: " + field.contentType;
    }
    body += "\r\n\r\n" + field.value + "\r\n";
  }
  return {std::string(kInParts) + boundary, body + "--" + boundary + "--\r\n"};
}

WebForm WebForm::Decode(std::string_view contentType, std::string_view body) {
  if (!contentType.starts_with(kInParts)) return DecodeQuery(body);
  return DecodeParts(contentType.substr(kInParts.size()), body);
}

WebForm WebForm::DecodeQuery(std::string_view query) {
  WebForm form;
  while (form.Fields().size() < kMostFields) {
    // Skips empty pairs, so "a=1&&b=2" gives two fields; of "&&" nothing is left and the loop
    // ends.
    query.remove_prefix(std::min(query.find_first_not_of('&'), query.size()));
    if (query.empty()) break;
    std::string pair(TakeUntil(query, "&"));
    // Before decoding, so that an encoded plus survives: "a%2Bb+c" becomes "a+b c".
    std::replace(pair.begin(), pair.end(), '+', ' ');
    std::string_view value = pair;
    const auto name = TakeUntil(value, "=");
    form.Add(PercentDecode(name), PercentDecode(value));
  }
  return form;
}

}  // namespace engine
