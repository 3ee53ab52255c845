/*
 * Sells plots and top-ups of the balance, from the cart to the payment. No state of an order is
 * stored: StatusOf works it out from two times and the clock, and PlotsOf lays the orders over the
 * city's plots to tell which are booked or paid. So an order that runs out frees its plots without
 * any further step. BuyCart and TopUp both end in PlaceOrder, which takes the money from the
 * balance or leaves the order open for Pay.
 */
#include <algorithm>
#include <ranges>

#include "engine/text/DateFormat.h"
#include "engine/text/Encoding.h"
#include "engine/text/Format.h"
#include "engine/text/Hash.h"
#include "engine/text/Numbers.h"
#include "local/backend/Paths.h"
#include "local/backend/WebPage.h"
#include "local/backend/Words.h"

namespace zevrin::local {

using engine::HttpRequest, engine::HttpResponse;
using engine::Json;

namespace {

// The first is how long an order paid from the balance still counts as open, the second how long
// an unpaid one waits before it expires.
constexpr std::int64_t kPaymentTakes = 2, kPatience = 15 * 60;  // seconds

// How an order stands.
enum OrderStatus { kCreated = 1, kExpired, kPaid };

// The time of payment is 0 while there is none, and may lie ahead. Ordered from the balance at
// 1000, an order has 1002 there: it is created until then, and paid from then on. One without
// payment expires at 1900. Once a payment is noted, an order can't expire.
OrderStatus StatusOf(const Order& order) {
  if (order.paid != 0) return Now() >= order.paid ? kPaid : kCreated;
  return Now() < order.created + kPatience ? kCreated : kExpired;
}

// The cart

bool IsFree(const Plot& plot) {
  return plot.status_id == City::kFree;
}

// Goes through the city and not through the ids, so unknown and taken ones drop out, and one that
// is named twice comes once. BuyCart compares the sizes to see whether something is gone.
std::vector<Plot> FreePlots(const BackendData& data, const std::vector<int>& ids) {
  std::vector<Plot> found;
  for (const auto& district : City::Districts()) {
    for (const auto& plot : PlotsOf(data, district)) {
      if (IsFree(plot) && std::ranges::count(ids, plot.id) > 0) found.push_back(plot);
    }
  }
  return found;
}

/// In a group for each discount.
Json GetCart(BackendData& data, Person& self, const HttpRequest&) {
  // The map sorts the groups, the lowest discount first. Plots that have been taken meanwhile are
  // left out here, though they stay in the cart until BuyCart clears it up.
  std::map<float, std::vector<Plot>> bySale;
  for (const auto& plot : FreePlots(data, self.cart)) bySale[plot.sale_percent].push_back(plot);
  Json::List groups;
  for (const auto& [sale, plots] : bySale) {
    int total = 0, totalSale = 0;
    for (const auto& plot : plots) {
      total += plot.price;
      totalSale += plot.price_sale;
    }
    Json group;
    group.Set("total", total);
    group.Set("sale_percent", sale);
    group.Set("total_sale", totalSale);
    group.Set("parcels", engine::ToJson(plots));
    groups.push_back(group);
  }
  return groups;
}

// Only makes sure that it is a number. Whether there is such a plot shows later: AddToCart won't
// find it free, and TakeFromCart has nothing to erase.
int PlotMeant(const engine::WebForm& form) {
  const auto id = engine::ParseNumber<int>(Needed(form, "parcel_id"));
  if (!id) throw Refusal(422, "A plot has a number");
  return *id;
}

Json AddToCart(BackendData& data, Person& self, const HttpRequest& request) {
  const int id = PlotMeant(request.Form());
  if (FreePlots(data, {id}).empty()) throw Refusal(409, "That plot is not for sale");
  if (std::ranges::count(self.cart, id) == 0) self.cart.push_back(id);
  return GetCart(data, self, request);
}

Json TakeFromCart(BackendData& data, Person& self, const HttpRequest& request) {
  // Read from the query, while AddToCart reads a form. Taking out what isn't there changes
  // nothing.
  std::erase(self.cart, PlotMeant(request.Query()));
  return GetCart(data, self, request);
}

// Orders

const char* TypeOf(const Order& order) {
  // Having no plots is the only mark of a top-up; Pay and PaidOrders go by it too.
  return order.plots.empty() ? "top-up" : "parcel";
}

std::string PaymentPageOf(const Order& order, const HttpRequest& request) {
  // There is no page as soon as a payment is noted, even if it counts only in two seconds. The
  // link holds the random key, as the ids are simply counted up.
  if (order.paid != 0) return "";
  return "http://" + request.headers.Get("Host") + "/pay/" + order.key;
}

Json Describe(const Order& order, const HttpRequest& request) {
  Json answer;
  answer.Set("id", order.id);
  answer.Set("driver", order.driver);
  answer.Set("type", TypeOf(order));
  answer.Set("status_id", static_cast<int>(StatusOf(order)));
  answer.Set("amount", order.amount);
  answer.Set("zvn_amount", std::to_string(order.amount));
  answer.Set("payment_url", PaymentPageOf(order, request));
  answer.Set("paid_at", order.paid == 0 ? "" : DateOf(order.paid));
  answer.Set("created_at", DateOf(order.created));
  return answer;
}

// An ordinary answer that tells of an error, where a thrown Refusal has a status of its own.
Json Refuse(const std::string& message) {
  Json answer;
  answer.Set("result", "error");
  answer.Set("message", message);
  return answer;
}

/// The cart is empty afterwards: who asks again because he has heard nothing buys nothing twice.
Json BuyCart(BackendData& data, Person& self, const HttpRequest& request) {
  const auto driver = Needed(request.Form(), "driver");
  const auto plots = FreePlots(data, self.cart);
  // Some plots aren't free any more. The cart is cut down to the others before the refusal, so the
  // next try can succeed: of three with one taken, two stay.
  if (plots.size() < self.cart.size()) {
    self.cart.clear();
    for (const auto& plot : plots) self.cart.push_back(plot.id);
    throw Refusal(409, "Somebody else has bought some of that");
  }
  if (plots.empty()) return Refuse(Say(request, "There is nothing in the cart"));

  int amount = 0;
  // The price comes from the city's plots, not from the request.
  for (const auto& plot : plots) amount += plot.price_sale;
  // Gets a copy of the cart, which is emptied only afterwards: if the balance is too low, this
  // throws and the cart stays as it was.
  const auto order = PlaceOrder(data, self, request, self.cart, amount, driver);
  self.cart.clear();
  return order;
}

Json GetOrder(BackendData& data, Person& self, const HttpRequest& request) {
  for (const auto& order : data.orders) {
    // Compared as text, so nothing has to be parsed. Somebody else's order gets the same answer as
    // one that doesn't exist.
    if (std::to_string(order.id) == request.wildcards[0] && order.user_id == self.profile.user_id) {
      return Describe(order, request);
    }
  }
  throw Refusal(404, "You have no such order");
}

Json ItemsOf(const Order& order) {
  Json::List items;
  for (const auto& district : City::Districts()) {
    // The city's own plots, not those of PlotsOf below: ids and prices are enough here, and no
    // orders have to be gone through. A top-up gives an empty list.
    for (const auto& plot : City::PlotsOf(district)) {
      if (std::ranges::count(order.plots, plot.id) == 0) continue;
      items.emplace_back().Set("parcel_id", plot.id);
      items.back().Set("price", plot.price);
      items.back().Set("price_sale", plot.price_sale);
    }
  }
  return items;
}

/// The newest first.
Json GetOrders(BackendData& data, Person& self, const HttpRequest& request) {
  const auto type = request.Query().Get("type");
  Json::List all;
  // PlaceOrder appends, so backwards is from new to old. Without a type both kinds are listed.
  for (const auto& order : data.orders | std::views::reverse) {
    if (order.user_id != self.profile.user_id || (!type.empty() && type != TypeOf(order))) continue;
    all.push_back(Describe(order, request));
    all.back().Set("items", ItemsOf(order));
  }
  return all;
}

Json TopUp(BackendData& data, Person& self, const HttpRequest& request) {
  const auto form = request.Form();
  const int amount = engine::ParseNumber<int>(Needed(form, "amount")).value_or(0);
  const auto driver = Needed(form, "driver");
  // An amount that can't be read has become 0 and is refused here. The balance can't be the source
  // of its own top-up.
  if (amount <= 0 || driver == "balance") throw Refusal(422, "That is no top-up");
  return PlaceOrder(data, self, request, {}, amount, driver);
}

// Outside services

std::string Priced(int amount) {
  return std::to_string(amount) + " ZVN";
}

/// Where an order is paid without the balance. Whoever has the link can pay; no money flows.
HttpResponse Pay(BackendData& data, const HttpRequest& request) {
  const auto order = std::ranges::find(data.orders, request.wildcards[0], &Order::key);
  if (order == data.orders.end()) {
    HttpResponse page = WebPage{"404", "There is no such order.", ""}.For(request);
    page.status = 404;
    return page;
  }
  // Found out before the payment is noted, and only an open order takes one. A second POST finds
  // it paid and adds nothing to the balance again.
  const bool isOpen = order->paid == 0 && StatusOf(*order) == kCreated;
  if (isOpen && request.method == "POST") {
    order->paid = Now();
    Person* buyer = FindPerson(data, order->user_id);
    // Only a top-up moves money here. Plots need no step, as PlotsOf sees from the order that they
    // are paid.
    if (buyer && order->plots.empty()) AddToBalance(*buyer, order->amount, "Top-up");
  }
  WebPage page{Priced(order->amount), "", ""};
  // Asked before isOpen, which still holds the state from before the payment: the other way round,
  // who has just paid would see the button again.
  if (order->paid != 0) {
    page.text = "Thank you, that is paid. You can go back to Zevrin.";
  } else if (isOpen) {
    page.button = "Pay";
  } else {
    page.text = "This order has expired.";
  }
  return page.For(request);
}

/// Where people fill up their balance. A browser doesn't tell whose it is: everybody gets some.
HttpResponse FillUp(BackendData& data, const HttpRequest& request) {
  constexpr int kGift = 1000;
  // Only a POST gives anything; other methods just show the page.
  if (request.method != "POST") return WebPage{Priced(kGift), "", "Buy"}.For(request);
  for (auto& person : data.people) AddToBalance(person, kGift, "Top-up");
  return WebPage{Priced(kGift), "They are yours. You can go back to Zevrin.", ""}.For(request);
}

}  // namespace

std::string DateOf(std::int64_t seconds) {
  const engine::DateTime moment(std::chrono::system_clock::from_time_t(seconds));
  return engine::FormatDate(moment, "yyyy-MM-dd HH:mm:ss");
}

// Filters a copy, so the stored orders stay. Top-ups are left out, and so is a purchase from the
// balance in its first two seconds.
std::vector<Order> PaidOrders(const BackendData& data, const Person& buyer) {
  auto orders = data.orders;
  std::erase_if(orders, [&](const Order& order) {
    return order.user_id != buyer.profile.user_id || order.plots.empty() ||
           StatusOf(order) != kPaid;
  });
  return orders;
}

Json PlaceOrder(BackendData& data, Person& self, const HttpRequest& request, std::vector<int> plots,
                int amount, const std::string& driver) {
  // The id is the number of orders so far plus one: it stays unique only as long as none is
  // removed from the list.
  Order order{.id = static_cast<int>(data.orders.size()) + 1,
              .user_id = self.profile.user_id,
              .plots = std::move(plots),
              .amount = amount,
              .driver = driver,
              .key = engine::ToHex(engine::RandomOctets(16)),
              .created = Now()};
  if (driver == "balance") {
    // Thrown before anything has changed, so neither an order nor a booking is left. A balance
    // that is just enough will do.
    if (self.balance < amount) throw Refusal(400, "The balance is too low");
    AddToBalance(self, -amount, "Land");
    // A time ahead: the plots are booked at once, and two seconds later StatusOf calls the order
    // paid.
    order.paid = Now() + kPaymentTakes;
  }
  data.orders.push_back(order);
  return Describe(order, request);
}

std::vector<Plot> PlotsOf(const BackendData& data, const City::District& district) {
  auto plots = City::PlotsOf(district);
  for (const auto& order : data.orders) {
    const auto status = StatusOf(order);
    // Its plots stay as the city has them, so they can be bought again.
    if (status == kExpired) continue;
    for (auto& plot : plots) {
      if (std::ranges::count(order.plots, plot.id) == 0) continue;
      // Booked plots are no longer free for others, but the owner's name is shown only once the
      // order is paid.
      plot.status_id = status == kPaid ? City::kPaid : City::kBooked;
      const Person* owner = FindPerson(data, order.user_id);
      if (status == kPaid && owner) plot.owner.name = owner->profile.name;
    }
  }
  return plots;
}

void AddShopPaths(Backend& backend) {
  backend.AnswerMembers("GET /api/v1/user/cart", GetCart);
  backend.AnswerMembers("POST /api/v1/user/cart", AddToCart);
  backend.AnswerMembers("DELETE /api/v1/user/cart", TakeFromCart);
  backend.AnswerMembers("POST /api/v1/user/cart/buy", BuyCart);
  backend.AnswerMembers("GET /api/v1/user/orders/*", GetOrder);
  backend.AnswerMembers("GET /api/v1/user/orders", GetOrders);
  backend.AnswerMembers("POST /api/v1/user/balance/top-up", TopUp);
  // Raw and without a method, so that one function both shows the page and takes its POST, from
  // somebody who isn't signed in.
  backend.AnswerRaw("/pay/*", Pay);
  backend.AnswerRaw("/profile/balance/buy", FillUp);
  // The service that tells where somebody is.
  backend.AnswerRaw("GET /json/", [](BackendData&, const HttpRequest&) {
    // The same for everybody: the field is there, but names no country.
    return HttpResponse(R"({"country": ""})");
  });
}

}  // namespace zevrin::local
