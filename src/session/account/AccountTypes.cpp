/*
 * Adds the account module's component types to engine::Types in two groups: those before the
 * ForSpaces object, and those added while it lives. A new component needs its own line here, and
 * the side of that object it stands on matters.
 */
#include "session/account/AccountTypes.h"

#include "engine/platform/Preferences.h"
#include "engine/scene/ForSpaces.h"
#include "session/account/AppleAuthentication.h"
#include "session/account/ConfigLoaders.h"
#include "session/account/DoubleAuthRequests.h"
#include "session/account/OutsideSignIn.h"
#include "session/account/Privileges.h"
#include "session/account/PublicNameProfileUI.h"
#include "session/account/Verification.h"
#include "session/account/ZevFarmInventoryApiRequest.h"
#include "session/account/ZevLocalization.h"
#include "session/account/ZevVRCode.h"

namespace zevrin::session::account {

using engine::Types;

void RegisterAccountTypes() {
  Types::Add<DoubleAuthCheckApiRequest>();
  Types::Add<DoubleAuthInitRequest>();
  Types::Add<DoubleAuthOnRequest>();
  Types::Add<DoubleAuthOffRequest>();
  Types::Add<GenerateCodeRequest>();
  Types::Add<ZevVRCode>();
  // The names come from ZevVRCode's own constants, so a key that is renamed there is reserved
  // under its new name without a change here.
  for (const auto* name : {ZevVRCode::kCodeKey, ZevVRCode::kTimeKey}) {
    engine::Preferences::Reserve(name);
  }
  Types::Add<ZevWalletConnect>();
  Types::Add<OtonApiRequest>();
  Types::Add<ZevOton>();
  Types::Add<OtonAuth>();
  Types::Add<AppleAuthentication>();

  Types::Add<PublicNameProfileUI>();
  Types::Add<ZevLocalization>();
  Types::Add<LocalizationSettingsSelector>();

  // What a scene may depend on.
  const engine::ForSpaces rest;
  // `rest` lives until the function returns, so each type from here on is added while it exists.
  // Moving a line across it moves the type to the other group.
  Types::Add<ZevConfigsLoader>();
  Types::Add<ZevModulesLoader>();
  Types::Add<ZevFarmInventoryApiRequest>();
  Types::Add<GetRequirementsRequest>();
  Types::Add<ZevVerification>();
  Types::Add<ZevKycVerify>();
  Types::Add<KycChecker>();
  Types::Add<NewPrivileges>();
  Types::Add<ParcelChecker>();
}

}  // namespace zevrin::session::account
