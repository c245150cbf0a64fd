#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/settings/OrvellFramework.h"
#include "engine/core/Services.h"
#include "engine/data/ToJson.h"
#include "partners/brennet/Storage.h"

namespace orvell {

template <class T>
struct StoragePayload {
  T Payload{};
  brennet::Storage::ErrorCode ErrorCode = brennet::Storage::ErrorCode::ErrorNetworkFailure;
};

// Values by key that the publisher keeps for a player, stored as JSON. A text that doesn't fit its type throws.
class BrennetStorageService : public std::enable_shared_from_this<BrennetStorageService> {
 public:
  engine::Task<> Init();  // ends when the player is logged in
  void Dispose();
  bool IsReady() const { return storage != nullptr; }

  template <class T>
  engine::Task<StoragePayload<T>> Get(std::string key) {
    if (!IsReady()) co_return StoragePayload<T>();
    const auto result = co_await storage->GetAsync(key);
    co_return StoragePayload<T>{engine::FromJsonText<T>(result.Value), result.ErrorCode};
  }

  template <class T>
  engine::Task<StoragePayload<engine::Map<std::string, T>>> Get(std::vector<std::string> accountIds, std::string key) {
    StoragePayload<engine::Map<std::string, T>> payload;
    if (!IsReady()) co_return payload;
    const auto result = co_await storage->GetAsync(accountIds, key);
    payload.Payload = engine::Map<std::string, T>::New();
    for (const auto& [account, value] : result.AccountToValueMap)
      payload.Payload[account] = engine::FromJsonText<T>(value);
    payload.ErrorCode = result.ErrorCode;
    co_return payload;
  }

  // `onConflict` hears both texts when another device has written a different value.
  template <class T>
  engine::Task<StoragePayload<T>> Set(std::string key, T value,
                                      brennet::Storage::DataSetConflictCallback onConflict = nullptr) {
    if (!IsReady()) co_return StoragePayload<T>();
    const auto result = co_await storage->SetAsync(key, engine::ToJson(value).ToText(), onConflict);
    co_return StoragePayload<T>{value, result.ErrorCode};
  }

 private:
  std::shared_ptr<brennet::Storage> storage;
};

// ---- What game code asks

template <class T>
engine::Task<StoragePayload<T>> OrvellFramework::Get(std::string key) {
  auto* storage = engine::Services::Find<BrennetStorageService>();
  if (!storage) co_return StoragePayload<T>();
  co_return co_await storage->Get<T>(key);
}

template <class T>
engine::Task<StoragePayload<engine::Map<std::string, T>>> OrvellFramework::Get(std::vector<std::string> accountIds,
                                                                               std::string key) {
  auto* storage = engine::Services::Find<BrennetStorageService>();
  if (!storage) co_return StoragePayload<engine::Map<std::string, T>>();
  co_return co_await storage->Get<T>(accountIds, key);
}

template <class T>
engine::Task<StoragePayload<T>> OrvellFramework::Set(std::string key, T value, StorageConflict onConflict) {
  auto* storage = engine::Services::Find<BrennetStorageService>();
  if (!storage) co_return StoragePayload<T>();
  co_return co_await storage->Set<T>(key, value, onConflict);
}

}  // namespace orvell
