/*
 * Checks how cards, the gallery, the product list, the buy button and the catalogue follow what
 * the backend answers. Each test sets an answer, sends a request, lets a few frames pass so that
 * it arrives, and then reads labels or looks which objects are seen. The scene is built anew for
 * each test, with its events wired in JSON as a real scene would have them. Several tests send
 * twice, since what stays or goes after a second answer matters as much as the first result.
 */
#include "commerce/collectables/Cards.h"

#include "commerce/collectables/Catalogue.h"
#include "commerce/collectables/ZevNFTCatalogName.h"
#include "commerce/collectables/tests/CollectablesTest.h"
#include "engine/loop/Clock.h"

namespace zevrin::commerce::collectables {
namespace {

using testing::ElementsAre;

// One large card and a list whose small, inactive element is the template for both the gallery and
// the products. A click on a gallery element fills the large card, which is why tests read "Title"
// after it.
struct Cards : CollectablesTest {
  Cards() {
    Picture("/**", 4, 2);
    Build(R"({"objects": [
      {"name": "Card", "components": [
        {"type": "RectTransform"},
        {"type": "NFTImageWithDescription", "rawImage": "Picture", "imageDownloader": "Picture",
         "videoPlayer": "Film", "title": "Title", "priceText": "Price", "date": "Date",
         "amount": "Amount"}],
       "children": [
        {"name": "Picture", "children": [{"name": "Play"}], "components": [
          {"type": "RectTransform"}, {"type": "RawImage"}, {"type": "CachedTextureDownloader"},
          {"type": "Button"}]},
        {"name": "Film", "active": false, "components": [{"type": "VideoPlayer"}]},
        {"name": "Title", "components": [{"type": "Label"}]},
        {"name": "Price", "components": [{"type": "Label"}]},
        {"name": "Date", "components": [{"type": "Label"}]},
        {"name": "Amount", "components": [{"type": "Label"}]}]},
      {"name": "List", "components": [
        {"type": "Heard"},
        {"type": "GetNFTInventoryRequest", "OnError": [{"to": ".", "call": "Hear"}],
         "OnNullData": [{"to": "Nothing", "call": "SetActive"}],
         "onUpdate": [{"to": ".", "call": "CreateGalleryFromCollection"}]},
        {"type": "NFTGallery", "galleryElementTemplate": "Small", "nftItemWithDescription": "Card"},
        {"type": "ProductsCollection", "itemDescriptionTemplate": "Small", "prefix": "tea"}],
       "children": [
        {"name": "Nothing", "active": false},
        {"name": "Small", "active": false, "components": [
          {"type": "RectTransform"}, {"type": "Button"}, {"type": "Label"},
          {"type": "CachedTextureDownloader"},
          {"type": "NFTImageWithDescription", "imageDownloader": ".", "priceText": "."}]}]}]})");
  }

  static NFTImageWithDescription& Card() { return Find<NFTImageWithDescription>("Card"); }

  // Three frames are enough for the answer to arrive and for the gallery to be built from it.
  void Own(const std::string& items) {
    Data("GET /api/v1/nft/inventory", items);
    Find<GetNFTInventoryRequest>("List").SendRequest();
    world.Frames(3);
  }
};

TEST_F(Cards, ACardShowsWhatIsOwned) {
  engine::SetLocalTimeZone("America/St_Johns");  // 3:30 behind
  engine::FrameClock::SetUtc(std::chrono::sys_days(std::chrono::January / 5 / 2026));
  NFTInventoryItem item({7, "Vase", "", "nft/a.png", "nft/a.mp4", 0});
  // The item's own price is 0, so the card shows dollars. The next item costs 300 and has its
  // price shown in ZVN.
  item.catalog_nft.price_usd = 12.5f;
  item.amount = 3;
  item.created_at = "2026-01-02T10:00:00.000000Z";
  Card().SetNFTItem(item);
  EXPECT_EQ(Text("Title"), "Vase");
  EXPECT_EQ(Text("Price"), "12.5 USD");
  EXPECT_EQ(Text("Amount"), "3 pcs");
  EXPECT_EQ(Text("Date"), "02 January 2026, 7:00");
  EXPECT_TRUE(IsSeen("Play"));
  // A path without a host is looked for in the backend's storage.
  EXPECT_EQ(Card().videoPlayer->Url(), session::ApiUrl("/storage/nft/a.mp4"));
  // The picture is read in the background, so a fixed number of frames would not do here.
  EXPECT_TRUE(Until([] { return Card().rawImage->texture != nullptr; }));
  EXPECT_EQ(Asked("/storage/nft/a.png"), 1);

  // The same card is filled again, with an item that has neither a date nor a film: what the first
  // one showed must go.
  Card().SetNFTItem(NFTInventoryItem({8, "Cup", "", "https://pictures.test/b.png", "", 300}));
  EXPECT_EQ(Text("Price"), "300 ZVN");
  EXPECT_FALSE(IsSeen("Date"));
  EXPECT_FALSE(IsSeen("Play"));
  // Without a film, a click on the picture must not open the player.
  Click("Picture");
  EXPECT_FALSE(IsSeen("Film"));
}

TEST_F(Cards, TheGalleryIsBuiltAnewFromEachInventory) {
  // Of three entries two are shown: the one with id 0 is left out, while the one without a name
  // stays and is called "[DELETED]".
  Own(R"([{"id": 1, "catalog_nft": {"name": "Vase"}}, {"id": 2, "catalog_nft": {"name": ""}},
          {"id": 0, "catalog_nft": {"name": "Lost"}}])");
  EXPECT_EQ(Find<NFTGallery>("List").Elements().size(), 2);
  Click("[DELETED]");
  EXPECT_EQ(Text("Title"), "[DELETED]");

  Own(R"([{"id": 3, "catalog_nft": {"name": "Cup"}}])");
  EXPECT_FALSE(IsSeen("Vase"));
  // An empty inventory is announced by OnNullData and doesn't reach the gallery, so the last cards
  // are still there beside "Nothing".
  Own("[]");
  EXPECT_TRUE(IsSeen("Nothing"));
  EXPECT_TRUE(IsSeen("Cup"));
  // No frame passes between this call and the check: the old elements must be out of sight at
  // once, not just by the next frame.
  Find<NFTGallery>("List").CreateGalleryFromCollection({});
  EXPECT_FALSE(IsSeen("Cup")) << "or a frame would show both lists";

  web.Answer("GET /api/v1/nft/inventory", 404);
  Find<GetNFTInventoryRequest>("List").SendRequest();
  world.Frames(3);
  // A failed read goes to OnError, which the scene has wired to Heard.
  EXPECT_THAT(Take(), ElementsAre("HTTP/1.1 404 Not Found"));
  SignOut();
  Own("[]");
  // Three inventories and the failed read make four. The fifth, after signing out, is not sent at
  // all.
  EXPECT_EQ(Asked("/inventory"), 4);
}

TEST_F(Cards, ProductsHaveTheirPriceInDollarsAndOutlastAFailure) {
  Data("GET /api/v1/products", R"([{"id": 1, "name": "Green tea", "price": "4.99"}])");
  auto& products = Find<ProductsCollection>("List");
  products.GetCollection();
  world.Frames(3);
  // The second read fails, and the product from the first must still be there with its label.
  web.Answer("GET /api/v1/products", 500);
  products.GetCollection();
  world.Frames(3);
  // Both reads carry the prefix that the scene gave the collection.
  EXPECT_EQ(Asked("?prefix=tea"), 2);
  EXPECT_EQ(Text("Green tea"), "$4.99");
}

TEST_F(Cards, TheBuyButtonFollowsTheBalance) {
  auto& object = engine::SceneObject::Make("Buy");
  auto& button = object.Add<engine::Button>();
  auto& balance = object.Add<GetBalanceApiRequest>();
  auto& buy = object.Add<NFTBuyButton>();
  buy.nftItem = &Card();
  buy.balanceRequest = &balance;
  Card().SetNFTItem({7, "Vase", "", "", "", 100}, nullptr);
  Card().paymentHandler = &object.Add<NftPaymentHandler>();
  // Sets how to pay and what the person has, and tells whether the button can then be pressed. The
  // balance travels as text, so it is quoted in the JSON.
  const auto isFree = [&](PaymentType type, const std::string& tokens) {
    Card().paymentHandler->SetPaymentType(type);
    Data("GET /api/v1/user/balance", R"({"balance": {"balance": ")" + tokens + R"("}})");
    balance.UpdateBalance();
    world.Frames(3);
    return button.interactable;
  };
  // The item costs 100: 99.5 tokens are too few, a bank card doesn't depend on them, and exactly
  // 100 is enough.
  EXPECT_FALSE(isFree(PaymentType::ZVN, "99.5"));
  EXPECT_TRUE(isFree(PaymentType::BankCard, "99.5"));
  EXPECT_TRUE(isFree(PaymentType::ZVN, "100"));
}

TEST_F(Cards, OnlyTheLastReadOfTheCatalogueCounts) {
  Data("GET /api/v1/nft/catalog", R"([{"id": 1, "name": "Vase"}])");
  auto& request = world.Add<GetNFTCollectionRequest>();
  auto& collection = world.Add<NFTCollectionBehaviour>();
  auto& maker = world.Add<NFTCreateBehaviour>();
  maker.collection = &collection;
  maker.nftName = "Own";
  maker.SetNFTPrice("12");
  // This is not a whole number and is ignored, so the price stays at 12, as is checked below.
  maker.SetNFTPrice("1.5");
  request.onUpdate.Add(&collection, &NFTCollectionBehaviour::UpdateCollection);
  request.onUpdate.Add(&maker, &NFTCreateBehaviour::AddNewNFT);
  // The second read is sent before the first can answer. Just one update may be reported, or
  // listeners would handle the catalogue twice.
  request.SendRequest();
  request.SendRequest();
  world.Frames(3);
  EXPECT_THAT(world.lines.Texts(),
              testing::Contains("[GetNFTCollectionRequest] update 1").Times(1));
  EXPECT_EQ(collection.GetItem("Vase")->id, 1);
  EXPECT_EQ(collection.GetItem("Own")->price, 12);
  // Names are told apart by upper and lower case.
  EXPECT_FALSE(collection.GetItem("vase"));
}

TEST_F(Cards, AnItemIsFoundByNameWithItsSalePrice) {
  engine::Culture::SetCurrent("de-DE");
  Data("GET /api/v1/nft/catalog", R"([{"name": "Vase", "price": 9, "price_usd_sale": 2.5}])");
  auto& panel = engine::SceneObject::Make("Panel");
  // The panel is off while its parts are put together, because enabling the component sends the
  // request and needs all its references.
  panel.SetActive(false);
  auto& name = panel.Add<ZevNFTCatalogName>();
  name.getCatalogNameRequest = &world.Add<NFTGetCatalogNameRequest>();
  name.getCatalogNameRequest->Name = "Salt & Pepper #2";
  // One label stands in for all three, which is enough to see that the name arrives.
  name.nftName = name.nftNameLabel = name.nftNameWarning = Card().title;
  name.price = Card().priceText;
  name.inputZVNHandler = &panel.Add<wallet::InputZVNHandler>();
  auto& field = world.Add<engine::InputField>();
  field.SetText("3");
  // Added after the text was set, so the "3" that is heard comes from the answer's call to the
  // handler and not from SetText.
  field.OnValueChanged.Add(&Find<Heard>("List"), &Heard::Hear);
  name.inputZVNHandler->_inputField = &field;
  panel.SetActive(true);
  world.Frames(3);
  EXPECT_EQ(Asked("?name=Salt%20%26%20Pepper%20%232"), 1);
  EXPECT_EQ(Text("Title"), "Vase");
  EXPECT_EQ(Text("Price"), "2,5");
  EXPECT_THAT(Take(), ElementsAre("3"));
}

TEST_F(Cards, EachOfThoseThatShareAHandlerBuysItsOwn) {
  Build(R"({"objects": [{"name": "Till", "components": [
    {"type": "CanvasGroup"}, {"type": "Button"}, {"type": "NFTBuyApiRequest"},
    {"type": "NftPaymentUI", "choosePaymentGroup": ".", "merchantLinkGroup": ".",
     "alreadyOwnedGroup": ".", "congratsGroup": ".", "showErrorGroup": ".", "linkButton": ".",
     "imageFrameHolder": ".", "descriptionHolder": "."},
    {"type": "NftPaymentHandler", "nftBuyRequest": ".", "nftPaymentUI": "."}]}]})");
  Data("GET /api/v1/products", R"([{"id": 1, "name": "Tea"}, {"id": 2, "name": "Pot"}])");
  auto& products = Find<ProductsCollection>("List");
  // Set on the template before the products are read, so that each copy made from it has the same
  // handler.
  products.itemDescriptionTemplate->Get<NFTImageWithDescription>()->paymentHandler =
      &Find<NftPaymentHandler>("Till");
  products.GetCollection();
  world.Frames(3);
  // The pot was made last. If the shared handler kept the last item it was given, the request
  // would carry 2 instead of 1.
  Find<NFTImageWithDescription>("Tea").Buy();
  EXPECT_EQ(web.Requests().back().Form().Get("id"), "1");
}

}  // namespace
}  // namespace zevrin::commerce::collectables
