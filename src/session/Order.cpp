#include "session/Order.h"

#include <algorithm>
#include <vector>

#include "engine/platform/Preferences.h"
#include "engine/text/Format.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::session {

using engine::Preferences;

namespace {

std::vector<std::shared_ptr<Order>> allOrders;

/// The same world can begin anew and count its people from the first again.
std::string UnheardKey() {
  if (!ZevConfig::IsLoggedIn()) return "";
  const auto& person = *ZevConfig::userProfile();
  return engine::Format("UnheardOrder.{0}.{1}", person.user_id, person.email);
}

}  // namespace

std::shared_ptr<Order> Order::Of(const std::string& what) {
  const auto found = std::ranges::find_if(
      allOrders, [&](const auto& each) { return each->what == what && each->whose.IsHere(); });
  if (found != allOrders.end()) return *found;
  return allOrders.emplace_back(std::make_shared<Order>(what));
}

std::shared_ptr<Order> Order::Begin(const std::string& what) {
  const auto order = Of(what);
  order->whose = Asker();
  order->unheard = UnheardKey();
  order->isUnderWay = true;
  return {order.get(), [order](Order*) { order->isUnderWay = false; }};
}

void Order::KeepUnheard() {
  for (const auto& order : allOrders) {
    if (order->isUnderWay && !order->unheard.empty()) Preferences::Set(order->unheard, 1);
  }
}

void Order::TellOfUnheard() {
  constexpr float kToRead = 8;  // seconds
  const std::string key = UnheardKey();
  if (key.empty() || !Preferences::Has(key)) return;
  Preferences::Delete(key);
  ShowToast(ui::NotificationType::Failed, "unheard", kToRead);
}

}  // namespace zevrin::session
