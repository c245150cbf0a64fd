/*
 * Collects facts by subject and thing, turns them into text and back, and lists where two such
 * books differ. Begin() opens a subject and Add() writes to the latest one, so Begin() has to come
 * first; End() then thins out a subject that is told by its difference from another. Read() takes
 * back what Text() wrote, so that an earlier text can be compared through DifferencesFrom().
 */
#include "run/chronicle/Book.h"

#include <algorithm>
#include <set>
#include <sstream>
#include <tuple>

namespace {

const std::string kElseAs = ", else as ", kNone = "none";

}  // namespace

// ---- Writing

void Book::Begin(const std::string& subject, const std::string& like) {
  // The whole heading is also the key in subjects, so the key alone shows that a subject is
  // thinned out.
  order.push_back(like.empty() ? subject : subject + kElseAs + like);
}

void Book::Add(const std::string& about, const std::string& what, const std::string& amount) {
  subjects[order.back()][about].emplace_back(what, amount);
}

// A count of 1 goes without a number, so {N: 2, SE: 1} becomes "N*2 SE"; without a count above 0
// no fact is added.
void Book::Add(const std::string& about, const std::string& what, const Tally& tally) {
  std::string text;
  for (const auto& [name, count] : tally) {
    if (count > 0) text += (text.empty() ? "" : " ") + name + (count == 1 ? "" : "*" + std::to_string(count));
  }
  if (!text.empty()) Add(about, what, text);
}

void Book::End() {
  const size_t like = order.back().find(kElseAs);
  if (like == std::string::npos) return;
  // That one may be told by its differences, too: it isn't, or a change of the first one would be hard to follow.
  LeaveOut(subjects.at(order.back().substr(like + kElseAs.size())));
}

// Removes lines that the other text has, too.
void Book::LeaveOut(const Lines& other) {
  Lines& mine = subjects[order.back()];
  for (const auto& [about, line] : other) {
    Line& own = mine[about];
    // A thing that only the other one has is told once as "is none", not fact by fact.
    if (own.empty()) own.emplace_back("is", kNone);
    if (own[0].second == kNone) continue;
    // With "count 4, far 12" there and "count 4, far 10" here, just "far 10" stays.
    for (const Fact& each : line) {
      const auto same = std::ranges::find(own, each.first, &Fact::first);
      if (same == own.end()) {
        own.emplace_back(each.first, kNone);
      } else if (same->second == each.second) {
        own.erase(same);
      }
    }
    if (own.empty()) mine.erase(about);
  }
}

// ---- As text

std::string Book::Text() const {
  std::string text;
  for (const std::string& subject : order) {
    text += subject + "\n";
    const auto lines = subjects.find(subject);
    if (lines == subjects.end()) continue;
    for (const auto& [about, line] : lines->second) {
      text += "  " + about + ":";
      for (size_t i = 0; i < line.size(); i++) text += (i ? ", " : " ") + line[i].first + " " + line[i].second;
      text += "\n";
    }
  }
  return text;
}

Book Book::Read(const std::string& text) {
  Book book;
  std::istringstream lines(text);
  for (std::string line; std::getline(lines, line);) {
    if (!line.starts_with(' ')) {
      book.order.push_back(line);
      continue;
    }
    const size_t colon = line.find(": ");
    // The first word of a fact is its name and the rest its amount: "goes N*2 SE" gives "goes" and
    // "N*2 SE". So a name can't hold a space, and an amount can't hold ", ".
    for (size_t at = colon + 2, end; at < line.size(); at = end + 2) {
      end = std::min(line.find(", ", at), line.size());
      const size_t space = line.find(' ', at);
      book.Add(line.substr(2, colon - 2), line.substr(at, space - at), line.substr(space + 1, end - space - 1));
    }
  }
  return book;
}

// ---- Comparing

std::string Book::Find(const std::string& subject, const std::string& about, const std::string& what) const {
  const auto lines = subjects.find(subject);
  if (lines == subjects.end()) return "";
  const auto line = lines->second.find(about);
  if (line == lines->second.end()) return "";
  const auto fact = std::ranges::find(line->second, what, &Fact::first);
  return fact == line->second.end() ? "" : fact->second;
}

std::vector<Difference> Book::DifferencesFrom(const Book& before) const {
  std::set<std::tuple<std::string, std::string, std::string>> places;
  for (const Book* book : {this, &before}) {
    for (const auto& [subject, lines] : book->subjects) {
      for (const auto& [about, line] : lines) {
        for (const Fact& fact : line) places.insert({subject, about, fact.first});
      }
    }
  }
  std::vector<Difference> differences;
  for (const auto& [subject, about, what] : places) {
    const std::string now = Find(subject, about, what), then = before.Find(subject, about, what);
    if (now == then) continue;
    // In a thinned out subject a missing fact equals the other one's; elsewhere it means that
    // nothing was noted.
    const std::string same = subject.find(kElseAs) == std::string::npos ? "not told" : "as there";
    differences.push_back(
        {about + ": " + what + " " + (now.empty() ? same : now) + ", was " + (then.empty() ? same : then), subject,
         ""});
  }
  return differences;
}
