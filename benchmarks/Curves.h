#pragma once
#include <deque>
#include <string>
#include <utility>
#include <vector>

// A picture of numbers over time: panels below each other, in each the curves of several runs and their mean.
class Curves {
 public:
  struct Panel {
    std::string title;
    float seconds = 0;
    std::vector<std::vector<float>> curves;            // a value for each second
    std::vector<std::pair<float, std::string>> marks;  // what begins when
  };
  Panel& Add(const std::string& title, float seconds);
  void Write(const std::string& path) const;  // as PNG

 private:
  std::deque<Panel> panels;
};
