#include "tools/pack_lists.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <optional>
#include <pugixml.hpp>
#include <regex>
#include <sstream>

namespace plazio {

namespace fs = std::filesystem;

void AddMistake(Mistakes& mistakes, const fs::path& file, long line, const std::string& description) {
  mistakes.push_back(file.string() + ":" + std::to_string(line) + ": " + description);
}

std::vector<Package> MakePackagePerModule(const fs::path& root, const std::vector<std::string>& modulesByLayer) {
  std::vector<Package> packages;
  for (size_t layer = 0; layer < modulesByLayer.size(); ++layer) {
    std::istringstream modules(modulesByLayer[layer]);
    const bool isOnlyModule = modulesByLayer[layer].find(' ') == std::string::npos;
    for (std::string module; modules >> module;) {
      packages.push_back({.name = fs::path(module).filename(),
                          .content = root / module / "content",
                          .layer = static_cast<int>(layer),
                          .isAlwaysInstalled = isOnlyModule});
    }
  }
  return packages;
}

namespace {

std::string Quoted(const std::string& text) { return "\"" + text + "\""; }
const std::regex numberPattern("[0-9]+(\\.[0-9]+)?");

enum class Separator { Tab, Spaces };

// A list file as a table. Lines that begin with # are comments. A row with a wrong number of columns is reported and
// left out.
class Table {
 public:
  struct Row {
    int line;
    std::vector<std::string> cells;
  };
  std::vector<Row> rows;

  Table(const fs::path& list, const std::vector<std::string>& columns, Mistakes& mistakes,
        Separator separator = Separator::Tab)
      : list_(list), mistakes_(mistakes) {
    std::ifstream in(list);
    if (!in) mistakes.push_back(list.string() + ": cannot be read");
    int number = 0;
    for (std::string line; std::getline(in, line);) {
      ++number;
      if (line.ends_with('\r') || line.starts_with("\xef\xbb\xbf")) {
        ReportMistake(number, "has Windows line ends or a byte order mark; save it as plain UTF-8 with LF line ends");
        return;
      }
      if (line.empty() || line[0] == '#') continue;
      Row row{number, {}};
      std::istringstream cells(line + '\t');  // without this tab, an empty last cell would not be read
      auto readCell = [&](std::string& cell) {
        return separator == Separator::Spaces ? bool(cells >> cell) : bool(std::getline(cells, cell, '\t'));
      };
      for (std::string cell; readCell(cell);) row.cells.push_back(cell);
      if (row.cells.size() == columns.size()) {
        rows.push_back(row);
      } else {
        std::string names;
        for (auto& column : columns) names += (names.empty() ? "" : ", ") + column;
        ReportMistake(row.line, std::to_string(row.cells.size()) + " columns instead of " +
                                    std::to_string(columns.size()) + ": " + names);
      }
    }
  }

  void ReportMistake(int line, const std::string& description) { AddMistake(mistakes_, list_, line, description); }

  // Reports a mistake if an earlier call had the same name.
  void CheckUnique(int line, const std::string& name) {
    auto [first, isNew] = lineOfName_.try_emplace(name, line);
    if (!isNew) ReportMistake(line, Quoted(name) + " is already in line " + std::to_string(first->second));
  }

 private:
  const fs::path list_;
  Mistakes& mistakes_;
  std::map<std::string, int> lineOfName_;
};

const Package* FindPackage(const std::vector<Package>& packages, const std::string& name) {
  auto found = std::ranges::find(packages, name, &Package::name);
  return found == packages.end() ? nullptr : &*found;
}

// The numbers are separated by spaces, and can be negative.
std::optional<std::array<double, 4>> ParseFourNumbers(const std::string& text) {
  std::array<double, 4> numbers;
  std::istringstream in(text);
  for (double& number : numbers) in >> number;
  const bool hasFourNumbers = !in.fail();
  const bool hasMoreText = !(in >> std::ws).eof();
  if (!hasFourNumbers || hasMoreText) return {};
  return numbers;
}

// Returns whether the borders are four numbers of at least 0 that fit into the box. Empty borders always fit.
bool BordersFit(const std::array<double, 4>& box, const std::string& borders) {
  if (borders.empty()) return true;
  const auto widths = ParseFourNumbers(borders);
  if (!widths || std::ranges::min(*widths) < 0) return false;
  const auto [left, right, top, bottom] = *widths;
  const auto [x, y, width, height] = box;
  return left + right <= width && top + bottom <= height;
}

// Returns all ids in an SVG file, and "" for elements without an id. If the file is not valid XML, adds a mistake and
// returns an empty set.
std::set<std::string> ReadSvgIds(const fs::path& file, Mistakes& mistakes) {
  std::ifstream in(file);
  std::string text{std::istreambuf_iterator<char>(in), {}};
  pugi::xml_document document;
  if (auto result = document.load_buffer(text.data(), text.size()); !result) {
    const auto lineBreaksBefore = std::count(text.begin(), text.begin() + result.offset, '\n');
    AddMistake(mistakes, file, lineBreaksBefore + 1, result.description());
    return {};
  }
  std::set<std::string> ids;
  document.find_node([&](pugi::xml_node node) {
    ids.insert(node.attribute("id").value());
    return false;  // continues with the next node
  });
  return ids;
}

std::set<std::string> FindPlaceholders(const std::string& text) {  // such as {0} and {gold}
  static const std::regex pattern("\\{[^}]*\\}?");
  std::set<std::string> placeholders;
  for (std::sregex_iterator match(text.begin(), text.end(), pattern), end; match != end; ++match) {
    placeholders.insert(match->str());
  }
  return placeholders;
}

// Reports sprites that have the same name as a sprite in an always installed package, but look different. All packages
// can use the sprites of always installed packages, so the name would be ambiguous.
void ReportAmbiguousSpriteNames(const std::vector<Sprite>& sprites, const std::vector<Package>& packages,
                                Table& table) {
  std::map<std::string, const Sprite*> commonSprites;
  for (auto& sprite : sprites) {
    const Package* package = FindPackage(packages, sprite.package);
    if (package && package->isAlwaysInstalled) commonSprites.try_emplace(sprite.name, &sprite);
  }
  for (auto& sprite : sprites) {
    auto found = commonSprites.find(sprite.name);
    if (found == commonSprites.end()) continue;
    const Sprite& common = *found->second;
    if (common.Appearance() == sprite.Appearance()) continue;
    table.ReportMistake(sprite.line, Quoted(sprite.name) + " looks different in " + common.package + ", line " +
                                         std::to_string(common.line));
  }
}

}  // namespace

std::vector<Sprite> ReadSprites(const fs::path& list, const std::vector<Package>& packages, Mistakes& mistakes) {
  Table table(list, {"name", "file", "id", "box", "borders", "package"}, mistakes);
  std::vector<Sprite> sprites;
  std::map<std::string, std::set<std::string>> idsByFile;  // ids of the drawings in each SVG file
  for (auto& row : table.rows) {
    Sprite sprite{.line = row.line,
                  .name = row.cells[0],
                  .file = row.cells[1],
                  .id = row.cells[2],
                  .box = {},  // set below if the numbers are valid
                  .borders = row.cells[4],
                  .package = row.cells[5]};
    table.CheckUnique(row.line, sprite.package + "/" + sprite.name);
    if (sprite.name.empty() || sprite.name.find(' ') != std::string::npos) {
      table.ReportMistake(row.line, "a name is one word without spaces, not " + Quoted(sprite.name));
    }
    if (!FindPackage(packages, sprite.package))
      table.ReportMistake(row.line, "there is no package " + Quoted(sprite.package));

    const auto box = ParseFourNumbers(row.cells[3]);
    constexpr size_t width = 2, height = 3;  // indexes in the box
    if (box && box->at(width) > 0 && box->at(height) > 0) {
      sprite.box = *box;
      if (!BordersFit(sprite.box, sprite.borders)) {
        table.ReportMistake(
            row.line,
            "borders are four numbers (left, right, top, bottom) that fit into the box, not " + Quoted(sprite.borders));
      }
    } else {
      table.ReportMistake(row.line, "a box is x, y, width and height, not " + Quoted(row.cells[3]));
    }

    fs::path file = list.parent_path() / sprite.file;
    if (!fs::is_regular_file(file)) {
      table.ReportMistake(row.line, "there is no file " + Quoted(sprite.file));
    } else {
      if (!idsByFile.contains(sprite.file)) idsByFile[sprite.file] = ReadSvgIds(file, mistakes);
      auto& ids = idsByFile[sprite.file];
      const bool isValidSvg = !ids.empty();  // ReadSvgIds has already reported an invalid file.
      if (isValidSvg && !ids.contains(sprite.id)) {
        table.ReportMistake(row.line, sprite.file + " has no drawing " + Quoted(sprite.id));
      }
    }
    sprites.push_back(sprite);
  }
  ReportAmbiguousSpriteNames(sprites, packages, table);
  return sprites;
}

std::set<SoundFile> ReadSoundFiles(const fs::path& list, const std::vector<Package>& packages, Mistakes& mistakes) {
  Table table(list, {"key", "file", "category", "package", "length", "what it says"}, mistakes);
  std::set<SoundFile> files;
  for (auto& row : table.rows) {
    const std::string& key = row.cells[0];
    const std::string& file = row.cells[1];
    const std::string& category = row.cells[2];
    const std::string& package = row.cells[3];
    const std::string& seconds = row.cells[4];
    table.CheckUnique(row.line, key);
    if (!fs::is_regular_file(list.parent_path() / file))
      table.ReportMistake(row.line, "there is no file " + Quoted(file));
    if (category != "effect" && category != "voice" && category != "music") {
      table.ReportMistake(row.line, "a sound is an effect, a voice or music, not " + Quoted(category));
    }
    if (!FindPackage(packages, package)) table.ReportMistake(row.line, "there is no package " + Quoted(package));
    if (!std::regex_match(seconds, numberPattern)) table.ReportMistake(row.line, Quoted(seconds) + " is not a number");
    files.insert({file, package});
  }
  return files;
}

void CheckTexts(const fs::path& list, Mistakes& mistakes) {
  Table table(list, {"key", "vi", "en", "placeholders", "where"}, mistakes);
  for (auto& row : table.rows) {
    const std::string& key = row.cells[0];
    const std::string& vietnamese = row.cells[1];
    const std::string& english = row.cells[2];
    table.CheckUnique(row.line, key);
    if (vietnamese.empty() || english.empty()) {
      table.ReportMistake(row.line,
                          Quoted(key) + " has no " + (vietnamese.empty() ? "Vietnamese" : "English") + " text");
    } else if (FindPlaceholders(vietnamese) != FindPlaceholders(english)) {
      table.ReportMistake(row.line,
                          Quoted(key) + " has different placeholders, such as {0}, in Vietnamese and English");
    }
  }
}

std::set<fs::path> ReadFonts(const fs::path& list, const fs::path& fonts, Mistakes& mistakes) {
  std::map<std::string, fs::path> installed;
  for (auto& entry : fs::recursive_directory_iterator(fonts)) installed[entry.path().filename()] = entry.path();
  static const std::regex colourPattern("[0-9a-f]{6}");
  Table table(list, {"style", "file", "size", "colour", "line"}, mistakes, Separator::Spaces);
  std::set<fs::path> files;
  for (auto& row : table.rows) {
    const std::string& style = row.cells[0];
    const std::string& fileName = row.cells[1];
    const std::string& colour = row.cells[3];
    table.CheckUnique(row.line, style);
    auto file = installed.find(fileName);
    if (file == installed.end()) {
      table.ReportMistake(row.line, "there is no font " + Quoted(fileName) + " in " + fonts.string());
    } else {
      files.insert(file->second);
    }
    for (int column : {2, 4}) {  // the size and the line height
      const std::string& cell = row.cells[column];
      if (!std::regex_match(cell, numberPattern)) table.ReportMistake(row.line, Quoted(cell) + " is not a number");
    }
    if (!std::regex_match(colour, colourPattern)) {
      table.ReportMistake(row.line, "a colour is six characters from 0-9 and a-f, not " + Quoted(colour));
    }
  }
  return files;
}

}  // namespace plazio
