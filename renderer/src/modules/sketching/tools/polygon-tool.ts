/*
 * Draws a regular polygon from two places: the centre, then a point on the circle that it fits.
 * The centre is held in the state between the two, and the second place, clicked or typed, makes
 * the edit. Clearing the centre afterwards leaves the sides and the fit for the next polygon. The
 * preview shows the polygon along with its circle.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addPolygonShape, polygonVertices } from "#foundation/sketch-edit/shapes/polygon.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";

import { nextPlace } from "./next-place.ts";
import type { SketchToolKind } from "./sketch-tool-kind.ts";
import { circlePolyline, closedPolyline } from "./sketch-tool-preview.ts";

export interface PolygonTool {
  readonly kind: "polygon";
  readonly sides: number;
  /** Its corners lie on the circle; else its sides touch it. */
  readonly inscribed: boolean;
  readonly center: PlacedPoint | null;
}

/**
 * Bounds both the option row and `withOption`, so the field and the state agree.
 */
const SIDES = { min: 3, max: 64 };

export const polygonTool: SketchToolKind<PolygonTool> = {
  label: "Polygon",
  command: {
    id: "sketch.polygon",
    shortcut: "G",
    keywords: ["hexagon", "regular", "inscribed", "circumscribed"],
    draws: true,
  },
  place: "shapes",
  start: () => ({ kind: "polygon", sides: 6, inscribed: true, center: null }),
  kept: ({ sides, inscribed }) => ({ sides, inscribed }),
  hasPendingInput: ({ center }) => center !== null,

  step(sketch, tool, event, { construction }) {
    const { center, sides, inscribed } = tool;
    // Until there is a centre only a click counts; typed values and Enter leave the state alone.
    if (!center) return { tool: event.type === "click" ? { ...tool, center: event.snap } : tool };
    // Nothing comes back when the event gives no usable place, and the centre then stays for
    // another try.
    const rim = nextPlace(sketch, center.pos, event);
    if (!rim) return { tool };
    const composer = new SketchComposer(sketch);
    const { lineIds } = addPolygonShape(composer, center, rim.place, { sides, inscribed, construction });
    return { tool: { ...tool, center: null }, edit: composer.result(lineIds) };
  },

  preview(_sketch, { center, sides, inscribed }, { snap: { pos } }) {
    if (!center) return { points: [pos] };
    // The pointer is a vertex of an inscribed polygon and the middle of an edge of a circumscribed
    // one. The circle runs through the pointer in both cases.
    const vertices = polygonVertices(center.pos, pos, sides, inscribed);
    return {
      curves: [closedPolyline(vertices), circlePolyline(center.pos, dist2(center.pos, pos))],
      points: [center.pos, ...vertices],
    };
  },

  // `NaN` marks sides that were not given, which keeps the current number. Others are rounded
  // first and then limited: 4.6 becomes 5, 1 becomes 3 and 100 becomes 64.
  withOption: (tool, { sides = NaN, inscribed = tool.inscribed }) => ({
    ...tool,
    sides: Number.isNaN(sides) ? tool.sides : Math.min(Math.max(Math.round(sides), SIDES.min), SIDES.max),
    inscribed,
  }),

  options: (tool, { setOption }) => [
    {
      kind: "number",
      id: "sides",
      label: "Sides",
      ariaLabel: "Polygon sides",
      value: tool.sides,
      unit: "",
      ...SIDES,
      integer: true,
      presets: [3, 5, 6, 8],
      onCommit: (sides) => setOption({ sides }),
    },
    {
      kind: "choice",
      id: "inscribed",
      label: "Fits the circle",
      ariaLabel: "Polygon fit",
      value: tool.inscribed ? "in" : "out",
      options: [
        { value: "in", label: "Inscribed" },
        { value: "out", label: "Circumscribed" },
      ],
      onChange: (fit) => setOption({ inscribed: fit === "in" }),
    },
  ],

  prompt({ center, inscribed }) {
    if (!center) return "Click the centre.";
    return inscribed ? "Click a vertex." : "Click the middle of an edge.";
  },
  summary: ({ sides, inscribed }) => `${sides} sides, ${inscribed ? "inscribed" : "circumscribed"}`,
};
