/*
 * Ties the two method names to their specs and handlers; the handler modules are imported inside
 * functions, so loading this table doesn't load the drawing code.
 */
import { handlerOnUse } from "#interface/agent-api/session/handler-on-use.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";

import { INSPECT_SPEC, RENDER_SPEC } from "./render-specs.ts";

export const VIEW_METHODS: Readonly<Record<string, ApiMethod>> = {
  "view.render": {
    spec: RENDER_SPEC,
    handler: handlerOnUse(async () => (await import("./view-render.ts")).handleViewRender),
  },
  "view.inspect": {
    spec: INSPECT_SPEC,
    handler: handlerOnUse(async () => (await import("./view-inspect.ts")).handleViewInspect),
  },
};
