import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import {
  ORIGIN_POINT_ID,
  type ConstraintKind,
  type CurveEntity,
  type Sketch,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";

import { movablePointIds } from "../movable-points.ts";
import { sketchIndex } from "../sketch-index.ts";

/** They speak of directions and sizes: geometry may move away from its partner in such a constraint. */
export const MOVE_SAFE_CONSTRAINT_KINDS: ReadonlySet<ConstraintKind> = new Set([
  "horizontal",
  "vertical",
  "parallel",
  "perpendicular",
  "equal",
]);

/** What a shift or a turn of some geometry takes along. */
export interface MovingPart {
  readonly points: ReadonlySet<string>;
  /** The points, and the curves that move as they are. */
  readonly carried: ReadonlySet<string>;
  /** Curves that hang on some of the points only, by their ids. */
  readonly stretched: ReadonlyMap<string, CurveEntity>;
}

export function movingPart(sketch: Sketch, seeds: readonly SketchEntity[]): MovingPart {
  const { entities, curvesAt } = sketchIndex(sketch);
  const points = new Set(seeds.flatMap(movablePointIds));
  const carried = new Set(points);
  const stretched = new Map<string, CurveEntity>();
  for (const curve of [...points].flatMap(curvesAt)) {
    if (movablePointIds(curve).every((id) => points.has(id))) carried.add(curve.id);
    else stretched.set(curve.id, curve);
  }

  // A point that no curve uses, such as the middle of a rectangle, goes with the geometry that it is the middle of.
  for (const { kind, refs } of sketch.constraints) {
    if (kind === "fixed" || MOVE_SAFE_CONSTRAINT_KINDS.has(kind)) continue;
    const [loose, other] = refs.filter((id) => !carried.has(id));
    if (loose === undefined || other !== undefined || loose === ORIGIN_POINT_ID) continue;
    if (entities.get(loose)?.kind !== "point" || curvesAt(loose).length > 0) continue;
    points.add(loose);
    carried.add(loose);
  }
  return { points, carried, stretched };
}

/** The curves around a profile and its holes; nothing when there is no such profile. */
export function profileCurves(sketch: Sketch, regionKey: string): readonly SketchEntity[] | undefined {
  const profile = sketchProfiles(sketch).find(({ key }) => key === regionKey);
  if (!profile) return undefined;
  const { entities } = sketchIndex(sketch);
  // The outlines of a text are named after it: "t1.0", "t1.1".
  const ids = [profile.outer, ...profile.holes].flatMap(({ pieces }) =>
    pieces.map(({ entityId }) => entityId.replace(/\..*/, "")),
  );
  return [...new Set(ids)].flatMap((id) => entities.get(id) ?? []);
}
