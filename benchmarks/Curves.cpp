#include "Curves.h"

#include <fmt/core.h>
#include <librsvg/rsvg.h>

#include <algorithm>
#include <stdexcept>

namespace {

constexpr float kWidth = 1600, kHeight = 230, kLeft = 50, kTop = 30, kBottom = 24;  // sizes of a panel
constexpr float kPlotHeight = kHeight - kTop - kBottom;

std::string Line(const std::vector<float>& values, float step, float most, const char* look) {
  std::string points;
  for (size_t i = 0; i < values.size(); i++) {
    points += fmt::format("{:.1f},{:.1f} ", kLeft + step * static_cast<float>(i), kPlotHeight * (1 - values[i] / most));
  }
  return fmt::format("<polyline points='{}' fill='none' {}/>", points, look);
}

std::string Words(float x, float y, const std::string& text, int size) {
  return fmt::format("<text x='{}' y='{}' font-size='{}' font-family='sans-serif'>{}</text>", x, y, size, text);
}

// The mean of curves of that length, if more than a third are that long.
std::vector<float> MeanOf(const std::vector<std::vector<float>>& curves) {
  std::vector<float> mean;
  for (size_t i = 0;; i++) {
    float sum = 0;
    size_t count = 0;
    for (const auto& curve : curves) {
      if (i < curve.size()) sum += curve[i], count++;
    }
    if (count * 3 <= curves.size()) return mean;
    mean.push_back(sum / static_cast<float>(count));
  }
}

std::string Draw(const Curves::Panel& panel, float step) {
  float most = 10;
  for (const auto& curve : panel.curves) most = std::max(most, std::ranges::max(curve));
  std::string svg = Words(kLeft, -10, panel.title, 16);
  for (const float part : {0.0f, 0.5f, 1.0f}) {
    const float y = kPlotHeight * (1 - part);
    svg += fmt::format("<line x1='{}' y1='{}' x2='{}' y2='{}' stroke='#ccc'/>", kLeft, y, kWidth, y);
    svg += Words(8, y + 5, fmt::format("{:.0f}", most * part), 13);
  }
  for (float minute = 0; minute * 60 <= panel.seconds; minute++) {
    svg += Words(kLeft + step * minute * 60, kPlotHeight + 16, fmt::format("{:.0f} min", minute), 13);
  }
  for (const auto& curve : panel.curves) svg += Line(curve, step, most, "stroke='#3a7bd5' stroke-opacity='0.18'");
  svg += Line(MeanOf(panel.curves), step, most, "stroke='#c0392b' stroke-width='2'");
  for (const auto& [time, name] : panel.marks) {
    const float x = kLeft + step * time;
    svg += fmt::format("<line x1='{}' y1='0' x2='{}' y2='{}' stroke='#888' stroke-dasharray='4'/>", x, x, kPlotHeight);
    svg += Words(x + 3, 12, name, 13);
  }
  return svg;
}

cairo_surface_t* Surface(float width, float height) {
  return cairo_image_surface_create(CAIRO_FORMAT_RGB24, static_cast<int>(width), static_cast<int>(height));
}

void Save(cairo_surface_t* surface, const std::string& path) {
  const bool isWritten = cairo_surface_write_to_png(surface, path.c_str()) == CAIRO_STATUS_SUCCESS;
  cairo_surface_destroy(surface);
  if (!isWritten) throw std::runtime_error(path + " can't be written");
}

}  // namespace

Curves::Panel& Curves::Add(const std::string& title, float seconds) { return panels.emplace_back(title, seconds); }

void Curves::Write(const std::string& path) const {
  cairo_surface_t* const surface = Surface(kWidth, Height());
  DrawOn(surface, 0, 1);
  Save(surface, path);
}

void Curves::WriteBelow(const std::string& path) const {
  cairo_surface_t* const picture = cairo_image_surface_create_from_png(path.c_str());
  const auto width = static_cast<float>(cairo_image_surface_get_width(picture)),
             height = static_cast<float>(cairo_image_surface_get_height(picture));
  const float scale = width / kWidth;
  cairo_surface_t* const surface = Surface(width, height + scale * Height());
  cairo_t* const context = cairo_create(surface);
  cairo_set_source_surface(context, picture, 0, 0);
  cairo_paint(context);
  cairo_destroy(context);
  cairo_surface_destroy(picture);
  DrawOn(surface, height, scale);
  Save(surface, path);
}

float Curves::Height() const { return kHeight * static_cast<float>(panels.size()); }

void Curves::DrawOn(cairo_surface_t* surface, float top, float scale) const {
  float longest = 60;
  for (const Panel& each : panels) longest = std::max(longest, each.seconds);
  const float step = (kWidth - kLeft - 10) / longest, height = Height();
  std::string svg = fmt::format("<svg xmlns='http://www.w3.org/2000/svg' width='{}' height='{}'>", kWidth, height);
  svg += "<rect width='100%' height='100%' fill='white'/>";
  for (size_t i = 0; i < panels.size(); i++) {
    svg += fmt::format("<g transform='translate(0 {})'>{}</g>", kTop + kHeight * static_cast<float>(i),
                       Draw(panels[i], step));
  }
  svg += "</svg>";
  RsvgHandle* const drawing =
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), nullptr);
  if (!drawing) throw std::runtime_error("the curves can't be drawn");
  cairo_t* const context = cairo_create(surface);
  const RsvgRectangle area{0, top, kWidth * scale, height * scale};
  rsvg_handle_render_document(drawing, context, &area, nullptr);
  cairo_destroy(context);
  g_object_unref(drawing);
}
