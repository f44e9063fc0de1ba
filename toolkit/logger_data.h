// The data of a log viewer: entries by category, the colour of each category, and a filter.
#pragma once
#include <array>

#include "engine/engine.h"
#include "toolkit/logger.h"

namespace plazio {

class LoggerData {
 public:
  // One bit for each category, in the order of their first entries. It is set if the category is shown. The 33rd
  // category uses the first bit again.
  int currentCategoryMask = -1;

  void Log(LogMessage entry);
  void Clear();                         // keeps the categories
  void Copy(const LoggerData& other) {  // adds the entries of another viewer; their categories have no colour yet
    entries_.insert(entries_.end(), other.entries_.begin(), other.entries_.end());
  }
  const std::vector<LogMessage>& GetLogMessages() const { return entries_; }

  // The next three functions apply currentCategoryMask.
  bool IsMasked(const LogMessage& entry) const;                 // whether the entry is shown
  std::vector<const LogMessage*> GetMaskedLogMessages() const;  // the entries that are shown
  std::array<int, 5> CountMaskedByType() const;                 // indexed by LogType

  const std::vector<std::string>& GetCategoryNames() const { return categories_; }
  Colour GetCategoryColor(std::string_view category) const;  // black for an unknown category
  void SetCategoryColor(std::string_view category, Colour colour);

  // Returns the entries and the colours of the categories as JSON, for OnAfterDeserialize.
  std::string OnBeforeSerialize() const;
  void OnAfterDeserialize(const std::string& stored);  // replaces all data; throws if the text is invalid

 private:
  size_t IndexOfCategory(std::string_view category) const;  // the number of categories if it is unknown
  std::vector<LogMessage> entries_;
  std::vector<std::string> categories_;
  std::map<std::string, Colour, std::less<>> colours_;  // by category; may have categories without entries
  size_t colorIndex_ = 0;
};

}  // namespace plazio
