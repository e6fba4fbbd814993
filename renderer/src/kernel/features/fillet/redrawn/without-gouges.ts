import { vecDistance, vecLength } from "#foundation/basics/math/vec3.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { gapOfSurface } from "../checks/gap-of-surface.ts";
import type { SelectedEdges } from "../select-edges.ts";

import { ABOUT_ALIKE, exactCorners, findCorners } from "./exact-corners.ts";

/** As a share of what the blend changes. */
const GOUGE = 0.005;
/** As a share of the area of the new faces. Free-form faces are measured wrongly by a third of this. */
const GAP = 0.001;

/**
 * The blended body, or a better one if the library gouged it: beside free-form walls it may do so at corners that are
 * about as round as the blend is large, and still call the solid valid. Null if there is none.
 */
export function withoutGouges(
  context: KernelContext,
  selected: SelectedEdges,
  size: number,
  blended: NamedShape,
  blend: (on: SelectedEdges) => NamedShape | string,
): NamedShape | null {
  const { oc, volumeOf } = context;
  if (findCorners(oc, selected, (1 - ABOUT_ALIKE) * size, 2 * ABOUT_ALIKE).size === 0) return blended;
  const on = exactCorners(context, selected, size, ABOUT_ALIKE);
  const { topology, edges } = on ?? selected;
  if (edges.every((edge) => ["line", "circle"].includes(topology.edgeGeoms[edge]?.curve ?? "line"))) return blended;

  const before = selected.body.shape;
  const old = new Set(selected.body.faces.map(({ key }) => key));
  const isClosed = ({ shape, faces }: NamedShape) => {
    const area = faces.reduce((sum, face) => sum + (old.has(face.key) ? 0 : face.area), 0);
    return vecLength(gapOfSurface(context, shape)) < GAP * area;
  };
  const exact = on && blend(on);
  if (!exact || typeof exact === "string" || !isClosed(exact)) return isClosed(blended) ? blended : null;
  const expected = volumeOf(exact.shape);
  const isAlike =
    Math.abs(volumeOf(blended.shape) - expected) < GOUGE * Math.abs(expected - volumeOf(before)) && isClosed(blended);
  return isAlike ? blended : namedLike(blended, exact);
}

/** With the names that the faces also have at sizes at which nothing is gouged. */
function namedLike({ faces: known }: NamedShape, { shape, faces }: NamedShape): NamedShape {
  const names = faces.map(({ centroid }) =>
    known.reduce((best, face) =>
      vecDistance(face.centroid, centroid) < vecDistance(best.centroid, centroid) ? face : best,
    ),
  );
  if (known.length !== faces.length || new Set(names).size !== faces.length) return { shape, faces };
  return {
    shape,
    faces: faces.map((face, index) => {
      const { key, aliases } = names[index] ?? face;
      return { ...face, key, aliases };
    }),
  };
}
