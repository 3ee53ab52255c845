#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "content/services/AssetProviders.h"
#include "engine/scene/TextAsset.h"

// Small tables as comma-separated text: fetching, reading and writing them.

namespace zevrin::content::services {

class ICsvLoader {
 public:
  virtual ~ICsvLoader() = default;
  virtual engine::Task<engine::Ref<engine::TextAsset>> LoadCSV() = 0;
};

/// Each load makes an asset that the caller releases. After a failure, which is a warning, it holds
/// whatever has arrived.
class UrlCsvLoader : public ICsvLoader {
 public:
  explicit UrlCsvLoader(std::string downloadUrl) : downloadUrl_(std::move(downloadUrl)) {}
  virtual std::string DownloadUrl() const { return downloadUrl_; }
  engine::Task<engine::Ref<engine::TextAsset>> LoadCSV() override;

 private:
  std::string downloadUrl_;
};

/// A spreadsheet that everybody may read, by the id of its document.
class GoogleSheetsCsvLoader : public UrlCsvLoader {
 public:
  static constexpr auto baseUrl = "https://docs.google.com/spreadsheets/d/";
  static constexpr auto exportUrl = "/export?format=csv";

  using UrlCsvLoader::UrlCsvLoader;
  std::string DownloadUrl() const override;
};

/// The provider must outlive it.
class LocalCSVLoader : public ICsvLoader {
 public:
  LocalCSVLoader(IAssetProvider& assetProvider, std::string filePath)
      : assetProvider_(assetProvider), filePath_(std::move(filePath)) {}
  engine::Task<engine::Ref<engine::TextAsset>> LoadCSV() override;

 private:
  IAssetProvider& assetProvider_;
  std::string filePath_;
};

/// As wide as its longest line. Cells that a shorter one doesn't reach are none.
class CsvGrid {
 public:
  explicit CsvGrid(std::vector<std::vector<std::string>> lines);

  std::size_t Columns() const { return columns_; }
  std::size_t Rows() const { return lines_.size(); }
  /// Throws std::out_of_range outside the grid.
  std::optional<std::string> At(std::size_t column, std::size_t row) const;

 private:
  std::vector<std::vector<std::string>> lines_;
  std::size_t columns_ = 0;
};

/// Every line is a row, also an empty one, so a field can't hold a line feed.
class CSVReader {
 public:
  explicit CSVReader(engine::Ref<engine::TextAsset> csvFile) : csvFile_(csvFile) {}

  char lineSeparator = '\n';
  std::string quoteRemovePattern = "\"";  // what fits it is taken out of every cell

  CsvGrid SplitToGrid() const;
  CsvGrid ReadAll() const { return SplitToGrid(); }
  /// A comma at the end starts no field; a carriage return is an empty one.
  static std::vector<std::string> SplitCsvLine(std::string_view line);

 private:
  engine::Ref<engine::TextAsset> csvFile_;
};

/// Writes a file whose name it ends with ".csv". Throws std::runtime_error when it can't.
class CSVWriter {
 public:
  CSVWriter(std::string folderPath, std::string fileName)
      : folderPath_(std::move(folderPath)), fileName_(std::move(fileName)) {}

  /// Values go as they are: nothing is quoted.
  void WriteData(const std::vector<std::vector<std::string>>& rows) const;
  void SaveToFile(std::string_view content) const;

 private:
  std::string folderPath_;
  std::string fileName_;
};

}  // namespace zevrin::content::services
