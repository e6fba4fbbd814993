import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import { boundsCentre, type Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsOverlap, boundsRadius, growBounds, shiftBounds } from "#foundation/model/explode/unit-bounds.ts";

import { carries, leavingUnits, movingBounds, type DisassemblyModel } from "./disassembly-model.ts";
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

/** All that a part comes out of: the model, or a sub-assembly that has left it. */
interface Surroundings {
  readonly bounds: Bounds;
  /** The one that stays comes first. */
  readonly units: readonly ExplodeUnit[];
  readonly anchor: ExplodeUnit;
}

const PROBE_GROWTH = 0.5;

/** The way that the box goes. */
export const sweptBox = (bounds: Bounds, direction: Vec3, travel: number): Bounds =>
  joinBounds([bounds, shiftBounds(bounds, vecScale(direction, travel))]) ?? bounds;

/** Takes the parts away one by one: a part goes once nothing that is still there is in its way. */
export async function removalOrder(
  { units, datum, bounds, gap, holders }: DisassemblyModel,
  probe: ExitProbe,
  onProgress?: (progress: number) => void,
): Promise<{ readonly removals: readonly Removal[]; readonly probed: ReadonlyMap<string, readonly ProbedExit[]> }> {
  const remaining = [...leavingUnits(units, datum)];
  const surroundings = new Map(
    [undefined, ...new Set(holders.values())].map((holder) => [holder, surroundingsOf(holder)]),
  );
  const around = (unit: ExplodeUnit): Surroundings => surroundings.get(holders.get(unit)) ?? surroundingsOf(undefined);
  const exits = new Map(remaining.map((unit) => [unit, exitDirections(unit, boundsCentre(around(unit).bounds))]));
  const exitCount = [...exits.values()].reduce((sum, { length }) => sum + length, 0);
  const probed = new Map<string, ProbedExit[]>();
  let probes = 0;

  function surroundingsOf(holder: ExplodeUnit | undefined): Surroundings {
    if (!holder) return { bounds, units: [datum, ...units.filter((unit) => unit !== datum)], anchor: datum };
    const inside = units.filter((unit) => carries(holder, unit));
    return { bounds: movingBounds(holder, inside), units: [holder, ...inside], anchor: holder };
  }

  async function probeExit(unit: ExplodeUnit, direction: Vec3): Promise<ProbedExit> {
    const { bounds: whole, units: others, anchor } = around(unit);
    const moving = movingBounds(unit, units);
    const maxTravel = travelToClear(moving, direction, whole, gap);
    const way = growBounds(sweptBox(moving, direction, maxTravel), PROBE_GROWTH);
    const candidates = others.filter(
      (other) =>
        other !== unit && !carries(unit, other) && boundsOverlap(growBounds(other.bounds, PROBE_GROWTH), way) !== null,
    );
    const request = { unit, bounds: moving, direction, maxTravel, candidates, stopAt: anchor.key };
    const exit = { direction, hits: candidates.length > 0 ? await probe(request) : new Map<string, number>() };
    probes += 1;
    onProgress?.(Math.min(0.95, probes / exitCount));
    return exit;
  }

  const gone = new Set<ExplodeUnit>();
  /** The last thing that took the part away: itself, or what carries it. None while it is where it was. */
  function takenBy(unit: ExplodeUnit): ExplodeUnit | undefined {
    let taker: ExplodeUnit | undefined = unit;
    while (taker && !gone.has(taker)) taker = holders.get(taker);
    return taker;
  }
  /** What was taken elsewhere is no longer in the way. */
  const blockersOf = (unit: ExplodeUnit, { hits }: ProbedExit): readonly ExplodeUnit[] =>
    around(unit).units.filter((other) => hits.has(other.key) && takenBy(other) === takenBy(unit));

  /** Only parts that will leave themselves are in the way. */
  const opensLater = (unit: ExplodeUnit, exit: ProbedExit): boolean =>
    blockersOf(unit, exit).every((other) => remaining.includes(other));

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

  function outwardness({ unit, direction }: Removal): number {
    const { bounds: whole } = around(unit);
    return vecDot(vecSub(boundsCentre(unit.bounds), boundsCentre(whole)), direction) / (boundsRadius(whole) || 1);
  }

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

  /** When nothing leaves freely: through as few others as possible, and not through what stays. */
  function leastBlocked(ready: readonly ExplodeUnit[]): Removal | undefined {
    const ways = ready.flatMap((unit) =>
      (probed.get(unit.key) ?? []).map((exit) => {
        const blockers = blockersOf(unit, exit);
        const removal = { unit, direction: exit.direction, blockedBy: blockers.map(({ key }) => key) };
        return { removal, rank: blockers.length + (opensLater(unit, exit) ? 0 : units.length) };
      }),
    );
    return ways.toSorted((a, b) => a.rank - b.rank)[0]?.removal;
  }

  const removals: Removal[] = [];
  while (remaining.length > 0) {
    // A sub-assembly leaves as a whole before it comes apart.
    const ready = remaining.filter((unit) => !remaining.some((other) => carries(other, unit)));
    const removal = (await nextFree(ready)) ?? leastBlocked(ready);
    if (!removal) break;
    removals.push(removal);
    gone.add(removal.unit);
    remaining.splice(remaining.indexOf(removal.unit), 1);
  }
  return { removals, probed };
}
