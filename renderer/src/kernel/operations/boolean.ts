import { isFatalKernelError } from "../library/describe-error.ts";
import type { Oc, TopoDS_Shape } from "../library/oc.ts";
import { facesOf, listOfShapes, require3dShape } from "../library/shapes.ts";
import type { OperationResult } from "../topology/operation-history.ts";

import { isConeCutAslant } from "./is-cone-cut-aslant.ts";
import { isRing } from "./is-ring.ts";
import { historyOf } from "./maker-history.ts";
import { hasUnnamedCylinder } from "./unnamed-cylinders.ts";

export type BooleanKind = "fuse" | "cut" | "common";

export interface BooleanOptions {
  /** Points this close together count as one, in millimetres; absent or 0 leaves it to the shapes' own tolerances. */
  readonly fuzzy?: number;
  /** Joins coplanar faces and collinear edges; on unless set to false. */
  readonly simplify?: boolean;
}

/** Between faces or edges that become one, in radians. */
export const SIMPLIFY_ANGLE = 0.001;

const makerOf = (oc: Oc, kind: BooleanKind) => {
  if (kind === "fuse") return new oc.BRepAlgoAPI_Fuse();
  return kind === "cut" ? new oc.BRepAlgoAPI_Cut() : new oc.BRepAlgoAPI_Common();
};

export function booleanWithHistory(
  oc: Oc,
  kind: BooleanKind,
  first: TopoDS_Shape,
  /** Several may run into each other. */
  second: TopoDS_Shape | readonly TopoDS_Shape[],
  { fuzzy = 0, simplify = true }: BooleanOptions = {},
): OperationResult {
  const maker = makerOf(oc, kind);
  maker.SetArguments(listOfShapes(oc, [first]));
  maker.SetTools(listOfShapes(oc, [second].flat()));
  maker.SetNonDestructive(true);
  if (fuzzy > 0) maker.SetFuzzyValue(fuzzy);
  maker.Build(new oc.Message_ProgressRange());
  if (maker.HasErrors()) throw new Error(`Boolean ${kind} failed`);
  const isSimplified = !simplify || simplified(oc, maker);
  const shape = require3dShape(oc, maker.Shape(), `Boolean ${kind}`);
  // Where one solid touches a face of the other from inside, the library leaves a line that borders nothing.
  oc.BRepTools.RemoveInternals(shape, false);
  return {
    shape,
    history: historyOf(maker),
    warnings: maker.HasWarnings() || !isSimplified,
  };
}

/** Joins what is flush, and answers whether that went well. */
function simplified(oc: Oc, maker: ReturnType<typeof makerOf>): boolean {
  // The library crashes when it joins such a face with one beside it, and later booleans fail at a cone so joined.
  const joinsFaces = !hasUnnamedCylinder(oc, maker.Shape()) && !isConeCutAslant(oc, maker.Shape());
  // It joins the cut seams of a ring wrongly, in the arguments as well, or never ends.
  const joinsEdges = !facesOf(oc, maker.Shape()).some((face) => isRing(oc, face));
  try {
    maker.SimplifyResult(joinsEdges, joinsFaces, SIMPLIFY_ANGLE);
    return true;
  } catch (error) {
    if (!joinsEdges || !joinsFaces || isFatalKernelError(oc, error)) throw error;
    // It can't join edges where a round wall ends just where the parameter of its cylinder begins.
    maker.SimplifyResult(false, true, SIMPLIFY_ANGLE);
    return false;
  }
}
