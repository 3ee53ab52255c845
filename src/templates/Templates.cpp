/*
 * Describes the objects that are shared over the network: which members of their components are
 * synced, which commands they take, and under which ids and numbers. Small functions wrap one
 * binding each, so that templates with the same member use the same definition. Switch and
 * ColoredPanel build templates that repeat, NetworkedTemplates gathers the whole list, and
 * RegisterTemplates sets the schema and hands the list over. The functions hold no state, and a
 * call to NetworkedTemplates builds the list anew.
 */
#include "templates/Templates.h"

#include "avatar/AvatarLoader.h"
#include "engine/text/Texts.h"
#include "engine/ui/Label.h"
#include "player/SittingBehaviour.h"
#include "quellin/bindings/AnimatorBindings.h"
#include "quellin/bindings/ISchema.h"
#include "quellin/bindings/TransformBindings.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/sync/QuellinNode.h"
#include "rooms/Chat.h"
#include "rooms/PlainLine.h"
#include "rooms/QuellinEventReplicator.h"
#include "rooms/QuellinExt.h"
#include "rooms/QuellinPawn.h"
#include "rooms/QuellinView.h"
#include "rooms/RandomColorForPlayer.h"
#include "rooms/presentations/PresentationCanvas.h"
#include "schema/Archetypes.h"
#include "schema/Definition.h"
#include "ui/transforms/TransformUtility.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::templates {

using namespace quellin::bindings;
using avatar::AvatarLoader;
using engine::Label;
using player::GlidelCapsulePawn, player::SittingBehaviour;
using quellin::BuiltIn;
using quellin::sync::QuellinNode, quellin::sync::QuellinSyncBaked;
using rooms::Chat, rooms::QuellinPawn, rooms::QuellinView, rooms::RandomColorForPlayer;
using rooms::presentations::PresentationCanvas;
using schema::Archetypes;
using ui::transforms::TransformUtility;
using voice::AgoraSpatialSpeaker;

namespace {

// Gives the bare true in the Command calls a name. Kick, Mute and Say pass it; the replicator
// commands, SyncData and ExecuteCommand leave it out.
constexpr bool kTellsSender = true;

// The first member is where the value lives, the second the function that reacts to a synced one.
// A name that arrives thus passes through OnNameValueSynced, and code that relies on that reaction
// would miss it if the second argument were dropped.
Descriptor PlayerName() {
  return Field<&QuellinPawn::playerName, &QuellinPawn::OnNameValueSynced>("playerName");
}
Descriptor IsMuted() {
  return Field<&QuellinPawn::isMuted, &QuellinPawn::InvokeMuteStateChanged>("isMuted");
}
// Has no function that reacts, unlike the two fields above: whoever depends on a change has to
// read the field.
Descriptor IsModerator() {
  return Field<&QuellinPawn::isModerator>("isModerator");
}
CommandDescriptor Kick() {
  return Command<&QuellinPawn::NetworkKick>("NetworkKick", kTellsSender);
}
CommandDescriptor Mute() {
  return Command<&QuellinPawn::NetworkMute>("NetworkMute", kTellsSender);
}
CommandDescriptor Happen() {
  return Command<&rooms::QuellinVoidEventReplicator::InvokeEventRemotely>("InvokeEventRemotely");
}
// Shares its command name with the one above but belongs to another component type. The text alone
// does not tell them apart, so a template must take the function that fits the replicator on its
// object.
CommandDescriptor HappenWithNumber() {
  return Command<&rooms::QuellinIntEventReplicator::InvokeEventRemotely>("InvokeEventRemotely");
}
CommandDescriptor Say() {
  return Command<&Chat::SendChatMessage>("SendChatMessage", kTellsSender);
}

// Bound through a getter and a setter instead of a bare member, so a synced value passes through
// the code of the setter.
Descriptor MoveDirection() {
  return Property<&GlidelCapsulePawn::MoveDirection, &GlidelCapsulePawn::SetMoveDirection>(
      "moveDirection");
}
Descriptor LookRotation() {
  return Property<&GlidelCapsulePawn::LookRotation, &GlidelCapsulePawn::SetLookRotation>(
      "lookRotation");
}
Descriptor IsSprinting() {
  return Field<&GlidelCapsulePawn::isSprinting>("IsSprinting");
}
/// Of others' texts as much as there is room for.
template <std::size_t mostUnits>
void ShowLine(Label& label, const std::string&, const std::string& text) {
  // Writes the label itself, so that what is shown has gone through PlainLine with the limit given
  // as template argument. The unnamed parameter is not needed for this.
  label.text = rooms::PlainLine(text, mostUnits);
}
/// A panel has several lines.
void ShowText(Label& label, const std::string&, const std::string& text) {
  constexpr std::size_t kMostLines = 20, kLongest = 2000;
  // The text is cut before it is split, so the work stays bounded however long the text is. The
  // limit counts bytes of the string, and a shorter text is taken whole.
  auto lines = engine::Split(text.substr(0, kLongest), "\n");
  // The check keeps resize from growing the list: a text of 3 lines would otherwise get 17 empty
  // ones. Of 30 lines the first 20 stay.
  if (lines.size() > kMostLines) lines.resize(kMostLines);
  // Runs on one line at a time, after the split, so that the breaks between the lines are put back
  // by the join and do not pass through PlainLine.
  for (auto& line : lines) line = rooms::PlainLine(line);
  label.text = engine::Join(lines, "\n");
}
// Binds the same member under the same name as Text below; the two differ in what they do with an
// arriving value. This one shows a single line no longer than a player's name may be.
Descriptor Name() {
  return Field<&Label::text, &ShowLine<QuellinPawn::kLongestName>>("text");
}
Descriptor Text() {
  return Field<&Label::text, &ShowText>("text");
}
Descriptor AvatarUrl() {
  return Field<&AvatarLoader::avatarUrl, &AvatarLoader::OnAvatarUrlSynced>("avatarUrl");
}
Descriptor VoiceUser() {
  return Field<&AgoraSpatialSpeaker::UID>("UID");
}
// Reads and switches the object's active state through TransformUtility, which lets a template
// sync it like a plain value.
Descriptor ActiveSelf() {
  return Property<&TransformUtility::ActiveSelf, &TransformUtility::SetActiveSelf>("activeSelf");
}
Descriptor CurrentLink() {
  return Property<&PresentationCanvas::CurrentLink, &PresentationCanvas::SetCurrentLink>(
      "CurrentLink");
}
Descriptor Path() {
  return Field<&QuellinNode::path>("path");
}
// Goes together with the path: the templates that list one list the other too, as members 0 and 1
// of the same component.
Descriptor PathDirtyCounter() {
  return Field<&QuellinNode::pathDirtyCounter>("pathDirtyCounter");
}

// Templates that differ only in the numbers of their components.

QuellinSyncBaked Switch(std::string_view name, std::uint32_t active, std::string_view command,
                        std::uint32_t number) {
  // The ids of the position and the active state are the same for both switches; the name, the
  // component number, the command's id and its number differ. The callers pass literals, so the
  // string views stay valid however long the result is kept, which a name built at run time would
  // not promise.
  return {
      .name = name,
      .members = {{"371c61812c2543a490a9954221b07c7c", Position(), {BuiltIn::WorldPosition}},
                  {"bda033a3e06946999850773bf292bb75", ActiveSelf(), {active}}},
      .commands = {{command, Command<&rooms::QuellinVoidCommand::ExecuteCommand>("ExecuteCommand"),
                    number}}};
}

// Takes three numbers of the same type, in the order color, text, node, and the compiler cannot
// notice when two are swapped. The first panel passes 18, 20, 19: its color is component 18, its
// text 20 and its node 19. The node's number is used twice, for the path as member 0 and for the
// counter as member 1.
QuellinSyncBaked ColoredPanel(std::string_view name, std::uint32_t color, std::uint32_t text,
                              std::uint32_t node) {
  return {.name = name,
          .members = {{"9ccc67bda1ec47e69e002c6813e490d7", Position(), {BuiltIn::WorldPosition}},
                      {"e1c59bdb016f4ad389d705ab396ea8bf", Rotation(), {BuiltIn::WorldOrientation}},
                      {"5db4dcd5461e46a88eb5d3b1583dffa5", Scale(), {BuiltIn::GenericScale}},
                      {"9cc08ae6ef6747e4bea005834e7fc783",
                       Field<&RandomColorForPlayer::selectedColorIndex,
                             &RandomColorForPlayer::InvokeOnColorSet>("selectedColorIndex"),
                       {color}},
                      {"ae39da02f91749978774691d8f318905", Text(), {text}},
                      {"2f21e5cce05444d1bc7084d77578956c", Path(), {node, 0}},
                      {"a46d8672cfdc402bb90afd12a52c2be5", PathDirtyCounter(), {node, 1}}}};
}

}  // namespace

// A member entry holds an id, a binding, and either a built-in or the component's number, followed
// by a second number where a component syncs several members. The order of those differs between
// templates: the move direction is {34, 0} in the first avatar but {37, 2} in the second, where
// {37, 0} is the sprinting. An entry copied from one avatar to another therefore needs both
// numbers checked.
std::vector<QuellinSyncBaked> NetworkedTemplates() {
  // No two templates here share a component number, nor a command number, but the two kinds are
  // counted apart: 18 is a command of the sitting avatar and also the color of a panel. Ids may
  // repeat between templates: the last panel has the same ids as the colored ones for position,
  // rotation, scale and text, but its own for the path and the counter. The two avatars with a
  // player name look up an archetype by name; the other templates leave that field at its default.
  return {
      // An avatar with tracked body parts.
      {.name = "QuellinSync_69ec499806de4344b87e1238a015aaed",
       .members = {{"520795a82e454a51bfef756fd59b308c", Position(), {BuiltIn::WorldPosition}},
                   {"835899bcf7ff45d58a90540547c29c5c", Rotation(), {BuiltIn::WorldOrientation}},
                   {"88920de72c064a129946bc45f18fd66f", MoveDirection(), {34, 0}},
                   {"fbf4c01c9cf442bab713a1ef2064c4d5", LookRotation(), {34, 1}},
                   {"0721504105d74f949ebbf33e64e3c335", IsSprinting(), {34, 2}},
                   {"a6c08a0cee344d59b20a8f35fa5cb99f", AvatarUrl(), {30}},
                   {"d9a2ba3189dd423c966479b445146fe5", Name(), {31}},
                   {"e237dc59a10045d0946ed18649f61229", VoiceUser(), {26}},
                   {"19c7192219bb4ea7bd9ee3d2a20181d2", DeepPosition(), {33, 0}},
                   {"8d811814ba734ffb87b0be97ad35a879", DeepRotation(), {33, 1}},
                   {"f01d4b8097c2453384fdc18603bb75ec", DeepPosition(), {28, 0}},
                   {"16c3966c0f4b4f54aecb9fd8550b8901", DeepRotation(), {28, 1}},
                   {"d146ece2015b40a799b7b8606dec1353", DeepPosition(), {29, 0}},
                   {"ac8adf78c363471a9ed9d0c327f520c1", DeepRotation(), {29, 1}},
                   {"85374e8a4ddb4ade81363489b3874d12", IntAnimatorParameter("ActionID"), {27}},
                   {"3edc23281df945e6abf9379dfbdf7f15", PlayerName(), {32, 0}},
                   {"cfd7c707c80643b09645f1bcb3394fae", IsMuted(), {32, 1}},
                   {"f730cf6aeb844c7990b662e745863251", IsModerator(), {32, 2}}},
       .commands = {{"29f5aa2710834f5b914d47cd4270aa06", HappenWithNumber(), 7},
                    {"8853745e49054e199e889fbaad11e220", Happen(), 8},
                    {"b4c187efb91544d7adf2ec09e3156f45", HappenWithNumber(), 11},
                    {"9acf05090c8c4ba6aeac8b7d47163ba1", Kick(), 9},
                    {"9b1f1c2e6c6940eb909ac0ac578f8849", Mute(), 10},
                    {"b754bb257a1b4a0e87f4d7c45be19780", Say(), 12},
                    {"ff010c31f1da4c1da9f709779546936f",
                     Command<&QuellinView::SyncData>("SyncData"), 13}},
       .archetype = Archetypes::IndexForName("_69ec499806de4344b87e1238a015aaed")},

      // An avatar that can sit.
      {.name = "QuellinSync_8d455df1f49b7d248ac2bc19dc0ce954",
       .members = {{"61b6470b60194f4e8508c5bb7c94f84c", Position(), {BuiltIn::WorldPosition}},
                   {"4b6bca4332b24fad8b488353a3fbe5f8", Rotation(), {BuiltIn::WorldOrientation}},
                   {"bbbea1a5742945a58cb8957bed422efe", IsSprinting(), {37, 0}},
                   {"a303ebc9296b48a7aff262d1d9cee72f", LookRotation(), {37, 1}},
                   {"b2368f49dacb42a8b85d04c75a179e3b", MoveDirection(), {37, 2}},
                   {"d72f4745b9134d18b849d1307847ce00", AvatarUrl(), {35}},
                   {"e9a0b97cc64b4a8db6050faef1bb6322", Name(), {38}},
                   {"cad31f52c62a4754b8ea2994b33b3a8d", VoiceUser(), {36}},
                   {"490e0b7fe1534998a9ce5463a88323f6",
                    Property<&SittingBehaviour::IsSitting, &SittingBehaviour::SetSitting>(
                        "IsSitting"),
                    {39, 0}},
                   {"46564008e7dc4508ba0dd7ece84b30b0",
                    Field<&SittingBehaviour::sittingMode>("sittingMode"),
                    {39, 1}},
                   {"f3cc265789bb4f52a487271983f42568", PlayerName(), {40, 0}},
                   {"2cfb239cb04b4c12ad2a2c8172c14d16", IsMuted(), {40, 1}},
                   {"ab04570ff67b46ac87c19a4c18741f4c", IsModerator(), {40, 2}}},
       .commands = {{"2dabe91ea3f241c083fb57297208c37f", HappenWithNumber(), 16},
                    {"e634d3d574a54516ac83dea9dfa9f64a", Happen(), 18},
                    {"e7c3a3880dbe469fbbffc359a6b075e6", HappenWithNumber(), 19},
                    {"202507d8712c44458cba538aaaaad850", Say(), 14},
                    {"251f312c68a34d639a0442761daf58c7", Mute(), 15},
                    {"616a871210f14602a5998296ad423e05", Kick(), 17}},
       .archetype = Archetypes::IndexForName("_8d455df1f49b7d248ac2bc19dc0ce954")},

      // An avatar that its animator alone moves.
      {.name = "QuellinSync_96e9b3cecc9bedd4bacffdb8b7dce7dd",
       .members =
           {{"87a78e1c1b6444479a71c971366cd75d", Position(), {BuiltIn::WorldPosition}},
            {"1b782d3a92eb41758ed5599d6493a64d", Rotation(), {BuiltIn::WorldOrientation}},
            {"7005f4b39c7b46038515c95bda4abba0", BoolAnimatorParameter("IsWalking"), {41, 0}},
            {"3161e5f1cb424265aa87ff7626f0fa67", BoolAnimatorParameter("IsTalking"), {41, 1}},
            {"d91392dccff24485aaea3f09e6b898fc", AvatarUrl(), {43}},
            {"12d63f2974294d8c8c37edfe20b5dd45", VoiceUser(), {44}},
            {"bf45765d52a44c4eaeee7bbaa38cae49", DeepPosition(), {42, 0}},
            {"4cb4d82822e6400cb4f6e4938ff5ba83", DeepRotation(), {42, 1}},
            {"056f554d6d2442f59082c8488338b98d", DeepPosition(), {45}}}},

      // Things that others see where they are.
      {.name = "QuellinSync_0021c190a9814e74898420abb9cdf481",
       .members = {{"bc61d828736e49a299f69fccfa55166f", Position(), {BuiltIn::WorldPosition}}}},
      {.name = "QuellinSync_114736717d3d1cb4e9d89bef406f7093",
       .members = {{"a7fb9f135f72416d96d8e24f99111eb3", Position(), {BuiltIn::WorldPosition}}}},
      {.name = "QuellinSync_77c6b7303d28cb243ae087b78799550a",
       .members = {{"906b99ff87884ca79d1ca5a2ee62316b", Position(), {BuiltIn::WorldPosition}}}},

      // Things that can be switched on and off.
      Switch("QuellinSync_3c369eded318c2f46aafa3c81050612e", 24, "040fc360a7044f90806c5870e718c534",
             6),
      Switch("QuellinSync_b9be5eb2fc85ccd44988ef3a7a42b046", 48, "8ef9043f7c1143068c9bbee8c732b173",
             20),

      // A presentation, which is there for everybody, however far away.
      {.name = "QuellinSync_5e71e6b53813fc94a8aef733961f5569",
       .members = {{"312617556e2e4376b1184f34eb43fee0", Position(), {BuiltIn::WorldPosition}},
                   {"407db6afadef4dcf82c819284ca9cbec", Rotation(), {BuiltIn::WorldOrientation}},
                   {"0d6153e7644e432c905e3a0ebc18703b", CurrentLink(), {25}}},
       .isGlobal = true},

      // Panels.
      ColoredPanel("QuellinSync_014beac2754a8ac46995aa3e3864bcb8", 18, 20, 19),
      ColoredPanel("QuellinSync_015349c0b013f8842b49ee9a1a04ff2e", 21, 22, 23),
      {.name = "QuellinSync_a18960d0b02066241844f0fcc4bc02a4",
       .members = {{"9ccc67bda1ec47e69e002c6813e490d7", Position(), {BuiltIn::WorldPosition}},
                   {"e1c59bdb016f4ad389d705ab396ea8bf", Rotation(), {BuiltIn::WorldOrientation}},
                   {"5db4dcd5461e46a88eb5d3b1583dffa5", Scale(), {BuiltIn::GenericScale}},
                   {"ae39da02f91749978774691d8f318905", Text(), {46}},
                   {"f1b6ff8bef3b4acdb58aaaf76ef74149", Path(), {47, 0}},
                   {"3d1275093f764f82b9397ce5eeadaebd", PathDirtyCounter(), {47, 1}}}},
  };
}

void RegisterTemplates() {
  // Comes first, so that the schema is already in place when the templates are built and
  // registered.
  ISchema::SetInstance(&schema::Definition::Instance());
  // The list is a temporary that lives until the loop ends, and nobody else refers to it, so its
  // elements can be moved out instead of copied.
  for (auto& baked : NetworkedTemplates()) QuellinSyncBaked::Register(std::move(baked));
}

}  // namespace zevrin::templates
