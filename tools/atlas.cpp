// atlas PROJECT OUT: draws the pictures that assets/ names into a few large ones, with an index for the game.
//
// "emoji/bat" and "icon/fireball" come from the art packages, "ui/panel" is art/ui/panel.svg, of which all are drawn.
// "icon/ring gold" is that icon with an outline and a tint of art/tints.json: its colours at the top and at the bottom.
// "emoji/ninja grey" is that picture with hardly any colour. Those of art/large.json are kept larger.
// Each picture is drawn once and kept in OUT/drawn; only new or changed ones are drawn again.
#include <librsvg/rsvg.h>

#include <algorithm>
#include <atomic>
#include <map>
#include <regex>

#include "Maker.h"

namespace {

constexpr int kPage = 2048;
constexpr int kBlock = 8;         // pixels that the smallest version of a page makes one of: pictures share none
constexpr int kGap = 2 * kBlock;  // one for what a picture fills of it, one for the next picture
constexpr int kSize = 256, kLargeSize = 512;
constexpr int kFiner = 4;  // packages' pictures are drawn so much larger and averaged: their masks have hard edges

// Filled step by step: first the name and the drawing, then the size and pixels from Draw or an
// earlier run, the used part from Trim and the place on a page from Pack. A drawing that is still
// empty after the packages are read means that there is no such picture.
struct Picture {
  std::string name;
  std::string place;  // where assets/ names it first
  std::string svg;
  int width = 0, height = 0;
  int finer = 1;
  std::vector<uint32_t> pixels;                          // colors multiplied by their alpha
  int left = 0, top = 0, usedWidth = 0, usedHeight = 0;  // what is not empty
  int page = 0, x = 0, y = 0;
};

std::map<std::string, Picture> FindNames(const fs::path& assets) {
  // Matches quoted names in the raw text instead of parsing it, so it doesn't matter in which
  // field they stand. The group leaves out the quotation marks.
  static const std::regex name(R"re("((?:emoji|icon|ui)/[^"]+)")re");
  std::map<std::string, Picture> pictures;
  for (const fs::directory_entry& file : fs::recursive_directory_iterator(assets)) {
    if (file.path().extension() != ".json") continue;
    const std::string text = ReadFile(file.path());
    for (auto found = std::sregex_iterator(text.begin(), text.end(), name); found != std::sregex_iterator(); ++found) {
      const std::string key = (*found)[1];
      const auto line = std::count(text.begin(), text.begin() + found->position(), '\n') + 1;
      Picture& picture = pictures[key];
      picture.name = key;
      if (picture.place.empty()) picture.place = file.path().string() + ": line " + std::to_string(line);
    }
  }
  return pictures;
}

// Picks the bodies of the wanted icons out of a package's one large file.
class IconReader : public nlohmann::json_sax<Json> {
 public:
  // Only references are kept to the tints, the large names and the pictures, so these must outlive
  // the reader.
  IconReader(std::string prefix, const Json& tints, const Json& large, std::map<std::string, Picture>& pictures)
      : prefix(std::move(prefix)), tints(tints), large(large), pictures(pictures) {}
  // In {"icons": {"bat": {"body": "..."}}} the key "icons" comes at depth 1, "bat" at 2 and "body"
  // at 3. The handlers return true because false would stop the parser.
  bool key(std::string& value) override {
    if (depth == 2) icon = value;
    if (depth == 1) section = value;
    last = value;
    return true;
  }
  bool string(std::string& value) override {
    if (depth != 3 || section != "icons" || last != "body") return true;
    const std::string name = prefix + icon;  // its tinted ones follow it
    // A space sorts before letters, digits and hyphens, so "icon/ring" is followed by "icon/ring
    // gold" and only then by "icon/ring-x". The loop can therefore stop at the first name that
    // differs before its space.
    for (auto i = pictures.lower_bound(name); i != pictures.end() && i->first.substr(0, i->first.find(' ')) == name;
         ++i) {
      i->second.svg = value;
    }
    return true;
  }
  bool start_object(size_t) override { return ++depth > 0; }
  bool end_object() override { return depth-- > 0; }
  bool null() override { return true; }
  bool boolean(bool) override { return true; }
  bool number_integer(int64_t value) override {
    // The side of the square that icons are drawn in. It may come after the icons, which is why
    // Finish and not string() puts the frame around them.
    if (depth == 1 && last == "width") box = static_cast<int>(value);
    return true;
  }
  // The parser reports whole numbers without a minus sign here, so this is the way the width comes
  // in.
  bool number_unsigned(uint64_t value) override { return number_integer(static_cast<int64_t>(value)); }
  bool number_float(double, const std::string&) override { return true; }
  bool binary(binary_t&) override { return true; }
  bool start_array(size_t) override { return true; }
  bool end_array() override { return true; }
  bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& e) override {
    throw std::runtime_error(e.what());
  }

  // Makes complete drawings of the bodies. It must run once, after the parser is done, as a second
  // run would wrap them again. Names with another prefix are left alone: they are complete already
  // or belong to a package that is read later.
  void Finish() {
    for (auto& [name, picture] : pictures) {
      if (!name.starts_with(prefix) || picture.svg.empty()) continue;
      const size_t space = name.find(' ');
      // Leaves room for the outline: a box of 512 gets a margin of 25 and the view "-25 -25 562
      // 562".
      const int margin = space == std::string::npos ? 0 : box / 20;
      if (margin > 0) picture.svg = Tint(picture.svg, name.substr(space + 1), margin);
      // The whole name is compared, with its tint: "icon/ring" in the list doesn't make "icon/ring
      // gold" large.
      const int size = std::find(large.begin(), large.end(), name) != large.end() ? kLargeSize : kSize;
      picture.finer = kFiner;
      const std::string side = std::to_string(size), start = std::to_string(-margin),
                        view = std::to_string(box + 2 * margin);
      picture.svg =
          "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' color='white' "
          "width='" +
          side + "' height='" + side + "' viewBox='" + start + " " + start + " " + view + " " + view + "'>" +
          picture.svg + "</svg>";
    }
  }

 private:
  // Dark around, and from one colour to the other inside. Empty when there is no such tint.
  std::string Tint(const std::string& body, const std::string& tint, int margin) const {
    // Built in and asked first, so it needs no entry among the tints.
    if (tint == "grey") {
      return "<filter id='grey'><feColorMatrix type='saturate' values='.1'/></filter><g filter='url(#grey)' "
             "opacity='.7'>" +
             body + "</g>";
    }
    if (!tints.contains(tint)) return "";
    const std::string top = tints[tint][0], bottom = tints[tint][1];
    // The body is drawn twice: dark with a thick line, then tinted on top. Half of the line's
    // width lies outside the shape, so 2 * margin sticks out by just the margin that the view
    // adds. The gradient is measured in the icon's box, so an icon of several shapes has one run
    // of colour and not one in each.
    return "<defs><linearGradient id='tint' gradientUnits='userSpaceOnUse' x2='0' y2='" + std::to_string(box) +
           "'><stop stop-color='" + top + "'/><stop offset='1' stop-color='" + bottom +
           "'/></linearGradient></defs><g color='#0f1a2e' stroke='#0f1a2e' stroke-linejoin='round' stroke-width='" +
           std::to_string(2 * margin) + "'>" + body + "</g>" +
           std::regex_replace(body, std::regex("currentColor"), "url(#tint)");
  }

  std::string prefix, section, icon, last;
  int depth = 0, box = 16;
  const Json &tints, &large;
  std::map<std::string, Picture>& pictures;
};

void ReadPackage(const fs::path& project, const char* package, const char* prefix, const Json& tints, const Json& large,
                 std::map<std::string, Picture>& pictures) {
  const fs::path file = project / "art/node_modules" / package / "icons.json";
  std::ifstream stream(file);
  if (!stream) throw std::runtime_error(file.string() + " is missing: run tools/setup");
  IconReader reader(prefix, tints, large, pictures);
  Json::sax_parse(stream, &reader);
  // Needs the width, which is only certain once the whole file is read.
  reader.Finish();
}

// Each pixel becomes the mean of a square of them.
void Shrink(Picture& picture, const std::vector<uint32_t>& fine) {
  const int finer = picture.finer;
  for (int y = 0; y < picture.height; y++) {
    for (int x = 0; x < picture.width; x++) {
      uint32_t sums[4]{};
      for (int i = 0; i < finer * finer; i++) {
        // The square's row is i / finer and its column i % finer: with 4, i = 6 is row 1, column
        // 2.
        const int place = (y * finer + i / finer) * picture.width * finer + x * finer + i % finer;
        for (int part = 0; part < 4; part++) sums[part] += fine[static_cast<size_t>(place)] >> (part * 8) & 0xFF;
      }
      uint32_t& pixel = picture.pixels[static_cast<size_t>(y * picture.width + x)];
      const auto count = static_cast<uint32_t>(finer * finer);
      // Adding half the count rounds to the nearest: a sum of 40 over 16 pixels gives 48 / 16 = 3.
      // The parts are put together with |=, so the pixel must be 0 before. As colours are
      // multiplied by their alpha, empty pixels don't tint the mean.
      for (int part = 0; part < 4; part++) pixel |= (sums[part] + count / 2) / count << (part * 8);
    }
  }
}

void Draw(Picture& picture) {
  GError* error = nullptr;
  RsvgHandle* handle =
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(picture.svg.data()), picture.svg.size(), &error);
  if (!handle) throw std::runtime_error(picture.name + ": " + error->message);
  double width = 0, height = 0;
  if (!rsvg_handle_get_intrinsic_size_in_pixels(handle, &width, &height)) {
    throw std::runtime_error(picture.name + ": the drawing needs a width and a height in pixels");
  }
  picture.width = static_cast<int>(width);
  picture.height = static_cast<int>(height);
  // Has to be zeros, because Shrink only adds bits.
  picture.pixels.assign(static_cast<size_t>(picture.width * picture.height), 0);
  const int fineWidth = picture.width * picture.finer, fineHeight = picture.height * picture.finer;
  // Cairo draws straight into this memory, so it must outlive the surface; it is read only after
  // the surface is destroyed, when nothing is left to be written.
  std::vector<uint32_t> fine(static_cast<size_t>(fineWidth) * static_cast<size_t>(fineHeight));
  cairo_surface_t* surface = cairo_image_surface_create_for_data(
      reinterpret_cast<unsigned char*>(fine.data()), CAIRO_FORMAT_ARGB32, fineWidth, fineHeight, fineWidth * 4);
  cairo_t* context = cairo_create(surface);
  // The drawing is stretched to the finer size here, while the picture keeps the size that the
  // drawing states.
  const RsvgRectangle area{0, 0, width * picture.finer, height * picture.finer};
  if (!rsvg_handle_render_document(handle, context, &area, &error)) {
    throw std::runtime_error(picture.name + ": " + error->message);
  }
  cairo_destroy(context);
  cairo_surface_destroy(surface);
  g_object_unref(handle);
  Shrink(picture, fine);
  // 0xFF112233 becomes 0xFF332211: alpha and green stay in their places.
  for (uint32_t& pixel : picture.pixels) {  // blue first becomes red first
    pixel = (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
  }
}

// Draws a picture or takes it from an earlier run.
void DrawOnce(Picture& picture, const fs::path& folder) {
  std::string name = picture.name;
  std::replace(name.begin(), name.end(), '/', '-');
  // A changed drawing has another hash and so another file, which is why a file that exists needs
  // no further comparison. The slash is replaced because it would name a folder.
  const fs::path file =
      folder /
      (name + "." + std::to_string(std::hash<std::string>()(picture.svg) + static_cast<size_t>(picture.finer)));
  if (fs::exists(file)) {
    std::ifstream stream(file, std::ios::binary);
    // Width and height, four bytes each, come before the pixels, in the order in which they are
    // written below.
    stream.read(reinterpret_cast<char*>(&picture.width), 4).read(reinterpret_cast<char*>(&picture.height), 4);
    picture.pixels.resize(static_cast<size_t>(picture.width * picture.height));
    stream.read(reinterpret_cast<char*>(picture.pixels.data()),
                static_cast<std::streamsize>(picture.pixels.size() * 4));
    // A file that ends too early fails here, and the picture is drawn and written anew.
    if (stream) return;
  }
  Draw(picture);
  std::ofstream stream(file, std::ios::binary);
  stream.write(reinterpret_cast<const char*>(&picture.width), 4)
      .write(reinterpret_cast<const char*>(&picture.height), 4);
  stream.write(reinterpret_cast<const char*>(picture.pixels.data()),
               static_cast<std::streamsize>(picture.pixels.size() * 4));
}

// The right and bottom limits lie one behind the last pixel: used columns 3 to 9 give left 3,
// right 10 and a width of 7.
void Trim(Picture& picture) {
  int left = picture.width, right = 0, top = picture.height, bottom = 0;
  for (int y = 0; y < picture.height; y++) {
    for (int x = 0; x < picture.width; x++) {
      if (picture.pixels[static_cast<size_t>(y * picture.width + x)] >> 24 == 0) continue;
      left = std::min(left, x), right = std::max(right, x + 1);
      top = std::min(top, y), bottom = std::max(bottom, y + 1);
    }
  }
  // In an empty picture left is still the width and right is 0. The smaller of them and the
  // minimum of 1 make it one clear pixel at the corner, so that no size is 0.
  picture.left = std::min(left, right);
  picture.top = std::min(top, bottom);
  picture.usedWidth = std::max(right - picture.left, 1);
  picture.usedHeight = std::max(bottom - picture.top, 1);
}

// Rows from the tallest picture down. Returns the number of pages.
int Pack(std::vector<Picture*> pictures) {
  // Taller ones first, then wider ones; the name settles ties, so that the same pictures get the
  // same places. The vector is a copy, and the caller's order stays.
  std::sort(pictures.begin(), pictures.end(), [](const Picture* a, const Picture* b) {
    return std::tie(b->usedHeight, b->usedWidth, a->name) < std::tie(a->usedHeight, a->usedWidth, b->name);
  });
  int page = 0, x = kGap, y = kGap, row = 0;
  for (Picture* picture : pictures) {
    // With a gap on both sides 2048 - 32 = 2016 pixels are left; a larger one would fit on no
    // page, however many were begun.
    if (picture->usedWidth > kPage - 2 * kGap || picture->usedHeight > kPage - 2 * kGap) {
      throw std::runtime_error(picture->name + " is larger than a page");
    }
    if (x + picture->usedWidth + kGap > kPage) x = kGap, y += row + kGap, row = 0;
    // Asked after the row has changed, since it may be the new row that no longer fits.
    if (y + picture->usedHeight + kGap > kPage) page++, x = y = kGap, row = 0;
    picture->page = page;
    picture->x = x;
    picture->y = y;
    // Rounds up to whole blocks: 57 becomes 64. As the first place is 16 and the gap is 16 too,
    // all places are multiples of 8, and no block has pixels of two pictures.
    const auto whole = [](int size) { return (size + kBlock - 1) / kBlock * kBlock; };
    x += whole(picture->usedWidth) + kGap;
    row = std::max(row, whole(picture->usedHeight));
  }
  return page + 1;
}

void WritePage(const std::vector<Picture*>& pictures, int page, const fs::path& file) {
  std::vector<uint32_t> pixels(static_cast<size_t>(kPage) * kPage);
  for (const Picture* picture : pictures) {
    if (picture->page != page) continue;
    const int width = picture->width, height = picture->height;
    const auto at = [&](int x, int y) { return picture->pixels[static_cast<size_t>(y * width + x)]; };
    // One that is filled into a corner goes on in the gap: what is mixed in at its edge has the edge's colour.
    const bool corners[] = {at(0, 0) >> 24 > 0, at(width - 1, 0) >> 24 > 0, at(0, height - 1) >> 24 > 0,
                            at(width - 1, height - 1) >> 24 > 0};
    // A filled corner means that Trim cut nothing off at its two sides, so the repeated pixels
    // join the picture there. They take half the gap: a picture 64 wide reaches to 72, and its
    // neighbour at 80 may come back as far as 72.
    const int left = corners[0] || corners[2] ? kGap / 2 : 0, right = corners[1] || corners[3] ? kGap / 2 : 0;
    const int top = corners[0] || corners[1] ? kGap / 2 : 0, bottom = corners[2] || corners[3] ? kGap / 2 : 0;
    for (int y = -top; y < picture->usedHeight + bottom; y++) {
      for (int x = -left; x < picture->usedWidth + right; x++) {
        // Outside the picture the nearest pixel of its edge is taken.
        pixels[static_cast<size_t>((picture->y + y) * kPage + picture->x + x)] =
            at(std::clamp(picture->left + x, 0, width - 1), std::clamp(picture->top + y, 0, height - 1));
      }
    }
  }
  // The bare pixels without a header; the reader has to know the size of a page from the index.
  WriteFile(file, {reinterpret_cast<const char*>(pixels.data()), pixels.size() * 4});
}

int Make(const fs::path& project, const fs::path& out) {
  std::map<std::string, Picture> pictures = FindNames(project / "assets");
  // A file that isn't there counts as an empty one, so a project can do without it.
  const auto read = [&](const char* file) {
    return fs::exists(project / file) ? ReadJson(project / file) : Json::object();
  };
  const Json slices = read("art/ui/slices.json"), tints = read("art/tints.json"), large = read("art/large.json");
  for (const fs::directory_entry& drawing : fs::directory_iterator(project / "art/ui")) {  // few, and code uses some
    if (drawing.path().extension() != ".svg") continue;
    // Adds the drawing if assets/ doesn't name it, or fills in the one that was found there.
    Picture& picture = pictures["ui/" + drawing.path().stem().string()];
    picture.name = "ui/" + drawing.path().stem().string();
    picture.svg = ReadFile(drawing.path());
  }

  // Nothing to do when the same names and drawings were there last time.
  std::string sources = read("art/package.json").dump() + slices.dump() + tints.dump() + large.dump();
  // The packages aren't read yet, so their pictures count only by name, and package.json has to
  // tell when a package changes.
  for (const auto& [name, picture] : pictures) sources += name + "\n" + picture.svg;
  const std::string stamp = StampOf(sources);
  const fs::path made = out / "made";
  if (fs::exists(made) && ReadFile(made) == stamp) return 0;
  // Removed before the work and written as the last thing, so a run that stops halfway isn't taken
  // for a finished one.
  fs::remove(made);

  ReadPackage(project, "@iconify-json/fluent-emoji", "emoji/", tints, large, pictures);
  ReadPackage(project, "@iconify-json/game-icons", "icon/", tints, large, pictures);
  std::vector<Picture*> all;
  int faults = 0;
  for (auto& [name, picture] : pictures) {
    // The pointers stay good because a map doesn't move its elements; nothing may be removed from
    // it from here on.
    all.push_back(&picture);
    if (!picture.svg.empty()) continue;
    std::cerr << picture.place << ": there is no picture '" << name << "'\n";
    // Counts on, so that one run names all that is missing.
    faults++;
  }
  if (faults > 0) return faults;

  fs::create_directories(out / "drawn");
  std::atomic<int> failed = 0;
  InParallel(all.size(), [&](size_t i) {
    // An exception that left a thread would end the program, so it is caught here and counted.
    // Otherwise the jobs work on a picture of their own and need no lock.
    try {
      DrawOnce(*all[i], out / "drawn");
      Trim(*all[i]);
    } catch (const std::exception& e) {
      std::cerr << e.what() << "\n";
      failed++;
    }
  });
  if (failed > 0) return failed;

  const int pages = Pack(all);
  Json index;
  for (int page = 0; page < pages; page++) {
    const std::string file = "page" + std::to_string(page);
    WritePage(all, page, out / file);
    index["pages"].push_back({{"file", file}, {"size", kPage}});
  }
  // Width and height are those of the used part on the page; left, top and the full size let the
  // game put it where it was in the whole drawing.
  for (const Picture* p : all) {
    Json entry{{"page", p->page},         {"x", p->x},       {"y", p->y},     {"width", p->usedWidth},
               {"height", p->usedHeight}, {"left", p->left}, {"top", p->top}, {"fullWidth", p->width},
               {"fullHeight", p->height}};
    // "ui/panel" is looked up as "panel".
    const std::string drawing = p->name.substr(p->name.find('/') + 1);
    if (p->name.starts_with("ui/") && slices.contains(drawing)) entry["border"] = slices[drawing];
    index["pictures"][p->name] = entry;
  }
  // Comes after the pages it names, and before the stamp that declares them all done.
  WriteFile(out / "index.json", index.dump(1));
  WriteFile(made, stamp);
  return 0;
}

}  // namespace

int main(int count, char** arguments) { return RunMaker(count, arguments, Make); }
