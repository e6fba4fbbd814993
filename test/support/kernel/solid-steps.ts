/** Steps that build solids the way people do: a sketch, and an extrude of it. */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { writtenSketch, type WrittenSketch } from "../sketch/written-sketch.ts";

export const onXY = (offset = 0): PlaneRef => ({ kind: "plane", plane: "XY", offset });

export const sketchStep = (
  id: string,
  written: WrittenSketch,
  plane: PlaneRef = onXY(),
  fields: Partial<SketchFeature> = {},
): SketchFeature => ({
  id,
  name: `Sketch ${id}`,
  kind: "sketch",
  suppressed: false,
  plane,
  ...writtenSketch(written),
  ...fields,
});

/** Its lines are called "line0" and so on, from the first corner to the second. */
export function polygon(...corners: readonly Vec2[]): WrittenSketch {
  const ids = corners.map((_, index) => `corner${index}`);
  return {
    points: Object.fromEntries(corners.map((corner, index) => [`corner${index}`, corner])),
    curves: Object.fromEntries(
      ids.map((a, index) => [`line${index}`, { kind: "line", a, b: ids[(index + 1) % ids.length] ?? a }] as const),
    ),
  };
}

export const rectangle = ([x, y]: Vec2, width: number, height: number): WrittenSketch =>
  polygon([x, y], [x + width, y], [x + width, y + height], [x, y + height]);

/** Each with its centre and its radius; they are called "circle0" and so on. */
export const circles = (...list: readonly (readonly [x: number, y: number, radius: number])[]): WrittenSketch => ({
  points: Object.fromEntries(list.map(([x, y], index) => [`centre${index}`, [x, y]] as const)),
  curves: Object.fromEntries(
    list.map(
      ([, , radius], index) => [`circle${index}`, { kind: "circle", center: `centre${index}`, radius }] as const,
    ),
  ),
});

export const together = (...sketches: readonly WrittenSketch[]): WrittenSketch => ({
  points: Object.assign({}, ...sketches.map(({ points }) => points)),
  curves: Object.assign({}, ...sketches.map(({ curves }) => curves)),
});

/** By 10 mm to a new body, unless the fields say otherwise. */
export const extrudeStep = (
  id: string,
  profile: string | FaceRef,
  fields: Partial<ExtrudeFeature> = {},
): ExtrudeFeature => ({
  id,
  name: `Extrude ${id}`,
  kind: "extrude",
  suppressed: false,
  profile: typeof profile === "string" ? { kind: "sketch", featureId: profile } : { kind: "face", face: profile },
  distance: 10,
  symmetric: false,
  operation: "new",
  ...fields,
});

/** A reference as a later step stores it. */
export function faceRef({ bodies }: EvaluationResult, bodyId: string, key: string): FaceRef {
  const face = bodies.find(({ id }) => id === bodyId)?.faces.find((candidate) => candidate.key === key);
  if (!face) throw new Error(`No face ${key} on ${bodyId}`);
  const { surface, normal, centroid, area, adjacentFaces } = face;
  return { bodyId, key, signature: { surface, normal, centroid, area, adjacentFaces } };
}
