/*
 * Describes how exploded views sit in a project file: under which key, how they are checked, and
 * when the field and its capability are called for.
 */
import type { FormatCapability } from "../document/format-capabilities.ts";
import type { ProjectFileField } from "../document/project-file-fields.ts";

import type { ExplodeView } from "./explode-view.ts";
import { validateExplodeViews } from "./validate-views.ts";

export const EXPLODE_CAPABILITY: FormatCapability = { id: "explode.views", label: "Exploded views", module: "explode" };

export const EXPLODE_VIEWS_FIELD: ProjectFileField<readonly ExplodeView[]> = {
  key: "explodeViews",
  module: "explode",
  order: 160,
  validate: validateExplodeViews,
  // An empty list asks for neither the field nor the capability.
  include: (views) => views.length > 0,
  formatCapabilities: (views) => (views.length > 0 ? [EXPLODE_CAPABILITY.id] : []),
};
