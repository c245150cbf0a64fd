#include "base/content/AddressableCatalogFixer.h"
#include "base/content/AddressableService.h"
#include "base/content/CustomResourceManager.h"
#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "partners/BrennetAssetsService.h"
#include "partners/PartnersTest.h"

using namespace engine;
using namespace orvell;

namespace {

class BrennetAssetsServiceTest : public PartnersTest {
 protected:
  static BrennetAssetsService& Service() { return Get<BrennetAssetsService>(); }
  void Host(const std::string& name, const std::string& bytes) { Files::Write(HostedPath(name), bytes); }
  std::string HostedPath(const std::string& name) const { return Folder() + "/Brennet/hosted/" + name; }
  static void Begin() {
    Service().Init();
    Login();
  }
  static std::optional<std::string> Downloaded(const std::string& name) {
    return Files::Read(AddressableService::CatalogLocation() + "/" + name);
  }
};

TEST_F(BrennetAssetsServiceTest, DownloadsWhatIsHosted) {
  Host("a", "first");
  Host("b", "second");
  EXPECT_EQ(ResultOf(Service().Load({"a"}, nullptr)).missing, std::vector<std::string>{"a"});
  Begin();
  EXPECT_EQ(Service().GetNames(), (std::vector<std::string>{"a", "b"}));
  EXPECT_EQ(Service().GetMetaData().Get("b").Size, 6);

  std::vector<double> progress;
  const BrennetDownload both = ResultOf(Service().Load(
      {"b", "a"}, [&progress](double loaded, double total) { progress.push_back(loaded / total * 11); }));
  EXPECT_TRUE(both.hasSucceeded);
  EXPECT_EQ(both.files.begin()->first, "b");
  EXPECT_EQ(Files::Read(both.files.Get("a")), "first");
  EXPECT_EQ(progress, (std::vector<double>{6, 11}));

  const BrennetDownload some = ResultOf(Service().Load({"../account.json", "a", "none"}, nullptr));
  EXPECT_FALSE(some.hasSucceeded);
  EXPECT_EQ(some.missing, (std::vector<std::string>{"../account.json", "none"}));
  EXPECT_TRUE(some.files.Has("a"));
  EXPECT_EQ(Service().GetPath("../account.json"), "");
}

TEST_F(BrennetAssetsServiceTest, AFileThatComesDamagedLeavesTheOldOne) {
  Host("a", "old");
  Begin();
  EXPECT_TRUE(ResultOf(Service().LoadAll(nullptr)).hasSucceeded);
  for (const char* damaged : {"ne", "wen"}) {  // one file is cut off, the other is only as long as it should be
    Host("a", "new");
    AnswerNext("Assets.Load", {.after = 1});
    const Task<BrennetDownload> load = Service().Load({"a"}, nullptr);
    Host("a", damaged);
    StepSeconds(1.1);
    EXPECT_EQ(load.Result().missing, std::vector<std::string>{"a"}) << damaged;
    EXPECT_EQ(Downloaded("a"), "old");
  }
}

TEST_F(BrennetAssetsServiceTest, KeepsTheLastListAndTriesAgain) {
  Host("a", "bytes");
  Begin();
  StartAgain();
  EXPECT_EQ(Service().GetNames(), std::vector<std::string>{"a"});
  Host("b", "bytes");
  AnswerNext("Assets.LoadMetadata", {.error = -100});
  Begin();
  EXPECT_FALSE(Service().IsMetaDataFetched());
  EXPECT_EQ(Service().GetNames().size(), 1);
  StepSeconds(1.1);
  EXPECT_TRUE(Service().IsMetaDataFetched());
  EXPECT_EQ(Service().GetNames().size(), 2);

  StartAgain();
  Preferences::SetText("BrennetAssets.Cache.save", "{ damaged");
  Log::Capture log;
  EXPECT_TRUE(Service().GetNames().empty());
}

TEST_F(BrennetAssetsServiceTest, ANewVersionRemovesOldDownloadsAndNothingElse) {
  Host("a", "bytes");
  Host("b", "bytes");
  Host(AddressableService::CATALOG, "{}");
  Host(AddressableService::CATALOG_HASH, "1");
  Begin();
  ResultOf(Service().LoadAll(nullptr));
  Files::Write(AddressableService::CatalogLocation() + "/" + AddressableService::CATALOG_HASH, "shipped");
  Files::Write(AddressableService::CatalogLocation() + "/own", "shipped");
  for (const std::string& name : {std::string("a"), AddressableService::CATALOG, AddressableService::CATALOG_HASH}) {
    Files::Delete(HostedPath(name));
  }
  for (const char* version : {"", "0.0.1"}) {
    StartAgain();
    if (*version) Preferences::SetText("brennet_asset_service_cached_catalog_version", version);
    Begin();
    EXPECT_EQ(Downloaded("a").has_value(), !*version);
  }
  for (const std::string& kept :
       {std::string("b"), std::string("own"), AddressableService::CATALOG, AddressableService::CATALOG_HASH}) {
    EXPECT_TRUE(Downloaded(kept)) << kept;
  }
}

TEST_F(BrennetAssetsServiceTest, BringsContentThatDidNotShip) {
  WriteAsset("a.txt", "A");
  Host(AddressableService::CATALOG, R"({ "bundles": { "fair": ["fair/b.txt"] } })");
  Host(AddressableService::CATALOG_HASH, "1");
  Host("fair", R"({ "fair/b.txt": "B" })");
  AddressableServiceInstaller{{.useRemoteCatalog = true}}.InstallBindings();
  Begin();
  Step(10);
  const auto text = CustomResourceManager::LoadAssetAsync<std::string>("fair/b.txt");
  Step(10);
  EXPECT_EQ(*text.Result(), "B");
}

}  // namespace
