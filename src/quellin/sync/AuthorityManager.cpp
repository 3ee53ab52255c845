/*
 * Turns wishes for authority into messages to the client, and the client's events into changes of
 * the entity's state. On the way out a method checks the state, notes in the object's departure
 * and authority whose it is, and sends; the new authority value comes in through
 * HandleAuthorityChanged, not with the return value. Requests of others are granted, refused or
 * handed to the object's own event, and the answers leave through Answer. Before authority is
 * given away, SendNewestState sends what this client still has to say about the object.
 */
#include "quellin/sync/AuthorityManager.h"

#include "engine/loop/Clock.h"
#include "quellin/sync/ForcedAuthority.h"
#include "quellin/sync/IQuellinBridge.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

/// How a client that is back from an outage asks for what was its own, unlike one that wants to
/// take it in hand: an object without inputs has nothing else to give by that.
constexpr AuthorityType kAskedBack = AuthorityType::Input;

AuthorityManager::AuthorityManager(core::IClient& client, IQuellinBridge& bridge)
    : client_(client), bridge_(bridge), logger_(bridge.logger().With<AuthorityManager>()) {
  client.OnAuthorityRequested.Add(this, &AuthorityManager::HandleAuthorityRequest);
  client.OnAuthorityRequestRejected.Add(this, &AuthorityManager::HandleAuthorityRequestRejected);
  client.OnAuthorityChange.Add(this, &AuthorityManager::HandleAuthorityChanged);
  client.OnAuthorityTransferred.Add(this, &AuthorityManager::HandleAuthorityTransferred);
}

// The client's events hold handlers bound to this object, so each one added in the constructor has
// to be removed here. Client and bridge are kept by reference and must outlive the manager.
AuthorityManager::~AuthorityManager() {
  client_.OnAuthorityRequested.Remove(this, &AuthorityManager::HandleAuthorityRequest);
  client_.OnAuthorityRequestRejected.Remove(this,
                                            &AuthorityManager::HandleAuthorityRequestRejected);
  client_.OnAuthorityChange.Remove(this, &AuthorityManager::HandleAuthorityChanged);
  client_.OnAuthorityTransferred.Remove(this, &AuthorityManager::HandleAuthorityTransferred);
}

// Callers return at once on false, since everything after it reads through the pointer.
bool AuthorityManager::AssertNetworkEntityState(const State& state) const {
  if (!state) logger_.Error(log::Error::ToolkitAuthorityNullState);
  return state != nullptr;
}

// Gives false in every case, so that a caller can log and leave in one return statement.
bool AuthorityManager::Refuse(log::Warning id, const NetworkEntityState& state,
                              std::string_view reason) const {
  logger_.Warning(id, TextOf("entityID: ", state.entityID, " ", reason));
  return false;
}

// What this client wants.

bool AuthorityManager::RequestAuthority(State state, AuthorityType authorityType) {
  if (!AssertNetworkEntityState(state)) return false;
  const auto refuse = [&](std::string_view reason) {
    return Refuse(log::Warning::ToolkitAuthorityManagerRequest, *state, reason);
  };
  if (authorityType == AuthorityType::None) return refuse("cannot request authority of type None.");
  // Of a thing without inputs all: alone they would be heard as asked back.
  const bool isHeardElse = !state->sync->Input() && state->sync->departure.CanBeOwn();
  // Left as Input, the request would take the asking-back path in HandleAuthorityRequest of the
  // other client, which refuses it where the object is kept from others. As Full it is decided by
  // the object's transfer setting.
  if (authorityType == kAskedBack && isHeardElse) authorityType = AuthorityType::Full;
  // This comes before the refusals on purpose of order: a client that holds Full and asks for Full
  // is refused below as having it already, but the object is its own from then on.
  if (state->HasStateAuthority()) {
    state->sync->departure.SetOwn(true);
  } else if (ControlsState(authorityType)) {
    state->sync->authority.TakeInHand();
  }
  const bool isSteered = state->sync->simulationType == SimulationType::ServerSideWithClientInput;
  // With ServerSideWithClientInput the request goes on to the next checks even if the object is
  // NotTransferable; with other simulation types it ends here.
  if (!isSteered && state->sync->AuthorityTransfer() == AuthorityTransferType::NotTransferable) {
    return refuse("is NotTransferable, this authority request will be cancelled.");
  }
  // Only an exact match is refused here. A client that has Input and asks for Full goes on.
  if (authorityType == state->authorityType.Value()) {
    return refuse(TextOf("already has requested authority type (", authorityType,
                         "), this authority request will be cancelled."));
  }
  if (state->isOrphaned) {
    return refuse("cannot request authority over an orphaned entity. Please use Adopt instead.");
  }
  // Whoever decides over the state has nobody to ask for the input, so it passes that to itself.
  // Others send a request and wait for the answer.
  if (state->HasStateAuthority() && ControlsInput(authorityType)) {
    TransferAuthority(state, client_.ClientID(), authorityType);
  } else {
    // Noted before the request leaves, so that the object is already waiting when an answer comes
    // in.
    if (ControlsState(authorityType)) state->sync->authority.Await();
    client_.SendAuthorityRequest(state->entityID, authorityType);
  }
  return true;
}

bool AuthorityManager::TransferAuthority(State state, ClientID to, AuthorityType authorityType) {
  if (!AssertNetworkEntityState(state)) return false;
  const auto refuse = [&](std::string_view reason) {
    return Refuse(log::Warning::ToolkitAuthorityManagerTransfer, *state,
                  TextOf(reason, ", this authority transfer request will be cancelled."));
  };
  QuellinSync& sync = *state->sync;
  const AuthorityType current = state->authorityType.Value();
  if (sync.AuthorityTransfer() == AuthorityTransferType::NotTransferable) {
    return refuse("is NotTransferable");
  }
  if (state->IsMyClientConnection()) return refuse("is the client connection");
  if (state->isOrphaned) return refuse("is orphaned and you do not have authority over it");
  // This refusal leaves no line in the log, unlike the ones around it. It covers a client whose
  // current authority doesn't allow it to pass on what was named.
  if (authorityType == AuthorityType::None || !CanTransfer(current, authorityType)) return false;
  // A transfer to oneself is allowed only for something not yet held, as when RequestAuthority
  // adds input to state authority.
  if (to == client_.ClientID() && Contains(current, authorityType)) {
    return refuse("has the authority already");
  }
  // Giving the state to another client ends the claim to the object as one's own. Handing on input
  // alone, or a transfer to oneself, leaves the claim as it is.
  if (to != client_.ClientID() && ControlsState(authorityType)) sync.departure.SetOwn(false);
  // Has to come before the transfer: SendNewestState does nothing once state authority is gone,
  // and the receiver would start from older values.
  SendNewestState(sync);
  // The true is the accept flag. A transfer that nobody asked for uses the same message as a
  // granted request in Answer.
  return client_.SendAuthorityTransfer(state->entityID, to, true, authorityType);
}

void AuthorityManager::AskBack(NetworkEntityState& state) {
  state.lastTimeRequestedOrphanAdoption = engine::Clock::UnscaledNow();
  AskBack(client_, state.entityID);
}

void AuthorityManager::AskBack(core::IClient& client, const Entity& entity) {
  // A client that already has input authority would ask for what it holds, so it asks for Full
  // instead. Otherwise Input goes out, which the other side raises to Full for an object without
  // inputs that can be owned.
  const bool isHeardAsSaid = client.HasAuthorityOverEntity(entity, kAskedBack);
  client.SendAuthorityRequest(entity, isHeardAsSaid ? AuthorityType::Full : kAskedBack);
}

/// Whoever gets authority starts from it.
void AuthorityManager::SendNewestState(QuellinSync& sync) {
  // Without state authority there is nothing of this client's to pass on, so the transfer of mere
  // input sends no state.
  if (!sync.HasStateAuthority() || !sync.Updater()) return;
  const engine::HoldAll memory;
  sync.parent.SendConnectedEntity();
  if (!sync.Updater()) return;  // whoever heard of that has taken it out
  sync.ResetInterpolation(false);
  sync.Updater()->SendTag();
  sync.Updater()->ManuallySendAllChanges(true);
}

bool AuthorityManager::AbandonAuthority(State state) {
  if (!AssertNetworkEntityState(state)) return false;
  const auto refuse = [&](std::string_view reason) {
    return Refuse(log::Warning::ToolkitAuthorityAbandon, *state, reason);
  };
  if (state->sync->lifetimeType != LifetimeType::Persistent) {
    return refuse("is not persistent, this abandon authority request will be cancelled.");
  }
  const AuthorityType current = state->authorityType.Value();
  if (current == AuthorityType::Input) return refuse("cannot abandon just input authority.");
  // The order matters: TransferAuthority refuses orphaned entities, so the mark may only be set
  // afterwards. If it refuses, for instance because the object is NotTransferable or this client
  // has no authority, the entity is not marked.
  if (!TransferAuthority(state, ClientID::Server, current)) return false;
  state->isOrphaned = true;
  state->lastTimeRequestedOrphanAdoption = engine::Clock::UnscaledNow();
  return true;
}

bool AuthorityManager::Adopt(State state) {
  if (!AssertNetworkEntityState(state)) return false;
  if (!state->isOrphaned) {
    return Refuse(log::Warning::ToolkitAuthorityAdopt, *state,
                  "cannot be adopted because it is not orphaned.");
  }
  state->lastTimeRequestedOrphanAdoption = engine::Clock::UnscaledNow();
  // The entity stays marked as orphaned here. A true return says that the request was sent, not
  // that it was granted.
  client_.SendAdoptOrphanRequest(state->entityID);
  return true;
}

// What others want, and what comes of it.

void AuthorityManager::HandleAuthorityRequest(core::AuthorityRequest request) {
  const auto state = bridge_.entitiesManager()->GetNetworkEntityStateForEntity(request.entityID);
  // Requests for an entity that is unknown here, or has lost its object, get no answer.
  if (!state || !state->sync) return;
  if (state->IsMyClientConnection()) return Answer(*state, request, false);
  const bool canBeAskedBack = !state->sync->Input() && state->sync->departure.CanBeOwn();
  // Asking back is looked at before the transfer setting, so even a NotTransferable object goes
  // back when this client has only looked after it. If it is kept from others the answer is no. If
  // it is this client's own but not kept, the request goes on below as one for Full.
  if (request.authorityType == kAskedBack && canBeAskedBack) {
    if (state->sync->departure.IsKeptFromOthers()) return Answer(*state, request, false);
    request.authorityType = AuthorityType::Full;
    // Who only looks after it has no say.
    if (!state->sync->departure.IsOwn()) return Answer(*state, request, true);
  }
  switch (state->sync->AuthorityTransfer()) {
    case AuthorityTransferType::NotTransferable:
      return Answer(*state, request, false);
    case AuthorityTransferType::Stealing:
      return Answer(*state, request, true);
    case AuthorityTransferType::Request:
      break;
  }
  // The answer may come much later, so this captures the request by value and only a weak pointer
  // to the state, and reaches the manager through the bridge instead of through this.
  const auto respond = [request, bridge = engine::Ref(&bridge_),
                        asked = std::weak_ptr(state)](bool accept) {
    // By now the bridge or the entity may have gone.
    const auto* entities = bridge ? bridge->entitiesManager() : nullptr;
    const auto now =
        entities ? entities->GetNetworkEntityStateForEntity(request.entityID) : nullptr;
    // The lookup by ID could find a new state where the old one has gone. Comparing it with the
    // state that was asked about drops an answer meant for the former.
    if (now && now == asked.lock()) bridge->authorityManager()->Answer(*now, request, accept);
  };
  state->sync->authority.RaiseOnAuthorityRequested(
      {request.requesterID, request.authorityType, respond});
}

void AuthorityManager::Answer(const NetworkEntityState& state,
                              const core::AuthorityRequest& request, bool accept) {
  // A refusal changes nothing here and only sends the message. On acceptance the newest state goes
  // first, while this client still has the authority to send it.
  if (accept && state.sync) {
    if (ControlsState(request.authorityType)) state.sync->departure.SetOwn(false);
    SendNewestState(*state.sync);
  }
  client_.SendAuthorityTransfer(request.entityID, request.requesterID, accept,
                                request.authorityType);
}

void AuthorityManager::HandleAuthorityRequestRejected(core::AuthorityRequestRejection rejection) {
  if (QuellinSync* sync = bridge_.GetQuellinSyncForEntity(rejection.entityID)) {
    sync->authority.WhenRejected(rejection.authorityType);
  }
}

void AuthorityManager::HandleAuthorityChanged(core::AuthorityChange change) {
  const auto state = bridge_.entitiesManager()->GetNetworkEntityStateForEntity(change.entityID);
  // If the object refuses authority, the value stays as it was. A state without an object skips
  // that test and is updated all the same.
  if (!state || (state->sync && RefusesAuthority(*state->sync, *state))) return;
  state->authorityType.UpdateValue(change.newAuthorityType);
}

void AuthorityManager::HandleAuthorityTransferred(Entity entity) {
  if (QuellinSync* sync = bridge_.GetQuellinSyncForEntity(entity)) {
    sync->Raise("OnAuthTransferComplete", sync->OnAuthTransferComplete);
  }
}

}  // namespace quellin::sync
