#include "ui/Look.h"

#include <algorithm>
#include <cmath>

#include "Finger.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/draw/DrawnQuads.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Figure.h"
#include "engine/ui/Group.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/Timelines.h"
#include "engine/world/Particles.h"
#include "engine/world/Picture.h"
#include "engine/world/Screen.h"
#include "ui/CustomPopup.h"

using namespace engine;

namespace {

// Whole steps: a change of a few units is none. Halves are common, so they don't lie on the border.
int Rounded(float value, float step) { return static_cast<int>(std::floor(value / step + 0.514f) * step); }

std::string Hex(const Color& color) {
  const auto part = [](float value) { return std::clamp(Rounded(value * 15, 1), 0, 15); };
  return fmt::format("#{:x}{:x}{:x}", part(color.r), part(color.g), part(color.b));
}

// Adds a number if several children have the same name.
std::string NameAmongSame(const SceneObject& object) {
  int count = 1;
  for (int i = 0; i < object.SiblingIndex(); i++) {
    const SceneObject& other = *object.Parent()->Child(i);
    count += other.IsActive() && !other.IsDoomed() && other.Name() == object.Name();
  }
  return object.Name() + (count > 1 ? std::to_string(count) : "");
}

// Sets an endless movement back to its beginning, and returns its name.
std::string RestartLoop(const SceneObject& object) {
  auto* timelines = object.Get<Timelines>();
  if (!timelines || !timelines->IsActiveAndEnabled()) return "";
  const std::string name = timelines->Playing();
  const bool loops = std::ranges::any_of(timelines->GetTimelines(),
                                         [&](const Timeline& each) { return each.loops && each.name == name; });
  if (!loops) return "";
  const int before = Tweens::Count();
  timelines->Stop();
  if (Tweens::Count() == before) return "";  // the timeline wasn't running
  timelines->Play(name);
  return name;
}

// Whether a text goes on while somebody looks, like a countdown.
bool IsClock(const std::string& text) {
  return text.find(':') != std::string::npos && text.find_first_not_of("0123456789:") == std::string::npos;
}

class Writer {
 public:
  explicit Writer(Look& look) : look(look) {}

  void Walk(const SceneObject& object, const std::string& place, const Rect& above, Rect::Box seen) {
    const size_t first = look.things.size();
    if (const auto* popup = object.Get<CustomPopup>(); popup && popup->isOpen) look.covered = first;
    const auto* group = object.Get<Group>();
    const std::string loop = RestartLoop(object);
    if (const auto* timelines = object.Get<Timelines>(); timelines && loop.empty())
      look.movements[place] = timelines->Playing();
    if (const auto* figure = object.Get<Figure>(); figure && figure->GetAnimator()) {
      const std::string& state = figure->GetAnimator()->State();
      look.movements[place + "/" + object.Name()] = state == "Idle" || state == "Walk" ? "" : state;
    }
    if (group && group->alpha < 0.01f && loop.empty()) return;
    const auto* rect = object.Get<Rect>();
    if (!rect) return;
    const Rect::Box box = BoxOf(*rect);
    Look::Words words;
    if (!loop.empty() && Meets(box, seen)) words.push_back("plays-" + loop);
    if (group) Describe(*group, words);
    const auto* graphic = object.Get<Graphic>();
    if (graphic && graphic->IsEnabled() && graphic->color.a > 0.01f && IsSeen(*graphic, box, seen))
      Describe(*graphic, words);
    if (const auto* button = object.Get<Button>(); button && Meets(box, seen)) {
      words.emplace_back(Finger::CanTap(*button) ? "tap" : "no-tap");
    }
    if (rect->pressed > 0.05f) words.emplace_back("pressed");
    if (!words.empty()) {
      if (rect != &above) Place(*rect, above, words);
      look.things.emplace_back(place, words);
    }
    const Rect& on = words.empty() ? above : *rect;
    if (const Mask* mask = object.Get<Mask>()) {
      const Vec2 margin = mask->margin * Vec2(object.WorldScale());
      seen = {glm::max(seen.low, box.low - margin), glm::min(seen.high, box.high + margin), false};
    }
    for (const SceneObject* child : object.Children()) {
      if (!child->IsDoomed() && child->IsActive()) Walk(*child, place + "/" + NameAmongSame(*child), on, seen);
    }
    SumUpScenery(place, first);
  }

 private:
  static Rect::Box BoxOf(const Rect& rect) {
    Rect::Box box{Vec2(INFINITY), Vec2(-INFINITY), false};
    for (const Vec3 corner : rect.WorldCorners().points) {
      box.low = glm::min(box.low, Vec2(corner));
      box.high = glm::max(box.high, Vec2(corner));
    }
    return box;
  }
  // Whether a graphic can be seen. Those that stand at a point draw beyond it.
  static bool IsSeen(const Graphic& graphic, const Rect::Box& box, const Rect::Box& seen) {
    const bool needsSize = dynamic_cast<const Image*>(&graphic) || dynamic_cast<const Text*>(&graphic) ||
                           dynamic_cast<const LivePicture*>(&graphic);
    return Meets(box, seen) && (!needsSize || box.high.x > box.low.x);
  }
  static bool Meets(const Rect::Box& a, const Rect::Box& b) {
    constexpr float kLeast = 3;  // pixels
    const Vec2 size = glm::min(a.high, b.high) - glm::max(a.low, b.low);
    return std::min(size.x, size.y) > (a.high == a.low ? -1 : kLeast);
  }

  static void Describe(const Group& group, Look::Words& words) {
    if (group.alpha < 0.99f) words.push_back(fmt::format("alpha-{}%", Rounded(group.alpha * 100, 10)));
    if (group.grey > 0.01f) words.push_back(fmt::format("grey-{}%", Rounded(group.grey * 100, 10)));
    if (group.brightness < 0.99f) words.push_back(fmt::format("light-{}%", Rounded(group.brightness * 100, 10)));
  }

  void Describe(const Graphic& graphic, Look::Words& words) {
    if (const auto* text = dynamic_cast<const Text*>(&graphic)) {
      if (text->Shown().empty()) return;
      std::string shown = text->Shown();
      if (IsClock(shown)) shown = "#:#";
      std::ranges::replace(shown, '\n', '|');
      words.push_back('"' + shown + '"');
      words.push_back(std::to_string(Rounded(text->FontSize(), 1)));
    } else if (const auto* image = dynamic_cast<const Image*>(&graphic)) {
      words.push_back(image->picture.Path().empty() ? "plain" : image->picture.Path());
      if (image->kind == ImageKind::Filled) words.push_back(fmt::format("{}%", Rounded(image->FillAmount() * 100, 1)));
      if (image->material) Describe(image->material->ForDrawing(nullptr), words);
    } else if (const auto* figure = dynamic_cast<const Figure*>(&graphic)) {
      words.push_back(figure->who.Path());
      for (const Picture* each : figure->Object().GetAllInChildren<Picture>()) {
        if (each->hand != Hand::None) words.push_back(each->picture.Path());
      }
    } else if (const auto* particles = dynamic_cast<const CanvasParticles*>(&graphic)) {
      if (!particles->IsAlive()) return;
      words.push_back((particles->look.loops ? "flying " : "bursts ") + particles->look.picture.Path());
    } else if (const auto* live = dynamic_cast<const LivePicture*>(&graphic)) {
      words.push_back(live->sprite ? DrawnQuads::NameOf(*live->sprite->texture) : "nothing");
    } else {
      words.emplace_back(graphic.Type().name);
    }
    if (const std::string color = Hex(graphic.color); color != "#fff") words.push_back(color);
    if (graphic.color.a < 0.99f) words.push_back(fmt::format("{}%", Rounded(graphic.color.a * 100, 10)));
  }
  static void Describe(const Material::Drawing& how, Look::Words& words) {
    if (how.effect.grey > 0.01f) words.emplace_back("grey");
    if (how.effect.glow > 0.01f) words.emplace_back("glows");
    if (how.effect.flash > 0.01f) words.emplace_back("flashes");
    if (how.picture) words.push_back(how.picture->Path());
  }

  // An island with all its trees and stones, where there is nothing to read or to tap.
  void SumUpScenery(const std::string& place, size_t first) {
    constexpr size_t kMany = 15;
    const auto begin = look.things.begin() + static_cast<ptrdiff_t>(first);
    if (look.things.size() < first + kMany) return;
    uint32_t sum = 0;
    bool isOfWorld = false;
    for (auto each = begin; each != look.things.end(); each++) {
      for (const std::string& word : each->second) {
        if (word[0] == '"' || word.ends_with("tap")) return;
        isOfWorld = isOfWorld || word.starts_with("world/");
        for (const char letter : word) sum = sum * 31 + static_cast<uint8_t>(letter);
      }
    }
    if (!isOfWorld) return;
    Look::Words words{fmt::format("{}-pictures", look.things.size() - first), fmt::format("sum-{:04x}", sum & 0xFFFF)};
    look.things.erase(begin, look.things.end());
    look.things.emplace_back(place, std::move(words));
  }

  // Adds the place relative to the middle of its parent, unless it fills that.
  static void Place(const Rect& rect, const Rect& on, Look::Words& words) {
    constexpr float kStep = 5;
    const Rect::Box box = rect.BoxIn(on);
    const Vec2 middle = (box.low + box.high - on.Low() - on.High()) / 2.0f, size = box.high - box.low;
    const int x = Rounded(middle.x, kStep), y = Rounded(middle.y, kStep);
    if (x || y) words.push_back(fmt::format("{},{}", x, y));
    if (!rect.Get<Text>() && glm::length(size - on.Size()) > kStep)
      words.push_back(fmt::format("{}x{}", Rounded(size.x, kStep), Rounded(size.y, kStep)));
  }

  Look& look;
};

}  // namespace

Look Look::Now() {
  Look look;
  for (const Canvas* canvas : Canvas::All()) {
    if (canvas->space == CanvasSpace::World) continue;
    Writer(look).Walk(canvas->Object(), canvas->Object().Name(), *canvas->Get<Rect>(),
                      {Vec2(0), Screen::Size(), false});
  }
  return look;
}

std::string Look::PlaceOf(const SceneObject& object) {
  return object.Parent() ? PlaceOf(*object.Parent()) + "/" + NameAmongSame(object) : object.Name();
}

Look Look::InFront() const {
  Look front = *this;
  if (covered < things.size())
    front.things.erase(front.things.begin(), front.things.begin() + static_cast<ptrdiff_t>(covered));
  front.covered = 0;
  return front;
}

std::vector<std::string> Look::Shown() const {
  std::vector<std::string> all;
  for (const auto& [place, words] : things) {
    for (const std::string& word : words) {
      if (word.starts_with('"')) {
        all.push_back(word);
      } else if (word.find('/') != std::string::npos) {
        all.push_back(place.substr(place.rfind('/') + 1) + ":" + word);
      }
    }
  }
  return all;
}

void Look::Compare(const Look& other, std::set<std::string>& different) const {
  if (things == other.things) return;
  std::map<std::string, const Words*> others;
  for (const auto& [place, words] : other.things) others[place] = &words;
  for (const auto& [place, words] : things) {
    const auto found = others.find(place);
    if (found == others.end() || *found->second != words) different.insert(place);
    if (found != others.end()) others.erase(found);
  }
  for (const auto& [place, words] : others) different.insert(place);
}

void Look::Blur(const Look& other) {
  if (things == other.things) return;
  std::map<std::string, const Words*> others;
  for (const auto& [place, words] : other.things) others[place] = &words;
  for (auto& [place, words] : things) {
    const auto found = others.find(place);
    if (found == others.end()) {
      words = {"~"};
    } else if (*found->second != words) {
      std::erase_if(words, [&](const std::string& word) {
        return std::ranges::find(*found->second, word) == found->second->end();
      });
      if (words.empty() || words.back() != "~") words.emplace_back("~");
    }
    if (found != others.end()) others.erase(found);
  }
  for (const auto& [place, words] : others) things.push_back({place, {"~"}});
}

void Look::Replace(const std::string& text, const std::string& by) {
  for (auto& [place, words] : things) {
    for (std::string& word : words) {
      if (const size_t at = word.find(text); at != std::string::npos && !text.empty())
        word.replace(at, text.size(), by);
    }
  }
}
