#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"

namespace zevrin::content::services {

/// Values by name, each found out anew when it is asked for.
template <class T>
class ParametersProvider {
 public:
  /// Throws std::invalid_argument for a name that is taken.
  void RegisterParameterGetter(const std::string& name, std::function<T()> getter) {
    if (!parametersGetters_.emplace(name, std::move(getter)).second) {
      throw std::invalid_argument("There is a parameter " + name + " already");
    }
  }

  /// Throws std::out_of_range for a name that nobody has registered.
  T GetParameter(const std::string& name) const {
    const auto& getter = parametersGetters_.at(name);
    return getter ? getter() : T{};
  }

  std::vector<std::string> GetAllNamedParameters() const {
    std::vector<std::string> names;
    for (const auto& [name, getter] : parametersGetters_) names.push_back(name);
    return names;
  }

 private:
  engine::OrderedMap<std::string, std::function<T()>> parametersGetters_;
};

template <class T>
class IParametersProvider {
 public:
  virtual ~IParametersProvider() = default;
  virtual ParametersProvider<T>& GetProvider() = 0;
  virtual bool GetParameter(const std::string& name) = 0;
};

}  // namespace zevrin::content::services
