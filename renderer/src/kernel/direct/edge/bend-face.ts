/*
 * Fits a new surface to a face one of whose edges moves. A grid of points is read from the old
 * surface, each point is displaced by its share of the edge's movement, and a B-spline is
 * interpolated through them. The share comes from a function prepared once per face, which
 * compares the distances to the moved edge and to the edges that stay. Closed faces need their
 * grid laid out so that the rows run around.
 */
import { distanceToSegment, vecAdd, vecDistance, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sampleEdges, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Face } from "#kernel/library/oc.ts";
import { failingAs } from "#kernel/model/failing-as.ts";

import type { BodyEdit } from "../body-edit.ts";

/** Along each side of the grid through which the new surface is drawn. */
const STEPS = 16;

/** The face's surface, displaced in full at the edge with these samples and less and less towards its far edges. */
export function bendFaceWithEdge(
  edit: BodyEdit,
  index: number,
  edge: readonly Vec3[],
  displacementAt: (point: Vec3) => Vec3,
): TopoDS_Face {
  const { oc } = edit.context;
  const { face, geom } = edit.faceAt(index);
  const tolerance = 1e-6 * Math.max(1, edit.diagonal);
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const [u, v] = [surface.FirstUParameter(), surface.FirstVParameter()];
  const [width, height] = [surface.LastUParameter() - u, surface.LastVParameter() - v];
  // Takes fractions from 0 to 1 of the face's own parameter ranges, so the grid covers their whole
  // rectangle, even where the face is trimmed.
  const at = (alongU: number, alongV: number) => toVec3(surface.Value(u + alongU * width, v + alongV * height));
  const isClosedInU = vecDistance(at(0, 0.5), at(1, 0.5)) <= tolerance;
  const isClosedInV = vecDistance(at(0.5, 0), at(0.5, 1)) <= tolerance;
  if (isClosedInU && isClosedInV) edit.fail("A face closed in both directions cannot bend with the edge", geom);

  // The library closes a surface along its rows only.
  const isClosed = isClosedInU || isClosedInV;
  // The last row of a closed face would repeat the first, so 16 rows do instead of 17.
  const rows = isClosed ? STEPS : STEPS + 1;
  const weightAt = weights(edit, index, edge, tolerance);
  const grid = new oc.NCollection_Array2_gp_Pnt(1, rows, 1, STEPS + 1);
  for (let row = 0; row < rows; row++) {
    for (let column = 0; column <= STEPS; column++) {
      // Rows follow the closed direction: for a face closed in v the two parameters trade places.
      const point = isClosedInV ? at(column / STEPS, row / STEPS) : at(row / STEPS, column / STEPS);
      // Both the displacement and its weight are taken at the old place of the point.
      const bent = vecAdd(point, vecScale(displacementAt(point), weightAt(point)));
      grid.SetValue(row + 1, column + 1, new oc.gp_Pnt(...bent));
    }
  }
  return failingAs(edit.context, "Move Edge", () => {
    const fit = new oc.GeomAPI_PointsToBSplineSurface();
    fit.Interpolate(grid, isClosed);
    const maker = fit.IsDone() && new oc.BRepBuilderAPI_MakeFace(fit.Surface(), 1e-7);
    return maker && maker.IsDone() ? maker.Face() : edit.fail("Move Edge failed: the bent face could not be fitted");
  });
}

/** From 1 at the moved edge to 0 at the edges that don't touch it. */
function weights(edit: BodyEdit, index: number, moved: readonly Vec3[], tolerance: number): (point: Vec3) => number {
  const { oc } = edit.context;
  const { face, topology } = edit.faceAt(index);
  const isOnMoved = (point: Vec3 | undefined) =>
    point !== undefined && moved.some((sample) => vecDistance(sample, point) <= 1e-4 + tolerance);
  // Edges with an end on the moved one are left out, as they have to follow it; the moved edge
  // itself drops out in the same way.
  const fixed = (topology.faceEdges[index] ?? [])
    .map((edge) => sampleEdges(oc, topology.edges.slice(edge, edge + 1), STEPS + 1))
    .filter((samples) => !isOnMoved(samples[0]) && !isOnMoved(samples.at(-1)));
  return (point) => {
    // With nothing to hold it, the whole face moves along in full.
    if (fixed.length === 0) return 1;
    const toMoved = distanceToPolyline(moved, point);
    const toFixed = Math.min(...fixed.map((samples) => distanceToPolyline(samples, point)));
    // Beyond the trimmed face the ratio of distances says little, so such a point moves in full or
    // not at all, whichever edge is nearer.
    if (pointToShapeDistance(oc, point, face) > 1e-6 + tolerance) return Number(toMoved <= toFixed);
    // At 2 mm from the moved edge and 6 mm from the nearest fixed one the weight is 6 / 8 = 0.75.
    // The first case avoids dividing 0 by 0.
    return toMoved + toFixed < 1e-12 ? 1 : toFixed / (toMoved + toFixed);
  };
}

/**
 * The last point pairs with itself, so a single sample still gives a distance.
 */
const distanceToPolyline = (points: readonly Vec3[], place: Vec3): number =>
  Math.min(...points.map((start, index) => distanceToSegment(place, start, points[index + 1] ?? start)));
