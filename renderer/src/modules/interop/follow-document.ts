import { documentStore } from "#store/document/document-store.ts";

import { exportStore } from "./exports/export-store.ts";
import { importWorkerClient } from "./import-worker/client.ts";
import { interopStore, NOTHING_UNDER_WAY } from "./interop-store.ts";
import { followAnalysedMesh } from "./mesh-to-solid/analysis.ts";
import { followReplacedMeshes, forgetReplacedMeshes } from "./mesh-to-solid/replaced-meshes.ts";

/** Nothing that was begun for one project ends in the next. */
export const followDocument = (): (() => void) =>
  documentStore.subscribe((state, before) => {
    if (state.documentGeneration !== before.documentGeneration) {
      interopStore.setState(NOTHING_UNDER_WAY);
      // The next project may have a view of the same id.
      exportStore.setState(({ modelExportSettings }) => ({
        modelExportSettings: { ...modelExportSettings, explodeView: null },
      }));
      importWorkerClient().cancel();
      forgetReplacedMeshes();
      return;
    }
    if (state.referenceMeshes !== before.referenceMeshes) followAnalysedMesh(before.referenceMeshes);
    if (state.features !== before.features) followReplacedMeshes(state.features, before.features);
  });
