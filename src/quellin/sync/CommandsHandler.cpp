/*
 * Sends and receives the commands of one object by way of the bindings collected in commands_.
 * Send and SendCommand pick the bindings that are meant, check them with CanSend and then run each
 * one here, send it to the others, or both. HandleCommand is the way in: it finds the binding by
 * command type and invokes it. While a command runs, currentMeta_ tells who sent it and in which
 * frame. A command's method may end components, the connection or the object, so these are looked
 * at again between steps.
 */
#include "quellin/sync/CommandsHandler.h"

#include <algorithm>
#include <concepts>
#include <stdexcept>
#include <utility>

#include "engine/core/Guard.h"
#include "quellin/bindings/ISchema.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/ReflectionUtils.h"

namespace quellin::sync {
namespace {

// Routing All or Other lets every target through, so a command routed to Other may also be sent to
// All. Any other routing admits only itself: with StateAuthorityOnly, a target of All gives false.
bool CanRouteMessage(MessageTarget target, MessageTarget routing) {
  const bool isForAll = routing == MessageTarget::All || routing == MessageTarget::Other;
  return isForAll || routing == target;
}

/// While a command runs. One that it sends to this client has its own.
class CommandMetaScope {
 public:
  CommandMetaScope(std::optional<CommandMeta>& current, std::optional<CommandMeta> meta)
      : current_(current), before_(std::exchange(current, meta)) {}
  // Putting the old value back is what makes nesting work. If a command of frame 10 sends one here
  // in frame 12, the inner one sees 12 and the outer one sees 10 again afterwards, even when the
  // inner one throws.
  ~CommandMetaScope() { current_ = before_; }
  CommandMetaScope(const CommandMetaScope&) = delete;
  CommandMetaScope& operator=(const CommandMetaScope&) = delete;

 private:
  std::optional<CommandMeta>& current_;
  const std::optional<CommandMeta> before_;
};

}  // namespace

const bindings::INetworkedObject& CommandsHandler::Object() const {
  return sync_;
}

bool CommandsHandler::IsConnected() const {
  // Also false without a bridge. SendToOthers uses the bridge without testing it and relies on
  // this having been asked just before.
  return sync_.QuellinBridge() && sync_.QuellinBridge()->IsConnected();
}

void CommandsHandler::AddBakedCommand(std::unique_ptr<bindings::CommandBinding> binding,
                                      std::uint32_t commandType) {
  // The entry owns its binding. Find gives out pointers to such entries, so the list has to stay
  // as it is while a Send walks through them.
  commands_.push_back({std::move(binding), commandType});
}

void CommandsHandler::HandleCommand(IEntityCommand& command, MessageTarget target) {
  // The first entry of this type gets the command. A sender with several bindings sends a message
  // for each, under that binding's own type.
  const auto found =
      std::ranges::find(commands_, command.GetComponentType(), &BakedCommand::commandType);
  if (found == commands_.end()) {
    sync_.logger().Warning(
        log::Warning::ToolkitBakedSyncReceiveCommandUnhandled,
        TextOf(sync_.bakedScriptType, " Unhandled command: ", command.InWords(), "."));
    return;
  }
  const bindings::CommandBinding& binding = *found->binding;
  // The sender has made the same test in CanSend; here it is made against this client's own
  // binding.
  if (!CanRouteMessage(target, binding.command.routing)) {
    sync_.logger().Warning(log::Warning::ToolkitSyncCommandInvalidRouting,
                           {{"target", target},
                            {"routing allowed", binding.command.routing},
                            {"entity", command.entity}});
    return;
  }
  if (!binding.engineComponent) {
    sync_.logger().Warning(log::Warning::ToolkitCommandMissing,
                           TextOf("The component of command '", binding.Signature(), "' of '",
                                  sync_.Owner().name, "' is gone."));
    return;
  }
  // A command that doesn't use meta runs with none, even when it arrives within another that has
  // some. RunHere differs and sets it in every case.
  std::optional<CommandMeta> meta;
  if (command.usesMeta) meta = CommandMeta{command.senderClientID, command.frame};
  const CommandMetaScope scope(currentMeta_, meta);
  engine::Guarded(binding.command.name, binding.engineComponent.Get(), [&] {
    // The cast throws std::bad_cast for a command without arguments to read, and does so within
    // the guarded call.
    binding.Invoke(dynamic_cast<bindings::ICommandArguments&>(command).Arguments());
  });
}

// Gives the entries that pass the test, or none. Without a receiver in the options every component
// qualifies, except those that are gone.
template <class Test>
CommandsHandler::Commands CommandsHandler::Find(const SendOptions& options, Test isMeant) const {
  Commands found;
  for (const BakedCommand& each : commands_) {
    const auto& component = each.binding->engineComponent;
    const bool isReceiver = !options.receiver || component == options.receiver;
    // The component is tested first because the test from SendCommand dereferences it.
    if (component && isReceiver && isMeant(*each.binding)) found.push_back(&each);
  }
  return found;
}

bool CommandsHandler::Send(const Call& call, std::span<const Argument> arguments,
                           const SendOptions& options) {
  const engine::Hold memory(&sync_);  // the command may end the object
  const Commands commands = Find(options, [&](const bindings::CommandBinding& binding) {
    // Compares the method and the find value, not the name, so equally named methods aren't mixed
    // up.
    return binding.command.method == call.method && binding.command.find == call.find;
  });
  if (!commands.empty()) return Send(commands, call.run, arguments, options);
  sync_.logger().Error(log::Error::ToolkitCommandBakedSendMissing,
                       TextOf("Unable to send a command of ", call.className, " to '",
                              sync_.Owner().name, "': command is not registered."));
  return false;
}

bool CommandsHandler::SendCommand(const engine::Type& targetType, std::string_view methodName,
                                  const SendOptions& options,
                                  std::vector<interpolation::UntypedValue> arguments) {
  const engine::Hold memory(&sync_);  // the command may end the object
  const Commands commands = Find(options, [&](const bindings::CommandBinding& binding) {
    // Arguments must match in number and in schema type, as nothing is converted: one argument for
    // a method with two parameters finds no binding, and Refusal then says that it takes other
    // arguments.
    return binding.command.name == methodName && targetType.Covers(*binding.engineComponent) &&
           std::ranges::equal(arguments, binding.command.parameters, {}, bindings::GetSchemaType);
  });
  if (commands.empty()) {
    sync_.logger().Error(log::Error::ToolkitSyncCommandInvalidName,
                         Refusal(targetType, methodName));
    return false;
  }
  std::vector<Argument> values;
  for (const auto& argument : arguments) values.push_back({argument});
  // Running here uses the arguments as they were given, while sending uses the wrapped copies in
  // values. Both are referred to only until Send returns.
  const auto call = [&](const bindings::CommandBinding& binding) { binding.Invoke(arguments); };
  return Send(commands, call, values, options);
}

// Looks for the nearest cause first: a command of that name with other arguments or on another
// component, then a method that the template doesn't list, and last a name that the type doesn't
// have.
std::string CommandsHandler::Refusal(const engine::Type& targetType,
                                     std::string_view methodName) const {
  const std::string text = TextOf("Unable to send command '", targetType.fullName, ".", methodName,
                                  "' to '", sync_.Owner().name, "': ");
  const auto isCalledSo = [&](const BakedCommand& each) {
    return each.binding->command.name == methodName;
  };
  if (std::ranges::any_of(commands_, isCalledSo)) {
    return text + "it takes other arguments, or is one of another component.";
  }
  if (ReflectionUtils::MethodExists(targetType, methodName)) {
    return text + "the object's template doesn't list it among its commands.";
  }
  return TextOf(text, "No method by the name '", methodName, "' exists on target type '",
                targetType.fullName,
                "'. Check that the correct target type and method name are being used when sending "
                "the command.");
}

bool CommandsHandler::Send(const Commands& commands, const Run& run,
                           std::span<const Argument> arguments, const SendOptions& options) {
  if (!CanSend(commands, arguments, options)) return false;

  using enum MessageTarget;
  const MessageTarget target = options.target;
  // To All it runs here and goes out. To StateAuthorityOnly it runs here if this client has that
  // authority and otherwise goes out, never both. To Other it only goes out.
  const bool runsHere = target == All ||
                        (target == StateAuthorityOnly && sync_.HasStateAuthority()) ||
                        (target == InputAuthorityOnly && sync_.HasInputAuthority());
  const bool goesOut = IsConnected() && (target == All || !runsHere);
  // The method may take the object out of the network, or end the connection.
  const Entity entity = goesOut ? sync_.EntityState()->entityID : Entity();
  for (const BakedCommand* command : commands) {
    if (runsHere) RunHere(run, *command->binding);
    // Asked again for each binding. If a method ends the connection, the remaining bindings still
    // run here but are no longer sent.
    if (!goesOut || !IsConnected()) continue;
    // A failed send ends the loop, so later bindings neither run nor go out, while earlier ones
    // have already done so.
    if (!SendToOthers(*command, entity, arguments, options)) return false;
  }
  // False when there was nobody to reach, as for StateAuthorityOnly when disconnected and without
  // that authority.
  return runsHere || goesOut;
}

/// Whether nothing speaks against sending. Otherwise the log says what.
bool CommandsHandler::CanSend(const Commands& commands, std::span<const Argument> arguments,
                              const SendOptions& options) const {
  // The list must not be empty; both callers see to that before they send.
  const bindings::CommandBinding& first = *commands.front()->binding;
  const auto refuse = [&](auto id, std::string_view reason) {
    const std::string text = TextOf("Unable to send command '", first.Signature(), "' to '",
                                    sync_.Owner().name, "': ", reason);
    // The type of the id picks the log level, so a caller chooses between error and warning just
    // by naming the id.
    if constexpr (std::same_as<decltype(id), log::Error>) {
      sync_.logger().Error(id, text);
    } else {
      sync_.logger().Warning(id, text);
    }
    return false;
  };
  const MessageTarget target = options.target;
  if (!CanRouteMessage(target, first.command.routing)) {
    return refuse(log::Error::ToolkitSyncCommandInvalidRouting,
                  TextOf("it may go to ", first.command.routing, ", not to ", target, "."));
  }
  // Several bindings are sent to only when the options say so, since otherwise it is unclear which
  // component is meant.
  if (commands.size() > 1 && !options.sendToAllBindings) {
    return refuse(log::Error::ToolkitCommandNumCommandBindings,
                  "it is bound to more than one component. Name the receiver, or send it to all "
                  "bindings.");
  }
  if (!IsConnected()) {
    // When disconnected only Other is refused, having no one to reach. The rest passes without the
    // checks below, which concern an entity on the network.
    return target != MessageTarget::Other ||
           refuse(log::Warning::ToolkitCommandBridgeDisconnected,
                  "there are no other nodes when QuellinBridge is disconnected.");
  }
  if (!sync_.EntityState()) {
    return refuse(log::Warning::ToolkitSyncCommandMissingEntity, "it has no associated entity.");
  }
  // Only StateAuthorityOnly is held back for an orphaned entity; the other targets still go.
  if (target == MessageTarget::StateAuthorityOnly && sync_.IsOrphaned()) {
    return refuse(log::Warning::ToolkitCommandValidateAuthorityOrphaned, "the entity is orphaned.");
  }
  // When connected this refuses even a command that would run only here.
  if (std::ranges::any_of(arguments, &Argument::isUnknown)) {
    return refuse(log::Warning::ToolkitCommandValidateArguments,
                  "an argument is not synchronized with the network. Make sure the object is "
                  "active in the hierarchy and has a QuellinSync component.");
  }
  return true;
}

void CommandsHandler::RunHere(const Run& run, const bindings::CommandBinding& binding) {
  if (!binding.engineComponent) return;  // ended by the command that ran before
  const IQuellinBridge* bridge = sync_.QuellinBridge();
  // The sender is this client itself, with its current frame. Without a bridge the command still
  // gets a meta, with default values.
  const CommandMeta meta =
      bridge ? CommandMeta{bridge->ClientID(), bridge->ClientSimulationFrame()} : CommandMeta{};
  const CommandMetaScope scope(currentMeta_, meta);
  // An exception from the method isn't caught here and goes on to whoever sent the command; the
  // scope still restores the meta.
  run(binding);
}

bool CommandsHandler::SendToOthers(const BakedCommand& command, Entity entity,
                                   std::span<const Argument> arguments,
                                   const SendOptions& options) const {
  const IQuellinBridge& bridge = *sync_.QuellinBridge();
  const bindings::CommandBinding& binding = *command.binding;
  // Whatever goes wrong while building or sending the message ends as a log line and false, so the
  // sending code doesn't see the exception.
  try {
    const auto message = bindings::ISchema::Instance()->NewCommand(command.commandType);
    const auto fields = message->Arguments();
    // Has to come before the copying below, which knows only where the fields begin and would
    // write past their end if there were more arguments than fields.
    if (fields.size() != arguments.size()) {
      throw std::invalid_argument("the schema has other arguments for it");
    }
    std::ranges::transform(arguments, fields.begin(), &Argument::value);
    message->entity = entity;
    message->target = options.target;
    message->senderClientID = bridge.ClientID();
    message->frame = bridge.ClientSimulationFrame();
    // Sender and frame are filled in regardless; this flag tells HandleCommand on the other side
    // whether to pass them on.
    message->usesMeta = binding.command.usesMeta;
    bridge.Client()->SendCommand(*message, options.channelID);
    return true;
  } catch (const std::exception& problem) {
    sync_.logger().Error(log::Error::ToolkitSyncCommandSendException,
                         TextOf("error sending command ", binding.Signature(), " to ",
                                options.target, ": ", problem));
    return false;
  }
}

}  // namespace quellin::sync
