/*
 * Tests how assets named in a catalogue are fetched in bundles, and how they mix with files
 * shipped in the game. A test writes a catalogue, asks for assets, and then decides when and how
 * the provider answers; frames are stepped in between so that waiting tasks can go on. The names
 * of the bundles asked for are gathered in a string, which shows whether something was requested
 * twice or not at all. Two tests put in a provider of their own, because they need a different
 * answer for each bundle.
 */
#include <gtest/gtest.h>

#include "TestGame.h"
#include "engine/content/Assets.h"
#include "engine/content/Bundles.h"
#include "engine/content/Template.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/data/Files.h"

namespace engine {
namespace {

// Gives each test one shipped file and a provider whose answer the test controls. The same answer
// goes to whichever bundle is asked for until a test puts a new one in its place.
class BundlesTest : public TestGame {
 protected:
  BundlesTest() {
    WriteAsset("shipped.txt", "shipped");
    Bundles::ProvideBy([this](const std::string& name) -> Task<Json> {
      asked += name + " ";
      return answer;
    });
  }
  // Writes over the same file each time, so a second call stands for a newer version of one
  // catalogue.
  void ReadCatalogue(const std::string& text) {
    Files::Write(file, text);
    Bundles::ReadCatalogue(file);
  }
  Task<std::shared_ptr<const std::string>> Load(const char* path) { return Assets::LoadAsync<std::string>(path); }

  std::string asked;
  void Answer(const char* text) { answer.Set(Json::Parse(text)); }
  Completion<Json> answer;  // late, failed or never
  std::string file = Folder() + "/catalogue.json";
};

TEST_F(BundlesTest, GetsABundleOnceForAllWhoWait) {
  ReadCatalogue(R"({ "bundles": { "fair": ["fair/a.txt", "fair/b.txt"], "other": ["other.txt"] } })");
  EXPECT_TRUE(Assets::Exists("fair/a.txt"));
  // The catalogue makes the asset exist, but a load that cannot wait fails until its bundle has
  // come.
  EXPECT_THROW(Assets::Load<std::string>("fair/a.txt"), Error);
  const auto a = Load("fair/a.txt"), b = Load("fair/b.txt");
  Step(3);
  EXPECT_FALSE(a.IsDone());
  // The catalogue doesn't list shipped.txt for this bundle, so its text here must not replace the
  // shipped one.
  Answer(R"({ "fair/a.txt": "A", "fair/b.txt": "B", "shipped.txt": "smuggled in" })");
  Step();
  EXPECT_EQ(*a.Result(), "A");
  EXPECT_EQ(*b.Result(), "B");
  EXPECT_EQ(*Assets::Load<std::string>("shipped.txt"), "shipped");
  // Both assets are there, so nothing is left to wait for, and no second request shows up in the
  // names below.
  EXPECT_TRUE(Bundles::Download(Assets::Below("fair")).IsDone());
  EXPECT_EQ(asked, "fair ");
}

TEST_F(BundlesTest, TakesTheShippedCopyWhenABundleCannotBeHad) {
  ReadCatalogue(R"({ "bundles": { "news": ["shipped.txt", "new.txt"] } })");
  const auto shipped = Load("shipped.txt"), fresh = Load("new.txt");
  Log::Capture log;
  Step();
  answer.Fail("no network");
  Step();
  EXPECT_EQ(*shipped.Result(), "shipped");
  EXPECT_THROW(fresh.Result(), Error);
  EXPECT_TRUE(log.Contains("no network"));
  // A fresh answer is needed for each attempt, as the old one has already failed.
  answer = {};
  // Sound JSON, but a string instead of an object with assets, which has to count as a failure
  // too.
  answer.Set("no bundle");
  const auto again = Load("new.txt");
  Step(2);
  EXPECT_THROW(again.Result(), Error);
  answer = {};
  Answer(R"({ "new.txt": "at last" })");
  const auto last = Load("new.txt");
  Step(2);
  EXPECT_EQ(*last.Result(), "at last");
  // Three requests: a failed download is not remembered, so a later load tries again.
  EXPECT_EQ(asked, "news news news ");
}

TEST_F(BundlesTest, RefusesFaultyCataloguesWhole) {
  Log::Capture log;
  const char* const outside = R"({ "bundles": { "fine": ["x.txt"], "../../home": ["y.txt"] } })";
  // Throws here, where no sound catalogue has been read yet. The same text further down is passed
  // over without an exception, because an earlier one can go on serving.
  EXPECT_THROW(ReadCatalogue(outside), Error);
  ReadCatalogue(R"({ "bundles": { "fair": ["fair/a.txt"], "gone": ["gone.txt", "shipped.txt"] } })");
  // Drops the bundle "gone". Its gone.txt vanishes with it, while shipped.txt remains as a file of
  // the game.
  ReadCatalogue(R"({ "bundles": { "fair": ["fair/a.txt"] } })");
  EXPECT_FALSE(Assets::Exists("gone.txt"));
  EXPECT_TRUE(Assets::Exists("shipped.txt"));
  for (const char* faulty : {outside, "{", "[]"}) ReadCatalogue(faulty);  // the last sound one serves
  // Its bundle "fine" had no fault of its own, but one bad name beside it spoils the whole
  // catalogue.
  EXPECT_FALSE(Assets::Exists("x.txt"));
  Load("fair/a.txt");
  Step();
  EXPECT_EQ(asked, "fair ");
}

TEST_F(BundlesTest, TellsWhichCataloguesHaveChanged) {
  const std::string hash = Folder() + "/catalogue.hash";
  Bundles::FollowCatalogue(file, hash);
  // Neither file has been written yet, and a missing catalogue doesn't count as changed.
  EXPECT_TRUE(Bundles::ChangedCatalogues().empty());
  Files::Write(file, "{}");  // shipped without a hash
  EXPECT_EQ(Bundles::ChangedCatalogues(), std::vector{file});
  Bundles::ReadCatalogue(file);
  EXPECT_TRUE(Bundles::ChangedCatalogues().empty());
  Files::Write(hash, "1");
  EXPECT_EQ(Bundles::ChangedCatalogues(), std::vector{file});
  Log::Capture log;
  ReadCatalogue("{ cut off");
  EXPECT_EQ(Bundles::ChangedCatalogues(), std::vector{file});  // the next download may have the same hash
  ReadCatalogue("{}");
  EXPECT_TRUE(Bundles::ChangedCatalogues().empty());
}

TEST_F(BundlesTest, AFaultyAssetOfABundleDoesNotCostTheShippedOne) {
  WriteAsset("box.json", R"({ "name": "shipped" })");
  ReadCatalogue(R"({ "bundles": { "news": ["box"] } })");
  const auto box = Assets::LoadAsync<Template>("box");
  Log::Capture log;
  Step();
  Answer(R"({ "box": { "name": "new", "NoSuchComponent": {} } })");
  Step();
  EXPECT_EQ(box.Result()->Copy()->Name(), "shipped");
  // The box is both shipped and in a bundle, yet is counted once.
  EXPECT_EQ(Assets::LoadAllBelow<Template>("").size(), 1u);
}

TEST_F(BundlesTest, WhatABundleBringsCountsFromThenOn) {
  WriteAsset("box.json", R"({ "name": "shipped" })");
  ReadCatalogue(R"({ "bundles": { "news": ["box"] } })");
  // Loads anew at each call, so that it sees a replaced asset.
  const auto name = [] { return Assets::Load<Template>("box")->Prototype().Name(); };
  EXPECT_EQ(name(), "shipped");
  const Task<> download = Bundles::Download({"box"});
  Answer(R"({ "box": { "name": "new" } })");
  // No frame is stepped in between: the answer itself completes the download.
  EXPECT_TRUE(download.IsDone());
  EXPECT_EQ(name(), "new") << "in the scene that has used the old one, too";
}

TEST_F(BundlesTest, ACatalogueReadAgainLosesNothingThatIsOnItsWay) {
  const char* const catalogue = R"({ "bundles": { "fair": ["fair/a.txt", "shipped.txt"] } })";
  ReadCatalogue(catalogue);
  // Here shipped.txt is listed in the bundle, so its load waits for the better copy instead of
  // taking the shipped one.
  const auto fresh = Load("fair/a.txt"), better = Load("shipped.txt");
  Step(2);
  ReadCatalogue(catalogue);
  Answer(R"({ "fair/a.txt": "A", "shipped.txt": "better" })");
  Step(2);
  EXPECT_EQ(*fresh.Result(), "A");
  EXPECT_EQ(*better.Result(), "better");
}

// It may arrive in the middle of play, when an event's screens are open.
TEST_F(BundlesTest, ACatalogueReadAgainKeepsWhatIsThereUntilTheNewIs) {
  ReadCatalogue(R"({ "bundles": { "fair1": ["fair/a.txt"] } })");
  Load("fair/a.txt");
  Answer(R"({ "fair/a.txt": "A" })");
  Step(2);
  // Moves a.txt to a bundle of another name, which has not been fetched.
  ReadCatalogue(R"({ "bundles": { "fair2": ["fair/a.txt", "fair/b.txt"] } })");
  // A load that cannot wait still gets the old text, whereas LoadAsync below waits for the new
  // bundle.
  EXPECT_EQ(*Assets::Load<std::string>("fair/a.txt"), "A");
  answer = {};
  const auto fresh = Load("fair/a.txt"), other = Load("fair/b.txt");
  Step(2);
  EXPECT_FALSE(fresh.IsDone());
  Log::Capture log;
  // Leaves out b.txt though the catalogue promises it. That load fails without harming the one for
  // a.txt.
  Answer(R"({ "fair/a.txt": "new" })");
  Step();
  EXPECT_EQ(*fresh.Result(), "new");
  EXPECT_TRUE(other.HasFailed());
}

TEST_F(BundlesTest, AllBelowAFolderAreThoseThatAreThere) {
  WriteAsset("stages/one.json", "{}");
  // Both are merely named and never fetched, so the folder yields just the shipped one.
  ReadCatalogue(R"({ "bundles": { "new": ["stages/another", "stages/two"] } })");
  EXPECT_EQ(Assets::LoadAllBelow<Template>("stages").size(), 1u);  // a faulty asset doesn't hide the others
}

TEST_F(BundlesTest, AnAssetStaysWhileAnyCatalogueNamesIt) {
  const std::string other = Folder() + "/event.json";
  ReadCatalogue(R"({ "bundles": { "fair": ["fair/a.txt", "fair/b.txt"] } })");
  Files::Write(other, R"({ "bundles": { "event": ["fair/a.txt"] } })");
  Bundles::ReadCatalogue(other);
  Answer(R"({ "fair/a.txt": "A", "fair/b.txt": "B" })");
  Load("fair/b.txt");
  Load("fair/a.txt");
  Step(2);
  EXPECT_EQ(asked, "fair event ");  // the catalogue that was read last decides
  // The event no longer names a.txt, but the first catalogue does, so it can still be loaded.
  Files::Write(other, R"({ "bundles": {} })");
  Bundles::ReadCatalogue(other);
  const auto text = Load("fair/a.txt");
  Step(2);
  EXPECT_EQ(*text.Result(), "A");
}

TEST_F(BundlesTest, WhatAnAssetUsesComesWithIt) {
  // A coroutine, so it takes the name by value: a reference might not outlive a wait.
  Bundles::ProvideBy([](std::string name) -> Task<Json> {
    co_return Json::Parse(name == "a" ? R"({ "box": { "use": "part" } })"
                                      : R"({ "part": { "children": [{ "name": "lid" }] } })");
  });
  ReadCatalogue(R"({ "bundles": { "a": ["box"], "b": ["part"] } })");
  // The box in bundle "a" uses a part in "b". Loading the box has to fetch both before the lid can
  // appear among its children.
  const auto box = Assets::LoadAsync<Template>("box");
  Step(3);
  ASSERT_EQ(box.Result()->Prototype().Children().size(), 1u);
  EXPECT_EQ(box.Result()->Prototype().Children()[0]->Name(), "lid");
}

TEST_F(BundlesTest, ADownloadBringsAllThatIsNeededButEachOnce) {
  WriteAsset("lid.json", R"({ "children": [{ "name": "shipped" }] })");
  // The box needs part and lid, and the part needs the knob. The ring, which comes along in "b",
  // points back to the box, so following uses blindly would go in a circle.
  ReadCatalogue(R"({ "bundles": { "a": ["box"], "b": ["part", "ring"], "c": ["knob"], "d": ["lid"] } })");
  std::string order;
  const auto bring = [](std::string name) -> Task<Json> {
    co_await WaitFrames(name == "c" ? 3 : 1);
    if (name == "d") throw Error("no lid");
    co_return Json::Parse(name == "a"   ? R"({ "box": { "children": [{ "use": "part" }, { "use": "lid" }] } })"
                          : name == "b" ? R"({ "part": { "use": "knob" }, "ring": { "use": "box" } })"
                                        : R"({ "knob": { "name": "ring" } })");
  };
  // Notes the name when the bundle is asked for, not when it arrives, so the order is that of the
  // requests.
  Bundles::ProvideBy([&](const std::string& name) {
    order += name;
    return bring(name);
  });
  Log::Capture log;
  const Task<> download = Bundles::Download({"box"});
  Step(8);
  EXPECT_TRUE(download.HasFailed());  // a part of the download is out of date
  // "a" reveals the need for "b" and "d", and "b" then that for "c". The failure of "d" doesn't
  // keep "c" from being fetched, and nothing is asked for twice.
  EXPECT_EQ(order, "abdc");
  const auto box = Assets::LoadAsync<Template>("box");  // the box loads without that part
  Step(8);
  EXPECT_EQ(box.Result()->Prototype().Children().size(), 2u);
  EXPECT_TRUE(log.Contains("no lid"));
}

TEST_F(BundlesTest, AFaultyAssetOfABundleIsLeftOutOfAFolder) {
  WriteAsset("stages/one.json", "{}");
  ReadCatalogue(R"({ "bundles": { "new": ["stages/two", "stages/three", "stages/four"] } })");
  // Naming one asset brings its whole bundle, so the other two arrive as well.
  Bundles::Download({"stages/two"});
  Answer(R"({ "stages/two": { "NoSuchComponent": {} }, "stages/three": { "kind": "NoSuchKind" }, "stages/four": {} })");
  Log::Capture log;
  // The shipped one and four: an unknown component rules out two, an unknown kind three.
  EXPECT_EQ(Assets::LoadAllBelow<Template>("stages").size(), 2u);
  EXPECT_TRUE(log.Contains("stages/two") && log.Contains("stages/three"));
  WriteAsset("stages/five.json", "{");  // a fault in a built-in file is an error
  EXPECT_THROW(Assets::LoadAllBelow<Template>("stages"), Error);
}

}  // namespace
}  // namespace engine
