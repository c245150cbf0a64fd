#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/data/Date.h"
#include "engine/data/Enum.h"
#include "engine/data/Json.h"

class IBaseIAPProduct;

namespace orvell {

class OrvellFrameworkSettings;

// What came of a purchase. The product may be missing.
struct PurchaseData {
  std::shared_ptr<const IBaseIAPProduct> Product;
};

ENUM(StartType, First, Retry, Continue);
ENUM(EndType, Success, Fail, Quit, Skip);

// The framework's side of the program. What it is asked or told goes on to its services (FrameworkServices.h). While
// one is missing the answer is no, and nothing happens.
class OrvellFramework {
 public:
  static void UseShippedSettings();            // of assets/settings/framework
  static OrvellFrameworkSettings& Settings();  // the one there is, for the whole process

  static bool IsReady();  // its start is over, however that went
  static void SetReady(bool isReady);
  static bool HasInternetReachability();  // whether the services can be asked; written in partners/
  static inline engine::Static<engine::Event<bool>> OnApplicationPaused;  // also by adverts that cover the game

  // With the publisher; written in partners/.
  static std::string GetBrennetAccountId();  // the player's; empty before the first login
  static void EraseUser();                   // all that is known of him there; the program begins anew

  // Time since the player's first start; false when it is not known.
  static bool TryGetTimeAfterFirstOpen(engine::TimeSpan& elapsed);
  static int GetDayIndexAfterFirstOpen();  // -1: not known

  // The store; written in partners/. Products are there once it is ready.
  using Product = std::shared_ptr<const IBaseIAPProduct>;
  static bool IsIAPReady();
  static std::vector<Product> GetAllProducts();
  static Product GetProduct(const std::string& productId);  // null when there is none
  static std::vector<Product> GetProductsByProperty(const std::string& property, const std::string& value);
  static std::string GetLocalizedProductPriceString(const std::string& productId);
  static float GetLocalizedProductPrice(const std::string& productId);  // 0 when it is not known
  static std::string GetLocalizedCurrencyCode(const std::string& productId);
  static bool TryGetLocalizedCurrencySymbol(const std::string& productId, std::string& symbol);
  static engine::Task<> RefreshCatalog();
  // Leads, in a later frame, to exactly one of the events. The second value of the first one: it was paid before the
  // program began.
  static void Purchase(const std::string& productId);
  static inline engine::Static<engine::Event<PurchaseData, bool>> OnPurchaseComplete;
  static inline engine::Static<engine::Event<PurchaseData>> OnPurchaseFailure;
  static inline engine::Static<engine::Event<>> OnCatalogRefresh;

  // Adverts. No placement asks for any.
  static bool HasRewardedVideo(const std::string& placement = "");
  // They tell at their end whether it was seen; false at once when there is none.
  using AdvertEnd = std::function<void(bool)>;
  static void ShowRewardedVideo(const std::string& placement, AdvertEnd onComplete = nullptr);
  static void ShowInterstitial(const std::string& placement, AdvertEnd onComplete = nullptr);
  static inline engine::Static<bool> IsRewardedSkipped{false}, IsInterstitialSkipped{false};  // testers have seen them
  static bool HasInterstitial(const std::string& placement = "");
  static inline engine::Static<engine::Event<bool>> OnRewardedAvailabilityChanged, OnInterstitialAvailabilityChanged;
  static void ShowBanner();
  static void HideBanner();

  // Analytics: these change nothing in the game, also when they fail. Levels count from 1.
  static void TrackEvent(const std::string& eventName, engine::Json::Object parameters = {});
  static void LogPostInstallEvent(const std::string& eventName);
  static void OnGameStarted(int levelIndex, const std::string& levelId, StartType startType);
  static void OnGamePlayed(int levelIndex, const std::string& levelId, EndType endType);
};

}  // namespace orvell
