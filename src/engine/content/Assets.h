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

// How one kind of asset is made from its file. Record types join by ASSET(Type) in their .cpp; others by
// Assets::AddKind.
struct AssetKind {
  const std::type_info* type;
  std::string name;
  // `data` is the whole file, of texts one text. Throws JsonError or Error with what is wrong.
  std::function<std::shared_ptr<void>(const std::string& path, const Json& data)> make;
};

// Everything below the assets folder, by path. An asset is loaded once and stays as long as somebody holds it; the same
// path gives the same object meanwhile. Templates stay until the scene changes, so that who makes forty copies reads
// one file.
class Assets {
 public:
  static void SetFolder(std::string folder);  // looks which files there are; drops loaded assets
  static const std::string& Folder();

  static bool Exists(std::string_view path);
  static bool IsHere(const std::string& path);                     // a file that needs no download
  static std::vector<std::string> Below(std::string_view folder);  // sorted paths
  static std::string ReadText(const std::string& path);            // the file as it is
  static Json ReadFields(const std::string& path);                 // with those of the record that it uses

  // All who load an asset share it: who wants to change it makes a copy.
  // Throws Error when there is no such asset, when it is of another kind, or when its data is faulty.
  template <class T>
  static std::shared_ptr<const T> Load(const AssetRef& ref) {
    return std::static_pointer_cast<T>(Load(ref.Path(), typeid(T)));
  }
  // Done at once when the asset is there already, else in a later frame, in the order of asking but for those that have
  // to be downloaded first.
  template <class T>
  static Task<std::shared_ptr<const T>> LoadAsync(AssetRef ref) {
    if (!IsLoaded(ref.Path())) co_await Fetch(ref.Path());
    co_return Load<T>(ref);
  }
  // All assets of that kind, sorted by path. A faulty one that only a bundle has is told in the log and left out.
  template <class T>
  static std::vector<std::shared_ptr<const T>> LoadAllBelow(std::string_view folder) {
    std::vector<std::shared_ptr<const T>> all;
    for (auto& asset : LoadAllBelow(folder, typeid(T))) all.push_back(std::static_pointer_cast<T>(std::move(asset)));
    return all;
  }

  static void Hold(std::shared_ptr<void> asset);  // keeps an asset for the whole process
  static void Forget(const std::string& path);    // the next load reads the file anew
  static void LetTemplatesGo();                   // frees templates that nobody else holds
  // While developing: forgets all templates when the file of one has changed, since others may use it. One with a fault
  // is told in the log and stays as it was.
  static void ForgetChangedTemplates();

  // Assets that are no files here, such as the pictures of the atlas. `find` gives null for what it doesn't know.
  template <class T>
  static void AddSource(const T* (*find)(std::string_view path)) {
    AddSource(typeid(T), find);
  }

  static void AddKind(AssetKind kind);
  // Loads everything there is: a line "file: place: what is wrong" for each fault.
  static std::vector<std::string> Check();

 private:
  friend class Bundles;
  static void AddSource(const std::type_info& type, std::function<const void*(std::string_view)> find);
  static void AddName(const std::string& path);     // of an asset that comes in a bundle
  static void RemoveName(const std::string& path);  // of an asset that only a bundle had
  static std::shared_ptr<void> Load(const std::string& path, const std::type_info& type);
  static bool IsLoaded(const std::string& path);
  static std::vector<std::shared_ptr<void>> LoadAllBelow(std::string_view folder, const std::type_info& type);
  static Task<> Fetch(std::string path);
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
  void ThrowFaults() const;         // throws if there are any, a line each

 private:
  std::vector<std::string>* outer;
};

std::shared_ptr<void> ReadRecordAsset(const Json& data, std::shared_ptr<void> record, const RecordInfo& info);

template <class T>
bool AddRecordAsset(const char* name) {
  Assets::AddKind({&typeid(T), name, [](const std::string&, const Json& data) {
                     const auto record = std::make_shared<T>();
                     ReadRecordAsset(data, record, T::Record());
                     if constexpr (requires { record->OnLoaded(); }) record->OnLoaded();
                     return record;
                   }});
  return true;
}

}  // namespace engine

// In the .cpp of a designers' record. Its files begin with { "kind": "StageData", … }. The record may have OnLoaded(),
// which is called once its fields are read: what that throws is a fault of the file.
#define ASSET(Type) [[maybe_unused]] static const bool asset##Type = ::engine::AddRecordAsset<Type>(#Type)
