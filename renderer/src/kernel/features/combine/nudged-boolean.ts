import { vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { numberedShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore, facesOf } from "#kernel/library/shapes.ts";
import { locationOf } from "#kernel/library/transformation.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import type { OperationHistory, OperationResult } from "#kernel/topology/operation-history.ts";

/** In millimetres. */
export const NUDGE = 1e-4;
const UNTURNED = [1, 0, 0, 0, 1, 0, 0, 0, 1] as const;
const DIRECTIONS: readonly Vec3[] = [
  [0, 0, 1],
  [0, 0, -1],
  [1, 0, 0],
  [-1, 0, 0],
  [0, 1, 0],
  [0, -1, 0],
];

/**
 * The library can lose a whole body where another one touches it along a line. With the tool moved by a hair they cross,
 * or keep apart. Answers the first acceptable result.
 */
export function combineNudged(
  { oc, isFailure, clock }: Pick<KernelContext, "oc" | "isFailure" | "clock">,
  kind: BooleanKind,
  target: TopoDS_Shape,
  tool: TopoDS_Shape,
  accepts: (shape: TopoDS_Shape) => boolean,
): OperationResult | undefined {
  for (const direction of DIRECTIONS) {
    clock.requireTime();
    const place = locationOf(oc, { m: UNTURNED, t: vecScale(direction, NUDGE) });
    const move = (shape: TopoDS_Shape): TopoDS_Shape => shape.Moved(place, false);
    try {
      const { shape, history } = booleanWithHistory(oc, kind, target, move(tool));
      if (accepts(shape)) return { shape, history: historyOfMoved(oc, history, tool, move) };
      history.free();
    } catch (error) {
      if (isFailure(error)) throw error;
    }
  }
  return undefined;
}

/** The history of an operation on a moved shape, as if it had been the shape itself. */
function historyOfMoved(
  oc: Oc,
  history: OperationHistory,
  shape: TopoDS_Shape,
  move: (part: TopoDS_Shape) => TopoDS_Shape,
): OperationHistory {
  const parts = numberedShapes(oc, [
    ...facesOf(oc, shape),
    ...edgesOf(oc, shape),
    ...explore(oc, shape, "TopAbs_VERTEX"),
  ]);
  const moved = (part: TopoDS_Shape) => (parts.indexOf(part) < 0 ? part : move(part));
  return {
    modified(source) {
      const part = moved(source);
      const modified = history.modified(part);
      return modified.length > 0 || part === source || history.isDeleted(part) ? modified : [part];
    },
    generated: (source) => history.generated(moved(source)),
    isDeleted: (source) => history.isDeleted(moved(source)),
    free: () => history.free(),
  };
}
