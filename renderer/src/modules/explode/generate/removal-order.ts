import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import {
  boundsCentre,
  boundsOverlap,
  boundsRadius,
  growBounds,
  shiftBounds,
} from "#foundation/model/explode/unit-bounds.ts";

import type { ExitProbe } from "./exit-probe.ts";
import { exitDirections, travelToClear } from "./exits.ts";

/** A way out that was tried, and the parts that are in it with the travel at which they stop the part. */
export interface ProbedExit {
  readonly direction: Vec3;
  readonly hits: ReadonlyMap<string, number>;
}

export interface Removal {
  readonly unit: ExplodeUnit;
  readonly direction: Vec3;
  /** Empty for a part that leaves freely. */
  readonly blockedBy: readonly string[];
}

export interface DisassemblyModel {
  readonly units: readonly ExplodeUnit[];
  /** Stays in place. */
  readonly datum: ExplodeUnit;
  readonly bounds: Bounds;
  /** Between parts that are apart. */
  readonly gap: number;
}

const PROBE_GROWTH = 0.5;

export const carries = (carrier: ExplodeUnit, unit: ExplodeUnit): boolean =>
  carrier !== unit && unit.ownBodyIds.every((id) => carrier.bodyIds.includes(id));

/** Around the part and all that it carries. */
export const movingBounds = (unit: ExplodeUnit, units: readonly ExplodeUnit[]): Bounds =>
  joinBounds([unit, ...units.filter((other) => carries(unit, other))].map(({ bounds }) => bounds)) ?? unit.bounds;

/** The way that the box goes. */
export const sweptBox = (bounds: Bounds, direction: Vec3, travel: number): Bounds =>
  joinBounds([bounds, shiftBounds(bounds, vecScale(direction, travel))]) ?? bounds;

/** Takes the parts away one by one: a part goes once nothing that is still there is in its way. */
export async function removalOrder(
  { units, datum, bounds, gap }: DisassemblyModel,
  probe: ExitProbe,
  onProgress?: (progress: number) => void,
): Promise<{ readonly removals: readonly Removal[]; readonly probed: ReadonlyMap<string, readonly ProbedExit[]> }> {
  const centre = boundsCentre(bounds);
  const size = 2 * boundsRadius(bounds) || 1;
  // Whatever carries the datum stays with it.
  const remaining = units.filter((unit) => unit !== datum && !carries(unit, datum));
  const exits = new Map(remaining.map((unit) => [unit, exitDirections(unit, centre)]));
  const exitCount = [...exits.values()].reduce((sum, { length }) => sum + length, 0);
  const probed = new Map<string, ProbedExit[]>();
  let probes = 0;

  async function probeExit(unit: ExplodeUnit, direction: Vec3): Promise<ProbedExit> {
    const moving = movingBounds(unit, units);
    const maxTravel = travelToClear(moving, direction, bounds, gap);
    const way = growBounds(sweptBox(moving, direction, maxTravel), PROBE_GROWTH);
    const candidates = [datum, ...units.filter((other) => other !== datum)].filter(
      (other) =>
        other !== unit && !carries(unit, other) && boundsOverlap(growBounds(other.bounds, PROBE_GROWTH), way) !== null,
    );
    const request = { unit, bounds: moving, direction, maxTravel, candidates, stopAt: datum.key };
    const exit = { direction, hits: candidates.length > 0 ? await probe(request) : new Map<string, number>() };
    probes += 1;
    onProgress?.(Math.min(0.95, probes / exitCount));
    return exit;
  }

  const gone = new Map<string, ExplodeUnit>();
  /** A carrier that has left took the part along, and is still around it. */
  const blockersOf = (unit: ExplodeUnit, { hits }: ProbedExit): readonly string[] =>
    [...hits.keys()].filter((key) => {
      const left = gone.get(key);
      return !left || carries(left, unit);
    });

  /** Only parts that will leave themselves are in the way. */
  const opensLater = (unit: ExplodeUnit, exit: ProbedExit): boolean =>
    blockersOf(unit, exit).every((key) => key !== datum.key && !gone.has(key));

  /** Unless `thorough`, a part waits for the likeliest way out that will open, and tries no others. */
  async function freeExit(unit: ExplodeUnit, thorough: boolean): Promise<ProbedExit | null> {
    const tried = probed.get(unit.key) ?? [];
    probed.set(unit.key, tried);
    const free = tried.find((exit) => blockersOf(unit, exit).length === 0);
    if (free) return free;
    // oxlint-disable no-await-in-loop -- the next way out is tried only when this one is blocked
    for (const direction of exits.get(unit)?.slice(tried.length) ?? []) {
      if (!thorough && tried.some((exit) => opensLater(unit, exit))) return null;
      const exit = await probeExit(unit, direction);
      tried.push(exit);
      if (blockersOf(unit, exit).length === 0) return exit;
    }
    return null;
  }

  const outwardness = ({ unit, direction }: Removal): number =>
    vecDot(vecSub(boundsCentre(unit.bounds), centre), direction) / size;

  /** Fasteners before all others, then what lies farthest out. */
  async function nextFree(ready: readonly ExplodeUnit[]): Promise<Removal | undefined> {
    for (const thorough of [false, true]) {
      for (const isFastener of [true, false]) {
        const free: Removal[] = [];
        for (const unit of ready.filter(({ fastener }) => fastener === isFastener)) {
          const exit = await freeExit(unit, thorough);
          if (exit) free.push({ unit, direction: exit.direction, blockedBy: [] });
        }
        const [best] = free.toSorted((a, b) => outwardness(b) - outwardness(a));
        if (best) return best;
      }
    }
    return undefined;
  }

  const removals: Removal[] = [];
  while (remaining.length > 0) {
    // A sub-assembly leaves as a whole before it comes apart.
    const ready = remaining.filter((unit) => !remaining.some((other) => carries(other, unit)));
    const removal = (await nextFree(ready)) ?? leastBlocked(ready, probed, blockersOf, datum.key);
    if (!removal) break;
    removals.push(removal);
    gone.set(removal.unit.key, removal.unit);
    remaining.splice(remaining.indexOf(removal.unit), 1);
  }
  return { removals, probed };
}

/** When nothing leaves freely: through as few others as possible, and not through what stays. */
function leastBlocked(
  units: readonly ExplodeUnit[],
  probed: ReadonlyMap<string, readonly ProbedExit[]>,
  blockersOf: (unit: ExplodeUnit, exit: ProbedExit) => readonly string[],
  datumKey: string,
): Removal | undefined {
  const ways = units.flatMap((unit) =>
    (probed.get(unit.key) ?? []).map((exit) => {
      return { unit, direction: exit.direction, blockedBy: blockersOf(unit, exit) };
    }),
  );
  const rank = ({ blockedBy }: Removal): readonly [number, number] => [
    Number(blockedBy.includes(datumKey)),
    blockedBy.length,
  ];
  return ways.toSorted((a, b) => rank(a)[0] - rank(b)[0] || rank(a)[1] - rank(b)[1])[0];
}
