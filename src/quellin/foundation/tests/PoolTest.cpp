#include "quellin/foundation/Pool.h"

#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "quellin/foundation/Buffer.h"
#include "quellin/foundation/CacheList.h"
#include "quellin/foundation/RentShared.h"

namespace quellin {
namespace {

using testing::ElementsAre;

struct Base {
  virtual ~Base() = default;
};

struct Padding {
  virtual ~Padding() = default;
  int value = 0;
};

struct Item : Padding, Base {
  static inline int made = 0;
  Item() { ++made; }
  std::string text;
  void ResetState() { text.clear(); }
};

struct PoolTest : testing::Test {
  PoolTest() { Item::made = 0; }
};

TEST_F(PoolTest, MakesObjectsOnlyWhenNoneIsIdle) {
  const auto pool = Pool<Item>::Builder().Prefill(2).Build();
  EXPECT_EQ(Item::made, 2);
  auto a = pool.Rent(), b = pool.Rent(), c = pool.Rent();
  EXPECT_EQ(Item::made, 3);
  auto* const first = a.get();
  auto* const last = b.get();
  a.reset();
  b.reset();
  EXPECT_EQ(pool.Rent().get(), last) << "the one given back last comes first";
  b = pool.Rent();
  EXPECT_EQ(pool.Rent().get(), first);
  EXPECT_EQ(Item::made, 3);
}

TEST_F(PoolTest, ObjectsMayOutliveItAndTravelAsTheirBaseClass) {
  Rented<Base> item;
  {
    const auto pool = Pool<Item>::Builder().Prefill(1).WithReusables().Build();
    for (int turn = 0; turn < 2; ++turn) {
      auto rented = pool.Rent();
      EXPECT_EQ(rented->text, "");
      rented->text = "used";
      item = std::move(rented);
      if (turn == 0) item.reset();
    }
    EXPECT_EQ(Item::made, 1);
  }
  EXPECT_EQ(dynamic_cast<Item&>(*item).text, "used");
}

TEST_F(PoolTest, ActionsRunBehindModulesAndMayRefuseAnObject) {
  std::vector<std::string> steps;
  auto builder = Pool<Item>::Builder();
  const auto pool = builder.Prefill(0)
                        .WithRentAction([&](Item&) { steps.push_back("rent action"); })
                        .WithReturnAction([&](Item&) { steps.push_back("return action"); })
                        .WithShouldRestore([](const Item& item) { return item.text != "spoilt"; })
                        .WithModule({.onRent = [&](Item&) { steps.push_back("rent module"); }})
                        .Build();
  pool.Rent();
  pool.Rent()->text = "spoilt";
  EXPECT_EQ(Item::made, 1);
  EXPECT_THAT(steps, ElementsAre("rent module", "rent action", "return action", "rent module",
                                 "rent action"));
  pool.Rent();
  EXPECT_EQ(Item::made, 2);
  EXPECT_THROW(builder.Build(), std::logic_error);
}

TEST_F(PoolTest, AnObjectWhoseReturnFailsIsDropped) {
  const engine::CaughtLines lines;
  const auto pool = Pool<Item>::Builder()
                        .Prefill(0)
                        .WithReturnAction([](Item&) { throw std::runtime_error("stuck"); })
                        .Build();
  pool.Rent();
  pool.Rent();
  EXPECT_EQ(Item::made, 2);
  EXPECT_EQ(lines.Texts().size(), 2u);
}

TEST_F(PoolTest, AGuardRefusesWhatIsGivenBackTwice) {
  const engine::CaughtLines lines;
  const auto pool = Pool<Item>::Builder().Prefill(0).WithModule(GuardModule<Item>(true)).Build();
  auto first = pool.Rent();
  const GiveBack giveBack = first.get_deleter();
  giveBack(first.release());
  giveBack(nullptr);
  EXPECT_THAT(lines.Texts(), ElementsAre(testing::HasSubstr(
                                 "Pooled object of type Item was returned without being rented")));
  first = pool.Rent();
  const auto second = pool.Rent();
  EXPECT_NE(first, second) << "it lies in the pool once only";
  EXPECT_EQ(Item::made, 2);
}

TEST_F(PoolTest, ListsComeEmptyWithTheirCapacity) {
  const ListPool<int> pool(32, 1);
  auto list = pool.Rent();
  EXPECT_GE(list->capacity(), 32u);
  list->assign(100, 1);
  list.reset();
  list = pool.Rent();
  EXPECT_TRUE(list->empty());
  EXPECT_GE(list->capacity(), 100u);
}

TEST(CacheList, IsEmptyAfterEachUseAndKeepsItsMemory) {
  CacheList<std::string> list;
  const auto fill = [&](std::size_t count) {
    const auto use = list.Use();
    list.resize(count);
    if (count > 3) throw std::length_error("too many");
  };
  fill(3);
  EXPECT_TRUE(list.empty());
  EXPECT_THROW(fill(4), std::length_error);
  EXPECT_TRUE(list.empty());
  EXPECT_GE(list.capacity(), 4u);
}

TEST(Buffer, GrowsForWhatItTakesAndNeverShrinks) {
  Buffer<int> buffer(4);
  EXPECT_TRUE(buffer.AsSpan().empty());
  buffer.Accomodate(std::vector(10, 7));
  EXPECT_EQ(buffer.Capacity(), 10u);
  buffer.Accomodate(std::vector{1, 2, 3});
  EXPECT_THAT(buffer.AsSpan(), ElementsAre(1, 2, 3));
  EXPECT_EQ(buffer.Capacity(), 10u);
  buffer.length = 11;
  EXPECT_THROW(buffer.AsSpan(), std::out_of_range);
}

TEST(RentShared, TheLastHolderGivesTheObjectBack) {
  auto first = RentShared<Item>();
  first->text = "a text that is too long to be kept inside of the string itself";
  const auto* const address = first.get();
  std::shared_ptr<Base> second = first;
  first.reset();
  EXPECT_NE(RentShared<Item>().get(), address) << "somebody still holds it";
  std::weak_ptr<Base> observer = second;
  const int made = Item::made;
  second.reset();
  EXPECT_TRUE(observer.expired());
  EXPECT_NE(RentShared<Item>().get(), address) << "the observer must not see another object";
  observer.reset();
  first = RentShared<Item>();
  EXPECT_EQ(first.get(), address);
  EXPECT_EQ(first->text, "");
  EXPECT_GT(first->text.capacity(), 50u);
  EXPECT_EQ(Item::made, made);
}

TEST(Pool, AModuleThatIsAddedLaterRunsLast) {
  auto pool = Pool<int>::Builder().WithRentAction([](int& number) { number = 3; }).Build();
  pool.AddModule({.onRent = [](int& number) { number *= 2; }});
  EXPECT_EQ(*pool.Rent(), 6);
}

}  // namespace
}  // namespace quellin
