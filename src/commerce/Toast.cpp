/*
 * Puts up two-second notifications, and picks the text for a failed purchase from what the error
 * says.
 */
#include "commerce/Toast.h"

#include "session/ZevLoginNotify.h"
#include "ui/AppConstants.h"

namespace zevrin::commerce {

void ShowToast(ui::NotificationType type, const char* key) {
  constexpr float kLifetime = 2;  // seconds
  session::ZevLoginNotify::Instance->CreateCustomNotification(type, key, kLifetime);
}

void TellOfFailedPurchase(const std::string& error) {
  // Matches anywhere in the text and minds the case; an empty error counts as a server error.
  const bool isTooLow = error.find("Bad Request") != error.npos;
  ShowToast(ui::NotificationType::Failed,
            isTooLow ? ui::AppConstants::InsufficientBalance : ui::AppConstants::ServerError);
}

}  // namespace zevrin::commerce
