import { vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsRadius } from "#foundation/model/explode/unit-bounds.ts";

import { carries, leavingUnits, type DisassemblyModel } from "./disassembly-model.ts";
import type { ExitProbe } from "./exit-probe.ts";
import { ExitSearch, type ProbedExit } from "./exit-search.ts";

export interface Removal {
  readonly unit: ExplodeUnit;
  readonly direction: Vec3;
  /** Empty for a part that leaves freely. */
  readonly blockedBy: readonly string[];
}

/** Takes the parts away one by one: a part goes once nothing that is still there is in its way. */
export async function removalOrder(
  model: DisassemblyModel,
  probe: ExitProbe,
  onProgress?: (progress: number) => void,
): Promise<{ readonly removals: readonly Removal[]; readonly probed: ReadonlyMap<string, readonly ProbedExit[]> }> {
  const { units, datum, holders } = model;
  const remaining = [...leavingUnits(units, datum)];
  const search = new ExitSearch(model, remaining, probe, onProgress);

  const gone = new Set<ExplodeUnit>();
  /** The last thing that took the part away: itself, or what carries it. None while it is where it was. */
  function takenBy(unit: ExplodeUnit): ExplodeUnit | undefined {
    let taker: ExplodeUnit | undefined = unit;
    while (taker && !gone.has(taker)) taker = holders.get(taker);
    return taker;
  }
  /** What was taken elsewhere is no longer in the way. */
  const blockersOf = (unit: ExplodeUnit, { hits }: ProbedExit): readonly ExplodeUnit[] =>
    search.around(unit).units.filter((other) => hits.has(other.key) && takenBy(other) === takenBy(unit));

  /** Only parts that will leave themselves are in the way. */
  const opensLater = (unit: ExplodeUnit, exit: ProbedExit): boolean =>
    blockersOf(unit, exit).every((other) => remaining.includes(other));

  /** Unless `thorough`, a part waits for the likeliest way out that will open, and tries no others. */
  async function freeExit(unit: ExplodeUnit, thorough: boolean): Promise<ProbedExit | null> {
    const isFree = (exit: ProbedExit): boolean => blockersOf(unit, exit).length === 0;
    const free = search.triedFor(unit).find(isFree);
    if (free) return free;
    const canWait = (): boolean => !thorough && search.triedFor(unit).some((exit) => opensLater(unit, exit));
    while (!canWait()) {
      // oxlint-disable-next-line no-await-in-loop -- the next way out is tried only when this one is blocked
      const exit = await search.tryNext(unit);
      if (!exit || isFree(exit)) return exit;
    }
    return null;
  }

  function outwardness({ unit, direction }: Removal): number {
    const { bounds: whole } = search.around(unit);
    return vecDot(vecSub(boundsCentre(unit.bounds), boundsCentre(whole)), direction) / (boundsRadius(whole) || 1);
  }

  /** Fasteners before all others, then what lies farthest out. */
  async function nextFree(ready: readonly ExplodeUnit[]): Promise<Removal | undefined> {
    for (const thorough of [false, true]) {
      for (const isFastener of [true, false]) {
        const free: Removal[] = [];
        for (const unit of ready.filter(({ fastener }) => fastener === isFastener)) {
          // oxlint-disable-next-line no-await-in-loop -- the kernel measures one way after the other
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
      search.triedFor(unit).map((exit) => {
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
    // oxlint-disable-next-line no-await-in-loop -- whatever leaves opens the way for others
    const removal = (await nextFree(ready)) ?? leastBlocked(ready);
    if (!removal) break;
    removals.push(removal);
    gone.add(removal.unit);
    remaining.splice(remaining.indexOf(removal.unit), 1);
  }
  return { removals, probed: search.probed };
}
