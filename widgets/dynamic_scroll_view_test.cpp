#include "core/testing.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "widgets/scroll_view_shop.h"

namespace plazio {
namespace {

using State = GameButton::State;

class TestOffer : public Component, public IShopItem {
 public:
  void SetInfo(const Common::ShopProductInfo& product) override { name_->text = product.product_name(); }

 private:
  Ref<Label> name_;
  FIELDS(TestOffer, Component, name_)
};
COMPONENT(TestOffer)

// What the server sends as extra data of a product.
constexpr auto ordinary = "", subscription = R"({"product_type":2,"order":1})", ticket = R"({"product_type":3})";

constexpr float listWidth = 660, itemWidth = listWidth / 3;

struct OfferList {  // a list of offers like those of the shop
  explicit OfferList(SceneTest& scene) : scene(scene) {
    auto& templates = scene.templates;
    templates.Add("Offer", R"(
      <Sprite.TestOffer picture="shelf" size="210 300">
        <Sprite name="pack" at="0 70" picture="pack-3"/> <Label name="name" at="0 -35" font="label"/>
        <Sprite.Button at="0 -105" picture="btn-secondary" size="180 66"> <Label at="0 3" font="num" text="79,000 ₫"/> </Sprite.Button>
      </Sprite.TestOffer>)");
    templates.Add("Ticket", R"(<Offer name="ticket" pack.picture="pack-ticket"/>)");
    templates.Add("Month", R"(<Offer name="month" picture="shelf-big" pack.picture="pack-month"/>)");
    list = scene
               .Show(R"(
      <UIScrollViewShop fitItem="3" originalItem="Offer" ticketItem="Ticket" subscriptionItem="Month">
        <Panel.Scroll name="uiScrollView" axis="Horizontal" size="660 300" clip="true">
          <Grid name="content" cell="220 300"/>
        </Panel.Scroll>
        <IconButton name="movePrevious" at="-390 0" icon.picture="i-back"/>
        <IconButton name="moveNext" at="390 0" icon.picture="i-next"/>
      </UIScrollViewShop>)")
               .Get<UIScrollViewShop>();
  }
  void Fill(std::vector<std::string> extraDataPerProduct) {
    std::vector<Common::ShopProductInfo> products(extraDataPerProduct.size());
    for (size_t i = 0; i < extraDataPerProduct.size(); ++i) {
      products[i].set_product_name("Gói " + std::to_string(i + 1));
      products[i].set_extra_data(extraDataPerProduct[i]);
    }
    list->SetData(products);
    scene.stage.Step();
  }
  // Waits until the list stops, and returns the index of its first visible item.
  float WaitForFinalIndex() {
    scene.stage.RunFor(1.5s);
    return list->uiScrollView->Position() / itemWidth;
  }
  std::string ArrowStates() {  // "-+": the left arrow is disabled, the right one enabled
    auto show = [](GameButton& arrow) { return arrow.GetState() == State::Disable ? "-" : "+"; };
    return show(*list->movePrevious) + std::string(show(*list->moveNext));
  }
  SceneTest& scene;
  Ref<UIScrollViewShop> list;
};

TEST_SCENE(EachOfferHasTheTemplateOfItsType) {
  OfferList offers(*this);
  constexpr auto withoutType = "{}", unreadable = "[";
  offers.Fill({ordinary, withoutType, ticket, subscription, unreadable, ordinary});
  std::string names;
  for (auto& item : offers.list->itemList) names += item->name + " ";
  EXPECT_EQ(names, "Offer Offer ticket month Offer Offer ");
}

TEST_SCENE(TheArrowsScrollByOneOffer) {
  OfferList offers(*this);
  auto& list = offers.list;
  offers.Fill(std::vector<std::string>(6, ordinary));
  EXPECT_EQ(offers.ArrowStates(), "-+");
  finger.TapImmediately(list->moveNext->object);
  finger.TapImmediately(list->moveNext->object);
  EXPECT_EQ(offers.ArrowStates(), "++");
  EXPECT_EQ(offers.WaitForFinalIndex(), 2) << "two quick taps did not scroll by two items";
  finger.Tap(*list->moveNext);
  EXPECT_EQ(offers.ArrowStates(), "+-");
  EXPECT_EQ(offers.WaitForFinalIndex(), 3);
}

TEST_SCENE(TheListDoesNotScrollBeyondItsLastOffers) {
  OfferList offers(*this);
  offers.Fill(std::vector<std::string>(6, ordinary));
  offers.list->ScrollToItem(9);
  EXPECT_EQ(offers.WaitForFinalIndex(), 3) << "the list of six offers went beyond its last three";
}

TEST_SCENE(AListThatBecomesShortNoLongerScrolls) {
  OfferList offers(*this);
  offers.Fill(std::vector<std::string>(6, ordinary));
  offers.Fill({ordinary, ordinary, ordinary});
  EXPECT_EQ(offers.list->itemList.size(), 3u) << "the old offers are still there";
  EXPECT_EQ(offers.ArrowStates(), "--");
  finger.Tap(*offers.list->moveNext);
  EXPECT_EQ(offers.WaitForFinalIndex(), 0);
}

TEST_SCENE(AHiddenListOfOffersIsEmpty) {
  OfferList offers(*this);
  offers.Fill({ordinary, ordinary, ordinary});
  offers.list->Hide();
  EXPECT_TRUE(offers.list->itemList.empty());
  EXPECT_FALSE(offers.list->object.IsActive());
}

TEST_SCENE(AListOfOffersStopsAtWholeItems) {
  OfferList offers(*this);
  offers.Fill({ordinary, ordinary, ticket, subscription, ordinary, ordinary});
  // A drag can end between two items. Halfway between them, the list goes to the even index.
  for (auto [draggedTo, nearest] : {std::pair{2.5f, 2.f}, {1.5f, 2.f}, {1.4f, 1.f}}) {
    offers.list->uiScrollView->SetPosition(draggedTo * itemWidth);
    offers.list->FinishDrag();
    EXPECT_EQ(offers.WaitForFinalIndex(), nearest) << draggedTo;
  }
  finger.Flick({-50, 100}, {50, 100}, 0.1s);  // returns from item 1 to item 0
  EXPECT_EQ(offers.WaitForFinalIndex(), 0);
  input.Wheel(screen.ToReal({0, 0}), {0, -1});
  EXPECT_EQ(offers.WaitForFinalIndex(), 0) << "the list stayed between two items after the mouse wheel moved it";
}

TEST_SCENE(OffersShareTheWidthOfTheirList) {
  OfferList offers(*this);
  offers.list->minItemWidth = 150;  // so four offers are visible
  offers.Fill(std::vector<std::string>(6, ordinary));
  EXPECT_EQ(offers.ArrowStates(), "-+");
  offers.list->ScrollToItem(2);
  stage.RunFor(1.5s);  // until the list stops
  EXPECT_EQ(offers.list->uiScrollView->Position(), 2 * listWidth / 4);
  EXPECT_EQ(offers.ArrowStates(), "+-") << "the right arrow is enabled although the last offer is visible";
  offers.Fill({ordinary, ordinary});
  const auto items = offers.list->Content().Children();
  EXPECT_EQ(items[1]->position.x - items[0]->position.x, listWidth / 2);
}

}  // namespace
}  // namespace plazio
