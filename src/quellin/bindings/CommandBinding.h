#pragma once
#include <array>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>

#include "quellin/bindings/Descriptor.h"
#include "quellin/foundation/MessageTypes.h"

namespace quellin::bindings {

/// A method of a component class that others may call over the network. A template lists its
/// commands in a table:
///   Command<&QuellinPawn::NetworkMute>("NetworkMute")
struct CommandDescriptor {
  using Arguments = std::span<const interpolation::UntypedValue>;

  std::string_view name;  // a literal
  engine::Method method;
  std::span<const SchemaType> parameters;
  ComponentFinder find;
  void (*call)(engine::Component& component, const INetworkedObject& object, Arguments arguments);
  bool usesMeta;          // the method asks who called it, and in which frame
  MessageTarget routing;  // those with authority: it may go to nobody else
};

/// A command of one networked object. Settings as for other bindings, as far as they concern it.
class CommandBinding {
 public:
  /// Throws std::invalid_argument when the component has no such method.
  CommandBinding(const CommandDescriptor& command, const BindingSettings& settings,
                 INetworkedObject& object);

  const CommandDescriptor command;
  const std::string guid;
  const engine::Ref<engine::Component> engineComponent;

  /// Calls the method here. Throws std::invalid_argument when it takes other arguments.
  void Invoke(CommandDescriptor::Arguments arguments) const;

  /// "NetworkMute(Bool)".
  std::string Signature() const;

 private:
  INetworkedObject& object_;
};

namespace detail {

template <auto Method, class Class, class... Parameters>
struct CommandTraits {
  template <class Parameter>
  static decltype(auto) Argument(const INetworkedObject& object,
                                 const interpolation::UntypedValue& value) {
    using Form = MemberForm<Parameter>;
    return Form::ToMember(object, std::get<typename Form::Kind>(value));
  }

  static void Call(engine::Component& component, const INetworkedObject& object,
                   CommandDescriptor::Arguments arguments) {
    [&]<std::size_t... I>(std::index_sequence<I...>) {
      (As<Class>(component).*Method)(Argument<Parameters>(object, arguments[I])...);
    }
    (std::index_sequence_for<Parameters...>());
  }

  static std::span<const SchemaType> Types() {
    static const std::array<SchemaType, sizeof...(Parameters)> kTypes{
        GetSchemaType(typename MemberForm<Parameters>::Kind())...};
    return kTypes;
  }
};

template <auto Method, class Class, class... Parameters>
CommandDescriptor DescribeCommand(void (Class::*)(Parameters...), std::string_view name,
                                  bool usesMeta, MessageTarget routing) {
  using Traits = CommandTraits<Method, Class, std::decay_t<Parameters>...>;
  return {name, Method, Traits::Types(), FindComponent<Class>, Traits::Call, usesMeta, routing};
}

}  // namespace detail

template <auto Method>
CommandDescriptor Command(std::string_view name, bool usesMeta = false,
                          MessageTarget routing = MessageTarget::All) {
  return detail::DescribeCommand<Method>(Method, name, usesMeta, routing);
}

}  // namespace quellin::bindings
