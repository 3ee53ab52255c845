#pragma once
#include <string>
#include <vector>

#include "session/BaseZevApiRequest.h"

// The backend keeps the documents that a user presents, and makes pictures of their pages.

namespace zevrin::rooms::presentations {

struct PDFData {
  int id = 0;
  std::string name;
  std::string pdf_path;
  int user = 0;
  std::string created_at;
  std::string updated_at;
};
BOOST_DESCRIBE_STRUCT(PDFData, (), (id, name, pdf_path, user, created_at, updated_at))
using PDFResponse = session::ZevResponse<std::vector<PDFData>>;

struct PDFPageData {
  std::string path;  // the address of its picture
};
BOOST_DESCRIBE_STRUCT(PDFPageData, (), (path))
using PDFPageResponse = session::ZevResponse<PDFPageData>;

/// Asks for the user's documents.
class GetPdfApiRequest : public session::BaseZevApiBearerGetRequest<PDFResponse> {
 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/pdf"); }
};
BOOST_DESCRIBE_STRUCT(GetPdfApiRequest, (session::BaseZevApiBearerGetRequest<PDFResponse>), ())

/// Asks where the picture of a page is. Documents and pages count from 1.
class GetPdfPageApiRequest : public session::BaseZevApiBearerGetRequest<PDFPageResponse> {
 public:
  int ID = 0;
  int Page = 0;

  void SetID(int id) { ID = id; }
  void SetPage(int page) { Page = page; }

 protected:
  std::string CreateUrl() override {
    if (ID < 1) return {};
    return session::ApiUrl("/api/v1/pdf/page/" + std::to_string(ID) + "/" + std::to_string(Page));
  }
};
BOOST_DESCRIBE_STRUCT(GetPdfPageApiRequest, (session::BaseZevApiBearerGetRequest<PDFPageResponse>),
                      (ID, Page, SetID, SetPage))

/// Adds a document that lies on the web. A space can do so only at a click.
class PostPdfApiRequest : public session::BaseZevApiBearerPostRequest<PDFResponse> {
 public:
  std::string Name;  // empty: that of the file
  std::string URL;

  void SetName(const std::string& name) { Name = name; }
  void SetURL(const std::string& url) { URL = url; }

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/pdf"); }
  engine::WebForm CreateForm() override {
    if (Name.empty()) {
      const std::string path = URL.substr(0, URL.find_first_of("?#"));
      Name = path.substr(path.rfind('/') + 1);
    }
    if (Name.empty()) Name = "Presentation";
    return {{"name", Name}, {"pdf_url", URL}};
  }
  session::SpacesMay Spaces() const override { return session::SpacesMay::SendAtClick; }
};
BOOST_DESCRIBE_STRUCT(PostPdfApiRequest, (session::BaseZevApiBearerPostRequest<PDFResponse>),
                      (Name, URL, SetName, SetURL))

/// Deletes a document. A space can do so only at a click.
class DeletePdfApiRequest : public session::BaseZevApiBearerDeleteRequest<PDFResponse> {
 public:
  int ID = 0;

  void SetName(int id) { ID = id; }  // scenes call it so

 protected:
  std::string CreateUrl() override { return session::ApiUrl("/api/v1/pdf/" + std::to_string(ID)); }
  session::SpacesMay Spaces() const override { return session::SpacesMay::SendAtClick; }
};
BOOST_DESCRIBE_STRUCT(DeletePdfApiRequest, (session::BaseZevApiBearerDeleteRequest<PDFResponse>),
                      (ID, SetName))

}  // namespace zevrin::rooms::presentations
