#pragma once
#include <boost/describe/enum.hpp>
#include <string>

namespace zevrin::commerce {

/// How somebody wants to pay.
enum class PaymentType { BankCard, Transak, Crypto, ZVN };
BOOST_DESCRIBE_ENUM(PaymentType, BankCard, Transak, Crypto, ZVN)

/// Who carries the payment out. Zvn is the person's own balance.
enum class PaymentDriver { Oton, Nearpay, Transak, Odb, Zvn };
BOOST_DESCRIBE_ENUM(PaymentDriver, Oton, Nearpay, Transak, Odb, Zvn)

/// As the backend calls it: "nearpay".
std::string WireName(PaymentDriver driver);
/// The same for catalogue items and the cart, where the person's balance is "balance".
std::string WireNameOrBalance(PaymentDriver driver);

}  // namespace zevrin::commerce
