/*
 * Rebuilds hollow solids from a flat list in which outer bodies and their cavities are separate
 * solids. The solids are taken by falling volume, so whatever can contain a solid has been placed
 * before it. Each is then either a cavity of the smallest solid around it or a body of its own,
 * and at the end every body with cavities is built as one solid and checked by its volume. Where
 * that fails, the pieces come back separately.
 */
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

const AXES = [0, 1, 2] as const;
const BOX_SLACK = 1e-6;
const TOUCHING = 1e-7;
const VOLUME_TOLERANCE = 0.001;

/**
 * The list of cavities is filled while smaller solids are placed; it stays empty for a solid that
 * is itself a cavity.
 */
interface Nested {
  readonly solid: TopoDS_Shape;
  readonly isCavity: boolean;
  readonly cavities: TopoDS_Shape[];
}

/** Makes solids inside solids their cavities, and those inside cavities solids again; the largest first. */
export function nestSolidsIntoCavities(
  context: KernelContext,
  solids: readonly TopoDS_Shape[],
): { readonly shapes: readonly TopoDS_Shape[]; readonly failed: number } {
  const nested: Nested[] = [];
  for (const solid of solids.toSorted((a, b) => context.volumeOf(b) - context.volumeOf(a))) {
    // The last match is the smallest container, as volumes fall along the list. With cubes of 10,
    // 6 and 2 inside each other, the 6 is a cavity of the 10; the 2 finds the 6, which is a
    // cavity, and so becomes a solid again.
    const container = nested.findLast((larger) => encloses(context, larger.solid, solid));
    // A solid that touches or crosses a cavity already found in the same container stays a body,
    // since shells of one solid must not meet.
    const isCavity =
      container !== undefined &&
      !container.isCavity &&
      container.cavities.every((cavity) => areSurfacesApart(context, cavity, solid));
    if (isCavity) container.cavities.push(solid);
    // Cavities are listed too, because solids inside them must find them as their container.
    nested.push({ solid, isCavity, cavities: [] });
  }
  const shapes: TopoDS_Shape[] = [];
  let failed = 0;
  for (const { solid, cavities } of nested.filter(({ isCavity }) => !isCavity)) {
    const hollow = cavities.length > 0 ? solidWithCavities(context, solid, cavities) : solid;
    // Counts cavities, not outer solids. Nothing is dropped: the outer solid and its would-be
    // cavities are all returned.
    if (!hollow) failed += cavities.length;
    shapes.push(...(hollow ? [hollow] : [solid, ...cavities]));
  }
  return { shapes, failed };
}

function encloses(context: KernelContext, outer: TopoDS_Shape, inner: TopoDS_Shape): boolean {
  const { oc, boundsOf, volumeOf } = context;
  const [[outerMin, outerMax], [innerMin, innerMax]] = [boundsOf(outer), boundsOf(inner)];
  const isInBox = AXES.every(
    (axis) => innerMin[axis] >= outerMin[axis] - BOX_SLACK && innerMax[axis] <= outerMax[axis] + BOX_SLACK,
  );
  // The cheap tests come first. Equal volumes don't count as enclosing, so two identical solids in
  // one place never become each other's cavity.
  if (!isInBox || volumeOf(outer) <= volumeOf(inner)) return false;
  const [vertex] = explore(oc, inner, "TopAbs_VERTEX");
  // One corner is enough: if it lies inside and the surfaces don't meet, the whole inner surface
  // lies inside.
  if (!vertex || !nearestPlaces(oc, outer, vertex)?.InnerSolution()) return false;
  // A pin that is pressed into a bore has corners in the material too, but the surfaces cross.
  return areSurfacesApart(context, outer, inner);
}

function areSurfacesApart({ oc, boundsOf }: KernelContext, first: TopoDS_Shape, second: TopoDS_Shape): boolean {
  const [[firstMin, firstMax], [secondMin, secondMax]] = [boundsOf(first), boundsOf(second)];
  // Boxes with a gap along one axis settle it without the costly distance between the surfaces.
  if (
    AXES.some((axis) => firstMin[axis] > secondMax[axis] + BOX_SLACK || secondMin[axis] > firstMax[axis] + BOX_SLACK)
  ) {
    return true;
  }
  // Shells are compared rather than solids, because a solid inside another has distance 0 from it.
  // A missing shell or a failed measurement counts as touching, so no cavity is made in doubt.
  const [[firstShell], [secondShell]] = [explore(oc, first, "TopAbs_SHELL"), explore(oc, second, "TopAbs_SHELL")];
  return !!firstShell && !!secondShell && (nearestPlaces(oc, firstShell, secondShell)?.Value() ?? 0) > TOUCHING;
}

/**
 * Gives null if a solid doesn't have exactly one shell, as one that is already hollow, or if the
 * result has the wrong volume.
 */
function solidWithCavities({ oc, volumeOf }: KernelContext, outer: TopoDS_Shape, cavities: readonly TopoDS_Shape[]) {
  const maker = new oc.BRepBuilderAPI_MakeSolid();
  for (const solid of [outer, ...cavities]) {
    const [shell, second] = explore(oc, solid, "TopAbs_SHELL");
    if (!shell || second) return null;
    // The shell of a cavity is reversed, so that the material lies outside it.
    maker.Add(oc.TopoDS.Shell(solid === outer ? shell : shell.Reversed()));
  }
  if (!maker.IsDone()) return null;
  const hollow = maker.Solid();
  // A cube of 10 with a cavity of 6 should have 1000 - 216 = 784, and may differ by 0.001 × 1000 =
  // 1.
  const expected = cavities.reduce((volume, cavity) => volume - volumeOf(cavity), volumeOf(outer));
  const isAsExpected = Math.abs(volumeOf(hollow) - expected) <= VOLUME_TOLERANCE * Math.max(1, volumeOf(outer));
  return volumeOf(hollow) > 0 && isAsExpected ? hollow : null;
}
