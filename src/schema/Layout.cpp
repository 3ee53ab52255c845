/*
 * Holds two constant tables, of components and of commands, in which an entry's position is its
 * type id. Each entry lists its fields in order, each with a coding: a kind and, where given, a
 * bit count and bounds. Built-in entries come first, numbered as in BuiltIn; the application's own
 * follow, and their order is checked while compiling. Other code takes a whole table for its size,
 * or looks up one entry and gets an exception for an id beyond the end.
 */
#include "schema/Layout.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/Text.h"

namespace zevrin::schema {
namespace {

using quellin::BuiltIn;
using enum Coding::Kind;

// Kept in 64 bits because it stands among bounds up to 4294967295, which 32 signed bits cannot
// hold.
constexpr std::int64_t kMaxInt = std::numeric_limits<std::int32_t>::max();

constexpr Coding kBool{Bool};
constexpr Coding kInt{Int, 32, std::numeric_limits<std::int32_t>::min(), kMaxInt};
constexpr Coding kUInt{UInt, 32, 0, std::numeric_limits<std::uint32_t>::max()};
// 2147483647 is the most that 31 bits hold. The client ids in the authority commands use kUInt
// instead, one bit longer, so the two cannot be exchanged without changing the packets.
constexpr Coding kClientID{UInt, 31, 0, kMaxInt};
// Bits and bounds go together: 3 bits tell 8 values apart, 0 to 7, and an upper bound of 8 would
// take a fourth.
constexpr Coding kConnectionType{Int, 3, 0, 7};
constexpr Coding kAuthorityType{Int, 2, 0, 3};
// The range would fit in 31 bits, yet 32 are sent. The count is part of the packet format, so both
// ends must keep to it.
constexpr Coding kScene{UInt, 32, 0, kMaxInt};
constexpr Coding kFloat{Float};
constexpr Coding kVector3{Vector3};
constexpr Coding kDirection{Vector3, 10};
constexpr Coding kRotation{Quaternion};
// The same coding as the distant WorldOrientation in Definition.cpp. Entries of like name may
// differ in it: First child is coarse at 33 but full at 42, so go by the id.
constexpr Coding kCoarseRotation{Quaternion, 12};
constexpr Coding kText{Text};
constexpr Coding kBytes{Bytes};
constexpr Coding kEntity{Entity};

// Set only on vectors and rotations, though not on all: ConnectedEntity's pos, rot and scale and
// both moveDirection fields do without.
constexpr bool kInterpolated = true;

// The application's own components and commands are named after their template, and ordered by
// name.

constexpr Layout kComponents[] = {
    {"WorldPosition", {{"value", kVector3, kInterpolated}}},
    {"WorldOrientation", {{"value", kRotation, kInterpolated}}},
    {"LocalUserComponent", {{"localIndex", kInt}}},
    {"WorldPositionQuery", {{"position", kVector3}, {"radius", kFloat}, {"buffer", kFloat}}},
    {"ArchetypeComponent", {{"index", kInt}}},
    {"Persistence"},
    {"ConnectedEntity",
     {{"value", kEntity}, {"pos", kVector3}, {"rot", kRotation}, {"scale", kVector3}}},
    {"UniqueID", {{"uuid", kText}}},
    {"Connection", {{"id", kClientID}, {"type", kConnectionType}}},
    {"ConnectionScene", {{"value", kUInt}}},
    {"Global"},
    {"GlobalQuery"},
    {"Tag", {{"tag", kText}}},
    {"TagQuery", {{"tag", kText}}},
    {"PreserveChildren"},
    {"Scene", {{"value", kScene}}},
    {"AssetId", {{"value", kInt}, {"isFromGroup", kBool}}},
    {"GenericScale", {{"value", kVector3, kInterpolated}}},

    // 18: a panel
    {"RandomColorForPlayer",
     {{"selectedColorIndex", kInt}},
     "_014beac2754a8ac46995aa3e3864bcb8_4022858887166452859"},
    {"QuellinNode",
     {{"path", kText}, {"pathDirtyCounter", kInt}},
     "_014beac2754a8ac46995aa3e3864bcb8_5570589324746173479"},
    {"Label", {{"text", kText}}, "_014beac2754a8ac46995aa3e3864bcb8_8600080543691441034"},

    // 21: another panel
    {"RandomColorForPlayer",
     {{"selectedColorIndex", kInt}},
     "_015349c0b013f8842b49ee9a1a04ff2e_2301548689084211394"},
    {"Label", {{"text", kText}}, "_015349c0b013f8842b49ee9a1a04ff2e_6330080159387205927"},
    {"QuellinNode",
     {{"path", kText}, {"pathDirtyCounter", kInt}},
     "_015349c0b013f8842b49ee9a1a04ff2e_7912785613851192970"},

    // 24: something that can be switched on and off
    {"TransformUtility",
     {{"activeSelf", kBool}},
     "_3c369eded318c2f46aafa3c81050612e_4685310817126651003"},

    // 25: a presentation
    {"PresentationCanvas",
     {{"CurrentLink", kText}},
     "_5e71e6b53813fc94a8aef733961f5569_264754096076491981"},

    // 26: an avatar with tracked body parts
    {"AgoraSpatialSpeaker",
     {{"UID", kUInt}},
     "_69ec499806de4344b87e1238a015aaed_2010240965884653779"},
    {"Animator", {{"ActionID", kInt}}, "_69ec499806de4344b87e1238a015aaed_5551952930257982201"},
    {"Second child",
     {{"position", kVector3, kInterpolated}, {"rotation", kCoarseRotation, kInterpolated}},
     "_69ec499806de4344b87e1238a015aaed_5678224140365057838"},
    {"Third child",
     {{"position", kVector3, kInterpolated}, {"rotation", kRotation, kInterpolated}},
     "_69ec499806de4344b87e1238a015aaed_6096360578990269473"},
    {"Avatar loader",
     {{"avatarUrl", kText}},
     "_69ec499806de4344b87e1238a015aaed_6732306223237596346"},
    {"Label", {{"text", kText}}, "_69ec499806de4344b87e1238a015aaed_6804743032702165359"},
    {"QuellinPawn",
     {{"playerName", kText}, {"isMuted", kBool}, {"isModerator", kBool}},
     "_69ec499806de4344b87e1238a015aaed_7052732936401682714"},
    {"First child",
     {{"position", kVector3, kInterpolated}, {"rotation", kCoarseRotation, kInterpolated}},
     "_69ec499806de4344b87e1238a015aaed_7983916218429195020"},
    {"GlidelCapsulePawn",
     {{"moveDirection", kDirection},
      {"lookRotation", kCoarseRotation, kInterpolated},
      {"IsSprinting", kBool}},
     "_69ec499806de4344b87e1238a015aaed_8561627510468459972"},

    // 35: an avatar that can sit
    {"Avatar loader",
     {{"avatarUrl", kText}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_1318070919192469393"},
    {"AgoraSpatialSpeaker",
     {{"UID", kUInt}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_3409806410438839026"},
    {"GlidelCapsulePawn",
     {{"IsSprinting", kBool},
      {"lookRotation", kCoarseRotation, kInterpolated},
      {"moveDirection", kDirection}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_3540260836005847645"},
    {"Label", {{"text", kText}}, "_8d455df1f49b7d248ac2bc19dc0ce954_5459567519851569041"},
    {"SittingBehaviour",
     {{"IsSitting", kBool}, {"sittingMode", kInt}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_6190904231704949544"},
    {"QuellinPawn",
     {{"playerName", kText}, {"isMuted", kBool}, {"isModerator", kBool}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_8645888194594043262"},

    // 41: an avatar that its animator alone moves
    {"Animator",
     {{"IsWalking", kBool}, {"IsTalking", kBool}},
     "_96e9b3cecc9bedd4bacffdb8b7dce7dd_2222823125135026256"},
    {"First child",
     {{"position", kVector3, kInterpolated}, {"rotation", kRotation, kInterpolated}},
     "_96e9b3cecc9bedd4bacffdb8b7dce7dd_3017275288170342689"},
    {"Avatar loader",
     {{"avatarUrl", kText}},
     "_96e9b3cecc9bedd4bacffdb8b7dce7dd_3684784821877910077"},
    {"AgoraSpatialSpeaker",
     {{"UID", kUInt}},
     "_96e9b3cecc9bedd4bacffdb8b7dce7dd_4641742343838308942"},
    {"Second child",
     {{"position", kVector3, kInterpolated}},
     "_96e9b3cecc9bedd4bacffdb8b7dce7dd_7357870496754040127"},

    // 46: a panel without colour
    {"Label", {{"text", kText}}, "_a18960d0b02066241844f0fcc4bc02a4_5777280920209249666"},
    {"QuellinNode",
     {{"path", kText}, {"pathDirtyCounter", kInt}},
     "_a18960d0b02066241844f0fcc4bc02a4_7654479622336739887"},

    // 48: something else that can be switched on and off
    {"TransformUtility",
     {{"activeSelf", kBool}},
     "_b9be5eb2fc85ccd44988ef3a7a42b046_316744163450111836"},
};

// Ids 0 to 5 are built in, 6 to 20 are the application's, and one added among the latter renumbers
// those behind it. The order of arguments matters too, since Definition reads them by number. A
// name may come up twice, as at 7 and 11, with the suffix to tell the entries apart.
constexpr Layout kCommands[] = {
    {"AuthorityRequest", {{"requester", kUInt}, {"authorityType", kAuthorityType}}},
    {"AuthorityTransfer",
     {{"newAuthority", kUInt}, {"accepted", kBool}, {"authorityType", kAuthorityType}}},
    {"QuerySynced", {{"liveQuerySynced", kBool}, {"globalQuerySynced", kBool}}},
    {"AdoptOrphan"},
    {"PersistenceReady"},
    {"SceneIndexChanged", {{"sceneIndex", kInt}}},

    // 6
    {"QuellinVoidCommand.ExecuteCommand",
     {},
     "_3c369eded318c2f46aafa3c81050612e_040fc360a7044f90806c5870e718c534"},

    // 7
    {"QuellinIntEventReplicator.InvokeEventRemotely",
     {{"value", kInt}},
     "_69ec499806de4344b87e1238a015aaed_29f5aa2710834f5b914d47cd4270aa06"},
    {"QuellinVoidEventReplicator.InvokeEventRemotely",
     {},
     "_69ec499806de4344b87e1238a015aaed_8853745e49054e199e889fbaad11e220"},
    {"QuellinPawn.NetworkKick",
     {},
     "_69ec499806de4344b87e1238a015aaed_9acf05090c8c4ba6aeac8b7d47163ba1"},
    {"QuellinPawn.NetworkMute",
     {{"value", kBool}},
     "_69ec499806de4344b87e1238a015aaed_9b1f1c2e6c6940eb909ac0ac578f8849"},
    {"QuellinIntEventReplicator.InvokeEventRemotely",
     {{"value", kInt}},
     "_69ec499806de4344b87e1238a015aaed_b4c187efb91544d7adf2ec09e3156f45"},
    {"Chat.SendChatMessage",
     {{"encodedMessage", kBytes}},
     "_69ec499806de4344b87e1238a015aaed_b754bb257a1b4a0e87f4d7c45be19780"},
    {"QuellinView.SyncData",
     {{"uid", kInt}, {"data", kBytes}},
     "_69ec499806de4344b87e1238a015aaed_ff010c31f1da4c1da9f709779546936f"},

    // 14
    {"Chat.SendChatMessage",
     {{"encodedMessage", kBytes}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_202507d8712c44458cba538aaaaad850"},
    {"QuellinPawn.NetworkMute",
     {{"value", kBool}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_251f312c68a34d639a0442761daf58c7"},
    {"QuellinIntEventReplicator.InvokeEventRemotely",
     {{"value", kInt}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_2dabe91ea3f241c083fb57297208c37f"},
    {"QuellinPawn.NetworkKick",
     {},
     "_8d455df1f49b7d248ac2bc19dc0ce954_616a871210f14602a5998296ad423e05"},
    {"QuellinVoidEventReplicator.InvokeEventRemotely",
     {},
     "_8d455df1f49b7d248ac2bc19dc0ce954_e634d3d574a54516ac83dea9dfa9f64a"},
    {"QuellinIntEventReplicator.InvokeEventRemotely",
     {{"value", kInt}},
     "_8d455df1f49b7d248ac2bc19dc0ce954_e7c3a3880dbe469fbbffc359a6b075e6"},

    // 20
    {"QuellinVoidCommand.ExecuteCommand",
     {},
     "_b9be5eb2fc85ccd44988ef3a7a42b046_8ef9043f7c1143068c9bbee8c732b173"},
};

// Names are compared as text, not as numbers, so a suffix _10 would go before _9. Equal neighbours
// pass, so this does not prove the names unique.
constexpr bool AreInOrder(std::span<const Layout> application) {
  return std::ranges::is_sorted(application, {}, &Layout::schemaName);
}
// Starts at 18, since the built-in entries go by number: WorldPosition stands before
// WorldOrientation. The suffix decides the order, not the short name: RandomColorForPlayer at 18
// precedes QuellinNode at 19 because _4022 sorts before _5570.
static_assert(AreInOrder(std::span(kComponents).subspan(BuiltIn::GenericScale + 1)));
static_assert(AreInOrder(std::span(kCommands).subspan(BuiltIn::SceneIndexChanged + 1)));

// The id is unsigned, so one comparison covers the range. The last parameter only completes the
// message, as in "a component: 49". The reference points into the constant table and stays valid
// throughout the run.
const Layout& Find(std::span<const Layout> table, std::uint32_t id, std::string_view what) {
  if (id < table.size()) return table[id];
  throw std::out_of_range(
      quellin::TextOf("Missing serialization implementation for a ", what, ": ", id));
}

}  // namespace

// The size, 49, is also the first id at which Definition.cpp looks for archetype variants, so a
// component added here moves that starting point and the variants' ids must move with it.
std::span<const Layout> Components() {
  return kComponents;
}
// WriteCommand takes the size, 21, as its limit, and so logs an unknown id where CommandLayout
// would throw.
std::span<const Layout> Commands() {
  return kCommands;
}

// Knows base components only. A variant's id has to be resolved first, as ReadComponentUpdate
// does, or this throws.
const Layout& ComponentLayout(std::uint32_t component) {
  return Find(kComponents, component, "component");
}
const Layout& CommandLayout(std::uint32_t command) {
  return Find(kCommands, command, "command");
}

}  // namespace zevrin::schema
