import type { ApiMethod } from "#store/api/api-contribution.ts";

import { INSPECT_SPEC, RENDER_SPEC } from "./render-specs.ts";
import { handleViewInspect } from "./view-inspect.ts";
import { handleViewRender } from "./view-render.ts";

export const VIEW_METHODS: Readonly<Record<string, ApiMethod>> = {
  "view.render": { spec: RENDER_SPEC, handler: handleViewRender },
  "view.inspect": { spec: INSPECT_SPEC, handler: handleViewInspect },
};
