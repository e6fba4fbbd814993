import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { nearestPlaces, vertexAt } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

type Services = Pick<KernelContext, "oc" | "topologyOf" | "boundsOf">;

/** Deeper than any tolerance at which booleans are tried. */
const DEPTH_BELOW_FACE = 0.02;
const MAX_POINTS = 12;

/**
 * Whether the two shapes share more than their surfaces. Points are tested instead of a boolean asked, since this is to
 * tell whether a boolean was right; a small overlap may go unnoticed.
 */
export const haveCommonInside = (context: Services, a: NamedShape, b: NamedShape): boolean =>
  withArena(() => {
    const [inA, inB] = [insideTest(context, a.shape), insideTest(context, b.shape)];
    const isCommon = (point: Vec3) => inA(point) && inB(point);
    return pointsBelowFaces(context, a).some(isCommon) || pointsBelowFaces(context, b).some(isCommon);
  });

/** Whether the second shape holds all of the first, going by points as well. */
export const liesInside = (context: Services, inner: NamedShape, outer: NamedShape): boolean =>
  withArena(() => {
    const [isInner, isOuter] = [insideTest(context, inner.shape), insideTest(context, outer.shape)];
    return pointsBelowFaces(context, inner).every((point) => isOuter(point) || !isInner(point));
  });

/** One below the middle of each of the largest faces; where a face has a hole there, the point may lie outside. */
function pointsBelowFaces({ oc, topologyOf }: Services, { shape, faces }: NamedShape): readonly Vec3[] {
  const areaOf = (index: number) => faces[index]?.area ?? 0;
  const largest = [...topologyOf(shape).faces.entries()].toSorted(([a], [b]) => areaOf(b) - areaOf(a));
  return largest.slice(0, MAX_POINTS).map(([, face]) => {
    const { point, normal } = faceMidNormal(oc, face);
    return vecAdd(point, vecScale(normal, -DEPTH_BELOW_FACE));
  });
}

function insideTest({ oc, boundsOf }: Services, shape: TopoDS_Shape): (point: Vec3) => boolean {
  const [min, max] = boundsOf(shape);
  const solids = solidsOf(oc, shape);
  const isInBox = (point: Vec3) => point.every((value, axis) => value > (min[axis] ?? 0) && value < (max[axis] ?? 0));
  return (point) =>
    isInBox(point) && solids.some((solid) => nearestPlaces(oc, vertexAt(oc, point), solid)?.InnerSolution() === true);
}
