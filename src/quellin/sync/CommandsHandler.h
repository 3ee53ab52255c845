#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "quellin/bindings/CommandBinding.h"
#include "quellin/foundation/Channel.h"
#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/TypeName.h"

namespace engine {
class Type;
}

namespace quellin::sync {

class QuellinSync;

/// The methods of a networked object that others may call, and that may be called at others.
class CommandsHandler {
 public:
  explicit CommandsHandler(QuellinSync& sync) : sync_(sync) {}

  /// Which way a command goes, where that is not the usual one.
  struct SendOptions {
    MessageTarget target;
    ChannelID channelID = ChannelID::Default;
    const engine::Component* receiver = nullptr;  // the only one that is meant
    bool sendToAllBindings = false;               // to all components that have the command
  };

  /// Calls a method of the object's scripts at those whom the target means. Where that is this
  /// client, it happens at once; other clients hear of it. False, with a line in the log, when
  /// nobody can be called:
  ///
  ///   avatar.commands.SendCommand(&QuellinPawn::NetworkMute, MessageTarget::Other, true);
  template <class Class, class... Parameters, class... Arguments>
  bool SendCommand(void (Class::*method)(Parameters...), MessageTarget target,
                   const Arguments&... arguments) {
    return SendCommand(method, SendOptions{target}, arguments...);
  }
  template <class Class, class... Parameters>
  bool SendCommand(void (Class::*method)(Parameters...), const SendOptions& options,
                   const std::type_identity_t<std::decay_t<Parameters>>&... arguments) {
    const auto call = [&](const bindings::CommandBinding& binding) {
      (bindings::As<Class>(*binding.engineComponent).*method)(arguments...);
    };
    const std::array<Argument, sizeof...(Parameters)> values{ToArgument(arguments)...};
    return Send({method, bindings::FindComponent<Class>, TypeName<Class>(), std::cref(call)},
                values, options);
  }

  /// The same for who knows only names. The arguments are what the schema has for them:
  ///
  ///   SendCommand(engine::Types::Get("Toy"), "Squeak", {MessageTarget::All}, {std::int32_t{2}});
  bool SendCommand(const engine::Type& targetType, std::string_view methodName,
                   const SendOptions& options,
                   std::vector<interpolation::UntypedValue> arguments = {});

  /// Who sent the command that is running now, and in which frame. None outside of commands, and in
  /// those that don't ask for it.
  static const std::optional<CommandMeta>& TryGetCurrentCommandMeta() { return currentMeta_; }

  /// One command may be bound to several components.
  void AddBakedCommand(std::unique_ptr<bindings::CommandBinding> binding,
                       std::uint32_t commandType);

  /// Calls what a command that has arrived asks for. The target is the one that it came with.
  void HandleCommand(IEntityCommand& command, MessageTarget target);

 private:
  struct BakedCommand {
    std::unique_ptr<bindings::CommandBinding> binding;
    std::uint32_t commandType;
  };
  using Run = std::function<void(const bindings::CommandBinding&)>;
  struct Call {
    engine::Method method;
    bindings::ComponentFinder find;  // tells equal methods of different classes apart
    std::string_view className;
    Run run;
  };
  struct Argument {
    interpolation::UntypedValue value;
    bool isUnknown = false;  // an object that others don't have
  };

  template <class T>
  Argument ToArgument(const T& argument) const {
    using Form = bindings::MemberForm<T>;
    typename Form::Kind value{};
    Form::FromMember(Object(), argument, value);
    if constexpr (engine::isRef<T>) return {value, argument && !value.IsValid()};
    return {value};
  }
  const bindings::INetworkedObject& Object() const;

  using Commands = std::vector<const BakedCommand*>;
  template <class Test>
  Commands Find(const SendOptions& options, Test isMeant) const;
  std::string Refusal(const engine::Type& targetType, std::string_view methodName) const;
  bool CanSend(const Commands& commands, std::span<const Argument> arguments,
               const SendOptions& options) const;
  bool Send(const Call& call, std::span<const Argument> arguments, const SendOptions& options);
  bool Send(const Commands& commands, const Run& run, std::span<const Argument> arguments,
            const SendOptions& options);
  void RunHere(const Run& run, const bindings::CommandBinding& binding);
  bool SendToOthers(const BakedCommand& command, Entity entity, std::span<const Argument> arguments,
                    const SendOptions& options) const;
  bool IsConnected() const;

  QuellinSync& sync_;
  std::vector<BakedCommand> commands_;
  static inline std::optional<CommandMeta> currentMeta_;
};

}  // namespace quellin::sync
