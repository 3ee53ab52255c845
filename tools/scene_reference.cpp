// Writes what scene files can name: scene_reference FOLDER
//   scenes.schema.json   for editors, which then complete and check scene files and templates
//   components.html      every class with its fields and operations, to search
#include <cxxabi.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "app/AllTypes.h"
#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/json/Json.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/scene/Asset.h"
#include "engine/scene/Building.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"
#include "engine/text/Texts.h"

namespace {

using engine::Json;

/// What a header says of a class.
struct Described {
  // The /// lines directly above the class, joined with single spaces; empty where it has none.
  std::string comment;
  std::string base;    // the first class that it is derived from
  std::string header;  // below src/
  // Fields and operations alike, by name, each with its comment. Find adds those of the bases.
  std::map<std::string, std::string> members;
  // In the order of the header and with the types spelled as there. Records turns these into
  // sections of the page.
  std::vector<std::pair<std::string, std::string>> fields;  // with their types
};

/// By the short name of the class.
using Descriptions = std::multimap<std::string, Described>;

/// What an enumeration can be, by its short name.
using Choices = std::map<std::string, std::string>;

/// "std::string start, end;" gives two.
void ReadFields(const std::string& line, Described& described) {
  // The type is one word, with template arguments or without, so "const int x;" doesn't match.
  // Names follow, separated by commas, and a value may contain no bracket or semicolon. The word
  // "return" looks like a type in "return x;", which is why it is ruled out below.
  static const std::regex declaration(R"(([\w:]+(?:<.*>)?) (\w+(?: = [^;(]*)?(?:, \w+)*);.*)");
  std::smatch match;
  if (!std::regex_match(line, match, declaration) || match[1] == "return") return;
  for (const auto& name : engine::Split(match[2].str(), ", ")) {
    // Cuts off a value: "int a = 1, b;" is split into "a = 1" and "b", which leaves the names a
    // and b. Without a space, find gives npos and the whole name stays.
    described.fields.emplace_back(name.substr(0, name.find(' ')), match[1]);
  }
}

// Goes through the header line by line rather than parsing it. Comments gather until the next line
// that isn't one, and members go to the class that was declared last.
void ReadHeader(const std::filesystem::path& file, const std::string& name, Descriptions& found) {
  // A forward declaration ends in a semicolon and so doesn't match. Only a base after ": public"
  // is captured; with another kind of derivation, or none, the base stays empty.
  static const std::regex declaration(
      R"(^\s*(?:class|struct) (\w+)(?: final)?(?: : public ([\w:]+).*| :.*| \{.*)?$)");
  // A comment behind the declaration, as in "float speed = 2;  // in metres", which gives speed
  // and "in metres". Of "int a, b;  // x" only b gets the comment, as the name must stand right
  // before the semicolon, bracket, brace or value.
  static const std::regex member(R"((\w+)(?:\(.*\).*| = .*| ?\{.*)?;\s*// (.*)$)");
  // For a comment above the declaration: the name is the word before the first bracket, semicolon,
  // brace or value, so "void Open(int how) {" gives Open.
  static const std::regex below(R"(^[^(={;]* (\w+)(?:\(|;| = |\{))");
  std::istringstream lines(engine::ReadFile(file));
  std::string comment;
  Described* current = nullptr;
  for (std::string line; std::getline(lines, line);) {
    const std::string text = engine::Trim(line);
    std::smatch match;
    if (text.starts_with("///")) {
      comment += (comment.empty() ? "" : " ") + engine::Trim(text.substr(3));
      continue;
    }
    // A quick test that spares most lines the regular expression. It also keeps out "enum class",
    // which ReadChoices handles by its own macro.
    const bool mayDeclare = text.starts_with("class ") || text.starts_with("struct ");
    if (mayDeclare && std::regex_match(line, match, declaration)) {
      const std::string base = match[2];
      // The elements of a multimap stay in place when others are added, so the pointer remains
      // valid. Classes with the same short name are kept side by side for Find to choose from.
      current =
          &found.emplace(match[1], Described{comment, base.substr(base.rfind(':') + 1), name, {}})
               ->second;
    } else if (current && text.find("// ") != text.npos && std::regex_search(line, match, member)) {
      current->members[match[1]] = match[2];
    } else if (current && !comment.empty() && std::regex_search(text, match, below)) {
      // Unlike the assignment above, emplace leaves a comment alone that the name already has, so
      // the first overload with a comment above it speaks for the others.
      current->members.emplace(match[1], comment);
    }
    if (current) ReadFields(text, *current);
    // A comment counts only for the line right below it. Even a blank line drops it, so that it
    // can't end up at a later member.
    comment.clear();
  }
}

// Reads the names from BOOST_DESCRIBE_ENUM, which may run over several lines. Each run of white
// space becomes one space, because SchemaOf later splits the text at a comma and a space.
void ReadChoices(const std::string& header, Choices& found) {
  static const std::regex described(R"(BOOST_DESCRIBE_ENUM\((\w+),\s*([^)]*)\))"), gap(R"(\s+)");
  for (std::sregex_iterator each(header.begin(), header.end(), described), end; each != end;
       ++each) {
    std::string& names = found[(*each)[1]];  // two may share their name
    names += (names.empty() ? "" : ", ") + std::regex_replace((*each)[2].str(), gap, " ");
  }
}

struct Headers {
  Descriptions classes;
  Choices choices;
};

// Reads all headers below SOURCES except those in a tests folder. The generic form of the path has
// forward slashes on every platform, which both the test for "tests/" and the folders compared in
// Find rely on.
Headers ReadHeaders() {
  Headers found;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCES)) {
    const std::string name = entry.path().lexically_relative(SOURCES).generic_string();
    if (!name.ends_with(".h") || name.find("tests/") != name.npos) continue;
    ReadHeader(entry.path(), name, found.classes);
    ReadChoices(engine::ReadFile(entry.path()), found.choices);
  }
  return found;
}

/// Of several classes with the name, the one whose folders its full name tells best. It has what
/// its bases say of their members.
Described Find(const Descriptions& all, const engine::Type& type) {
  Described best;
  // Starts below zero so that the first candidate is taken even if none of its folders occur in
  // the full name. On a tie the earlier one stays. If no header has the class, the result is an
  // empty Described.
  int most = -1;
  const auto [begin, end] = all.equal_range(type.name);
  for (auto each = begin; each != end; ++each) {
    int shared = 0;
    for (const auto& folder : std::filesystem::path(each->second.header).parent_path()) {
      // For engine::audio::Source, a header in engine/audio scores 2 and one in engine/video
      // scores 1, so the first is chosen.
      shared += type.fullName.find(folder.string() + "::") != std::string::npos;
    }
    if (shared <= most) continue;
    most = shared;
    best = each->second;
  }
  // Climbs from base to base until Component or a class that no header has. Since insert doesn't
  // replace anything, what the nearest class says of a member wins over what a farther base says.
  for (auto base = all.find(best.base); base != all.end() && base->first != "Component";
       base = all.find(base->second.base)) {
    best.members.insert(base->second.members.begin(), base->second.members.end());
  }
  return best;
}

/// "list of Vector3" for a type as the compiler or a header spells it.
std::string Readable(std::string text) {
  // The order matters: the long spelling of a string and the allocators go first, while their
  // namespaces are still there to match. "std::vector<engine::Vector3,
  // std::allocator<engine::Vector3> >" becomes "std::vector<engine::Vector3>", then
  // "vector<Vector3>" and at last "list of Vector3".
  static const std::pair<std::regex, const char*> replacements[] = {
      {std::regex(
           R"(std::__cxx11::basic_string<char, std::char_traits<char>, std::allocator<char> ?>)"),
       "text"},
      {std::regex(R"(, std::allocator<.*> ?>$)"), ">"},
      {std::regex(R"((\w+::)+)"), ""},
      {std::regex(R"(^vector<(.*)>$)"), "list of $1"},
      {std::regex(R"((?:Ref|optional)<([^<>]*)>)"), "$1"},
      {std::regex(R"(\bstring\b)"), "text"},
      {std::regex(R"(\b(long|unsigned long|unsigned int|unsigned char|short|u?int\d+_t)\b)"),
       "int"},
      {std::regex(R"(\bdouble\b)"), "float"},
      {std::regex(" +>"), ">"}};
  for (const auto& [from, to] : replacements) text = std::regex_replace(text, from, to);
  return engine::Trim(text);
}
std::string Readable(std::type_index type) {
  // The result is allocated with malloc and is ours to free, so it is copied first. If the name
  // can't be demangled the pointer is null; then the raw name is used, and free does nothing.
  char* spelled = abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr);
  const std::string text = spelled ? spelled : type.name();
  std::free(spelled);
  return Readable(text);
}

// The short name if looking it up leads back to this very type, otherwise the full one. Thus two
// classes with the same short name still have different names in the schema and on the page.
std::string NameInFiles(const engine::Type& type) {
  return engine::Types::Find(type.name) == &type ? type.name : type.fullName;
}

// A type counts as a component if its first member is "enabled". One registered with another
// member first would be missing from the schema and show no defaults on the page.
bool IsComponent(const engine::Type& type) {
  return type.FindMember("enabled") && !type.Members().empty() &&
         type.Members().front().name == "enabled";
}

std::string Reference(const std::string& name) {
  return "#/definitions/" + name;
}

// The first case that fits decides, so events and lists are settled before the type is looked at.
// A type that no case knows gets an empty schema, which accepts any value.
Json SchemaOf(const engine::MemberOfType& member, const Choices& choices) {
  if (member.event) return Json::Object{{"$ref", Reference("listeners")}};
  if (member.list) return Json::Object{{"type", Json::List{"array", "null"}}};
  if (member.type == typeid(bool)) return Json::Object{{"type", "boolean"}};
  for (const std::type_index number : {std::type_index(typeid(int)), std::type_index(typeid(float)),
                                       std::type_index(typeid(double))}) {
    if (member.type == number) return Json::Object{{"type", "number"}};
  }
  // Choices are kept by short name, hence the readable spelling. An enumeration may be written as
  // one of its names or as an integer, so "Linear, Smooth" allows these two words and any whole
  // number.
  if (const auto can = choices.find(Readable(member.type)); can != choices.end()) {
    Json names = Json::List();
    for (const auto& name : engine::Split(can->second, ", ")) names.Add(name);
    return Json::Object{
        {"anyOf", Json::List{Json::Object{{"enum", names}}, Json::Object{{"type", "integer"}}}}};
  }
  return Json::Object{};
}

std::string Escaped(std::string text) {
  // The ampersand has to come first; otherwise the ones that the other replacements bring in would
  // be escaped again, and "<" would end as "&amp;lt;".
  text = engine::Replace(text, "&", "&amp;");
  return engine::Replace(engine::Replace(text, "<", "&lt;"), ">", "&gt;");
}

/// A class as an editor checks it; `type` itself is checked by who refers to this.
Json SchemaOf(const engine::Type& type, const Described& described, const Choices& choices) {
  // "type" must be listed, if only with an empty schema, because additionalProperties below
  // rejects whatever isn't.
  Json fields = Json::Object{{"type", Json::Object{}}};
  for (const auto& member : type.Members()) {
    // A member that can't be read gets no entry, so an editor marks it as an error where a file
    // sets it.
    if (!member.CanBeRead() || member.name == "type") continue;  // files name the class by "type"
    Json schema = SchemaOf(member, choices);
    const auto comment = described.members.find(member.name);
    if (comment != described.members.end()) schema.Set("description", comment->second);
    fields.Set(member.name, std::move(schema));
  }
  return Json::Object{{"description", described.comment},
                      {"properties", std::move(fields)},
                      {"additionalProperties", false}};
}

/// What doesn't depend on the registry: docs/scenes.md.
Json CommonDefinitions() {
  // These refer to each other by name, and an object to itself for its children. "component" isn't
  // among them: Schema adds it once it knows the classes. A vector may have fewer than three
  // numbers, but not more.
  return engine::ParseJson(R"({
    "vector": {"type": "array", "items": {"type": "number"}, "maxItems": 3},
    "listeners": {"type": ["array", "null"], "items": {
      "type": "object", "required": ["to", "call"], "additionalProperties": false,
      "properties": {"to": {"type": "string"}, "call": {"type": "string"}, "on": {"type": "string"},
                     "with": {}, "withObject": {"type": "string"}}}},
    "object": {
      "type": "object", "additionalProperties": false,
      "properties": {
        "name": {"type": "string"}, "template": {"type": "string"}, "tag": {"type": "string"},
        "layer": {"type": "integer"}, "active": {"type": "boolean"},
        "position": {"$ref": "#/definitions/vector"}, "rotation": {"$ref": "#/definitions/vector"},
        "scale": {"$ref": "#/definitions/vector"},
        "components": {"type": "array", "items": {"$ref": "#/definitions/component"}},
        "children": {"type": "array", "items": {"$ref": "#/definitions/object"}}}}})");
}

Json Schema(const std::vector<const engine::Type*>& types, const Headers& headers) {
  Json definitions = CommonDefinitions();
  Json::List names, cases;
  for (const auto* type : types) {
    if (!IsComponent(*type)) continue;
    const std::string name = NameInFiles(*type);
    names.push_back(name);
    // Ties a class to its definition: if "type" is this name, the component must also satisfy the
    // schema of that class.
    cases.push_back(Json::Object{
        {"if", Json::Object{{"properties", Json::Object{{"type", Json::Object{{"const", name}}}}}}},
        {"then", Json::Object{{"$ref", Reference(name)}}}});
    definitions.Set(name, SchemaOf(*type, Find(headers.classes, *type), headers.choices));
  }
  // Comes after the loop, which fills names and cases. "type" has to be required: in JSON Schema a
  // condition on a property holds where the property is absent, so without a type every case would
  // apply at once.
  definitions.Set("component", Json::Object{{"type", "object"},
                                            {"required", Json::List{"type"}},
                                            {"properties",
                                             Json::Object{{"type", Json::Object{{"enum", names}}}}},
                                            {"allOf", cases}});
  // Only "objects" is demanded at the top, and other keys beside it are accepted.
  return Json::Object{
      {"$schema", "http://json-schema.org/draft-07/schema#"},
      {"type", "object"},
      {"required", Json::List{"objects"}},
      {"properties",
       Json::Object{
           {"objects", Json::Object{{"type", "array"},
                                    {"items", Json::Object{{"$ref", Reference("object")}}}}}}},
      {"definitions", std::move(definitions)}};
}

// Leaves the section and its list open. Whoever calls it appends the entries and then closes both,
// as Section and Records::Add do.
std::string Heading(const std::string& name, const Described& described) {
  return "<section><h2>" + Escaped(name) + "</h2><p>" + Escaped(described.comment) + " <small>" +
         described.header + "</small></p><ul>";
}

/// What holds for all of a kind, such as that they need a trigger.
std::string Kinds(const Descriptions& classes, std::string base) {
  // Goes from the nearest base upwards and stops at Component or at a class that no header has. A
  // base without a comment adds no entry, but the climb goes on beyond it.
  std::string text;
  while (!base.empty() && base != "Component") {
    const auto found = classes.find(base);
    if (found == classes.end()) break;
    if (!found->second.comment.empty())
      text += "<li>It is a <b>" + base + "</b>: " + Escaped(found->second.comment) + "</li>";
    base = found->second.base;
  }
  return text;
}

/// What the fields of a new one say.
class Defaults {
 public:
  explicit Defaults(const engine::Type& type) {
    // The object is made inactive before the component is added to it. made_ stays null for a type
    // that isn't a component or if adding doesn't succeed, and Of then gives no defaults.
    object_.SetActive(false);
    if (IsComponent(type)) {
      engine::Guarded("", nullptr, [&] { made_ = &object_.Add(type.fullName); });
    }
  }
  ~Defaults() { engine::DestroyNow(&object_); }
  // A copy would refer to the same object and destroy it a second time.
  Defaults(const Defaults&) = delete;
  Defaults& operator=(const Defaults&) = delete;

  std::string Of(const engine::MemberOfType& member) const {
    std::string text;
    if (made_ && member.get && member.CanBeRead()) {
      engine::Guarded("", nullptr, [&] { text = member.get(*made_).ToText(); });
    }
    // Nothing is shown for an empty value or "None"; a value such as 2.5 becomes " = 2.5", ready
    // to follow the type.
    return text.empty() || text == "None" ? "" : " = " + text;
  }

 private:
  engine::SceneObject& object_ = engine::SceneObject::Make("Trial");
  engine::Component* made_ = nullptr;
};

/// A field with its type, what that can be, and what the header says of it.
std::string Entry(const std::string& name, const std::string& type, const Described& described,
                  const Choices& choices, const std::string& more = "") {
  // The choices are looked up by the type, so it must come in the short form that Readable gives.
  // The parts follow as name, type, choices, default and comment, and those that are lacking are
  // left out.
  std::string text = "<li><b>" + name + "</b> " + Escaped(type);
  if (const auto can = choices.find(type); can != choices.end()) text += " (" + can->second + ")";
  text += Escaped(more);
  const auto comment = described.members.find(name);
  if (comment != described.members.end()) text += ": " + Escaped(comment->second);
  return text + "</li>";
}

/// Which events of the program's scenes and templates call an operation. A file doesn't say whose
/// operation it means where only one component beside the others has it, so the wires of the real
/// objects are read.
class Callers {
 public:
  Callers() {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(ASSETS)) {
      // Relative to ASSETS and without its extension, this is how the page names the file, such as
      // "scenes/start". The extension is therefore tested on the full path below.
      const std::string file = entry.path().lexically_relative(ASSETS).replace_extension();
      const bool hasObjects =
          file.find("scenes/") != file.npos || file.find("templates/") != file.npos;
      if (hasObjects && entry.path().extension() == ".json") Read(entry.path(), file);
    }
  }

  // Lists at most eight callers and counts the rest: of 11, rest is 3, so eight names are followed
  // by "and 3 others". They come from a set and are thus sorted and without duplicates.
  std::string Of(const engine::Type& type, const std::string& operation) const {
    constexpr std::size_t kMost = 8;
    const auto found = callers_.find({&type, operation});
    if (found == callers_.end()) return "";
    std::vector<std::string> all(found->second.begin(), found->second.end());
    const std::size_t rest = all.size() - std::min(all.size(), kMost);
    all.resize(all.size() - rest);
    const std::string more = rest == 0 ? "" : " and " + std::to_string(rest) + " others";
    return " <small>called from " + Escaped(engine::Join(all, ", ")) + more + "</small>";
  }

 private:
  void Read(const std::filesystem::path& path, const std::string& file) {
    const std::string text = engine::ReadFile(path);
    const engine::Building building;  // never finished, so nothing of it comes to life
    for (const auto* root : engine::BuildObjects(engine::ParseJson(text), "")) {
      for (auto* each : root->GetAllDownwards<engine::Component>(engine::Seen::All)) {
        const auto* type = engine::Types::Of(*each);
        if (!type) continue;
        for (const auto& member : type->Members()) {
          if (!member.event) continue;
          const auto& event = *static_cast<const engine::AnyEvent*>(member.event(*each));
          // Reads like "scenes/start: Door.opened": the file, the object that has the event, and
          // the event.
          const std::string caller = file + ": " + each->Owner().name + '.' + member.name;
          for (const auto& wire : event.Wired()) Note(wire, caller, text);
        }
      }
    }
  }

  // Searches the raw text of the file, so it depends on exactly one space after the colon of
  // "call". Wires without a target are skipped, as there is no class to list them under.
  void Note(const engine::WiredListener& wire, const std::string& caller, const std::string& text) {
    // Otherwise it came with a template, whose file is read as well.
    const bool isWiredHere = text.find("\"call\": \"" + wire.call + '"') != text.npos;
    if (!wire.target || !isWiredHere) return;
    // The key is the address of the registered type, which is also what Of looks for. The
    // operation is noted for the class of the target, even if a base declares it.
    callers_[{engine::Types::Of(*wire.target), wire.call}].insert(caller);
  }

  std::map<std::pair<const engine::Type*, std::string>, std::set<std::string>> callers_;
};

std::string Section(const engine::Type& type, const Headers& headers, const Callers& callers) {
  const Described described = Find(headers.classes, type);
  const Choices& choices = headers.choices;
  std::string text = Heading(NameInFiles(type), described);
  if (!type.isForSpaces) text += "<li>Only for the program: a space can't have it.</li>";
  if (type.isOnlyLent) text += "<li>Spaces have it only within the program's templates.</li>";
  text += Kinds(headers.classes, described.base);
  // One trial object serves all fields of the class and is destroyed when the section is done.
  const Defaults defaults(type);
  for (const auto& member : type.Members()) {
    text += Entry(member.name, Readable(member.type), described, choices,
                  member.CanBeRead() ? defaults.Of(member) : " (can't be set)");
  }
  // Operations find their comments in the same map as the fields, by name alone, so overloads
  // share one.
  for (const auto& operation : type.Operations()) {
    std::vector<std::string> parameters;
    for (const auto& each : operation.parameters) parameters.push_back(Readable(each.type));
    const auto comment = described.members.find(operation.name);
    text += "<li><b>" + operation.name + "</b>(" + Escaped(engine::Join(parameters, ", ")) + ")" +
            (comment == described.members.end() ? "" : ": " + Escaped(comment->second)) +
            callers.Of(type, operation.name) + "</li>";
  }
  return text + "</ul></section>\n";
}

/// The records that fields are made of, and those within them.
class Records {
 public:
  // Keeps only a reference, so the headers must outlive the records.
  explicit Records(const Headers& headers) : headers_(headers) {}

  void Add(const std::string& type) {
    // Takes the last word, so "list of Vector3" leads to Vector3. If there is no space, npos + 1
    // is 0 and the whole type is the name.
    const std::string name = type.substr(type.rfind(' ') + 1);
    const auto found = headers_.classes.find(name);
    // Registered types have a section of their own already, and of a type that no header describes
    // there is nothing to say.
    if (engine::Types::Find(name) || found == headers_.classes.end()) return;
    const Described& record = found->second;
    // The name is entered with an empty text before its fields are followed. A record that
    // contains itself, directly or through others, is then found here and the recursion ends.
    if (record.fields.empty() || !sections_.emplace(name, "").second) return;
    std::string text = Heading(name, record);
    for (const auto& [field, spelled] : record.fields) {
      text += Entry(field, Readable(spelled), record, headers_.choices);
      Add(Readable(spelled));
    }
    sections_[name] = text + "</ul></section>\n";
  }
  std::string Text() const {
    std::string all;
    for (const auto& [name, text] : sections_) all += text;
    return all;
  }

 private:
  const Headers& headers_;
  std::map<std::string, std::string> sections_;
};

std::string Page(const std::vector<const engine::Type*>& types, const Headers& headers) {
  std::string text = R"html(<!doctype html><meta charset="utf-8"><title>Components</title>
<style>body{font:16px sans-serif;max-width:50em;margin:2em auto}h2{margin-bottom:0}
input{font-size:1.2em;width:100%;position:sticky;top:0}small{color:#777}</style>
<input autofocus placeholder="Search names and descriptions" oninput="
  const words = this.value.toLowerCase().split(' ');
  for (const each of document.querySelectorAll('section'))
    each.hidden = !words.every(word => each.textContent.toLowerCase().includes(word))">
)html";
  // Filled while the sections are written and appended after them, so a record that several
  // classes use appears once.
  Records records(headers);
  // Builds the objects of all scenes and templates, so it is made once for the whole page and not
  // for each section.
  const Callers callers;
  for (const auto* type : types) {
    text += Section(*type, headers, callers);
    for (const auto& member : type->Members()) {
      if (member.CanBeRead()) records.Add(Readable(member.type));
    }
  }
  return text + records.Text();
}

}  // namespace

int main(int count, char** arguments) {
  // The comma makes this print the usage and return 2. An argument with a leading dash, such as
  // --help, also ends here instead of becoming a folder.
  if (count != 2 || arguments[1][0] == '-') return std::puts("scene_reference FOLDER"), 2;
  engine::Console::ShowFrom(engine::LogLevel::Error);
  engine::Assets::AddFolder(ASSETS);
  engine::Folders::SetRoot(std::filesystem::temp_directory_path() / "scene_reference");
  // Has to come before All, and before the sort as well, because NameInFiles asks the registry
  // which type a short name belongs to.
  zevrin::app::RegisterAllTypes();
  auto types = engine::Types::All();
  std::ranges::sort(types, {}, [](const auto* type) { return NameInFiles(*type); });
  const auto headers = ReadHeaders();
  const std::filesystem::path folder = arguments[1];
  std::filesystem::create_directories(folder);
  engine::WriteFile(folder / "scenes.schema.json", engine::WriteJson(Schema(types, headers)));
  engine::WriteFile(folder / "components.html", Page(types, headers));
  // Runs no destructors of static objects and no exit handlers, so both files must be completely
  // written by now.
  std::_Exit(0);  // nothing was started that needs an end
}
