#pragma once
#include <string>
#include <string_view>

#include "engine/scene/Component.h"
#include "engine/web/WebRequest.h"

namespace zevrin::commerce::wallet {

/// An amount of the backend for a label: "<b>1 250</b>.50000000" for "1,250.5". What is no amount
/// stays as it is.
std::string CurrencyText(std::string_view amount);

/// Writes "[Class]: what" to the log.
void LogOutcome(engine::Component& who, const std::string& what);
void LogFailure(engine::Component& who, const char* what, engine::WebResult result,
                const std::string& error);

}  // namespace zevrin::commerce::wallet
