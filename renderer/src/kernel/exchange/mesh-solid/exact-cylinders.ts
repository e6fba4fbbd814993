import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import type { DetectedCylinder } from "#foundation/geometry/triangles/find-cylinders.ts";

import type { Oc, TopoDS_Shape } from "../../library/oc.ts";
import type { KernelContext } from "../../model/kernel-context.ts";
import { booleanWithHistory } from "../../operations/boolean.ts";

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
  for (const cylinder of cylinders) {
    const next = applyCylinder(context, solid, cylinder);
    if (next) solid = next;
    else failed.push(cylinder);
  }
  if (failed.length > 0) return { solid, failed };
  const unified = unifyFaces(context.oc, solid);
  return { solid: context.isSolidValid(unified) ? unified : solid, failed };
}

function applyCylinder(context: KernelContext, solid: TopoDS_Shape, cylinder: DetectedCylinder): TopoDS_Shape | null {
  const { oc, volumeOf } = context;
  const isHole = cylinder.kind === "hole";
  try {
    const tool = cylinderSolid(oc, cylinder);
    const { shape, history } = booleanWithHistory(oc, isHole ? "cut" : "fuse", solid, tool, { simplify: false });
    history.free();
    const expected = Math.PI * cylinder.radius ** 2 * cylinder.length;
    const change = (volumeOf(shape) - volumeOf(solid)) * (isHole ? -1 : 1);
    const slack = VOLUME_TOLERANCE * expected + 1e-6 * Math.max(1, volumeOf(solid));
    return Math.abs(change - expected) <= slack && context.isSolidValid(shape) ? shape : null;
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
