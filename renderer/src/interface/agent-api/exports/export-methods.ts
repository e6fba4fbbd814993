import type { SessionMethods } from "../session/methods/session-method.ts";

import { exportMeshFormat } from "./export-meshes.ts";
import { exportIges, exportStep } from "./export-solids.ts";

/** They change nothing in the document. */
export const EXPORT_METHODS: SessionMethods = {
  "export.stl": (context, params) => exportMeshFormat(context, params, "stl"),
  "export.3mf": (context, params) => exportMeshFormat(context, params, "3mf"),
  "export.obj": (context, params) => exportMeshFormat(context, params, "obj"),
  "export.glb": (context, params) => exportMeshFormat(context, params, "glb"),
  "export.usdz": (context, params) => exportMeshFormat(context, params, "usdz"),
  "export.step": exportStep,
  "export.iges": exportIges,
};
