#include "partners/brennet/Assets.h"

#include <algorithm>
#include <chrono>
#include <filesystem>

#include "base/content/AddressableService.h"
#include "engine/core/Random.h"
#include "engine/data/Files.h"
#include "partners/brennet/Kept.h"

using namespace engine;

namespace brennet {

namespace {

constexpr const char* kDownloads = "downloads.json";  // the names of all files that came from here

std::string HostedPath(const std::string& name) { return Kept::PathOf("hosted/" + name); }
std::string HashOf(const std::string& bytes) { return fmt::format("{:08x}", HashText(bytes)); }

std::vector<std::string> HostedNames() {
  std::vector<std::string> names;
  std::error_code none;
  for (const auto& file : std::filesystem::directory_iterator(Kept::PathOf("hosted"), none)) {
    if (file.is_regular_file()) names.push_back(file.path().filename());
  }
  std::sort(names.begin(), names.end());
  return names;
}

std::optional<Assets::Info> FindHosted(const std::string& name) {
  const std::string path = HostedPath(name);
  const std::optional<std::string> bytes = Files::IsPlainName(name) ? Files::Read(path) : std::nullopt;
  if (!bytes) return std::nullopt;
  const auto time = std::chrono::file_clock::to_sys(std::filesystem::last_write_time(path));
  return Assets::Info{
      .Name = name,
      .Hash = HashOf(*bytes),
      .CdnUrl = "file://" + path,
      .Size = static_cast<int64_t>(bytes->size()),
      .Modified = DateTime::FromUnixSeconds(std::chrono::floor<std::chrono::seconds>(time).time_since_epoch().count())};
}

List<std::string> ReadDownloads() {
  List<std::string> names = List<std::string>::New();
  Kept::Read(kDownloads, names);
  return names;
}

void NoteDownload(const std::string& name) {
  List<std::string> names = ReadDownloads();
  if (std::find(names.begin(), names.end(), name) != names.end()) return;
  names.Add(name);
  Kept::Write(kDownloads, names);
}

void Download(const Assets::Info& info) {
  const std::optional<std::string> bytes = Files::Read(HostedPath(info.Name));
  if (!bytes || static_cast<int64_t>(bytes->size()) != info.Size || HashOf(*bytes) != info.Hash) {
    throw Error("'" + info.Name + "' came damaged");
  }
  const std::string target = AddressableService::CatalogLocation() + "/" + info.Name;
  NoteDownload(info.Name);
  if (Files::Read(target) != bytes) Files::Write(target, *bytes);
}

}  // namespace

Task<Assets::Infos> Assets::LoadMetadata() {
  if (const auto error = co_await Answered("Assets.LoadMetadata")) {
    throw Error(EnumName(static_cast<ErrorCode>(*error)));
  }
  Infos infos = Infos::New();
  for (const std::string& name : HostedNames()) {
    if (const std::optional<Info> info = FindHosted(name)) infos[name] = *info;
  }
  co_return infos;
}

Task<BrennetDownload> Assets::Load(std::vector<std::string> names, IBrennetAssetsService::Progress onProgress) {
  BrennetDownload download;
  const auto fail = [&download](const std::string& name, const std::string& error) {
    download.missing.push_back(name);
    if (download.error.empty()) download.error = error;
  };
  if (names.empty()) names = HostedNames();
  std::vector<Info> found;
  double total = 0, loaded = 0;
  for (const std::string& name : names) {
    const std::optional<Info> info = FindHosted(name);
    if (!info) {
      fail(name, "'" + name + "' is not hosted");
      continue;
    }
    found.push_back(*info);
    total += static_cast<double>(info->Size);
  }
  if (found.empty()) co_await Answered("Assets.Load");
  for (const Info& info : found) {  // each download takes a frame
    if (const auto error = co_await Answered("Assets.Load")) {
      fail(info.Name, EnumName(static_cast<ErrorCode>(*error)));
      continue;
    }
    try {
      Download(info);
    } catch (const std::exception& e) {
      fail(info.Name, e.what());
      continue;
    }
    download.files[info.Name] = PathOf(info.Name);
    loaded += static_cast<double>(info.Size);
    if (onProgress) onProgress(loaded, total);
  }
  download.hasSucceeded = download.missing.empty();
  co_return download;
}

std::vector<std::string> Assets::RemoveObsoleteAssets(const Infos& hosted) {
  std::vector<std::string> removed;
  List<std::string> names = ReadDownloads();
  names.RemoveWhere([&](const std::string& name) {
    if (hosted.Has(name) || name == AddressableService::CATALOG || name == AddressableService::CATALOG_HASH)
      return false;
    if (!Files::IsPlainName(name)) return true;
    const std::string path = AddressableService::CatalogLocation() + "/" + name;
    Files::Delete(path);
    removed.push_back(name);
    return true;
  });
  if (!removed.empty()) Kept::Write(kDownloads, names);
  return removed;
}

std::string Assets::PathOf(const std::string& name) {
  const std::string path = AddressableService::CatalogLocation() + "/" + name;
  return Files::IsPlainName(name) && Files::Exists(path) ? path : "";
}

}  // namespace brennet
