#pragma once
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "engine/content/Assets.h"
#include "engine/core/Task.h"
#include "engine/data/Enum.h"

// How several labels select content: any of them, or all.
ENUM(MergeMode, Union, Intersection);

// How assets of one type are loaded.
struct AssetLoader {
  const std::type_info* type;
  engine::Task<std::shared_ptr<void>> (*load)(engine::AssetRef ref);
};

// The way to all content that is loaded by key: an asset's path. A label is a folder.
class IAddressableService {
 public:
  virtual ~IAddressableService() = default;

  virtual bool IsCatalogReady() const = 0;
  virtual void Initialize() = 0;
  // Downloads the game's catalogue; empty names stand for its own. False when that failed.
  virtual engine::Task<bool> LoadCatalogFromBrennet(std::string catalog, std::string catalogHash) = 0;
  // Downloads an additional catalogue, such as a live event's.
  virtual engine::Task<bool> LoadContentCatalog(std::string catalog, std::string catalogHash) = 0;

  // Downloads in the background. A repeated request joins the download that runs already.
  virtual engine::Task<> DownloadAddressables(std::vector<std::string> labels, MergeMode mode) = 0;
  virtual engine::Task<> DownloadAddressables(std::string label) = 0;
  virtual engine::Task<> DownloadAddressables(engine::AssetRef reference) = 0;

  // Done at once when the asset is cached. A failed load is tried three times before the error reaches all who wait.
  template <class T>
  engine::Task<std::shared_ptr<const T>> LoadAsset(engine::AssetRef reference) {
    return As<T>(Load(reference.Path(), {&typeid(T), &LoadWithEngine<T>}));
  }
  virtual engine::Task<bool> IsKeyValid(std::string key) = 0;
  virtual bool IsCached(const std::string& key) const = 0;
  virtual void Release(const std::string& key) = 0;
  virtual void ReleaseAll() = 0;

 protected:
  virtual engine::Task<std::shared_ptr<void>> Load(std::string key, AssetLoader loader) = 0;

 private:
  template <class T>
  static engine::Task<std::shared_ptr<void>> LoadWithEngine(engine::AssetRef ref) {
    co_return std::const_pointer_cast<T>(co_await engine::Assets::LoadAsync<T>(std::move(ref)));
  }
  template <class T>
  static engine::Task<std::shared_ptr<const T>> As(engine::Task<std::shared_ptr<void>> load) {
    co_return std::static_pointer_cast<T>(co_await load);
  }
};
