/*
 * Replays a start that has a paid but unconfirmed purchase to hand over, and copies the save
 * folder right before a file in it is replaced. Going on from such a copy must leave the player
 * with the same possessions as the start that ran through. The program's own rename() calls the
 * hook that makes the copies; the fixture prepares the player, keeps and restores the copies and
 * reads what he owns. The hook may be set only around the start that is watched.
 */
#include <dlfcn.h>

#include <filesystem>
#include <mutex>

#include "engine/data/ToJson.h"
#include "menu/pass/BattlePassManager.h"
#include "partners/BrennetBillingService.h"
#include "partners/brennet/Billing.h"
#include "player/Records.h"
#include "player/events/Fair.h"
#include "player/offers/OffersData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/PiggyBankData.h"
#include "player/progress/StageProgressData.h"
#include "ui/buying/StoreGame.h"

static std::function<void()> beforeWrite;  // called before a new file takes the place of the old one

// The program's definition is found before the C library's, so replacements of files pass through
// here. RTLD_NEXT then finds the usual one, where a plain call would come back to this function.
extern "C" int rename(const char* from, const char* to) noexcept {
  static const auto usual = reinterpret_cast<decltype(&rename)>(dlsym(RTLD_NEXT, "rename"));
  static std::mutex oneAtATime;  // some are written beside the game
  // Held during the copy too, so that no other rename passing through here changes the folder
  // meanwhile.
  const std::lock_guard lock(oneAtATime);
  if (beforeWrite && !std::string_view(to).ends_with(".previous")) beforeWrite();
  return usual(from, to);
}

namespace {

namespace fs = std::filesystem;

// All that services/store sells for money. Its buyer's program was killed as he had just paid.
class EveryProductTest : public StoreGame {
 protected:
  EveryProductTest() {
    FairCalendar::KeepAll();
    Saved<StageProgressData>().UnlockAllStages();
    Saved<PiggyBankData>().SetGemsToMilestone();
    SaveLoadManager::SaveAllDirty();
  }
  ~EveryProductTest() override {
    // The hook refers to locals of the test's body and must not outlive them, even if that body
    // ends early.
    beforeWrite = nullptr;
    fs::remove_all(States());
  }

  // What its screen tells the store with the payment.
  static std::string DetailsOf(const std::string& product) {
    for (const auto& offer : Saved<OffersData>().GetOffers()) {
      if (offer->Settings().IapID == product) return offer->Settings().OfferID;
    }
    const std::pair<const char*, const char*> kinds[] = {{"market_", "market 7 12"},
                                                         {"steps_trail", "steps 1 0 2 12"},
                                                         {"steps_mine", "steps 2 0 2 12"},
                                                         {"golden_spin", "golden spin"},
                                                         {"piggy_bank", "piggy bank 450"},
                                                         {"pack_revive", OfferData::kRevive},
                                                         {"battle_pass", BattlePassManager::kMagicPass}};
    for (const auto& [beginning, details] : kinds) {
      if (product.starts_with(beginning)) return details;
    }
    return "";
  }

  // Beside the save folder, not inside it, or the recursive copy would meet its own target.
  fs::path States() const { return Folder() + "-states"; }
  // The copy replaces no file and throws if one is there already, so a numbered state has to be
  // removed before its number is used again.
  void Keep(const std::string& name) const { fs::copy(Folder(), States() / name, fs::copy_options::recursive); }
  // Starts with the files as they were then.
  engine::Json StartFrom(const std::string& name) {
    for (const auto& each : fs::directory_iterator(Folder())) fs::remove_all(each);
    fs::copy(States() / name, Folder(), fs::copy_options::recursive);
    return StartOnceMore();
  }
  engine::Json StartOnceMore() {
    KillAndStartAgain();
    OpenStore();
    StepSeconds(4, 0.1);  // preferences are written after three
    engine::Json owned = AllOwned();
    // The runs that are compared may have had different numbers of starts.
    owned.Find("TrackingEventData")->Remove("sessionCount");
    return owned;
  }
};

TEST_F(EveryProductTest, ComesOnceWhereverTheNextStartIsKilled) {
  fs::create_directories(States());
  Keep("before");
  const engine::Json before = StartFrom("before");
  int sold = 0;
  for (const auto& product : orvell::BrennetBillingService::Shipped()) {
    const std::string& id = product->GetId();
    if (product->GetPrice() == 0 || id.starts_with("single_")) continue;  // nobody pays for these
    SCOPED_TRACE(id);
    StartFrom("before");
    Grant(fmt::format(R"({{ "unconfirmed": {{ "a": {{ "product": "{}", "details": "{}" }} }} }})", id, DetailsOf(id))
              .c_str());
    int kills = 0;
    // Copy 0 has the files before the first replacement, copy 1 those between the first and the
    // second.
    beforeWrite = [&] { Keep(std::to_string(kills++)); };
    StartOnceMore();
    beforeWrite = nullptr;
    EXPECT_TRUE(brennet::Billing::GetUnconfirmed().IsEmpty());
    EXPECT_GT(kills, 2);
    // The measure for the killed ones: here too one more start follows the one that handed the
    // product over.
    const engine::Json paid = StartOnceMore();
    EXPECT_NE(TellChanges(before, paid), "");
    for (int kill = 0; kill < kills; kill++) {
      StartFrom(std::to_string(kill));
      EXPECT_EQ(TellChanges(paid, StartOnceMore()), "") << "killed before file " << kill;
      fs::remove_all(States() / std::to_string(kill));
    }
    sold++;
  }
  // Without this the test would pass if the loop skipped everything.
  EXPECT_GT(sold, 50);
}

}  // namespace
