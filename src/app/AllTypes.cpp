/*
 * Gathers the registration of types from all over the program into one function. The engine's
 * groups come first, then those of the other modules, then this folder's own classes one by one. A
 * module keeps its list in a function of its own, which is called here; a class of this folder is
 * named here directly, which is why its header is included above. Rules on a type, such as what it
 * requires, are chained to the call that adds it and apply to that type alone. The last part runs
 * while a ForSpaces object is alive.
 */
#include "app/AllTypes.h"

#include "app/Arrival.h"
#include "app/AssistantBody.h"
#include "app/AssistantTools.h"
#include "app/ChosenMark.h"
#include "app/Companion.h"
#include "app/Company.h"
#include "app/DragToLook.h"
#include "app/EnterPresses.h"
#include "app/FallGuard.h"
#include "app/Fitting.h"
#include "app/Guest.h"
#include "app/Headset.h"
#include "app/Journal.h"
#include "app/LabelBehaviours.h"
#include "app/MeetupGate.h"
#include "app/MeetupSpaces.h"
#include "app/OwnMeetups.h"
#include "app/Performer.h"
#include "app/PlayerAvatar.h"
#include "app/PlayerControls.h"
#include "app/PlayerKeys.h"
#include "app/Presence.h"
#include "app/ScreenOnDemand.h"
#include "app/Screens.h"
#include "app/Services.h"
#include "app/SpacePreview.h"
#include "app/StageRight.h"
#include "app/Stays.h"
#include "app/Wanderer.h"
#include "assistant/AssistantTypes.h"
#include "assistant/world/Hands.h"
#include "assistant/world/WorldTypes.h"
#include "avatar/AvatarTypes.h"
#include "avatar/rig/RigTypes.h"
#include "avatar/wardrobe/WardrobeTypes.h"
#include "booking/BookingTypes.h"
#include "commerce/CommerceTypes.h"
#include "commerce/coins/CoinsTypes.h"
#include "commerce/collectables/CollectablesTypes.h"
#include "commerce/wallet/WalletTypes.h"
#include "content/ContentTypes.h"
#include "content/objects/ObjectsTypes.h"
#include "content/scripting/ScriptingTypes.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/input/InputTypes.h"
#include "engine/media/MediaTypes.h"
#include "engine/models/ModelTypes.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ViewTypes.h"
#include "engine/xr/XRTypes.h"
#include "games/campaigns/CampaignsTypes.h"
#include "games/course/CourseTypes.h"
#include "games/quests/QuestsTypes.h"
#include "games/race/RaceTypes.h"
#include "links/LinksTypes.h"
#include "map/MapTypes.h"
#include "map/houses/HousesTypes.h"
#include "map/places/PlacesTypes.h"
#include "player/GlidelCapsulePawn.h"
#include "player/PlayerTypes.h"
#include "player/ZevPawnInput.h"
#include "player/building/BuildingTypes.h"
#include "player/input/PlayerInputTypes.h"
#include "player/interaction/InteractionTypes.h"
#include "player/touch/TouchTypes.h"
#include "player/xr/HeadsetTypes.h"
#include "quellin/bridge/BridgeTypes.h"
#include "quellin/cloud/CloudTypes.h"
#include "quellin/input/InputTypes.h"
#include "quellin/periphery/grapher/GrapherTypes.h"
#include "quellin/periphery/samples/SampleTypes.h"
#include "quellin/periphery/server/ServerTypes.h"
#include "rooms/RoomsTypes.h"
#include "rooms/dialogs/DialogTypes.h"
#include "rooms/meetups/MeetupTypes.h"
#include "rooms/presentations/PresentationTypes.h"
#include "session/SessionTypes.h"
#include "session/account/AccountTypes.h"
#include "templates/Templates.h"
#include "ui/UiTypes.h"
#include "ui/media/MediaTypes.h"
#include "ui/motion/MotionTypes.h"
#include "ui/transforms/TransformsTypes.h"
#include "ui/utility/UtilityTypes.h"
#include "ui/widgets/WidgetTypes.h"
#include "voice/VoiceTypes.h"
#include "world/effects/EffectsTypes.h"
#include "world/media/MediaTypes.h"
#include "world/props/PropsTypes.h"
#include "world/simulation/SimulationTypes.h"
#include "world/solmare/SolmareTypes.h"
#include "world/venues/VenuesTypes.h"

namespace zevrin::app {

// To be called before the first scene that uses these types is opened, as a scene can't make a
// component it doesn't know. A new module needs its header above and its call here; without the
// call the program still builds, and the lack shows when a scene asks for the type.
void RegisterAllTypes() {
  engine::RegisterSceneTypes();
  engine::RegisterInputTypes();
  engine::RegisterAnimationTypes();
  engine::RegisterMediaTypes();
  engine::RegisterPhysicsTypes();
  engine::RegisterUiTypes();
  engine::RegisterViewTypes();
  engine::RegisterXRTypes();
  engine::RegisterModelTypes();
  // Not the engine's function of the same name, which was called above: this one belongs to the
  // program's own interface. The namespace alone tells such pairs apart, so it mustn't be dropped
  // or swapped.
  ui::RegisterUiTypes();
  ui::media::RegisterMediaTypes();
  ui::transforms::RegisterTransformsTypes();
  player::RegisterPlayerTypes();
  player::input::RegisterPlayerInputTypes();
  player::interaction::RegisterInteractionTypes();
  player::touch::RegisterTouchTypes();
  player::xr::RegisterHeadsetTypes();
  player::building::RegisterBuildingTypes();
  ui::widgets::RegisterWidgetTypes();
  session::RegisterSessionTypes();
  session::account::RegisterAccountTypes();
  links::RegisterLinksTypes();
  content::RegisterContentTypes();
  content::objects::RegisterObjectsTypes();
  content::scripting::RegisterScriptingTypes();
  ui::motion::RegisterMotionTypes();
  ui::utility::RegisterUtilityTypes();
  avatar::RegisterAvatarTypes();
  avatar::rig::RegisterRigTypes();
  avatar::wardrobe::RegisterWardrobeTypes();
  voice::RegisterVoiceTypes();
  world::effects::RegisterEffectsTypes();
  world::simulation::RegisterSimulationTypes();
  world::solmare::RegisterSolmareTypes();
  world::venues::RegisterVenuesTypes();
  assistant::RegisterAssistantTypes();
  // The assistant's own part about the world, separate from the world:: groups around it.
  assistant::world::RegisterWorldTypes();
  booking::RegisterBookingTypes();
  games::course::RegisterCourseTypes();
  games::race::RegisterRaceTypes();
  // The third function of this name, after those of engine and ui::media. Each registers for its
  // own module, so none of them stands in for another.
  world::media::RegisterMediaTypes();
  world::props::RegisterPropsTypes();
  games::campaigns::RegisterCampaignsTypes();
  games::quests::RegisterQuestsTypes();
  map::RegisterMapTypes();
  map::houses::RegisterHousesTypes();
  map::places::RegisterPlacesTypes();
  commerce::RegisterCommerceTypes();
  commerce::coins::RegisterCoinsTypes();
  commerce::wallet::RegisterWalletTypes();
  commerce::collectables::RegisterCollectablesTypes();
  quellin::bridge::RegisterBridgeTypes();
  quellin::cloud::RegisterCloudTypes();
  quellin::periphery::server::RegisterServerTypes();
  quellin::periphery::grapher::RegisterGrapherTypes();
  // Shares its name with the engine's input types, registered near the top; both calls are needed.
  quellin::input::RegisterInputTypes();
  rooms::RegisterRoomsTypes();
  rooms::dialogs::RegisterDialogTypes();
  rooms::meetups::RegisterMeetupTypes();
  rooms::presentations::RegisterPresentationTypes();
  templates::RegisterTemplates();
  quellin::periphery::samples::RegisterSampleTypes();
  // These three take no namespace, as they live in this one. Each registers a group that is kept
  // next to its classes, unlike the single types that follow.
  RegisterScreens();
  RegisterPlayerControls();
  RegisterHeadset();
  // From here on each class is added by its type, so a name that is misspelt or whose header is
  // lacking stops the build. A class that is simply forgotten doesn't.
  engine::Types::Add<EnterPresses>();
  engine::Types::Add<BehindText>();
  engine::Types::Add<ToggledText>();
  engine::Types::Add<SpacePreview>();
  engine::Types::Add<Arrival>();
  // ForNobody shows or hides its CanvasGroup in every frame and asks for it with Need(), so the
  // two have to sit on the same object.
  engine::Types::Add<ForNobody>().Requires<engine::CanvasGroup>();
  // The required type comes from the assistant's module, whose world types have been registered
  // above.
  engine::Types::Add<AssistantBody>().Requires<assistant::world::InteractorBehaviour>();
  engine::Types::Add<AssistantTools>();
  engine::Types::Add<Company>();
  // The requirement is the pawn of the player module; its header is included above for this line.
  engine::Types::Add<FallGuard>().Requires<player::GlidelCapsulePawn>();
  engine::Types::Add<Guest>();
  engine::Types::Add<GuestOffer>();
  engine::Types::Add<GuestText>();
  engine::Types::Add<Journal>();
  engine::Types::Add<MeetupGate>();
  engine::Types::Add<MeetupSpaces>();
  engine::Types::Add<OwnMeetups>();
  engine::Types::Add<Performer>();
  engine::Types::Add<Presence>();
  engine::Types::Add<StageRight>();
  engine::Types::Add<Stays>();
  engine::Types::Add<Wanderer>();

  // Has to be a named variable: it lives until the function returns, and so covers all the types
  // added below it. A temporary would be gone at the end of its own line. Whether a type stands
  // above or below this line is therefore a decision, and sorting the two lists into one would
  // change it.
  const engine::ForSpaces rest;
  engine::Types::Add<ScreenOnDemand>();
  // Needs the pawn's input on the same object, and that type is among those of the player module
  // registered earlier.
  engine::Types::Add<PlayerKeys>().Requires<player::ZevPawnInput>();
  engine::Types::Add<Companion>();
  // The order is given here and not in the class, so whoever looks for the reason why it runs
  // early finds it in this line.
  engine::Types::Add<DragToLook>().Order(-1);  // before what turns him
  engine::Types::Add<FacesCamera>();
  engine::Types::Add<Fitting>();
  engine::Types::Add<ChosenMark>();
  engine::Types::Add<Counter>();
  engine::Types::Add<NeedsService>();
  // The one type in this function with OnlyLent(); a type added after it doesn't take that over.
  engine::Types::Add<PlayerAvatar>().OnlyLent();
}

}  // namespace zevrin::app
