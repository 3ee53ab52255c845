/*
 * Makes the components of presentations known to the engine, in one function that hands class
 * after class to Types::Add.
 */
#include "rooms/presentations/PresentationTypes.h"

#include "engine/scene/ForSpaces.h"
#include "rooms/presentations/PresentationCanvas.h"
#include "rooms/presentations/PresenterUI.h"

namespace zevrin::rooms::presentations {

using engine::Types;

void RegisterPresentationTypes() {
  // A named local, so it lives until the function returns and spans the registrations below.
  const engine::ForSpaces all;
  Types::Add<GetPdfApiRequest>();
  Types::Add<GetPdfPageApiRequest>();
  Types::Add<PostPdfApiRequest>();
  Types::Add<DeletePdfApiRequest>();
  // Getters give these properties; the class describes its setters itself.
  Types::Add<PresentationCanvas>()
      .Property<&PresentationCanvas::PresentationID>("PresentationID")
      .Property<&PresentationCanvas::CurrentPage>("CurrentPage")
      .Property<&PresentationCanvas::CurrentLink>("CurrentLink");
  Types::Add<PDFDuplicator>();
  Types::Add<UiPrefabHandler>();
  Types::Add<PresentationPrefab>().Method<&engine::Component::SetEnabled>("SetEnabled");
  Types::Add<PresentationPrefabHandler>();
  Types::Add<PresentationHandler>();
}

}  // namespace zevrin::rooms::presentations
