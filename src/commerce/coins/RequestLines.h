#pragma once
#include "engine/core/Console.h"
#include "engine/scene/Types.h"
#include "engine/text/Format.h"
#include "engine/web/WebRequest.h"

// What the managers of coins write about their requests, behind the name of their class.

namespace zevrin::commerce::coins {

inline void Note(const engine::Component& writer, const std::string& line) {
  engine::LogInfo('[' + engine::NameOf(typeid(writer)) + "] " + line, &writer);
}

inline void NoteSuccess(const engine::Component& writer, const char* request,
                        const std::string& answer) {
  Note(writer, engine::Format("On Success {0} request {1}", request, answer));
}

inline void NoteError(const engine::Component& writer, const char* request,
                      engine::WebResult result, const std::string& error) {
  Note(writer,
       engine::Format("On Error {0} request with result{1} and error {2}", request, result, error));
}

}  // namespace zevrin::commerce::coins
