#pragma once
#include <deque>
#include <string>
#include <utility>
#include <vector>

struct _cairo_surface;

// A picture of numbers over time: panels below each other, in each the curves of several runs and their mean.
class Curves {
 public:
  struct Panel {
    std::string title;
    float seconds = 0;
    std::vector<std::vector<float>> curves;            // a value for each second
    std::vector<std::pair<float, std::string>> marks;  // what begins at which second
  };
  Panel& Add(const std::string& title, float seconds);
  void Write(const std::string& path) const;       // writes a PNG file
  void WriteBelow(const std::string& path) const;  // the picture that is in that file

 private:
  float Height() const;
  void DrawOn(_cairo_surface* surface, float top, float scale) const;

  std::deque<Panel> panels;
};
