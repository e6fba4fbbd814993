/*
 * Declares the queries of the sketching module for the agent API, pairing each spec, which tells a
 * client about parameters and result, with the handler that answers it. Listing sketches is
 * delegated to sketchesList, while the font query shapes its answer here.
 */
import { nonEmptyStringSchema, objectSchema, readScopeSchema } from "#foundation/basics/json-schema/schema-pieces.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { QUERY } from "#store/api/method-kinds.ts";

import { listSketchFonts } from "../fonts/installed-fonts.ts";

import { sketchesList } from "./list-sketches.ts";

/**
 * The keys are the method names that clients call. The `result` texts are plain strings the
 * compiler can't compare with what the handlers return, so a change of shape has to be made in
 * both places.
 */
export const SKETCH_QUERIES: Readonly<Record<string, ApiMethod>> = {
  "sketches.list": {
    spec: {
      ...QUERY,
      summary:
        "Sketches with frame, entities, constraints, dimensions and their detected profiles (regions with stable keys, the boundary entity ids and world-space centres); `featureId` returns just that sketch.",
      params: objectSchema({ scope: readScopeSchema, featureId: nonEmptyStringSchema }),
      result:
        "[{featureId, name, plane, frame: {origin,u,v,normal}, entities, constraints, dimensions, patterns: [{id, kind, sources, count, count2?, lines?, center?, angle?, created}], regions: [{key, area, sample, center, holes, entityIds}], consumed}]",
    },
    handler: sketchesList,
  },
  "sketch.fonts": {
    spec: {
      ...QUERY,
      summary:
        "Fonts for sketch.addText: the bundled Inter (always, also headless) and — in the desktop app, once the user has listed them — the fonts installed on the computer (ids `system:<PostScript name>`). Text stores its outline, so documents never need the font again.",
      params: objectSchema({}),
      result: '[{id, label, source: "bundled"|"system", family?, style?}]',
    },
    handler: async () =>
      (await listSketchFonts()).map((font) => {
        if (font.source === "system") return font;
        // A bundled font carries a `file`, which the described result doesn't have; the
        // destructuring takes it out and passes on the rest.
        const { file: _file, ...listed } = font;
        return listed;
      }),
  },
};
