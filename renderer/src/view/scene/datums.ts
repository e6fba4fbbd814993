/*
 * Turns datums, which are planes or lines along a normal, into batches to draw and batches to hit.
 * Both sides take their lines from `outlineSegments`, so what can be hit lies exactly where it is
 * drawn. A ghost is drawn faintly and can't be hit.
 */
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { PickTable } from "#view/picking/pick-table.ts";
import type { DrawBatch, PickBatch, Rgb } from "#view/render/frame.ts";

import { FlatShape, type Quad } from "./handles/flat-shape.ts";
import type { PickPart } from "./pick-part.ts";
import type { SceneColours, SceneDatum } from "./scene-inputs.ts";
import { polylineSegments } from "./sketches.ts";

/**
 * `size` is half a side: with 10, the corners lie at −10 and 10 along `u` and `v`, a square of 20.
 * They go round in order, as the outline joins each to the next.
 */
function planeCorners({ center, frame: { u, v }, size }: SceneDatum): Quad {
  const at = (a: number, b: number): Vec3 => vecAdd(center, vecAdd(vecScale(u, a * size), vecScale(v, b * size)));
  return [at(-1, -1), at(1, -1), at(1, 1), at(-1, 1)];
}

/**
 * Six numbers for each segment. A plane repeats its first corner to close the outline; anything
 * else becomes one segment that reaches `size` to either side of the centre.
 */
function outlineSegments(datum: SceneDatum): Float32Array {
  const { kind, center, frame, size } = datum;
  if (kind === "plane") {
    const corners = planeCorners(datum);
    return Float32Array.from(polylineSegments([...corners, corners[0]]));
  }
  const half = vecScale(frame.normal, size);
  return Float32Array.of(...vecAdd(center, vecScale(half, -1)), ...vecAdd(center, half));
}

/** How strongly a datum is drawn. */
const LOOKS = {
  ghost: { line: 0.55, widthPx: 1.25, fill: 0.06 },
  normal: { line: 0.8, widthPx: 1.5, fill: 0.13 },
  emphasised: { line: 1, widthPx: 2.25, fill: 0.26 },
} as const;

export const datumBatches = (datums: readonly SceneDatum[], colors: SceneColours): readonly DrawBatch[] =>
  datums.flatMap((datum): readonly DrawBatch[] => {
    const { kind, state, ghost = false } = datum;
    const isEmphasised = state === "selected" || state === "hovered";
    // Being a ghost goes before being selected or hovered: the line stays thin, though its colour
    // still follows the state.
    const look = LOOKS[ghost ? "ghost" : isEmphasised ? "emphasised" : "normal"];
    const color: Rgb = {
      normal: colors.sketchOutline,
      selected: colors.selection,
      hovered: colors.hover,
      error: colors.error,
    }[state];
    // Stays empty unless the datum is a plane, as a line has no area to fill.
    const fill = new FlatShape();
    if (kind === "plane") fill.addQuad(planeCorners(datum), color, look.fill);
    return [
      ...fill.batches("triangles", { depthTest: true, noClip: true }),
      {
        kind: "lines",
        segments: outlineSegments(datum),
        color: [...color, look.line],
        widthPx: look.widthPx,
        // What one has picked shows through the bodies.
        depthTest: !isEmphasised,
        noClip: true,
      },
    ];
  });

/**
 * Much wider than the 1.25 to 2.25 pixels drawn, so that a thin line is easy to hit.
 */
const PICK_WIDTH_PX = 10;

/**
 * `firstId` must be the next free id of the table this part is added to, or its ids would clash
 * with earlier ones.
 */
export function datumPicks(datums: readonly SceneDatum[], firstId: number, hitScale: number): PickPart {
  const table = new PickTable(firstId);
  const batches = datums
    .filter(({ ghost }) => !ghost)
    .map((datum): PickBatch => {
      const segments = outlineSegments(datum);
      // One local index per segment, all left at 0: each side of a plane resolves to `baseId`, and
      // so to the same datum.
      return {
        kind: "lines",
        segments,
        localIndex: new Float32Array(segments.length / 6),
        baseId: table.add({ kind: "datum", featureId: datum.featureId }),
        widthPx: PICK_WIDTH_PX * hitScale,
      };
    });
  return { batches, table };
}
