#pragma once
#include <string>
#include <vector>

#include "session/BaseZevResponse.h"

namespace zevrin::session {

struct Balance {
  std::string currency;
  std::string balance;  // "12.500000"
  std::string balance_usd;
};
BOOST_DESCRIBE_STRUCT(Balance, (), (currency, balance, balance_usd))

/// What one kind of income or expense has come to.
struct Turnover {
  std::string name;
  std::string amount;
};
BOOST_DESCRIBE_STRUCT(Turnover, (), (name, amount))

struct BalanceData {
  Balance balance;
  std::vector<Turnover> income;
  std::vector<Turnover> expenses;
};
BOOST_DESCRIBE_STRUCT(BalanceData, (), (balance, income, expenses))

/// What the backend answers to whoever asks how many tokens he has.
using BalanceResponse = ZevResponse<BalanceData>;

}  // namespace zevrin::session
