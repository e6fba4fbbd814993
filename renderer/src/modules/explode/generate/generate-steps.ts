/*
 * Works out how an assembly comes apart, as a list of named steps with directions and distances.
 * It picks the part that stays, lets `removalOrder` decide what leaves when and which way, and
 * hands the result to `placeRuns`, which joins alike parts and finds how far they go. The same
 * removals also give the notes on forced steps. The order has to be settled first, because
 * distances are worked out from the last run back to the first.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsRadius } from "#foundation/model/explode/unit-bounds.ts";

import { unitsOfScene } from "../evaluation/evaluate-view.ts";

import { holdersOf } from "./disassembly-model.ts";
import type { ExitProbe } from "./exit-probe.ts";
import type { ProbedExit } from "./exit-search.ts";
import { placeRuns, type PlacedRun } from "./place-runs.ts";
import { removalOrder, type Removal } from "./removal-order.ts";
import { stepBaseName } from "./step-base-name.ts";

export interface GeneratedStep {
  readonly name: string;
  readonly unitKeys: readonly string[];
  readonly direction: Vec3;
  /**
   * Shared by all units of the step, so it is far enough for each of them.
   */
  readonly distance: number;
  /** For a part without a free way out. */
  readonly forced?: { readonly blockedBy: readonly string[] };
}

/** An order in which an assembly comes apart. */
export interface GeneratedSteps {
  /** The key of the part that stays. */
  readonly datum: string | null;
  readonly steps: readonly GeneratedStep[];
  /** For the user: one for each forced step. */
  readonly notes: readonly string[];
  /** The ways out that were tried, by part. */
  readonly blocking: ReadonlyMap<string, readonly ProbedExit[]>;
  /**
   * Counts calls to the probe, and is 0 when there was nothing to take apart.
   */
  readonly queries: number;
}

interface GenerateOptions {
  /**
   * The key of the part that should stay. A key that matches no unit is passed over without an
   * error.
   */
  readonly datum?: string | undefined;
  /** Between parts that are apart, in millimetres. */
  readonly gap?: number | undefined;
  readonly onProgress?: (progress: number) => void;
}

/**
 * Measures the box around a part, not its material: a thin frame counts as much as a solid block
 * of the same outline.
 */
const volumeOf = ({ min, max }: Bounds): number => (max[0] - min[0]) * (max[1] - min[1]) * (max[2] - min[2]);

/**
 * Falls back to the key when the unit is unknown and also when its name is empty, hence `||` and
 * not `??`.
 */
export const unitNames = (scene: ExplodeScene, keys: readonly string[]): readonly string[] =>
  keys.map((key) => unitsOfScene(scene).get(key)?.name || key);

/** Nothing is in the way of a part when it leaves, nor does it stand in the way of those after it. */
export async function generateExplodeSteps(
  scene: ExplodeScene,
  probe: ExitProbe,
  { datum: wanted, gap: wantedGap, onProgress }: GenerateOptions = {},
): Promise<GeneratedSteps> {
  const { units, bounds } = scene;
  // The wanted part comes first, then the first grounded one, then the one with the largest box.
  // Of equally large ones the earlier in the scene wins, as sorting is stable.
  const datum =
    units.find(({ key }) => key === wanted) ??
    units.find(({ grounded }) => grounded) ??
    units.toSorted((a, b) => volumeOf(b.bounds) - volumeOf(a.bounds))[0];
  // With fewer than two units nothing can leave. A single unit is still reported as the datum, and
  // `onProgress` is not called.
  if (!bounds || !datum || units.length < 2) {
    return { datum: datum?.key ?? null, steps: [], notes: [], blocking: new Map(), queries: 0 };
  }
  // A gap of 0 that was asked for is kept. Otherwise a radius of 50 gives 6, while a radius of 10
  // would give 1.2 and is raised to 2.
  const gap = wantedGap ?? Math.max(2, 0.12 * boundsRadius(bounds));
  const model = { units, datum, bounds, gap, holders: holdersOf(units, datum) };
  let queries = 0;
  const countedProbe: ExitProbe = (request) => {
    queries += 1;
    return probe(request);
  };
  const { removals, probed } = await removalOrder(model, countedProbe, onProgress);
  const steps = placeRuns(model, removals).map(stepOf);
  onProgress?.(1);
  // A forced removal is never joined with another, so one note per removal is also one per step.
  const notes = removals.filter(({ blockedBy }) => blockedBy.length > 0).map((removal) => forcedNote(removal, scene));
  return { datum: datum.key, steps, notes, blocking: probed, queries };
}

/**
 * The first removal speaks for the whole run: joined parts have practically the same direction,
 * and none of them is blocked.
 */
function stepOf({ removals, distance }: PlacedRun): GeneratedStep {
  const [{ unit, direction, blockedBy }] = removals;
  // Clears rounding noise such as 1e-17, and turns -0 into 0.
  const [x, y, z] = direction.map((part) => (Math.abs(part) < 1e-12 ? 0 : part));
  return {
    name: removals.length > 1 ? `${stepBaseName(unit.name)} ×${removals.length}` : unit.name,
    unitKeys: removals.map((removal) => removal.unit.key),
    direction: [x ?? 0, y ?? 0, z ?? 0],
    distance,
    ...(blockedBy.length > 0 && { forced: { blockedBy } }),
  };
}

function forcedNote({ unit, direction, blockedBy }: Removal, scene: ExplodeScene): string {
  const way = direction.map((part) => roundTo(part, 3)).join(", ");
  return `${unit.name} has no free way out; it leaves along [${way}] through ${unitNames(scene, blockedBy).join(", ")}`;
}
