#pragma once

namespace zevrin::session {

/// Words and numbers that the backend understands.
struct Constants {
  // Ways to sign in.
  static constexpr auto DRIVER_PASSWORD = "password";
  static constexpr auto DRIVER_OTON = "oton";
  static constexpr auto DRIVER_GOOGLE = "google";
  static constexpr auto DRIVER_GOOGLE2fa = "google_2fa";  // the second factor
  static constexpr auto DRIVER_APPLE = "apple";
  static constexpr auto DRIVER_FACEBOOK = "facebook";
  static constexpr auto DRIVER_WALLET_CONNECT = "wallet-connect";
  static constexpr auto DRIVER_STANDALONE = "standalone";

  static constexpr auto DirectOdbPaymentPrivilege = "direct_odb_payment";

  // How an order stands.
  static constexpr int ORDER_STATUS_CREATED = 1;
  static constexpr int ORDER_STATUS_EXPIRED = 2;
  static constexpr int ORDER_STATUS_PAID = 3;
  static constexpr int ORDER_STATUS_PAID_CONFLICT = 4;
};

}  // namespace zevrin::session
