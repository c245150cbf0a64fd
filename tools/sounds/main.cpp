// soundmaker PROJECT OUT: makes every sound from the recipes in art/sounds and all music from the scores in art/music,
// as WAV files. art/README.md tells how both are written. Only what changed is made again. A sound that can't be right
// is a fault: silent, clipped, late, cut off, or a loop with a seam.
#include <algorithm>
#include <functional>
#include <map>
#include <mutex>
#include <set>

#include "sounds/Finish.h"

namespace {

std::vector<fs::path> Files(const fs::path& folder) {
  std::vector<fs::path> files;
  if (!fs::is_directory(folder)) return files;
  for (const fs::directory_entry& file : fs::directory_iterator(folder)) {
    if (file.path().extension() == ".json") files.push_back(file.path());
  }
  std::sort(files.begin(), files.end());
  return files;
}

// A change of the instruments or of a song's common lines makes all anew that depends on it.
std::vector<Product> ReadAll(const std::map<fs::path, Json>& files, const Json& instruments) {
  std::vector<Product> products;
  const auto add = [&](Product product) {
    std::string sources =
        instruments.dump() + product.name + product.recipe->dump() + std::to_string(product.semitones);
    if (product.song) {
      for (const auto& [key, value] : product.song->items()) sources += key == "pieces" ? "" : key + value.dump();
    }
    product.stamp = StampOf(sources);
    for (const char letter : product.name) product.seed = product.seed * 31 + static_cast<unsigned char>(letter);
    products.push_back(std::move(product));
  };
  for (const auto& [path, file] : files) {
    if (file.contains("pieces")) {
      for (const auto& [name, piece] : file["pieces"].items()) {
        add({.name = name, .place = path.string(), .recipe = &piece, .song = &file});
      }
      continue;
    }
    for (const auto& [name, recipe] : file.items()) {
      if (!recipe.contains("variants")) {
        add({.name = name, .place = path.string(), .recipe = &recipe});
        continue;
      }
      int number = 0;
      for (const Json& semitones : recipe["variants"]) {
        add({.name = name + "_" + std::to_string(++number),
             .place = path.string(),
             .recipe = &recipe,
             .semitones = semitones});
      }
    }
  }
  return products;
}

// All threads have work until the end: a piece of music is made track by track. What fails tells it as its fault.
void MakeAll(const std::vector<Product*>& products, const Instruments& instruments, const fs::path& out) {
  std::mutex mutex;
  const auto attempt = [&mutex](Product& product, const auto& step) {
    return [&mutex, &product, step] {
      try {
        step();
      } catch (const std::exception& e) {
        const std::lock_guard lock(mutex);
        product.fault = e.what();
      }
    };
  };
  const auto finish = [&out](Product& product) {
    Finish(product);
    product.fault = FindFault(product);
    WriteWav(product.sound, out / (product.name + ".wav"));  // written even with a fault: to look at it
    product.sound = {};
  };
  std::vector<std::function<void()>> parts;
  for (Product* product : products) {
    if (!product->song) {
      parts.push_back(attempt(*product, [product, &instruments, &finish] {
        MakeSound(*product, instruments);
        finish(*product);
      }));
      continue;
    }
    product->tracks.resize(product->recipe->value("tracks", Json::array()).size());
    if (product->tracks.empty()) product->fault = "it has no tracks";
    for (size_t i = 0; i < product->tracks.size(); i++) {
      parts.push_back(attempt(*product, [product, i, &instruments, &finish, &mutex] {
        Stereo track = MakeTrack(*product, i, instruments);
        {
          const std::lock_guard lock(mutex);
          if (!AddTrack(*product, i, std::move(track))) return;
        }
        CloseLoop(*product);
        finish(*product);
      }));
    }
  }
  InParallel(parts.size(), [&](size_t i) { parts[i](); });
}

int Make(const fs::path& project, const fs::path& out) {
  std::map<fs::path, Json> files;
  for (const char* folder : {"art/sounds", "art/music"}) {
    for (const fs::path& file : Files(project / folder)) files[file] = ReadJson(file);
  }
  const fs::path names = project / "art/instruments.json";
  const Json instruments = fs::exists(names) ? ReadJson(names) : Json::object();
  std::vector<Product> all = ReadAll(files, instruments);

  const fs::path stamps = out / "made.json";
  Json before = fs::exists(stamps) ? Json::parse(ReadFile(stamps), nullptr, false) : Json::object();
  if (!before.is_object()) before = Json::object();  // the file was cut off when the machine stopped
  Json made = Json::object();
  std::vector<Product*> due;
  std::set<std::string> wanted;
  int faults = 0;
  const auto tell = [&faults](const Product& product, const std::string& fault) {
    std::cerr << product.place << ": " << product.name << ": " << fault << "\n";
    faults++;
  };
  for (Product& product : all) {
    if (!wanted.insert(product.name).second) {
      tell(product, "there are two of this name");
    } else if (before.value(product.name, "") == product.stamp && fs::exists(out / (product.name + ".wav"))) {
      made[product.name] = product.stamp;
    } else {
      due.push_back(&product);
    }
  }
  MakeAll(due, Instruments(instruments), out);
  for (const Product* product : due) {
    if (product->fault.empty())
      made[product->name] = product->stamp;
    else
      tell(*product, product->fault);
  }
  for (const fs::directory_entry& file : fs::directory_iterator(out)) {
    if (file.path().extension() == ".wav" && !wanted.contains(file.path().stem().string())) fs::remove(file.path());
  }
  if (made != before) WriteFile(stamps, made.dump(1));
  return faults;
}

}  // namespace

int main(int count, char** arguments) { return RunMaker(count, arguments, GAME_FOLDER "/tools/sounds", Make); }
