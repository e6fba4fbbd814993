/*
 * Describes the three display methods to agents: whether each reads or changes, which capability
 * it needs, what parameters it takes and what it answers. Limits, ground names, categories and
 * preset ids are taken from the modules that own them, so the schemas follow when those change.
 * The summaries and result shapes are plain text and must be kept in step with the handlers by
 * hand.
 */
import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { defRef, numberSchema, objectSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import { MATERIAL_CATEGORIES } from "#foundation/model/materials/find-material.ts";
import type { ApiMethodSpec } from "#store/api/api-contribution.ts";
import { ENVIRONMENT_PRESETS } from "#view/scene/surroundings/environment.ts";

import { ENVIRONMENT_LIMITS, GROUNDS } from "../environment/normalize-environment.ts";

/**
 * These are the [minimum, maximum] pairs that belong to the normalization, so the schema and the
 * clamping can't drift apart.
 */
const { sunHeight, intensity, fStop, maxBlur } = ENVIRONMENT_LIMITS;

/**
 * Both ends are inclusive, as JSON Schema defines minimum and maximum.
 */
const between = ([minimum, maximum]: readonly [number, number]): JsonSchema => ({ type: "number", minimum, maximum });
const flag: JsonSchema = { type: "boolean" };

/**
 * Neither parameter is marked as required here, and the handler copes without them. The optional
 * marks in the result stand for emissive and density, which the handler leaves out when a material
 * has none.
 */
export const LIST_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    "The Visualization material library (100+ parametric PBR materials: print plastics, plastics, metals, glass, rubber, wood, stone, paint, fabric, paper, composites, light), optionally filtered by `search` words and `category`. Set one with the setAppearance feature (`material`, or per face in `faces`).",
  params: objectSchema({ search: { type: "string" }, category: { type: "string", enum: MATERIAL_CATEGORIES } }),
  result:
    "{materials: [{id, name, category, color, ownColor, roughness, metallic, transmission, ior, clearcoat, emissive?, density?}], categories}",
};

export const GET_SPEC: ApiMethodSpec = {
  kind: "query",
  capability: "document.read",
  summary:
    "The Visualization environment of the project: preset, sun direction/height, intensity, ground plane, background, depth of field (applies in the Visualized display mode and to Capture).",
  params: objectSchema({}),
  result:
    '{preset, sunAzimuth, sunHeight, intensity, ground: "off"|"model"|"xy", background, dof: {enabled, focusPoint|null, fStop, maxBlur}}',
};

/**
 * The preset is a plain string with its ids listed in the description, so the schema alone doesn't
 * refuse an unknown one; the handler does, with an error that names it. The azimuth has no range
 * here either, and the normalization limits it: 720 is stored as 360. A focusPoint of null is a
 * value of its own beside a point.
 */
export const SET_SPEC: ApiMethodSpec = {
  kind: "command",
  capability: "document.write",
  summary:
    "Changes the Visualization environment (view state saved with the project, not an undo step). Presets: studio, daylight, overcast, sunset, night, white. Unknown or out-of-range values are clamped.",
  params: objectSchema({
    preset: { type: "string", description: `One of ${ENVIRONMENT_PRESETS.map(({ id }) => id).join(", ")}.` },
    sunAzimuth: numberSchema,
    sunHeight: between(sunHeight),
    intensity: between(intensity),
    ground: { type: "string", enum: GROUNDS },
    background: flag,
    dof: objectSchema({
      enabled: flag,
      focusPoint: { oneOf: [defRef("Vec3"), { type: "null" }] },
      fStop: between(fStop),
      maxBlur: between(maxBlur),
    }),
  }),
  result: "{preset, sunAzimuth, sunHeight, intensity, ground, background, dof}",
};
