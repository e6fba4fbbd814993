/*
 * Finds the smallest distance between two shapes together with a point on each. Both shapes are
 * split into parts, and the pairs of parts are visited in order of the gap between their boxes, so
 * the search can stop once no later pair could win. Each pair goes through the library's own
 * measurement and then a correction for spherical faces, run once for either side, with the best
 * result so far handed from pair to pair.
 */
import { vecAdd, vecDistance, vecNormalize, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import { libraryBoxOf } from "#kernel/library/geometry/boxes.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestPlaces, pointToShapeDistance, vertexAt } from "#kernel/library/geometry/shape-distance.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf, solidsOf } from "#kernel/library/shapes.ts";
import type { DistanceResult } from "#kernel/protocol/measuring.ts";

export interface Nearest extends DistanceResult {
  /** Some of one lies inside a solid of the other. */
  readonly isInner: boolean;
}

const ON_FACE = 1e-6;

function libraryNearest(oc: Oc, a: TopoDS_Shape, b: TopoDS_Shape): Nearest {
  const found = nearestPlaces(oc, a, b);
  if (!found || found.NbSolution() < 1) throw new Error("The distance could not be computed");
  const [pointA, pointB] = [toVec3(found.PointOnShape1(1)), toVec3(found.PointOnShape2(1))];
  return { distance: found.Value(), pointA, pointB, isInner: found.InnerSolution() };
}

const swapped = (nearest: Nearest): Nearest => ({ ...nearest, pointA: nearest.pointB, pointB: nearest.pointA });
/**
 * An inner result wins over a plain one whatever the distances, and a tie keeps the first: 5
 * against 3 gives the second, 5 against 5 the first.
 */
const nearer = (a: Nearest, b: Nearest): Nearest => (!a.isInner && (b.isInner || b.distance < a.distance) ? b : a);

/** The library misses the nearest point of a ball near its pole, so each is also measured from its centre. */
function withBallsOf(oc: Oc, own: TopoDS_Shape, other: TopoDS_Shape, found: Nearest): Nearest {
  const otherBox = libraryBoxOf(oc, other);
  return facesOf(oc, own).reduce((best, face) => {
    const surface = new oc.BRepAdaptor_Surface(face, false);
    if (best.isInner || surface.GetType() !== "GeomAbs_Sphere") return best;
    // The gap between boxes is a lower bound, so this face cannot beat the best result.
    if (libraryBoxOf(oc, face).Distance(otherBox) > best.distance) return best;
    const [centre, radius] = [toVec3(surface.Sphere().Location()), surface.Sphere().Radius()];
    const { pointB } = libraryNearest(oc, vertexAt(oc, centre), other);
    // With the centre 10 away and a radius of 3, the ball comes no nearer than 7; a best of 7 or
    // less stands.
    if (vecDistance(centre, pointB) - radius >= best.distance) return best;
    const point = vecAdd(centre, vecScale(vecNormalize(vecSub(pointB, centre)), radius));
    // The face may cover only part of its sphere, so the computed point can lie where the shape
    // has no surface.
    if (pointToShapeDistance(oc, point, own) > ON_FACE) return best;
    return nearer(best, libraryNearest(oc, vertexAt(oc, point), other));
  }, found);
}

/** The library looks for one shape inside another only if that is a single solid. */
function partsOf(oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Shape[] {
  const solids = solidsOf(oc, shape);
  return solids.length === 0 ? [shape] : [...solids, ...explore(oc, shape, "TopAbs_FACE", "TopAbs_SOLID")];
}

/** The exact distance of two shapes; 0 where they meet or one holds the other. */
export function nearestBetween(oc: Oc, a: TopoDS_Shape, b: TopoDS_Shape): Nearest {
  const boxed = (shape: TopoDS_Shape) => partsOf(oc, shape).map((part) => ({ part, box: libraryBoxOf(oc, part) }));
  const partsOfB = boxed(b);
  const pairs = boxed(a)
    .flatMap((first) =>
      partsOfB.map((second) => ({ first: first.part, second: second.part, gap: first.box.Distance(second.box) })),
    )
    .toSorted((one, other) => one.gap - other.gap);
  let best: Nearest = { distance: Infinity, pointA: [0, 0, 0], pointB: [0, 0, 0], isInner: false };
  for (const { first, second, gap } of pairs) {
    // Pairs are sorted by gap: with a best of 4 and a gap of 4.5, all later pairs are out too.
    if (best.isInner || gap > best.distance) break;
    const before = best;
    best = withArena(() => {
      const found = withBallsOf(oc, first, second, nearer(before, libraryNearest(oc, first, second)));
      // The correction expects pointA on the shape whose balls it checks, hence the swap before
      // and after.
      return swapped(withBallsOf(oc, second, first, swapped(found)));
    });
  }
  return best;
}
