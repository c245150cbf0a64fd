#include "partners/brennet/Storage.h"

#include "partners/brennet/Kept.h"

using namespace engine;

namespace brennet {

namespace {

constexpr const char* kFile = "storage.json";

Map<std::string, std::string> ReadAll() {
  Map<std::string, std::string> all = Map<std::string, std::string>::New();
  Kept::Read(kFile, all);
  return all;
}

Storage::ErrorCode CodeOf(std::optional<int> error) {
  return error ? static_cast<Storage::ErrorCode>(*error) : Storage::ErrorCode::NoError;
}

}  // namespace

Task<Storage::Result> Storage::GetAsync(std::string key) {
  Result result{.Key = key, .ErrorCode = CodeOf(co_await Answered("Storage.Get"))};
  if (result.ErrorCode != ErrorCode::NoError) co_return result;
  const Map<std::string, std::string> all = ReadAll();
  if (!all.Has(key)) result.ErrorCode = ErrorCode::ErrorNoSuchKey;
  result.Value = all.Get(key);
  co_return result;
}

// Only this player's values are here.
Task<Storage::AccountsResult> Storage::GetAsync(std::vector<std::string> accountIds, std::string key) {
  const Result own = co_await GetAsync(key);
  AccountsResult result{.Key = key, .ErrorCode = own.ErrorCode};
  for (const std::string& id : accountIds) {
    if (own.ErrorCode == ErrorCode::NoError && id == session->GetAccountId()) result.AccountToValueMap[id] = own.Value;
  }
  co_return result;
}

Task<Storage::Result> Storage::SetAsync(std::string key, std::string value, DataSetConflictCallback onConflict) {
  Result result{.Key = key, .ErrorCode = CodeOf(co_await Answered("Storage.Set"))};
  Map<std::string, std::string> all = ReadAll();
  if (result.ErrorCode == ErrorCode::ErrorConflict && onConflict) {
    value = onConflict(key, value, all.Get(key));
    result.ErrorCode = ErrorCode::NoError;
  }
  if (result.ErrorCode == ErrorCode::NoError) {
    all[key] = value;
    if (!Kept::Write(kFile, all)) result.ErrorCode = ErrorCode::ErrorServiceNotAvailable;
  }
  result.Value = all.Get(key);
  co_return result;
}

void Storage::Forget() { Kept::Delete(kFile); }

}  // namespace brennet
