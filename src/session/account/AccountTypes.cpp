#include "session/account/AccountTypes.h"

#include "session/account/DoubleAuthRequests.h"
#include "session/account/Privileges.h"
#include "session/account/Verification.h"

namespace zevrin::session::account {

using engine::Types;

void RegisterAccountTypes() {
  Types::Add<DoubleAuthCheckApiRequest>();
  Types::Add<DoubleAuthInitRequest>();
  Types::Add<DoubleAuthOnRequest>();
  Types::Add<DoubleAuthOffRequest>();
  Types::Add<GetRequirementsRequest>();
  Types::Add<ZevVerification>();
  Types::Add<ZevKycVerify>();
  Types::Add<KycChecker>();
  Types::Add<NewPrivileges>();
  Types::Add<ParcelChecker>();
}

}  // namespace zevrin::session::account
