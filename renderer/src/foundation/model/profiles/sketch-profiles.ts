import { nextTask } from "#foundation/basics/bytes/next-task.ts";
import { runToEnd } from "#foundation/basics/values/run-to-end.ts";

import { sketchCurves } from "../sketch/entity-curves.ts";
import type { Sketch } from "../sketch/sketch.ts";

import { measureBoundaries, type Boundaries } from "./finding/boundary-curves.ts";
import { lonelyLoops, nestLoops } from "./finding/nest-loops.ts";
import { withoutDanglingEnds, withoutDuplicates } from "./finding/pieces-to-keep.ts";
import { splitCurves } from "./finding/split-curves.ts";
import { withoutTextGaps } from "./finding/text-ink.ts";
import { isPlane, walkFaces, type WalkedLoop } from "./finding/walk-faces.ts";
import { assignRegionKeys } from "./region-keys.ts";
import type { SketchProfile } from "./sketch-profile.ts";

const known = new WeakMap<Sketch["entities"], readonly SketchProfile[]>();

/**
 * The closed regions between the curves of a sketch, sorted by key. Remembered for each list of entities: the editor,
 * its overlay, the region memory and the agent API all ask after one edit.
 */
export function sketchProfiles({ entities }: Pick<Sketch, "entities">): readonly SketchProfile[] {
  return known.get(entities) ?? runToEnd(findProfiles(entities));
}

/** Up to here they are found while the window waits. */
const MOST_ENTITIES_AT_ONCE = 3000;

/** Undefined for a large drawing whose regions nobody has looked for yet. */
export const readySketchProfiles = (sketch: Pick<Sketch, "entities">): readonly SketchProfile[] | undefined =>
  sketch.entities.length <= MOST_ENTITIES_AT_ONCE ? sketchProfiles(sketch) : known.get(sketch.entities);

/** Looks for them in short tasks, between which the window goes on working, until nobody wants them any more. */
export async function prepareSketchProfiles(
  sketch: Pick<Sketch, "entities">,
  isWanted: () => boolean = () => true,
): Promise<void> {
  if (readySketchProfiles(sketch)) return;
  const search = findProfiles(sketch.entities);
  /* oxlint-disable-next-line no-await-in-loop -- the pauses are what this is for */
  for (; isWanted() && !search.next().done; await nextTask());
}

/** Between two pauses. */
const LONELY_IN_A_ROW = 500;

/** Pauses between its parts, each of which takes some hundredths of a second for thousands of curves. */
function* findProfiles(entities: Sketch["entities"]): Generator<void, readonly SketchProfile[]> {
  const curves = sketchCurves({ entities });
  yield;
  const boundaries = measureBoundaries(curves);
  yield;
  const { loops } = yield* findLoops(boundaries);
  const regions = yield* nestLoops(loops, boundaries);
  yield;
  const profiles = assignRegionKeys(withoutTextGaps(regions, curves), curves);
  known.set(entities, profiles);
  return profiles;
}

/**
 * Where several curves almost touch within a few tolerances, what merges into one place and what doesn't can contradict
 * itself. Another tolerance then merges them all, or takes them apart.
 */
export function* findLoops(boundaries: Boundaries): Generator<void, FoundLoops> {
  const first = yield* loopsWithin(boundaries);
  if (first.isPlane) return first;
  for (const part of [10, 0.1, 0.01, 0.001]) {
    const attempt = yield* loopsWithin({ ...boundaries, tolerance: part * boundaries.tolerance });
    if (attempt.isPlane) return attempt;
  }
  return first;
}

interface FoundLoops {
  readonly loops: readonly WalkedLoop[];
  /** Otherwise they contradict one another. */
  readonly isPlane: boolean;
}

function* loopsWithin(boundaries: Boundaries): Generator<void, FoundLoops> {
  const { tolerance } = boundaries;
  const { pieces, lone } = yield* splitCurves(boundaries);
  yield;
  const connected = withoutDanglingEnds(withoutDuplicates(pieces, 10 * tolerance));
  yield;
  const loops = [...walkFaces(connected, tolerance)];
  const isWhole = isPlane(connected, loops);
  for (const [count, boundary] of lone.entries()) {
    if (count % LONELY_IN_A_ROW === 0) yield;
    loops.push(...lonelyLoops(boundary));
  }
  yield;
  return { loops, isPlane: isWhole };
}
