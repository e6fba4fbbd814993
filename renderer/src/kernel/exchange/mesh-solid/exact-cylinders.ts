import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import type { DetectedCylinder } from "#foundation/geometry/triangles/cylinders/find-cylinders.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";

import { unifyFaces } from "./solid-from-mesh.ts";

/** How far the tool reaches beyond an open end. More would come out on the other side of a thin wall. */
const OVERSHOOT = 0.02;
const VOLUME_TOLERANCE = 0.02;

/** Drills the holes and adds the bosses; one that doesn't change the volume by its own is left out. */
export function applyExactCylinders(
  context: KernelContext,
  base: TopoDS_Shape,
  cylinders: readonly DetectedCylinder[],
): { readonly solid: TopoDS_Shape; readonly failed: readonly DetectedCylinder[] } {
  let solid = base;
  const failed: DetectedCylinder[] = [];

  /** All at once, as long as that goes well: each boolean looks at the whole solid. */
  function apply(together: readonly DetectedCylinder[]): void {
    const next = together.length > 0 ? applyCylinders(context, solid, together) : solid;
    if (next) solid = next;
    else if (together.length === 1) failed.push(...together);
    else for (const half of halvesOf(together)) apply(half);
  }

  for (const kind of ["boss", "hole"]) apply(cylinders.filter((cylinder) => cylinder.kind === kind));
  return { solid, failed };
}

function halvesOf<Item>(items: readonly Item[]): readonly (readonly Item[])[] {
  const middle = Math.ceil(items.length / 2);
  return [items.slice(0, middle), items.slice(middle)];
}

/** Cylinders of one kind. Null unless all of them change the volume by their own. */
function applyCylinders(
  context: KernelContext,
  solid: TopoDS_Shape,
  cylinders: readonly DetectedCylinder[],
): TopoDS_Shape | null {
  const { oc, volumeOf, isSolidValid } = context;
  const isHole = cylinders[0]?.kind === "hole";
  try {
    const tools = compoundOf(
      oc,
      cylinders.map((cylinder) => cylinderSolid(oc, cylinder)),
    );
    const { shape, history } = booleanWithHistory(oc, isHole ? "cut" : "fuse", solid, tools, { simplify: false });
    history.free();
    const volumes = cylinders.map(({ radius, length }) => Math.PI * radius ** 2 * length);
    const expected = volumes.reduce((sum, volume) => sum + volume, 0);
    const change = (volumeOf(shape) - volumeOf(solid)) * (isHole ? -1 : 1);
    // What is wrong with one can't be made good by another, since each only ever changes too little.
    const slack = VOLUME_TOLERANCE * Math.min(...volumes) + 1e-6 * Math.max(1, volumeOf(solid));
    if (Math.abs(change - expected) > slack) return null;
    return [unifyFaces(oc, shape), shape].find(isSolidValid) ?? null;
  } catch (error) {
    if (context.isFailure(error)) throw error;
    return null;
  }
}

export function cylinderSolid(oc: Oc, { origin, axis, radius, length, ends }: DetectedCylinder): TopoDS_Shape {
  const [below = 0, above = 0] = ends.map((end) => (end === "open" ? OVERSHOOT : 0));
  const base = new oc.gp_Ax2(new oc.gp_Pnt(...vecAdd(origin, vecScale(axis, -below))), new oc.gp_Dir(...axis));
  return new oc.BRepPrimAPI_MakeCylinder(base, radius, length + below + above).Shape();
}
