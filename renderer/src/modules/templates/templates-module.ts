/*
 * Lists the project templates and contributes them as a core module. Each entry pairs the texts
 * that describe a template with the function that builds it; the blank one makes no requests and
 * so adds nothing to the project.
 */
import type { CoreModule } from "#store/modules/core-module.ts";
import type { ProjectTemplate } from "#store/modules/project-templates.ts";

import { buildBracketTemplate } from "./bracket.ts";
import { buildCableClipTemplate } from "./cable-clip.ts";
import { buildEnclosureTemplate } from "./enclosure.ts";

/**
 * The descriptions repeat facts from the builders, such as the 10 mm cable for the clip's bore of
 * radius 5, and have to change with them.
 */
export const PROJECT_TEMPLATES: readonly ProjectTemplate[] = [
  { id: "blank", name: "Blank", description: "An empty project.", build: async () => {} },
  {
    id: "enclosure",
    name: "Enclosure with lid",
    description: "Shelled box, screw bosses and a lid with a locating lip. Parametric.",
    build: buildEnclosureTemplate,
  },
  {
    id: "bracket",
    name: "Bracket",
    description: "L-bracket with a slot, screw holes and rounded edges.",
    build: buildBracketTemplate,
  },
  {
    id: "cableClip",
    name: "Cable clip",
    description: "Snap-in clip for a 10 mm cable with a screw tab.",
    build: buildCableClipTemplate,
  },
];

export const templatesModule: CoreModule = { id: "templates", projectTemplates: PROJECT_TEMPLATES };
