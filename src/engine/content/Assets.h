#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/core/Task.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace engine {

// How one kind of asset is made from its file. Record types join by ASSET(Type) in their .cpp; others by AssetKinds::Add.
struct AssetKind {
  const std::type_info* type;
  std::string name;
  // `text` is the file's whole text, `path` the asset's. Throws JsonError or Error with what is wrong.
  std::function<std::shared_ptr<void>(const std::string& path, const std::string& text)> make;
};

// Everything below the assets folder, by path. An asset is loaded once and stays as long as somebody holds it; the same
// path gives the same object meanwhile.
class Assets {
 public:
  static void SetFolder(std::string folder);  // finds out what there is; drops what was loaded
  static const std::string& Folder();

  static bool Exists(std::string_view path);
  static std::vector<std::string> Below(std::string_view folder);  // sorted paths
  static std::string ReadText(const std::string& path);            // the file as it is

  // Throws Error when there is no such asset, when it is of another kind, or when its data is faulty.
  template <class T>
  static std::shared_ptr<T> Load(const AssetRef& ref) {
    return std::static_pointer_cast<T>(Load(ref.Path(), typeid(T)));
  }
  // Done at once when the asset is there already, else with the next frame. Loads end in the order of asking.
  template <class T>
  static Task<std::shared_ptr<T>> LoadAsync(AssetRef ref) {
    if (!IsLoaded(ref.Path())) co_await NextFrame();
    co_return Load<T>(ref);
  }
  template <class T>
  static std::vector<std::shared_ptr<T>> LoadAllBelow(std::string_view folder) {
    std::vector<std::shared_ptr<T>> all;
    for (const std::string& path : Below(folder)) all.push_back(Load<T>(path));
    return all;
  }

  static void Hold(std::shared_ptr<void> asset);  // for the whole process
  static void Forget(const std::string& path);    // the next load reads the file anew

  // Other sources of names, such as the picture atlas.
  static void AddNames(std::function<bool(std::string_view)> exists);

  static void AddKind(AssetKind kind);
  // Loads everything there is: a line "file: place: what is wrong" for each fault.
  static std::vector<std::string> Check();

 private:
  static std::shared_ptr<void> Load(const std::string& path, const std::type_info& type);
  static bool IsLoaded(const std::string& path);
  static Task<> NextFrame();
};

// While an asset file is read: its references must name something, and all faults of the file are gathered.
class AssetReading {
 public:
  AssetReading();
  ~AssetReading();
  AssetReading(const AssetReading&) = delete;
  AssetReading& operator=(const AssetReading&) = delete;

  static bool IsOn();
  std::vector<std::string> faults;  // "place: what is wrong"
  void ThrowFaults() const;  // when there are any, a line each

 private:
  std::vector<std::string>* outer;
};

std::shared_ptr<void> ReadRecordAsset(const std::string& text, std::shared_ptr<void> record, const RecordInfo& info);

template <class T>
bool AddRecordAsset(const char* name) {
  Assets::AddKind({&typeid(T), name, [](const std::string&, const std::string& text) {
                     return ReadRecordAsset(text, std::make_shared<T>(), T::Record());
                   }});
  return true;
}

}  // namespace engine

// In the .cpp of a designers' record. Its files begin with { "kind": "StageData", … }.
#define ASSET(Type) [[maybe_unused]] static const bool asset##Type = ::engine::AddRecordAsset<Type>(#Type)
