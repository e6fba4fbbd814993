/*
 * Collects what the modules add to the document format and enters it in the registries. The lists
 * and migrations here do nothing until registerDocumentModel runs; after that, validation, reading
 * and writing look things up in the registries and not here. A new project-file field or core
 * view-state part has to be added to its list to be known.
 */
import { ASSEMBLY_CAPABILITY, ASSEMBLY_FIELD } from "./assembly/assembly-field.ts";
import { ASSISTANT_SESSIONS_FIELD } from "./assistant/sessions-field.ts";
import { ASSISTANT_SKILLS_FIELD } from "./assistant/skills-field.ts";
import { registerFeatureKind } from "./document/feature-kinds.ts";
import { registerFormatCapability } from "./document/format-capabilities.ts";
import { NAMED_BY_FILE_FIELD } from "./document/named-by-file-field.ts";
import type { ProjectFileField } from "./document/project-file-fields.ts";
import { registerProjectFileField, VIEW_STATE_FIELD } from "./document/project-file-fields.ts";
import type { ViewStatePart } from "./document/view-state-parts.ts";
import { registerViewStatePart } from "./document/view-state-parts.ts";
import { EXPLODE_CAPABILITY, EXPLODE_VIEWS_FIELD } from "./explode/views-field.ts";
import { ALL_FEATURE_KINDS } from "./feature-kinds/all-kinds.ts";
import { ITEMS_FIELD } from "./items/items-field.ts";
import { MOTION_CAPABILITY, MOTION_STUDIES_FIELD } from "./motion/studies-field.ts";
import type { Migration } from "./project-file/migrations.ts";
import { registerMigration } from "./project-file/migrations.ts";
import { migrateSchema1Sketches } from "./project-file/schema-1-sketches.ts";
import { REFERENCE_MESHES_FIELD } from "./reference-mesh/reference-mesh-field.ts";

/**
 * The place in this list doesn't set the place in the file: fields are sorted by their own order,
 * and the list decides only between equal ones.
 */
const PROJECT_FILE_FIELDS: readonly ProjectFileField[] = [
  VIEW_STATE_FIELD,
  REFERENCE_MESHES_FIELD,
  ASSEMBLY_FIELD,
  MOTION_STUDIES_FIELD,
  EXPLODE_VIEWS_FIELD,
  ITEMS_FIELD,
  ASSISTANT_SKILLS_FIELD,
  ASSISTANT_SESSIONS_FIELD,
  NAMED_BY_FILE_FIELD,
];

/**
 * Lower orders are written first, so a part registered elsewhere with order 400 would land between
 * the section and the grid.
 */
const CORE_VIEW_STATE_PARTS: readonly ViewStatePart[] = [
  { key: "camera", module: "commands", order: 200 },
  { key: "section", module: "commands", order: 300 },
  { key: "grid", module: "commands", order: 500 },
  { key: "panels", module: "commands", order: 600 },
];

/**
 * Replaces the features alone; the spread carries every other field over as it was.
 */
const turnProfilesIntoSketches: Migration = (document) => ({
  ...document,
  features: migrateSchema1Sketches(document.features),
});

/**
 * The default comes before the spread, so a document that already has parameters keeps them and
 * only one without gets the empty list.
 */
const addParameterList: Migration = (document) => ({ parameters: [], ...document });

/**
 * Fills the registries that say what a document may hold. Every thread calls it once at its start, before it reads a
 * document: registering by a call, not by importing for effect, survives bundling and hot reload.
 */
export function registerDocumentModel(): void {
  // This also registers the capabilities that a kind declares, under the kind's module.
  for (const kind of ALL_FEATURE_KINDS) registerFeatureKind(kind);
  registerFormatCapability(ASSEMBLY_CAPABILITY);
  registerFormatCapability(MOTION_CAPABILITY);
  registerFormatCapability(EXPLODE_CAPABILITY);
  // VIEW_STATE_FIELD passes the guard for core keys only because it is that very object; a copy
  // with the same key would throw.
  for (const field of PROJECT_FILE_FIELDS) registerProjectFileField(field);
  for (const part of CORE_VIEW_STATE_PARTS) registerViewStatePart(part);
  registerMigration(1, turnProfilesIntoSketches);
  registerMigration(2, addParameterList);
}
