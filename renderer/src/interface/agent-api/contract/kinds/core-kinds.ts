/*
 * Gathers the feature kind specs of the neighbouring modules into one record, keyed by kind name.
 */
import type { ApiFeatureKindSpec } from "#store/api/api-contribution.ts";

import { CHAMFER_KIND, FILLET_KIND } from "./blend-kinds.ts";
import { APPEARANCE_KIND, BOOLEAN_KIND, MOVE_KIND, SHELL_KIND } from "./body-kinds.ts";
import { EXTRUDE_KIND } from "./extrude-kind.ts";
import { IMPORT_KIND, MESH_SOLID_KIND } from "./import-kinds.ts";
import { SKETCH_KIND } from "./sketch-kind.ts";

/**
 * The key, not the label, identifies a kind: `setAppearance` is labelled "Appearance", and
 * `importStep` also takes IGES files through its `format`.
 */
export const CORE_KINDS: Readonly<Record<string, ApiFeatureKindSpec>> = {
  sketch: SKETCH_KIND,
  extrude: EXTRUDE_KIND,
  fillet: FILLET_KIND,
  chamfer: CHAMFER_KIND,
  shell: SHELL_KIND,
  boolean: BOOLEAN_KIND,
  move: MOVE_KIND,
  setAppearance: APPEARANCE_KIND,
  importStep: IMPORT_KIND,
  meshSolid: MESH_SOLID_KIND,
};
