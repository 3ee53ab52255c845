/*
 * Feeds made-up answers straight into the cart screen and the panel for offers, without a request,
 * and checks what they show. The cart screen is built from JSON and takes its line templates from
 * the asset folder, which therefore has to be added before the scene is built.
 */
#include "commerce/CartUI.h"
#include "commerce/HouseAndGroundUI.h"
#include "commerce/tests/CommerceTest.h"
#include "engine/scene/Asset.h"

namespace zevrin::commerce {
namespace {

TEST_F(CommerceTest, TheCartIsListedInGroupsAndOnePlotThatIsGoneLocksIt) {
  engine::Assets::AddFolder(ASSETS);
  Build(R"({"objects": [{"name": "Cart", "components": [
    {"type": "CanvasGroup", "interactable": false}, {"type": "VerticalLayoutGroup"},
    {"type": "CartUI", "singleParcelLabelTemplate": "@templates/CartPlot",
     "groupParcelLabelTemplate": "@templates/CartGroup", "elementsHolder": "List",
     "layoutGroup": ".", "totalText": "Sum", "mainActionButton": "Buy", "notifElement": "Mark",
     "purchasesElementsGroup": "Buy"}], "children": [
    {"name": "List", "components": [{"type": "RectTransform"}]},
    {"name": "Sum", "components": [{"type": "Label"}]},
    {"name": "Buy", "components": [{"type": "Button"}, {"type": "CanvasGroup"}]},
    {"name": "Mark", "active": false}]}]})");
  auto& screen = Find<CartUI>("Cart");
  const auto lines = [&] { return screen.Owner().GetAllDownwards<SingleParcelCartLabel>().size(); };
  // Status 1 is a plot that can still be bought. Further down status 3 stands for one that is
  // gone.
  const map::Parcel free{.status_id = 1};
  CartListResponse cart;
  cart.data = {{.total = 10.9f, .total_sale = 9.9f, .parcels = {free}},
               {.total = 5.2f, .total_sale = 4.2f, .parcels = {free, free}}};
  screen.OnCartListRequestFinished(cart);
  // Each group is cut to a whole number before adding: 10.9 and 5.2 give 10 + 5 = 15, and 9.9 and
  // 4.2 give 9 + 4 = 13. Adding first would give 16 and 14.
  EXPECT_EQ(screen.totalText->text, "<color=#f86132><s>15</s></color>  <b>13</b> USDT");
  EXPECT_TRUE(screen.mainActionButton->interactable);
  EXPECT_TRUE(screen.notifElement->IsActive());
  EXPECT_EQ(lines(), 3u);
  // A press on the head folds the group of two plots, so only the line of the single plot is left.
  Find<engine::Button>("Head").OnClick.Raise();
  EXPECT_EQ(lines(), 1u);

  cart.data[1].parcels[1].status_id = 3;
  // A new list builds the lines afresh, so the folded group is open again and there are three. One
  // plot that is gone is enough to lock the button for the whole cart.
  screen.OnCartListRequestFinished(cart);
  EXPECT_EQ(lines(), 3u);
  EXPECT_TRUE(engine::Scenes::FindObject("Gone"));
  EXPECT_FALSE(screen.mainActionButton->interactable);

  screen.OnCartListRequestFinished({});
  EXPECT_FALSE(screen.HasParcels() || screen.notifElement->IsActive());
}

TEST_F(CommerceTest, AnOfferClosesOnlyWhenThereIsAnOrder) {
  auto& panel = world.Add<HouseAndGroundUI>();
  panel._child = &engine::SceneObject::Make("Card");
  map::HouseAndGroundBuyData order;
  // The order has no number yet, and without one even a reported success leaves the card open. The
  // two failures together show one toast.
  panel.OnHouseBuySuccess(order);
  panel.OnHouseBuyError(engine::WebResult::ProtocolError, "HTTP/1.1 502 Bad Gateway");
  EXPECT_TRUE(panel._child->IsActive());
  order.id = 4;
  panel.OnHouseBuySuccess(order);
  EXPECT_FALSE(panel._child->IsActive());
  EXPECT_THAT(Take(), testing::ElementsAre("toast error", "toast paymentsuccess"));
}

}  // namespace
}  // namespace zevrin::commerce
