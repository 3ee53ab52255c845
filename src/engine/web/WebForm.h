#pragma once
#include <concepts>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// The fields of a form or of a query, in the order added.
class WebForm {
 public:
  struct Field {
    std::string name, value;
    std::string fileName, contentType;  // of a file

    friend bool operator==(const Field&, const Field&) = default;
  };

  WebForm() = default;
  WebForm(std::initializer_list<Field> fields) : fields_(fields) {}

  void Add(std::string name, std::string value);
  void Add(std::string name, std::integral auto value) {
    Add(std::move(name), std::to_string(value));
  }
  void AddFile(std::string name, std::string content, std::string fileName,
               std::string contentType);

  const std::vector<Field>& Fields() const { return fields_; }

  /// The value of the first field of that name, or an empty text.
  std::string Get(std::string_view name) const;

  /// The body of a request: URL-encoded, or in parts when there is a file.
  struct Encoded {
    std::string contentType, body;
  };
  Encoded Encode() const;
  static WebForm Decode(std::string_view contentType, std::string_view body);
  static WebForm DecodeQuery(std::string_view query);

 private:
  std::vector<Field> fields_;
};

}  // namespace engine
