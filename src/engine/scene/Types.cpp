#include "engine/scene/Types.h"

#include <cxxabi.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <stdexcept>
#include <unordered_map>

#include "engine/core/Console.h"

namespace engine {
namespace {

struct Registry {
  std::unordered_map<std::type_index, std::unique_ptr<Type>> byType;
  std::vector<const Type*> all;
};

Registry& Shared() {
  static auto* registry = new Registry;
  return *registry;
}

// The overload that the arguments fit best; of two that fit alike, the one that takes more of them.
const Operation* Choose(const Type& type, std::string_view name,
                        const std::vector<Value>& arguments) {
  const Operation* best = nullptr;
  int bestFit = -1;
  for (const auto& operation : type.Operations()) {
    if (operation.name != name) continue;
    int fit = 0;
    for (std::size_t i = 0; i < operation.parameters.size(); ++i) {
      if (i >= arguments.size()) {
        if (!operation.parameters[i].fallback.IsNone()) continue;
        fit = -1;
        break;
      }
      const int one = operation.fits(i, arguments[i]);
      if (one == 0) {
        fit = -1;
        break;
      }
      fit += one;
    }
    if (fit > bestFit) {
      bestFit = fit;
      best = &operation;
    }
  }
  return best;
}

}  // namespace

const MemberOfType* Type::FindMember(std::string_view member) const {
  const auto found = std::ranges::find(members_, member, &MemberOfType::name);
  return found == members_.end() ? nullptr : &*found;
}

Type& Types::Enter(const std::type_info& type) {
  auto& entry = Shared().byType[type];
  if (!entry) {
    entry = std::make_unique<Type>();
    Shared().all.push_back(entry.get());
  }
  *entry = Type();
  entry->name = NameOf(type);
  entry->fullName = FullNameOf(type);
  entry->make_ = []() -> Object* { return nullptr; };  // files may name a class that can't be made
  return *entry;
}

const Type* Types::Find(const std::type_info& type) {
  const auto found = Shared().byType.find(type);
  return found == Shared().byType.end() ? nullptr : found->second.get();
}

const Type* Types::Find(std::string_view name) {
  const auto& all = Shared().all;
  const auto full = std::ranges::find(all, name, &Type::fullName);
  if (full != all.end()) return *full;
  const auto found = std::ranges::find(all, name, &Type::name);
  return found == all.end() ? nullptr : *found;
}

const Type& Types::Get(std::string_view name) {
  if (const Type* type = Find(name)) return *type;
  throw std::invalid_argument("There is no type " + std::string(name));
}

const Type& Types::Get(std::type_index type) {
  const auto found = Shared().byType.find(type);
  if (found == Shared().byType.end())
    throw std::invalid_argument("A required type isn't registered");
  return *found->second;
}

const std::vector<const Type*>& Types::All() {
  return Shared().all;
}

bool Types::Has(const Object& object, std::string_view operation) {
  const Type* type = Of(object);
  if (!type) return false;
  const auto& operations = type->Operations();
  if (std::ranges::find(operations, operation, &Operation::name) != operations.end()) return true;
  const auto* member = type->FindMember(operation);
  return member && member->set;
}

Value Types::Call(Object& object, std::string_view name, const std::vector<Value>& arguments) {
  const auto refuse = [&](const char* why) {
    return std::invalid_argument(object.Describe() + " has no " + std::string(name) + why);
  };
  const Type* type = Of(object);
  if (!type) throw refuse("");
  if (const Operation* operation = Choose(*type, name, arguments)) {
    std::vector<Value> fitting;
    for (std::size_t i = 0; i < operation->parameters.size(); ++i) {
      fitting.push_back(i < arguments.size() ? arguments[i] : operation->parameters[i].fallback);
    }
    return operation->call(object, fitting);
  }
  const auto* member = type->FindMember(name);
  if (!member || !member->set || arguments.empty()) throw refuse(" that takes these arguments");
  member->set(object, arguments.front());
  return {};
}

void WiredListener::Run(const std::vector<Value>& arguments) const {
  Object* object = target.Get();
  if (!object) return;
  const Hold hold(object);
  Types::Call(*object, call, constant.IsNone() ? arguments : std::vector{constant});
}

void Value::DoesNotFit(const std::type_info& type) const {
  throw std::invalid_argument("\"" + ToText() + "\" is no " + NameOf(type));
}

std::string FullNameOf(const std::type_info& type) {
  const std::unique_ptr<char, void (*)(void*)> text(
      abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
  return text ? text.get() : type.name();
}

std::string NameOf(const std::type_info& type) {
  const std::string full = FullNameOf(type);
  const auto arguments = full.find('<');
  const auto colon = full.rfind(':', arguments);
  return colon == std::string::npos ? full : full.substr(colon + 1);
}

}  // namespace engine
