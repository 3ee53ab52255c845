#pragma once

namespace zevrin::commerce::wallet {

/// Makes the components of this module known to scene files.
void RegisterWalletTypes();

}  // namespace zevrin::commerce::wallet
