/*
 * Joins the relief and mesh methods into one API table and ties the reliefs to the project file.
 * The field's format is registered on install, while `reliefProjectField` does the loading and
 * saving.
 */
import { registerProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { BOOLEAN_METHOD } from "./api/boolean-method.ts";
import { COMPARE_METHOD } from "./api/compare-method.ts";
import { CREATE_METHOD } from "./api/create-method.ts";
import { FILTER_METHODS } from "./api/filter-methods.ts";
import { RECORD_METHODS } from "./api/record-methods.ts";
import { SCULPT_METHODS } from "./api/sculpt-methods.ts";
import { RELIEFS_FIELD } from "./file/relief-field.ts";
import { reliefProjectField } from "./file/relief-saver.ts";
import { runReliefJobsInWorker } from "./worker/client.ts";

/**
 * The keys are the names that clients call. In a spread, a later key replaces an equal earlier
 * one, so names must stay distinct across the groups.
 */
const methods = {
  "relief.create": CREATE_METHOD,
  ...RECORD_METHODS,
  ...FILTER_METHODS,
  ...SCULPT_METHODS,
  "relief.compare": COMPARE_METHOD,
  "mesh.boolean": BOOLEAN_METHOD,
};

/** Carvings as height fields, and booleans of meshes. Only agents make and change them. */
export const reliefModule: CoreModule = {
  id: "relief",
  api: { methods: [{ order: API_ORDER.methods.relief, methods }] },
  fileFormatFields: [reliefProjectField],
  onInstall: () => registerProjectFileField(RELIEFS_FIELD),
  install({ workers }) {
    // Jobs are sent to a worker only where the host offers workers.
    if (workers) runReliefJobsInWorker();
  },
};
