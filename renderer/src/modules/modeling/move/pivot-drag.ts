/*
 * Drags the pivot of the move tool onto what lies near the pointer. Each pointer move probes
 * several places, keeps the highest ranked pick, derives a point and perhaps axes from it, and
 * writes them into the active tool. Picks are resolved against the bodies as displayed during the
 * move, while the tool stores its pivot as it stood before the move, so the shift is taken off in
 * between. Reverting restores the pivot and the axes of the tool given at the start.
 */
import { closestLineParameter, vecMean, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { axisVector } from "#foundation/model/references/axis-refs.ts";
import { intersectRayPlane, type Ray } from "#foundation/viewing/camera/screen-rays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { pointOnBody } from "#store/tools/point-on-body.ts";
import type { DragPointer, DragSession } from "#view/handles/drag-session.ts";
import { roundToStep } from "#view/handles/round-to-step.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { rayFaceHitPoint } from "#view/picking/ray-picks.ts";
import { transformedBodies } from "#view/scene/bodies/transformed-bodies.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { pointAlong } from "../axes-and-planes/about-axis.ts";

import { bodiesWhileMoving, movedBodyTransforms } from "./moved-bodies.ts";
import { planeAxes, referenceAxes } from "./reference-axes.ts";
import { deltaOf, isMoveTool, withAxes, withPivot, type MoveAxes, type MoveTool } from "./state.ts";

/** What the pivot rather lands on when several things are near. */
const RANKS: Partial<Record<PickTarget["kind"], number>> = {
  edge: 5,
  sketchProfile: 4,
  datum: 3,
  face: 2,
  worldAxis: 1,
};
/**
 * Has to equal the highest value in RANKS, because bestPick stops searching there. If it were
 * lower, a better pick further out could be missed; if it were higher, all probes would run each
 * time.
 */
const BEST_RANK = 5;

/** The pointer itself, then two rings around it. */
const PROBES: readonly (readonly [dx: number, dy: number])[] = [
  [0, 0],
  ...[3, 6].flatMap((radius) =>
    Array.from({ length: 8 }, (_, step) => {
      const angle = (step * Math.PI) / 4;
      // Rounded to whole offsets: at 45° the radius 3 gives 2.12 and so [2, 2], the radius 6 gives
      // 4.24 and so [4, 4].
      return [Math.round(radius * Math.cos(angle)), Math.round(radius * Math.sin(angle))] as const;
    }),
  ),
];

function bestPick(pointer: DragPointer): PickTarget | null {
  const [x, y] = pointer.place;
  let [best, bestRank]: [PickTarget | null, number] = [null, 0];
  for (const [dx, dy] of PROBES) {
    const pick = pointer.pickAt([x + dx, y + dy]);
    // A miss and a kind without a rank, such as a body, both count as 0 and can't replace the
    // initial null.
    const rank = (pick && RANKS[pick.kind]) ?? 0;
    // Only a strictly higher rank replaces the pick, so among equals the pointer's own place wins
    // over the rings, and the inner ring over the outer. A face right under the pointer still
    // loses to an edge 3 away.
    if (rank > bestRank) [best, bestRank] = [pick, rank];
    if (bestRank === BEST_RANK) break;
  }
  return best;
}

/** So near the origin attracts the pivot. */
const ORIGIN_PULL_MM = 1;

/** The point that the pivot takes from what lies under the pointer. */
export function pivotFromPick(pick: PickTarget, ray: Ray | null, evaluation: EvaluationResult): Vec3 | null {
  switch (pick.kind) {
    case "edge":
      return pointOnBody(evaluation, { ...pick, ray })?.point ?? null;
    case "face": {
      const body = findBody(evaluation, pick.bodyId);
      const point = body && ray && rayFaceHitPoint(body, pick.faceKey, ray);
      // Without a body, a ray or a hit, the point handed on is null.
      return pointOnBody(evaluation, { ...pick, point: point ?? null })?.point ?? null;
    }
    case "sketchProfile": {
      const sketch = evaluation.sketches.find(({ featureId }) => featureId === pick.featureId);
      // A missing or unmatched region key falls back to the sketch's first profile.
      const profile = sketch?.profiles.find(({ key }) => key === pick.regionKey) ?? sketch?.profiles[0];
      // The mean of the outline's points, not the centroid of the area: closely spaced points on
      // one side draw it that way.
      return profile && profile.outline.length > 0 ? vecMean(profile.outline) : null;
    }
    case "datum": {
      const datum = evaluation.datums?.find(({ featureId }) => featureId === pick.featureId);
      if (!datum) return null;
      const { kind, center, frame } = datum;
      if (!ray) return center;
      // A ray that doesn't meet the plane gives the datum's center. A datum of another kind takes
      // the point on its line that is closest to the ray.
      if (kind === "plane") return intersectRayPlane(ray.origin, ray.direction, frame.origin, frame.normal) ?? center;
      return pointAlong(
        frame.origin,
        frame.normal,
        closestLineParameter(frame.origin, frame.normal, ray.origin, ray.direction),
      );
    }
    case "worldAxis": {
      if (!ray) return [0, 0, 0];
      const axis = axisVector(pick.axis);
      const along = roundToStep(closestLineParameter([0, 0, 0], axis, ray.origin, ray.direction), 0.001);
      // Along the axis, 0.4 or -0.999 becomes the origin, while exactly 1 stays 1.
      return pointAlong([0, 0, 0], axis, Math.abs(along) < ORIGIN_PULL_MM ? 0 : along);
    }
    // The kinds are written out without a default, so under strict null checks a new kind of
    // PickTarget that isn't handled here fails to compile.
    case "body":
    case "sketchLine":
    case "sketchCurve":
    case "extrudeHandle":
    case "moveHandle":
    case "moveTile":
    case "toolHandle":
      return null;
  }
}

/** Axes that fit what the pivot was put on; null where the old ones stay. */
export function axesFromPick(pick: PickTarget, { bodies, datums = [], sketches }: EvaluationResult): MoveAxes | null {
  if (pick.kind === "face" || pick.kind === "edge") return referenceAxes(pick, bodies);
  if (pick.kind === "datum") {
    const datum = datums.find(({ featureId }) => featureId === pick.featureId);
    // An axis datum contributes only its direction, held in frame.normal; planeAxes makes the
    // other two axes to fit.
    if (datum?.kind === "axis") return planeAxes(datum.frame.normal);
    return datum ? [datum.frame.u, datum.frame.v, datum.frame.normal] : null;
  }
  if (pick.kind !== "sketchProfile") return null;
  const frame = sketches.find(({ featureId }) => featureId === pick.featureId)?.frame;
  return frame ? [frame.u, frame.v, frame.normal] : null;
}

/** The pointer hits the moving bodies where the tool shows them. */
const shownBodies = (tool: MoveTool, bodies: readonly ResultBody[]): readonly ResultBody[] =>
  transformedBodies(bodiesWhileMoving(tool, bodies).bodies, movedBodyTransforms(tool));

/** Puts the pivot on what is under the pointer, and turns the axes to it. */
export const pivotDrag = (before: MoveTool): DragSession => ({
  hidesGizmo: true,
  move(pointer) {
    const { activeTool, evaluation } = documentStore.getState();
    // The active tool is read anew on each move, so once another tool has taken over, the drag
    // does nothing.
    if (!isMoveTool(activeTool)) return;
    const shown = { ...evaluation, bodies: shownBodies(activeTool, evaluation.bodies) };
    const pick = bestPick(pointer);
    const point = pick && pivotFromPick(pick, pointer.ray, shown);
    // Over nothing usable the pivot keeps the last place it was given.
    if (!pick || !point) return;
    const axes = axesFromPick(pick, shown);
    changeTool(isMoveTool, (tool) => {
      // The point was read from the displaced scene. A hit at x = 30 under a shift of 10 is stored
      // as 20, and movedPivot leads back to 30.
      const moved = withPivot(tool, vecSub(point, deltaOf(tool)));
      return axes && tool.autoOrient !== false ? withAxes(moved, axes) : moved;
    });
  },
  revert: () => changeTool(isMoveTool, (tool) => withAxes(withPivot(tool, before.pivot), before.axes)),
});
