/*
 * Registers the import and export features with the application. Commands and API methods are
 * plain data, grouped under order values from shared tables; "import.step" has a group to itself
 * because its order value is its own. What has to run happens in install, which hands over the
 * kernel, switches reading and writing to workers where wanted, and begins to follow the document.
 */
import { writeInWorkers } from "#interface/model-export/mesh-writer/client.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { DRAWING_EXPORT_METHODS } from "./api/export-drawings.ts";
import { FORMAT_METHODS } from "./api/formats.ts";
import { IMPORT_DXF_METHOD } from "./api/import-drawing.ts";
import { IMPORT_HEIGHTMAP_METHOD, IMPORT_MESH_METHOD } from "./api/import-meshes.ts";
import { IMPORT_IGES_METHOD, IMPORT_STEP_METHOD } from "./api/import-solids.ts";
import { MESH_LIST_METHOD } from "./api/list-meshes.ts";
import { MESH_TO_SOLID_METHOD } from "./api/mesh-to-solid.ts";
import { PROVENANCE_LIST_METHOD, PROVENANCE_SET_METHOD } from "./api/provenance.ts";
import { FILE_INTEROP_COMMANDS, INTEROP_COMMANDS } from "./commands.ts";
import { followDocument } from "./follow-document.ts";
import { readInWorkers } from "./import-worker/client.ts";
import { setInteropKernel } from "./interop-kernel.ts";

/** Files of other programs: the way in and the way out. */
export const interopModule: CoreModule = {
  id: "interop",
  commands: [
    { order: COMMAND_GROUP_ORDER.fileInterop, commands: FILE_INTEROP_COMMANDS },
    { order: COMMAND_GROUP_ORDER.interop, commands: INTEROP_COMMANDS },
  ],
  api: {
    methods: [
      { order: API_ORDER.methods.importStep, methods: { "import.step": IMPORT_STEP_METHOD } },
      {
        order: API_ORDER.methods.interop,
        methods: {
          ...FORMAT_METHODS,
          "import.iges": IMPORT_IGES_METHOD,
          "import.mesh": IMPORT_MESH_METHOD,
          "mesh.list": MESH_LIST_METHOD,
          "import.heightmap": IMPORT_HEIGHTMAP_METHOD,
          "provenance.list": PROVENANCE_LIST_METHOD,
          "provenance.set": PROVENANCE_SET_METHOD,
          "import.dxf": IMPORT_DXF_METHOD,
          ...DRAWING_EXPORT_METHODS,
          "mesh.toSolid": MESH_TO_SOLID_METHOD,
        },
      },
    ],
  },
  install({ kernel, workers }) {
    // Stored in a module-wide holder, because other interop code asks for the kernel there instead
    // of being passed it. Set first, so that it is in place before the steps below.
    setInteropKernel(kernel);
    // Both directions switch together: without this flag, neither reading nor writing is told to
    // use workers.
    if (workers) {
      readInWorkers();
      writeInWorkers();
    }
    // Runs with or without workers, since it doesn't depend on where files are read.
    followDocument();
  },
};
