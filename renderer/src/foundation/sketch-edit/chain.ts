import { entityEndpoints, isCurveEntity } from "#foundation/model/sketch/entities.ts";
import type { CurveEntity, Sketch } from "#foundation/model/sketch/sketch.ts";

import { sketchIndex } from "./sketch-index.ts";

/** One curve of a chain joined end to end; `reversed` when the chain runs through it from its end to its start. */
export interface ChainLink {
  readonly id: string;
  readonly reversed: boolean;
}

/**
 * The curves joined end to end through the given one, which runs forward. A chain stops where more than two curves
 * meet, and construction geometry forms chains of its own.
 */
export function sketchCurveChain(sketch: Sketch, curveId: string): readonly ChainLink[] {
  const { entities, curvesAt } = sketchIndex(sketch);
  const curve = entities.get(curveId);
  if (!isCurveEntity(curve) || curve.kind === "text") return [];
  const given = { id: curveId, reversed: false };
  const ends = openEnds(curve);
  if (!ends) return [given];
  const construction = Boolean(curve.construction);
  const seen = new Set([curveId]);

  function walk(from: string, forward: boolean): ChainLink[] {
    const links: ChainLink[] = [];
    for (let junction = from; ;) {
      const meeting = curvesAt(junction).flatMap((other) => {
        const otherEnds = openEnds(other);
        if (!otherEnds?.includes(junction) || Boolean(other.construction) !== construction) return [];
        return [{ id: other.id, ends: otherEnds }];
      });
      const [next, another] = meeting.filter(({ id }) => !seen.has(id));
      if (meeting.length !== 2 || !next || another) return links;
      const [start, end] = next.ends;
      seen.add(next.id);
      links.push({ id: next.id, reversed: (forward ? end : start) === junction });
      junction = start === junction ? end : start;
    }
  }

  const after = walk(ends[1], true);
  return [...walk(ends[0], false).toReversed(), given, ...after];
}

/** Whether the chain ends at the point where it begins. */
export function isChainClosed(sketch: Sketch, chain: readonly ChainLink[]): boolean {
  const { entities } = sketchIndex(sketch);
  const endOf = (link: ChainLink | undefined, last: boolean) =>
    link && entityEndpoints(entities.get(link.id))?.[last === link.reversed ? 0 : 1];
  const start = endOf(chain[0], false);
  return start !== undefined && start === endOf(chain.at(-1), true);
}

/** A curve that ends where it begins joins nothing. */
function openEnds(curve: CurveEntity): readonly [start: string, end: string] | undefined {
  const ends = entityEndpoints(curve);
  return ends && ends[0] !== ends[1] ? ends : undefined;
}
