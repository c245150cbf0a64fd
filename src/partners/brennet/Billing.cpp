#include "partners/brennet/Billing.h"

#include <algorithm>

#include "base/time/ServerTimeController.h"
#include "engine/content/Assets.h"
#include "partners/brennet/Kept.h"

using namespace engine;

namespace brennet {

using StoreCatalogue = Billing::Catalogue;
ASSET(StoreCatalogue);

namespace {

constexpr const char *kCatalogue = "services/store", *kGranted = "store.json";
constexpr float kAnswer = 0.5f;  // seconds

struct Granted {
  List<std::string> granted = List<std::string>::New();      // names that can be bought
  List<std::string> undelivered = List<std::string>::New();  // names that come with the next start, once
  RECORD(Granted, granted, undelivered)
};

Granted ReadGranted() {
  Granted granted;
  Kept::Read(kGranted, granted);
  return granted;
}

}  // namespace

std::shared_ptr<const Billing::Catalogue> Billing::Catalogue::Shipped() {
  return Assets::Exists(kCatalogue) ? Assets::Load<Catalogue>(kCatalogue) : std::make_shared<const Catalogue>();
}

bool Billing::Campaign::IsActive() const {
  const DateTime now = ServerTimeController::GetServerTimeSync().ServerDateUTC;
  return StartTime <= now && now < EndTime;
}

Task<std::optional<int>> Billing::RefreshCatalog() {
  operations++;
  const std::optional<int> error = co_await Answered("Billing.RefreshCatalog");
  operations--;
  if (!error) catalogue = Catalogue::Shipped();
  co_return error;
}

Task<bool> Billing::Purchase(std::string productName) {
  operations++;
  const std::optional<int> error = co_await Answered("Billing.Purchase", kAnswer);
  operations--;
  co_return !error && session->IsAlive() && ReadGranted().granted.Contains(productName);
}

std::vector<std::string> Billing::TakeUndelivered() {
  Granted granted = ReadGranted();
  const std::vector<std::string> names(granted.undelivered.begin(), granted.undelivered.end());
  granted.undelivered.Clear();
  if (!names.empty() && !Kept::Write(kGranted, granted)) return {};  // or they would come again and again
  return names;
}

}  // namespace brennet
