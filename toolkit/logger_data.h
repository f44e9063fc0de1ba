// What a log viewer holds: entries by category, each with its colour, and those that are shown at the moment.
#pragma once
#include <array>

#include "engine/engine.h"
#include "toolkit/logger.h"

namespace plazio {

class LoggerData {
 public:
  int currentCategoryMask = -1;  // a bit for each category in the order of their first entries; from the 33rd on anew

  void Log(LogMessage entry);
  void Clear();                         // categories stay
  void Copy(const LoggerData& other) {  // its entries, whose categories have no colour yet
    entries_.insert(entries_.end(), other.entries_.begin(), other.entries_.end());
  }
  const std::vector<LogMessage>& GetLogMessages() const { return entries_; }

  // As the mask says.
  bool IsMasked(const LogMessage& entry) const;  // it is shown
  std::vector<const LogMessage*> GetMaskedLogMessages() const;
  std::array<int, 5> GetLogCount() const;  // by LogType

  const std::vector<std::string>& GetCategoryNames() const { return categories_; }
  Colour GetCategoryColor(std::string_view category) const;  // black for an unknown one
  void SetCategoryColor(std::string_view category, Colour colour);

  // As it is stored: entries, and the colours of their categories.
  std::string OnBeforeSerialize() const;
  void OnAfterDeserialize(const std::string& stored);  // categories come anew, in the order of the entries

 private:
  size_t Find(std::string_view category) const;
  std::vector<LogMessage> entries_;
  std::vector<std::string> categories_;
  std::map<std::string, Colour, std::less<>> colours_;  // by category, also of those without entries
  size_t colorIndex_ = 0;
};

}  // namespace plazio
