/*
 * Fetches comma-separated text as an asset, cuts it into a grid of strings and writes rows back to
 * disk. A loader's task ends in a TextAsset; CSVReader splits its text into lines and those into
 * fields, and CsvGrid answers for single cells. Quotes steer the splitting and are stripped only
 * afterwards, so these two steps can't change places.
 */
#include "content/services/Csv.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Console.h"
#include "engine/platform/Files.h"
#include "engine/text/Encoding.h"
#include "engine/text/Pattern.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"

namespace zevrin::content::services {

using engine::Ref;
using engine::Task;
using engine::TextAsset;

namespace {

// Where the quote stands that closes the field at the start of a text; 0 if it isn't a quoted one.
// Two quotes stand for one, unless nothing behind them closes the field.
std::size_t ClosingQuote(std::string_view text) {
  if (!text.starts_with('"')) return 0;
  std::size_t closing = 0;
  for (auto at = text.find('"', 1); at != text.npos; at = text.find('"', at + 2)) {
    // A quote at 1 closes nothing, so "" counts as unquoted and keeps both its quotes until
    // SplitToGrid strips them.
    if (at > 1) closing = at;
    if (!text.substr(at).starts_with("\"\"")) break;
  }
  return closing;
}

}  // namespace

Task<Ref<TextAsset>> UrlCsvLoader::LoadCSV() {
  engine::WebRequest request("GET", DownloadUrl());
  request.Send();
  const auto end = request.Completion();
  co_await end;
  // A query may hold a key, so it is cut off before the address goes into the warning and to the
  // asset.
  const std::string address(engine::WithoutQuery(request.Address()));
  if (request.Result() != engine::WebResult::Success) {
    engine::LogWarning("Error to get webRequest from:" + address +
                       " with error:" + request.Error());
  }
  co_return &TextAsset::Make(address, engine::ToValidUtf8(request.Body()));
}

std::string GoogleSheetsCsvLoader::DownloadUrl() const {
  return baseUrl + engine::PercentEncode(UrlCsvLoader::DownloadUrl()) + exportUrl;
}

Task<Ref<TextAsset>> LocalCSVLoader::LoadCSV() {
  return assetProvider_.Load<TextAsset>(filePath_);
}

CsvGrid::CsvGrid(std::vector<std::vector<std::string>> lines) : lines_(std::move(lines)) {
  for (const auto& line : lines_) columns_ = std::max(columns_, line.size());
}

std::optional<std::string> CsvGrid::At(std::size_t column, std::size_t row) const {
  if (column >= Columns() || row >= Rows()) throw std::out_of_range("There is no such cell");
  // Inside the grid's width but past the end of this row: with rows of 3 and 1 fields, At(1, 1) is
  // nullopt.
  if (column >= lines_[row].size()) return std::nullopt;
  return lines_[row][column];
}

CsvGrid CSVReader::SplitToGrid() const {
  const engine::Pattern quotes(quoteRemovePattern);
  std::vector<std::vector<std::string>> lines;
  for (const auto& line : engine::Split(csvFile_->text, {&lineSeparator, 1})) {
    for (auto& field : lines.emplace_back(SplitCsvLine(line))) field = quotes.Replace(field, "");
  }
  return CsvGrid(std::move(lines));
}

std::vector<std::string> CSVReader::SplitCsvLine(std::string_view line) {
  std::vector<std::string> fields;
  while (!line.empty()) {
    std::size_t taken = std::min(line.find_first_of(",\r\n"), line.size());
    if (const auto closing = ClosingQuote(line)) {
      fields.emplace_back(line.substr(1, closing - 1));
      taken = closing + 1;
    } else {
      fields.emplace_back(line.substr(0, taken));
    }
    // Takes the comma along. At a carriage return or line feed nothing has been taken, and without
    // this step the loop would never end: "b\r" gives "b", then "" for the "\r".
    if (taken == 0 || line.substr(taken).starts_with(',')) ++taken;
    line.remove_prefix(taken);
  }
  return fields;
}

void CSVWriter::WriteData(const std::vector<std::vector<std::string>>& rows) const {
  std::string content;
  // The last row ends with a line feed too, so SplitToGrid reads one more, empty row.
  for (const auto& row : rows) content += engine::Join(row, ",") + '\n';
  SaveToFile(content);
}

void CSVWriter::SaveToFile(std::string_view content) const {
  const std::string file = std::filesystem::path(folderPath_) / (fileName_ + ".csv");
  engine::WriteFile(file, content);
  engine::LogInfo("CSV file written to \"" + file + '"');
}

}  // namespace zevrin::content::services
