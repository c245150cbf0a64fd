#pragma once
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "Differences.h"

// What was written down about some subjects, as text that people read and compare. A subject has a line for each thing
// that there is something to tell about, and that line has facts:
//
//   TORNADO
//     Tornado: count 4, goes N*2 SE, far 12
//
// Facts are told only where they differ when the subject says that it is "else as" another one.
class Book {
 public:
  using Tally = std::map<std::string, int>;

  static Book Read(const std::string& text);
  std::string Text() const;

  void Begin(const std::string& subject, const std::string& like);
  void Add(const std::string& about, const std::string& what, const std::string& amount);
  void Add(const std::string& about, const std::string& what, const Tally& tally);
  void End();

  std::vector<Difference> DifferencesFrom(const Book& before) const;  // "Tornado: count 4, was 12", in TORNADO

 private:
  using Fact = std::pair<std::string, std::string>;  // what is counted, and how often
  using Line = std::vector<Fact>;
  using Lines = std::map<std::string, Line>;  // facts by the thing that they are about

  void LeaveOut(const Lines& other);
  std::string Find(const std::string& subject, const std::string& about, const std::string& what) const;

  std::vector<std::string> order;
  std::map<std::string, Lines> subjects;
};
