import { dist2 } from "#foundation/basics/math/vec2.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { PointEntity } from "#foundation/model/sketch/sketch.ts";
import { isChainClosed, sketchCurveChain } from "#foundation/sketch-edit/chain.ts";
import { lineEndpoints } from "#foundation/sketch-edit/dimensions/dimension-ends.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { ToolSettings } from "./sketch-tool-kind.ts";

/**
 * A rectangle grows away from the corner that comes first in the sketch: the one where it was begun. Where it only ends on
 * an edge of the part, a corner there comes first instead, or it would grow over that edge.
 */
export function beginOnEdge(edit: SketchEdit, { hasEdgeAlong }: ToolSettings): SketchEdit {
  const { sketch } = edit;
  const { entities, curvesAt } = sketchIndex(sketch);
  const last = sketch.entities.at(-1);
  const chain = last ? sketchCurveChain(sketch, last.id) : [];
  // Of other outlines, sides in between would move instead.
  if (!hasEdgeAlong || chain.length !== 4 || !isChainClosed(sketch, chain)) return edit;

  const sides = chain.map(({ id }): readonly string[] => entityEndpoints(entities.get(id)) ?? []);
  const corners = sketch.entities
    .filter((entity) => entity.kind === "point")
    .filter(({ id }) => sides.some((side) => side.includes(id)));
  const [first] = corners;
  // What else hangs on a corner has a beginning of its own.
  if (!first || corners.some(({ id }) => curvesAt(id).length > 2)) return edit;

  const isOnEdge = chain.map(({ id }) => {
    const ends = lineEndpoints(entities, id);
    return ends !== undefined && hasEdgeAlong(...ends);
  });
  const staying = sides.filter((_, i) => isOnEdge[i] && !isOnEdge[(i + 2) % 4]);
  const distance = ({ x, y }: PointEntity): number => dist2([x, y], [first.x, first.y]);
  const [begin = first] = corners
    .filter(({ id }) => staying.every((side) => side.includes(id)))
    .toSorted((a, b) => distance(a) - distance(b));
  if (begin === first) return edit;
  const others = sketch.entities.filter((entity) => entity !== begin);
  return { ...edit, sketch: { ...sketch, entities: others.toSpliced(others.indexOf(first), 0, begin) } };
}
