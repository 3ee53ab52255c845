#pragma once
#include <cstddef>
#include <string>
#include <string_view>

namespace engine {

/// Goes along while values are read from a document and knows the place it has reached. This one
/// bears whatever does not fit. Derive from it to hear of problems, or to hand over what the forms
/// of some types need (see JsonForm).
class JsonReader {
 public:
  JsonReader() = default;
  JsonReader(const JsonReader&) = delete;
  JsonReader& operator=(const JsonReader&) = delete;
  virtual ~JsonReader() = default;

  /// The value at this place cannot be taken: "expected a number". Returns false.
  bool Problem(std::string_view text);

  /// Whether a member of an object belongs to a field of that name.
  virtual bool Matches(std::string_view member, std::string_view field) const {
    return member == field;
  }

  /// The member at this place belongs to no field of the record.
  virtual void WhenUnknown() {}

  /// The place, as in "objects[3].speed".
  std::string Path() const;

  /// Goes on to a member of the value, or to an item, for as long as this lives.
  class Step {
   public:
    Step(JsonReader& reader, std::string_view name) : Step(reader, name, 0) {}
    Step(JsonReader& reader, std::size_t index) : Step(reader, {}, index) {}
    ~Step() { reader_.last_ = outer_; }
    Step(const Step&) = delete;
    Step& operator=(const Step&) = delete;

   private:
    friend JsonReader;
    Step(JsonReader& reader, std::string_view name, std::size_t index)
        : reader_(reader), outer_(reader.last_), name_(name), index_(index) {
      reader.last_ = this;
    }

    JsonReader& reader_;
    const Step* outer_;
    std::string_view name_;  // empty for an item
    std::size_t index_;
  };

 protected:
  /// Hears of each problem, place included.
  virtual void WhenProblem(const std::string&) {}

 private:
  const Step* last_ = nullptr;
};

}  // namespace engine
