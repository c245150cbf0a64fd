#include <gtest/gtest.h>

#include "engine/content/Assets.h"
#include "engine/core/Scene.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Date.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace engine {
namespace {

ENUM(Shape, ROUND, SQUARE = 4, FLAT, ALSO_FLAT = FLAT);

struct Inner {
  int amount = 7;
  std::shared_ptr<Inner> next;
  RECORD(Inner, amount, next)
};

struct Animal {
  virtual ~Animal() = default;
  std::string name;
  RECORD(Animal, name)
};
struct Cat : Animal {
  int lives = 9;
  RECORD_OF(Cat, Animal, lives)
};
struct Dog : Animal {
  RECORD_OF(Dog, Animal)
};
RECORD_KIND(Animal, Cat);
RECORD_KIND(Animal, Dog);

class Everything {
 public:
  bool flag = false;
  int32_t whole = 0;
  int64_t large = 0;
  float single = 0;
  double number = 0;
  std::string text;
  std::optional<std::string> maybe;
  Shape shape = Shape::ROUND;
  Vec3 place{0};
  Color color;
  std::array<int, 3> three{};
  List<Inner> list;
  List<bool> grid;
  Set<std::string> names;
  Map<std::string, float> byText;
  Map<Shape, Inner> byShape;
  Map<int, List<int>> byNumber;
  List<std::shared_ptr<Animal>> zoo;
  int renamed = 0, hidden = 1;
  void SetTwice(int value) { twice = value * 2; }
  int GetTwice() const { return twice / 2; }

 private:
  int secret = 0, twice = 0;
  RECORD(Everything, flag, whole, large, single, number, text, maybe, shape, place, color, three, list, grid, names,
         byText, byShape, byNumber, zoo, (renamed, Key("new_name"), AlsoKey("old_name")), (hidden, NotStored()), secret,
         (twice, Through<&Everything::SetTwice, &Everything::GetTwice>()))
};

template <class T>
T Parsed(std::string_view text) {
  T value;
  ReadJson(Json::Parse(text), value);
  return value;
}

template <class T>
std::string Written(const T& value) {
  Json json;
  WriteJson(value, json);
  return json.ToText();
}

TEST(Record, ReadsBackWhatItWrote) {
  const std::string text =
      R"({"flag":true,"whole":-5,"large":9007199254740993,"single":0.1,"number":0.1,"text":"a \"b\"\n","maybe":"",)"
      R"("shape":"FLAT","place":[1.0,2.0,3.5],"color":[1.0,0.5,0.0,1.0],"three":[1,2,3],)"
      R"("list":[{"amount":1,"next":{"amount":2,"next":null}}],"grid":[true,false],"names":["b","a"],)"
      R"("byText":{"z":1.5,"a":2.0},"byShape":{"SQUARE":{"amount":3,"next":null}},"byNumber":{"-1":[4],"0":null},)"
      R"("zoo":[{"$kind":"Dog","name":"Rex"},null,{"$kind":"Cat","name":"Tom","lives":3}],)"
      R"("new_name":8,"secret":6,"twice":21})";
  const auto record = Parsed<Everything>(text);
  EXPECT_EQ(Written(record), text);
  EXPECT_EQ(record.hidden, 1);
  EXPECT_EQ(record.single, 0.1f);
  EXPECT_EQ(dynamic_cast<const Cat&>(*record.zoo[2]).lives, 3);
}

struct Wishes {
  std::string text;
  std::optional<std::string> maybe;
  std::shared_ptr<Inner> one;
  List<int> list;
  Set<std::string> names;
  Map<std::string, float> byText;
  DateTime date;
  RECORD(Wishes, text, maybe, one, list, names, byText, date)
};

TEST(Record, NullEmptiesWhatWasThere) {
  Json text = Json::Parse(R"({"text":"a","maybe":"b","one":{},"list":[1],"names":["c"],"byText":{"d":1},)"
                          R"("date":"2026-12-25T10:00:00Z"})");
  auto wishes = Parsed<Wishes>(text.ToText());
  for (auto& [key, value] : text.AsObject()) {
    EXPECT_NE(Written(wishes), Written(Wishes()));
    value = nullptr;
    ReadJson(text, wishes);
  }
  EXPECT_EQ(Written(wishes), Written(Wishes()));
}

TEST(Record, MatchesKeysAsStoredTextsNeedIt) {
  const auto record = Parsed<Everything>(
      R"({"WHOLE":1,"unknown":{"x":[]},"whole":2,"whole":3,"OLD_name":5,"shape":"4","text":12,"number":"2.5"})");
  EXPECT_EQ(record.whole, 3);  // the last of equal keys counts
  EXPECT_EQ(record.renamed, 5);
  EXPECT_EQ(record.shape, Shape::SQUARE);
  EXPECT_EQ(record.text, "12");
  EXPECT_EQ(record.number, 2.5);
  EXPECT_FALSE(record.maybe);
  EXPECT_FALSE(record.list);
  EXPECT_EQ(Parsed<Inner>("{}").amount, 7);  // a missing key keeps the constructor's value
}

// An unknown name is a fault in built-in files, but in a save it comes from another version.
TEST(Record, AFileOfOursMayNameOnlyWhatIsRead) {
  const AssetReading reading;
  const auto record = Parsed<Everything>(R"({"hidden":2,"list":[{"amuont":3}],"whole":4,"$note":5})");
  EXPECT_EQ(record.hidden, 1);
  EXPECT_EQ(record.whole, 4);
  EXPECT_EQ(reading.faults, (std::vector<std::string>{"hidden: a Everything has no such field",
                                                      "list[0].amuont: a Inner has no such field"}));
}

TEST(Record, KeepsAChoiceThatHasNoName) {
  Everything newer;
  newer.shape = static_cast<Shape>(9);
  EXPECT_EQ(Parsed<Everything>(Written(newer)).shape, newer.shape);
}

TEST(Record, NamesThePlaceOfAFault) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"list":[{},{"amount":"x"}]})", "list[1].amount: 'x' is no whole number"},
      {R"({"shape":"OVAL"})", "shape: 'OVAL' is no Shape"},
      {R"({"byShape":{"FLAT":{"amount":[]}}})", "byShape.FLAT.amount: expected a whole number, found a list"},
      {R"({"three":[1,2,3,4]})", "three: more than 3 values"},
      {R"({"whole":3000000000})", "whole: 3000000000 is too large"},
      {R"({"zoo":[{"$kind":"Fish"}]})", "zoo[0]: 'Fish' is no kind of record here"},
  };
  for (const auto& [text, fault] : cases) {
    try {
      Parsed<Everything>(text);
      ADD_FAILURE() << text;
    } catch (const JsonError& e) {
      EXPECT_STREQ(e.what(), fault);
    }
  }
  EXPECT_THROW(Json::Parse("{\"a\": 1"), JsonError);
  EXPECT_THROW(Json::Parse(std::string(70, '[') + std::string(70, ']')), JsonError);
}

TEST(Record, LeavesOutARecordThatMeetsItself) {
  auto inner = std::make_shared<Inner>();
  inner->next = inner;
  EXPECT_EQ(Written(inner), R"({"amount":7,"next":null})");
  inner->next = nullptr;
}

// A list has its places from the start, a map grows: what is written there already moves.
TEST(Record, ReadsOneRecordFromSeveralPlacesAsOne) {
  const auto outer = std::make_shared<Inner>(), inner = std::make_shared<Inner>(), other = std::make_shared<Inner>();
  outer->next = inner;
  const std::string one = R"({"amount":7,"next":null,"$same":1})",
                    two = R"({"amount":7,"next":)" + one + R"(,"$same":2})", alone = R"({"amount":7,"next":null})";
  using Inners = List<std::shared_ptr<Inner>>;
  const Inners list = {outer, other, outer, inner};
  const std::string text = Written(list);
  EXPECT_EQ(text, "[" + two + "," + alone + "," + two + "," + one + "]");
  const Inners read = Parsed<Inners>(text);
  EXPECT_EQ(read[0], read[2]);
  EXPECT_EQ(read[0]->next, read[3]);
  EXPECT_NE(read[1], read[3]);
  const Map<int, std::shared_ptr<Inner>> map = {{0, outer}, {1, other}, {2, outer}, {3, inner}};
  EXPECT_EQ(Written(map), R"({"0":)" + two + R"(,"1":)" + alone + R"(,"2":)" + two + R"(,"3":)" + one + "}");
}

struct Team {
  Map<int, std::shared_ptr<Inner>> all;
  std::string name;
  RECORD(Team, all, name)
};

TEST(Record, WritesEachFieldOnceHoweverOftenARecordIsMet) {
  const auto one = std::make_shared<Inner>();
  const std::string first = R"({"amount":7,"next":null,"$same":1})";
  EXPECT_EQ(Written(Team{{{1, one}, {2, one}, {3, one}}, "a"}),
            R"({"all":{"1":)" + first + R"(,"2":)" + first + R"(,"3":)" + first + R"(},"name":"a"})");
}

TEST(Record, CopiesDeeplyButKeepsSharedRecords) {
  Everything from, to;
  from.list = {Inner{1, std::make_shared<Inner>()}};
  from.byNumber = {{1, {5}}};
  CopyValue(from, to);
  to.list[0].amount = 2;
  to.byNumber[1].Add(6);
  EXPECT_EQ(from.list[0].amount, 1);
  EXPECT_EQ(from.byNumber[1].Count(), 1);
  EXPECT_EQ(from.list[0].next, to.list[0].next);
  EXPECT_FALSE(to.zoo);
}

struct Wired : Component {
  Ref<SceneObject> target;
  List<Ref<Wired>> friends;
  int number = 1;
  RECORD(Wired, target, friends, number)
};

TEST(Record, CopiesOfATreePointIntoTheCopy) {
  SceneObject* top = SceneObject::Make("top");
  SceneObject* below = SceneObject::Make("below", top);
  SceneObject* elsewhere = SceneObject::Make("elsewhere");
  auto* wired = top->Add<Wired>();
  wired->target = elsewhere;
  wired->friends = {below->Add<Wired>()};
  wired->number = 5;
  auto* copy = top->Copy()->Get<Wired>();
  EXPECT_EQ(copy->number, 5);
  EXPECT_EQ(copy->target, elsewhere);
  EXPECT_EQ(&copy->friends[0]->Object(), copy->Object().Child(0));
  Scene::UnloadAll();
}

struct Namesake {
  List<Inner> list;
  int text = 7, whole = 0, own = 8;
  RECORD(Namesake, list, text, whole, own)
};

TEST(Record, CopiesByNameWhatHasTheSameType) {
  Everything from;
  from.whole = 5;
  from.text = "no number";
  from.list = List<Inner>::New(2);
  Namesake to;
  RecordOf<Everything>().CopyByName(&from, RecordOf<Namesake>(), &to);
  EXPECT_EQ(to.whole, 5);
  EXPECT_EQ(to.text, 7);
  EXPECT_EQ(to.own, 8);
  EXPECT_EQ(to.list.Count(), 2);
  EXPECT_FALSE(to.list.IsSame(from.list));
}

// A mix-in before the record's own fields, and no virtual function in it: the offsets of the two classes differ.
struct Plain {
  int a = 1;
};
struct Poly : Plain {
  virtual ~Poly() = default;
  int b = 3;
  RECORD(Poly, a, b)
};

// A RECORD of these would hide the fields of Animal.
static_assert(InheritsRecord<Cat> && InheritsRecord<Dog> && !InheritsRecord<Animal> && !InheritsRecord<Poly>);

TEST(Record, ListsInheritedFields) {
  Poly poly;
  EXPECT_EQ(Written(poly), R"({"a":1,"b":3})");
  ReadJson(Json::Parse(R"({"a":4})"), poly);
  EXPECT_EQ(poly.a, 4);
}

struct Tree {
  int size = 0;
  List<Tree> kids;
  Map<int, Tree> byNumber;
  RECORD(Tree, size, kids, byNumber)
};

TEST(Record, LeavesOutAListOrMapThatMeetsItself) {
  Tree tree;
  tree.kids = List<Tree>::New(1);
  tree.kids[0].kids = tree.kids;
  tree.byNumber = Map<int, Tree>::New();
  tree.byNumber[1].byNumber = tree.byNumber;
  EXPECT_EQ(Written(tree), R"({"size":0,"kids":[{"size":0,"kids":null,"byNumber":null}],)"
                           R"("byNumber":{"1":{"size":0,"kids":null,"byNumber":null}}})");
  tree.kids[0].kids = nullptr;
  tree.byNumber[1].byNumber = nullptr;
}

struct Pair {
  std::shared_ptr<Inner> left, right;
  std::shared_ptr<Cat> first;
  List<std::shared_ptr<Animal>> zoo;
  std::shared_ptr<Dog> last;
  RECORD(Pair, left, right, first, zoo, last)
};

TEST(Record, OneRecordInTwoPlacesIsReadAsOne) {
  Pair pair;
  pair.left = pair.right = std::make_shared<Inner>();
  pair.zoo = {std::make_shared<Cat>(), std::make_shared<Dog>()};
  pair.zoo.Add(pair.zoo[0]);
  pair.first = std::static_pointer_cast<Cat>(pair.zoo[0]);
  pair.last = std::static_pointer_cast<Dog>(pair.zoo[1]);
  auto read = Parsed<Pair>(Written(pair));
  EXPECT_EQ(read.left, read.right);
  EXPECT_EQ(read.left->amount, 7);
  EXPECT_EQ(read.zoo[0], read.zoo[2]);
  EXPECT_NE(read.zoo[0], read.zoo[1]);
  EXPECT_EQ(read.first, read.zoo[0]);
  EXPECT_EQ(read.last, read.zoo[1]);
  EXPECT_NE(read.left, Parsed<Pair>(Written(pair)).left);
  pair.right = std::make_shared<Inner>();
  read = Parsed<Pair>(Written(pair));
  EXPECT_NE(read.left, read.right);
}

TEST(Record, StaysAsItWasWhenReadingFails) {
  Everything record;
  record.whole = 1;
  record.list = List<Inner>::New(1);
  const List<Inner> list = record.list;
  EXPECT_THROW(ReadJson(Json::Parse(R"({"whole":7,"list":[{"amount":3}],"single":"x"})"), record), JsonError);
  EXPECT_EQ(record.whole, 1);
  EXPECT_TRUE(record.list.IsSame(list));
  EXPECT_EQ(list[0].amount, 7);

  List<int> places{1, 2};
  Map<int, int> prices{{1, 10}};
  EXPECT_THROW(ReadJson(Json::Parse(R"([3,"x"])"), places), JsonError);
  EXPECT_THROW(ReadJson(Json::Parse(R"({"4294967297":5})"), prices), JsonError);  // a key beyond int is refused
  EXPECT_EQ(places.Count(), 2);
  EXPECT_EQ(prices.Get(1), 10);
}

TEST(Record, ALaterValueReplacesAnEarlierOne) {
  const auto record = Parsed<Everything>(
      R"({"byShape":{"FLAT":{"amount":1},"flat":{}},"byNumber":{"1":[1],"01":[2]},"new_name":5,"old_name":4})");
  EXPECT_EQ(record.byShape.At(Shape::FLAT).amount, 7);
  EXPECT_EQ(record.byNumber.At(1)[0], 2);
  EXPECT_EQ(record.renamed, 5);
}

struct Nest {
  std::array<List<int>, 2> lists;
  std::optional<List<int>> maybe;
  std::optional<Inner> inner;
  RECORD(Nest, lists, maybe, inner)
};

TEST(Record, CopiesWhatArraysAndOptionalsHold) {
  Nest from, to;
  from.lists[1] = {1};
  from.maybe = {2};
  CopyValue(from, to);
  to.lists[1].Add(2);
  to.maybe->Add(3);
  EXPECT_EQ(from.lists[1].Count(), 1);
  EXPECT_EQ(from.maybe->Count(), 1);
  EXPECT_FALSE(to.inner);

  const List<Nest> list = {from};
  list.Copy()[0].lists[1].Add(2);
  const Map<int, List<int>> map = {{1, {1}}};
  map.Copy().At(1).Add(2);
  EXPECT_EQ(from.lists[1].Count(), 1);
  EXPECT_EQ(map.At(1).Count(), 1);
}

struct Post {
  Ref<SceneObject> guard;
  RECORD(Post, guard)
};
struct Squad : Component {
  std::array<Post, 2> posts;
  std::optional<Post> last;
  std::shared_ptr<Inner> plan, samePlan, shown;
  std::shared_ptr<const Inner> asset;
  List<std::shared_ptr<Animal>> animals;
  RECORD(Squad, posts, last, plan, samePlan, (shown, NotStored()), asset, animals)
};

TEST(Record, CopiesOfATreeShareNothingThatCanChange) {
  SceneObject* top = SceneObject::Make("top");
  auto* squad = top->Add<Squad>();
  squad->posts[1].guard = SceneObject::Make("below", top);
  squad->last = squad->posts[1];
  squad->plan = squad->samePlan = std::make_shared<Inner>();
  squad->plan->amount = 3;
  squad->asset = squad->shown = squad->plan;
  squad->animals = {std::make_shared<Cat>()};
  auto* copy = top->Copy()->Get<Squad>();
  EXPECT_EQ(copy->posts[1].guard, copy->Object().Child(0));
  EXPECT_EQ(copy->last->guard, copy->Object().Child(0));
  EXPECT_NE(copy->plan, squad->plan);
  EXPECT_EQ(copy->plan, copy->samePlan);
  EXPECT_EQ(copy->plan->amount, 3);
  EXPECT_EQ(copy->asset, squad->asset);
  EXPECT_EQ(copy->shown, squad->shown);
  EXPECT_NE(copy->animals[0], squad->animals[0]);
  EXPECT_TRUE(dynamic_cast<Cat*>(copy->animals[0].get()));
  Scene::UnloadAll();
}

}  // namespace
}  // namespace engine
