import { dist2 } from "#foundation/basics/math/vec2.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import { entityMap, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";

/** The window draws edges less exactly than they are, and projects what it draws. */
const MEETING = 0.01;

/**
 * Whether edges that were projected one by one no longer meet, as those of a case whose corners were rounded since: what
 * lies between them now was never projected, and an outline made of them stands open.
 */
export function haveEdgesParted(before: Sketch, after: Sketch): boolean {
  const edges = before.projections?.filter(({ source }) => source.kind === "edge") ?? [];
  const [former, present] = [entityMap(before), entityMap(after)];
  const ends = edges
    .flatMap(({ entities }) => entities)
    .flatMap((id) => entityEndpoints(former.get(id)) ?? [])
    .flatMap((id) => {
      const [was, is] = [pointOf(former, id), pointOf(present, id)];
      return was && is ? [{ was, is }] : [];
    });
  return ends.some((end, i) =>
    ends.slice(i + 1).some((other) => dist2(end.was, other.was) <= MEETING && dist2(end.is, other.is) > 2 * MEETING),
  );
}
