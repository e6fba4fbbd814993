import type { KernelContext, NamedShape } from "../../model/kernel-context.ts";
import type { FaceName } from "../../naming/face-record.ts";
import { offsetShapeByJoin } from "../../operations/offset-shape.ts";

import type { Hollowing } from "./read-shell.ts";
import { wallsFit, wallsOf, type Walls } from "./walls-fit.ts";

/** Leaves the clearance between the solid and the case that is to be built round it; faces keep their names. */
export function growSolid(
  context: KernelContext,
  featureId: string,
  { solid, openFaces, thicknesses }: Hollowing,
  clearance: number,
): Hollowing {
  const grown = offsetSolid(context, featureId, solid, clearance);
  if (!grown) return context.fail(`Shell failed: the ${clearance} mm clearance offset could not be built`);
  const { successors } = grown;
  if ([...openFaces].some((face) => !successors[face]?.length)) {
    context.fail("Shell failed: an open face was lost by the clearance offset");
  }
  return {
    solid: grown,
    openFaces: new Set([...openFaces].flatMap((face) => successors[face] ?? [])),
    thicknesses: new Map(
      [...thicknesses].flatMap(([face, thickness]) =>
        (successors[face] ?? []).map((grownFace) => [grownFace, thickness]),
      ),
    ),
  };
}

function offsetSolid(
  context: KernelContext,
  featureId: string,
  solid: NamedShape,
  clearance: number,
): (NamedShape & { readonly successors: Walls }) | null {
  const { oc, describeShape, withKeys, isFailure } = context;
  try {
    const { shape, history } = offsetShapeByJoin(oc, solid.shape, clearance);
    const geometry = describeShape(shape);
    const successors = wallsOf(context, solid, shape, history);
    history.free();
    const names = geometry.map((): FaceName => ({ key: `${featureId}:new`, aliases: [] }));
    for (const [index, name] of solid.faces.entries()) {
      for (const successor of successors[index] ?? []) names[successor] = name;
    }
    const grown = { shape, faces: withKeys(geometry, names), successors };
    return wallsFit(context, solid, new Set(), grown, successors, clearance) ? grown : null;
  } catch (error) {
    if (isFailure(error)) throw error;
    return null;
  }
}
