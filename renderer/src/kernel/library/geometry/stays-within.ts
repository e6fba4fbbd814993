import type { BRepAdaptor_Surface, gp_Pnt } from "replicad-opencascadejs";

import type { Box3 } from "#foundation/geometry/box3.ts";

import type { Oc, TopoDS_Face } from "../oc.ts";

import { toVec3 } from "./edge-geometry.ts";

/** How many places of a surface are looked at each way. */
type Grid = readonly [alongU: number, alongV: number];

const PLAIN_GRID: Grid = [9, 9];
const PLAIN_SURFACES: ReadonlySet<string> = new Set([
  "GeomAbs_Cylinder",
  "GeomAbs_Cone",
  "GeomAbs_Sphere",
  "GeomAbs_Torus",
]);
/** With more, the library's own search is as quick. */
const MOST_PLACES = 5000;
/** Round the best place so far; each is half as wide as the one before. */
const NEXT_GRID: Grid = [5, 5];
const MOST_GRIDS = 20;

/**
 * Whether the surface under a face stays within the box, give or take the margin. The rough box tells on which sides it
 * may not. False also for surfaces so wavy that one would have to look too long.
 */
export function staysWithin(oc: Oc, face: TopoDS_Face, box: Box3, rough: Box3, margin: number): boolean {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const grid = gridFor(oc, face, surface.GetType());
  if (!grid) return false;
  const point = new oc.gp_Pnt();
  return box.every((corner, end) =>
    corner.every((at, index) => {
      const way = end === 0 ? -1 : 1;
      const mayReachOut = way * ((rough[end]?.[index] ?? at) - at) > margin;
      return !mayReachOut || !reachesOut(surface, point, { axis: index, way, at }, grid, margin);
    }),
  );
}

/** So narrow that no wave hides between its places. */
function gridFor(oc: Oc, face: TopoDS_Face, type: string): Grid | null {
  if (PLAIN_SURFACES.has(type)) return PLAIN_GRID;
  const surface = oc.BRep_Tool.Surface(face);
  if (!(surface instanceof oc.Geom_BSplineSurface)) return null;
  const grid = [2 * surface.NbUPoles() + 1, 2 * surface.NbVPoles() + 1] as const;
  return grid[0] * grid[1] <= MOST_PLACES ? grid : null;
}

interface Side {
  readonly axis: number;
  readonly way: 1 | -1;
  readonly at: number;
}

interface Place {
  readonly u: number;
  readonly v: number;
  /** Above the side. */
  readonly height: number;
}

function reachesOut(
  surface: BRepAdaptor_Surface,
  point: gp_Pnt,
  { axis, way, at }: Side,
  grid: Grid,
  margin: number,
): boolean {
  const [leastU, mostU] = [surface.FirstUParameter(), surface.LastUParameter()];
  const [leastV, mostV] = [surface.FirstVParameter(), surface.LastVParameter()];
  const highestNear = (near: Place, [alongU, alongV]: Grid, spanU: number, spanV: number): Place => {
    let best = near;
    for (let place = 0; place < alongU * alongV && best.height <= margin; place++) {
      const column = (place % alongU) / (alongU - 1) - 0.5;
      const row = Math.floor(place / alongU) / (alongV - 1) - 0.5;
      const u = Math.min(mostU, Math.max(leastU, near.u + column * spanU));
      const v = Math.min(mostV, Math.max(leastV, near.v + row * spanV));
      surface.D0(u, v, point);
      const height = way * ((toVec3(point)[axis] ?? at) - at);
      if (height > best.height) best = { u, v, height };
    }
    return best;
  };
  const middle = { u: (leastU + mostU) / 2, v: (leastV + mostV) / 2, height: -Infinity };
  let best = highestNear(middle, grid, mostU - leastU, mostV - leastV);
  for (let count = 0; count < MOST_GRIDS && best.height <= margin; count++) {
    const span = 2 ** (1 - count);
    const next = highestNear(
      best,
      NEXT_GRID,
      (span * (mostU - leastU)) / (grid[0] - 1),
      (span * (mostV - leastV)) / (grid[1] - 1),
    );
    // Each gain is about a quarter of the one before.
    if (count > 0 && 2 * next.height - best.height <= margin) return false;
    best = next;
  }
  return best.height > margin;
}
