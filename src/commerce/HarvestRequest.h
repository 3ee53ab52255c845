/*
 * Chooses the messages for a harvest: its own for success and for some refusals, and those of
 * TransactionRequest for the remaining ones.
 */
#pragma once
#include "commerce/SuccessResponse.h"
#include "session/Transaction.h"

namespace zevrin::commerce {

/// Moves what somebody's land or batteries have yielded into his balance.
class HarvestRequest : public session::TransactionRequest<BoolDataResponse> {
 protected:
  const char* RefusalKey() const override {
    constexpr int kNothingThere = 400;
    // A no without a reason gives HarvestError, and so does status 400 even with one. A no with a
    // reason and another status goes to the base class.
    const bool isPlainNo = outcome().saysNo && outcome().reason.empty();
    return isPlainNo || outcome().status == kNothingThere ? ui::AppConstants::HarvestError
                                                          : TransactionRequest::RefusalKey();
  }
  const char* SuccessKey() const override { return ui::AppConstants::HarvestSuccessful; }
};
BOOST_DESCRIBE_STRUCT(HarvestRequest, (session::TransactionRequest<BoolDataResponse>), ())

}  // namespace zevrin::commerce
