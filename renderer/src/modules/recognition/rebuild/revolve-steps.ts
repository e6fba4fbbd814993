/* oxlint-disable no-await-in-loop -- each step builds on the one before */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecCross, vecNormalize, WORLD_DIRECTIONS } from "#foundation/basics/math/vec3.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import type { RevolveFeature } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import { sketchProfileRef } from "#foundation/model/feature-kinds/profile-ref.ts";
import { WORLD_AXES, type AxisRef } from "#foundation/model/references/axis-refs.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { GrooveData, RecognizedFeature, RevolveData } from "../finders/recognized-feature.ts";
import { axisIndex } from "../geometry/axes.ts";
import { rangeOf } from "../geometry/numbers.ts";
import type { Loop, Segment2D } from "../section/segment.ts";

import { Refusal, type GrowingHistory } from "./growing-history.ts";
import { AXIS_ENTITY, loopInSketch, pointInSketch, sketchFromLoops, sketchPlaneFor } from "./sketches.ts";

/**
 * In a section, the first coordinate is the distance from the axis and the second the height along
 * it.
 */
function boxOf(segment: Segment2D): readonly [outermost: number, low: number, high: number] {
  const { a, b } = segment;
  if (segment.kind === "line") return [Math.max(a[0], b[0]), Math.min(a[1], b[1]), Math.max(a[1], b[1])];
  const { c, r } = segment;
  // Takes the full circle, however short the arc is. With its centre at (5, 10) and a radius of 2
  // this gives 7, 8 and 12, so the box may be larger than the arc.
  return [c[0] + r, c[1] - r, c[1] + r];
}

/** It reaches far beyond the surface, so that the groove stays open when the part gets thicker; less so below a rim. */
function grooveSection({ r0, r1, h0, h1 }: GrooveData, base: Loop): Loop {
  const boxes = base.map(boxOf);
  const isBelowRim = boxes.some(
    ([outermost, low, high]) => outermost > r1 + 1e-3 && low < h1 - 1e-3 && high > h0 + 1e-3,
  );
  // Below a rim, an r1 of 5 gives 6 and an r1 of 20 gives 22. Otherwise it is twice the largest
  // radius of the base, so 40 for a base of radius 20.
  const outside = isBelowRim ? r1 + Math.max(1, 0.1 * r1) : 2 * Math.max(...boxes.map(([outermost]) => outermost));
  const corners: readonly Vec2[] = [
    [r0, h0],
    [outside, h0],
    [outside, h1],
    [r0, h1],
  ];
  // The last corner has no successor, so its line runs back to the first and closes the loop.
  return corners.map((a, at) => ({ kind: "line", a, b: corners[at + 1] ?? [r0, h0], faces: [] }));
}

/** Flat faces are named after the first line with its middle in their plane; that should not be the one on the axis. */
function withAxisLast(loop: Loop): Loop {
  // Index after the line on the axis. If there is none, findIndex gives -1, this becomes 0 and the
  // loop keeps its order.
  const at = loop.findIndex(({ kind, a, b }) => kind === "line" && Math.max(a[0], b[0]) < 1e-3) + 1;
  // With the axis line at index 2 of 5, the order becomes 3, 4, 0, 1, 2. The loop stays closed, as
  // only its start moves.
  return [...loop.slice(at), ...loop.slice(0, at)];
}

/** The turned base and its grooves. Answers the id of the new body. */
export async function addBaseRevolve(
  history: GrowingHistory,
  base: RecognizedFeature<RevolveData>,
  grooves: readonly RecognizedFeature<GrooveData>[],
  resultBodyName: string,
): Promise<string> {
  const { origin, dir, radial, loop } = base.data;
  const along = axisIndex(dir);
  // Undefined for a tilted axis; the revolve then turns about a line drawn in its own sketch.
  const worldAxis: AxisRef | undefined =
    along === undefined ? undefined : { kind: "world", axis: WORLD_AXES[along], origin };
  // The section is the same in every half plane through the axis, so a world direction across it
  // can stand in for the radial one. Index 1 is taken when the axis has index 0, so that u is
  // never the axis itself.
  const u = worldAxis ? WORLD_DIRECTIONS[along === 0 ? 1 : 0] : radial;
  const frame: PlaneFrame = { origin, u, v: dir, normal: vecNormalize(vecCross(dir, u)) };
  // May add a construction plane to the history, so it has to be awaited before the sketch that
  // lies on it is made.
  const plane = await sketchPlaneFor(history, frame, [base], "Section");
  const [low, high] = rangeOf(loop.map(({ a }) => a[1]));
  // Heights become points on the axis, where the radius is 0, expressed in the coordinates of the
  // sketch plane.
  const axisLine = [pointInSketch(frame, plane, [0, low]), pointInSketch(frame, plane, [0, high])] as const;
  const sketch = sketchFromLoops(
    history,
    "Base section",
    plane,
    [loopInSketch(frame, plane, withAxisLast(loop))],
    worldAxis ? undefined : axisLine,
  );
  const revolve: RevolveFeature = {
    ...history.header("revolve", "Base revolve"),
    profile: sketchProfileRef(sketch.id),
    axis: worldAxis ?? { kind: "sketchLine", featureId: sketch.id, entityId: AXIS_ENTITY },
    angle: 360,
    operation: "new",
    resultBodyName,
  };
  // Added together, the sketch and the revolve take one evaluation and are both credited to the
  // base.
  await history.add([base], sketch, revolve);

  const targetBodyId = featureBodyId(revolve.id);
  for (const groove of grooves) {
    // Thrown after the base has been added, so the refused plan still contains the base steps.
    if (!worldAxis) throw new Refusal("Grooves on a tilted axis are not rebuilt");
    // Reuses the plane and frame of the base, which keeps radii and heights in the same
    // coordinates.
    const section = sketchFromLoops(history, `${groove.label} profile`, plane, [
      loopInSketch(frame, plane, grooveSection(groove.data, loop)),
    ]);
    const cut: RevolveFeature = {
      ...history.header("revolve", groove.label),
      profile: sketchProfileRef(section.id),
      axis: worldAxis,
      angle: 360,
      operation: "cut",
      targetBodyId,
    };
    // Evaluated groove by groove, so that a refusal names the step that failed.
    await history.add([groove], section, cut);
  }
  return targetBodyId;
}
