/*
 * Describes a page of the user's transactions and the request that fetches it. The request turns a
 * page number and a group into a query; the answer brings the transactions in data, with the
 * details of paging beside them. Amounts and times stay text, so whoever shows or compares them
 * has to parse them first.
 */
#pragma once
#include "commerce/PageLinks.h"
#include "session/BaseZevApiRequest.h"

namespace zevrin::commerce::wallet {

struct TransactionType {
  std::string id, name, slug;
  int is_income = 0;  // 1: it is
};
BOOST_DESCRIBE_STRUCT(TransactionType, (), (id, name, slug, is_income))

struct TransactionStatus {
  std::string id, name, slug;
};
BOOST_DESCRIBE_STRUCT(TransactionStatus, (), (id, name, slug))

struct TransactionCurrency {
  std::string id, symbol;
};
BOOST_DESCRIBE_STRUCT(TransactionCurrency, (), (id, symbol))

/// A change of the balance.
struct TransactionInfo {
  std::string id;
  // The comma groups thousands. A plain conversion such as std::stod would stop there and read
  // "1,234.5" as 1.
  std::string amount;  // "1,234.5"
  TransactionType type;
  TransactionStatus status;
  TransactionCurrency currency;
  std::string description;
  std::string additional;
  std::string created_at;
  std::string done_at;  // "05 Mar 2024, 14:30", in UTC
  std::string canceled_at;
};
BOOST_DESCRIBE_STRUCT(TransactionInfo, (),
                      (id, amount, type, status, currency, description, additional, created_at,
                       done_at, canceled_at))

struct TransactionsPageMetaLink {
  std::string url, label;
  bool active = false;
};
BOOST_DESCRIBE_STRUCT(TransactionsPageMetaLink, (), (url, label, active))

struct TransactionsPageMeta {
  // 0 until an answer fills it, whereas the request starts with page 1.
  int current_page = 0;
  int from = 0;
  int last_page = 0;
  std::vector<TransactionsPageMetaLink> links;
  std::string path;
  int per_page = 0;
  int to = 0;
  int total = 0;  // on all pages
};
BOOST_DESCRIBE_STRUCT(TransactionsPageMeta, (),
                      (current_page, from, last_page, links, path, per_page, to, total))

struct TransactionsResponse : session::ZevResponse<std::vector<TransactionInfo>> {
  // The paging stands beside data and not inside it, which is why this struct extends ZevResponse
  // instead of being its content.
  PageLinks links;
  TransactionsPageMeta meta;
};
// The base is named too, so that code which walks the description can also reach the inherited
// data.
BOOST_DESCRIBE_STRUCT(TransactionsResponse, (session::ZevResponse<std::vector<TransactionInfo>>),
                      (links, meta))

enum class TransactionsGroupType { All, Income, Expense };
// A new group needs its name here and its own line in CreateUrl; without that line it would be
// asked for like All.
BOOST_DESCRIBE_ENUM(TransactionsGroupType, All, Income, Expense)

/// Asks for a page of them.
class TransactionsGetApiRequest : public session::BaseZevApiBearerGetRequest<TransactionsResponse> {
 public:
  int Page = 1;
  TransactionsGroupType Type = TransactionsGroupType::All;

 protected:
  std::string CreateUrl() override {
    // Page 2 of Income ends in "?page=2&type=income". All adds no type, and since the page always
    // comes first, the type can follow with "&".
    auto path = "/api/v1/user/transactions?page=" + std::to_string(Page);
    if (Type == TransactionsGroupType::Income) path += "&type=income";
    if (Type == TransactionsGroupType::Expense) path += "&type=expense";
    return session::ApiUrl(path);
  }
};
BOOST_DESCRIBE_STRUCT(TransactionsGetApiRequest,
                      (session::BaseZevApiBearerGetRequest<TransactionsResponse>), (Page, Type))

}  // namespace zevrin::commerce::wallet
