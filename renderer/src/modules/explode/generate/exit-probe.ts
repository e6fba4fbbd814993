import { vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { NO_PLACEMENT, placementMatrix } from "#foundation/geometry/placement.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsOverlap, boundsRadius } from "#foundation/model/explode/unit-bounds.ts";

import { measurePairOverlap, type MeasureClearance } from "../clearance/pair-overlap.ts";
import { posed } from "../path-check/overlap-samples.ts";

import { travelInterval } from "./exits.ts";

export interface ExitRequest {
  readonly unit: ExplodeUnit;
  /** Around all that moves along. */
  readonly bounds: Bounds;
  readonly direction: Vec3;
  readonly maxTravel: number;
  readonly candidates: readonly ExplodeUnit[];
  /** Nothing more is asked once this one is in the way. */
  readonly stopAt: string;
}

/** Tells which of the candidates are in the way, and after how many millimetres. */
export type ExitProbe = (request: ExitRequest) => Promise<ReadonlyMap<string, number>>;

const SEARCH_MARGIN = 0.1;
/** Cubic millimetres more than at rest. */
const TOLERATED_GROWTH = 0.5;

/** Moves the part with all that it carries, in steps no longer than the path check's. */
export function travelUntilBlocked(
  measure: MeasureClearance,
  { base = null, signal }: { readonly base?: BodyTransforms | null; readonly signal?: AbortSignal } = {},
): ExitProbe {
  return async ({ unit, bounds, direction, maxTravel, candidates, stopAt }) => {
    const blocked = new Map<string, number>();
    const step = Math.max(0.5, Math.min(1, 0.04 * boundsRadius(unit.bounds)));
    // oxlint-disable no-await-in-loop -- each answer decides about the next question
    for (const other of candidates) {
      const interval = travelInterval(bounds, direction, other.bounds, maxTravel, SEARCH_MARGIN);
      if (!interval) continue;
      const pairs = unit.bodyIds.flatMap((a) => other.ownBodyIds.map((b) => ({ a, b })));
      const ask = (travel: number, threshold?: number, wayOn?: number) => {
        signal?.throwIfAborted();
        const moved = placementMatrix({ kind: "translate", vector: vecScale(direction, travel) });
        const poses = posed([unit.bodyIds, moved], [other.ownBodyIds, NO_PLACEMENT], base);
        const way = wayOn === undefined ? undefined : vecScale(direction, wayOn);
        return measurePairOverlap(measure, pairs, poses, threshold, { way });
      };
      const meetsAtRest = boundsOverlap(bounds, other.bounds) !== null;
      const allowed = (meetsAtRest ? (await ask(0)).volume : 0) + TOLERATED_GROWTH;
      let travel = meetsAtRest ? Math.max(step, interval[0]) : interval[0];
      // Parts that slide along each other would be measured all the way, so all of it is looked at once.
      let sliding: "no" | "now" | "known" = "no";
      while (travel <= interval[1] + 1e-9) {
        const wayOn = sliding === "now" ? interval[1] - travel : undefined;
        const { volume, distance, isWayFree } = await ask(travel, allowed, wayOn);
        if (volume > allowed) {
          blocked.set(other.key, travel);
          break;
        }
        if (wayOn !== undefined && isWayFree) break;
        if (wayOn !== undefined) sliding = "known";
        else if (distance === 0 && sliding === "no") sliding = "now";
        travel += Math.max(step, distance);
      }
      if (blocked.has(stopAt)) break;
    }
    return blocked;
  };
}
