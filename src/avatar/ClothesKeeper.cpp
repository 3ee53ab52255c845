/*
 * Moves variant numbers between the avatar, this machine's preferences and a backend. A change of
 * profile loads what is stored for that user, then starts a routine that asks for the account's
 * look and afterwards sends each difference. Remember() runs every frame and writes the parts that
 * differ from remembered_. The routine compares what is worn with kept_, which is empty while the
 * account's state is unknown.
 */
#include "avatar/ClothesKeeper.h"

#include <random>

#include "engine/platform/Preferences.h"
#include "session/BaseZevApiRequest.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {

using namespace engine;
using session::ZevConfig;

namespace {

using Api = AvatarCustomizationAPI;

struct Part {
  std::string_view name;  // among the preferences
  IntReference Api::*variant;
  const char* nameInLook = nullptr;  // none: the account doesn't know it
};
// The order matters: it gives the index into remembered_ and decides which part gets which drawn
// number, and the key of the first entry tells whether a user is new.
constexpr Part kClothes[] = {{Api::SKIN_VARIANT_NAME, &Api::SkinVariant, "Skin"},
                             {Api::FACE_VARIANT_NAME, &Api::FaceVariant},
                             {Api::EYES_VARIANT_NAME, &Api::EyesVariant},
                             {Api::HAIR_VARIANT_NAME, &Api::HairVariant, "Hair"},
                             {Api::HAIR_COLOR_VARIANT_NAME, &Api::HairColorVariant, "HairColor"},
                             {Api::TOP_VARIANT_NAME, &Api::TopVariant},
                             {Api::TOP_COLOR_VARIANT_NAME, &Api::TopColorVariant, "Top"},
                             {Api::BOTTOM_VARIANT_NAME, &Api::BottomVariant},
                             {Api::BOTTOM_VARIANT_COLOR_NAME, &Api::BottomColorVariant, "Trousers"},
                             {Api::SHOES_VARIANT_NAME, &Api::ShoesVariant},
                             {Api::SHOES_COLOR_VARIANT_NAME, &Api::ShoesColorVariant, "Shoes"},
                             {Api::ACCESSORIES_VARIANT_NAME, &Api::AccessoriesVariant},
                             {Api::HATS_VARIANT_NAME, &Api::HatsVariant, "Hat"}};

constexpr std::string_view kKeptLook = "KeptLook";  // what the account had last

std::string TextOf(const Look& look) {
  return WriteJson(ToJson(look));
}

}  // namespace

void ClothesKeeper::WhenStarted() {
  ZevConfig::onProfileSet.Add(this, &ClothesKeeper::WhenProfileSet);
}

// For user 42 the look is stored under "KeptLook.42", so accounts on one machine don't mix.
std::string ClothesKeeper::KeyOf(std::string_view part) const {
  return std::string(part) + '.' + ToText(userId_);
}

void ClothesKeeper::WhenProfileSet(const session::UserProfile& profile) {
  if (std::exchange(userId_, profile.user_id) == userId_) return;
  // Stopped before the variants change, or the routine would take the next user's clothes for a
  // new choice of the last one.
  keeping_.Stop();
  kept_.reset();
  for (const auto& part : kClothes) {
    (*avatar.*part.variant).Set(userId_ == 0 ? 0 : Preferences::Int(KeyOf(part.name)));
  }
  // Must be asked before Remember() below, which writes this very key.
  isNew_ = userId_ != 0 && !Preferences::Has(KeyOf(kClothes[0].name));
  if (isNew_) DressByChance();
  // No variant from 0 up equals -1, so Remember() writes every part again, zeros included, and the
  // plain names follow the new user.
  remembered_.assign(std::size(kClothes), -1);  // of somebody else
  Remember();
  if (userId_ != 0 && !accountPath.empty()) keeping_ = StartRoutine(KeepWithAccount());
}

/// The same on each machine.
void ClothesKeeper::DressByChance() {
  std::minstd_rand chance(static_cast<unsigned>(userId_));
  chance.discard(1);  // the first number hardly differs from person to person
  for (const auto& part : kClothes) {
    const auto choice = part.nameInLook ? newcomers.find(part.nameInLook) : newcomers.end();
    // A skipped part draws no number, so an entry added to newcomers shifts the draws of the parts
    // after it. A count of 4 gives 0 to 3.
    if (choice == newcomers.end() || choice->second < 1) continue;
    (*avatar.*part.variant).Set(static_cast<int>(chance() % choice->second));
  }
}

/// Under the plain names, too, where wardrobes look for it. What a space puts on him isn't his.
void ClothesKeeper::Remember() {
  // Before the first profile the list is empty. New entries are 0, so parts still at 0 aren't
  // written then.
  remembered_.resize(std::size(kClothes));
  for (std::size_t i = 0; i < std::size(kClothes); ++i) {
    const int chosen = (*avatar.*kClothes[i].variant).Lasting();
    if (std::exchange(remembered_[i], chosen) == chosen) continue;
    Preferences::Set(kClothes[i].name, chosen);
    if (userId_ != 0) Preferences::Set(KeyOf(kClothes[i].name), chosen);
  }
}

Routine ClothesKeeper::KeepWithAccount() {
  constexpr double kPause = 0.3, kAgain = 5;  // seconds: one choice follows another
  const std::string address = session::ApiUrl(accountPath);
  const Look remembered = Worn();
  // Read before Ask(), which overwrites this key with the new answer.
  const auto lastKept = Preferences::Text(KeyOf(kKeptLook));
  for (;; co_await Delay(kAgain)) {
    co_await Ask(WebRequest("GET", address));
    if (kept_) break;
  }
  // What he chose here just before he left may never have arrived.
  const bool isOlder = TextOf(*kept_) == lastKept;
  const bool hasNeverChosen = isNew_ && kept_->empty();
  // The account's look is put on only if nothing was changed during the wait and the account has
  // something new to say. Say it last answered Hat 2, and Hat 3 was chosen here but never arrived:
  // it answers Hat 2 again, so Hat 3 stays on and the loop below sends it. A newcomer's chance
  // clothes likewise survive an empty look.
  if (Worn() == remembered && !isOlder && !hasNeverChosen) Wear(*kept_);
  for (;; co_await NextFrame()) {
    // An empty kept_ equals no look, so a send that failed is tried again.
    if (kept_ == Worn()) continue;
    co_await Delay(kPause);
    // Read after the pause, so that choices made during it go out together.
    const Look worn = Worn();
    WebForm form;
    form.Add("look", TextOf(worn));
    kept_.reset();  // without an answer it may have either
    co_await Ask(WebRequest("POST", address, form));
    if (kept_ != worn) co_await Delay(kAgain);
  }
}

// Takes the request by value, so that it lives in the coroutine across the wait. A failure leaves
// kept_ as it was, and callers tell success by that.
Routine ClothesKeeper::Ask(WebRequest request) {
  session::AddBearer(request);
  co_await session::SendAndLog(request);
  const Json look = session::ObjectIn(request)["data"]["look"];
  if (!session::HasSucceeded(request) || !look.IsObject()) co_return;
  kept_ = FromJson<Look>(look);
  Preferences::Set(KeyOf(kKeptLook), TextOf(*kept_));
}

Look ClothesKeeper::Worn() const {
  Look look;
  for (const auto& part : kClothes) {
    const int chosen = (*avatar.*part.variant).Lasting();
    // Zero is left out, and Wear() reads a missing part as 0, so the two undo each other.
    if (part.nameInLook && chosen != 0) look[part.nameInLook] = chosen;
  }
  return look;
}

void ClothesKeeper::Wear(const Look& look) {
  for (const auto& part : kClothes) {
    // Parts that the account doesn't know keep what they have on.
    if (!part.nameInLook) continue;
    const auto chosen = look.find(part.nameInLook);
    (*avatar.*part.variant).Set(chosen == look.end() ? 0 : chosen->second);
  }
}

}  // namespace zevrin::avatar
