import { vecDot, vecNegate, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { numberedShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore, facesOf, solidsOf } from "#kernel/library/shapes.ts";
import { locationOf } from "#kernel/library/transformation.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import { historyOfTwins } from "#kernel/operations/history-of-twins.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

/** In millimetres. */
export const NUDGE = 1e-4;
const UNTURNED = [1, 0, 0, 0, 1, 0, 0, 0, 1] as const;
const AXES: readonly Vec3[] = [
  [0, 0, 1],
  [1, 0, 0],
  [0, 1, 0],
];

/**
 * Where one shape touches the other along a line, the library can lose a whole body, or tear the result. With the tool
 * moved by a hair they cross there, or keep apart.
 */
export function combineNudged(
  context: Pick<KernelContext, "oc" | "isFailure" | "clock">,
  kind: BooleanKind,
  target: NamedShape,
  tool: NamedShape,
  accepts: (shape: TopoDS_Shape) => boolean,
): OperationResult | undefined {
  const { oc, isFailure, clock } = context;
  const combined = (direction: Vec3): OperationResult | undefined => {
    clock.requireTime();
    const place = locationOf(oc, { m: UNTURNED, t: vecScale(direction, NUDGE) });
    const move = (shape: TopoDS_Shape): TopoDS_Shape => shape.Moved(place, false);
    try {
      const { shape, history } = booleanWithHistory(oc, kind, target.shape, move(tool.shape));
      if (accepts(shape)) return { shape, history: historyOfTwins(history, movedParts(oc, tool.shape, move)) };
      history.free();
    } catch (error) {
      if (isFailure(error)) throw error;
    }
    return undefined;
  };
  const flushAcross = AXES.map((axis) => countFlushFaces(target, tool, axis));
  const axes = AXES.toSorted((a, b) => (flushAcross[AXES.indexOf(a)] ?? 0) - (flushAcross[AXES.indexOf(b)] ?? 0));
  for (const axis of axes) {
    // One way may leave a gap or a skin where the other one leaves none.
    const more = ({ shape: a }: OperationResult, { shape: b }: OperationResult) =>
      solidsOf(oc, a).length - solidsOf(oc, b).length || facesOf(oc, a).length - facesOf(oc, b).length;
    const results = [combined(axis), combined(vecNegate(axis))].filter((result) => result !== undefined);
    const [best, other] = results.toSorted(more);
    other?.history.free();
    if (best) return best;
  }
  return undefined;
}

/** Of the pairs of flat faces that lie in one plane, those that a move along the axis would part. */
const countFlushFaces = (target: NamedShape, tool: NamedShape, axis: Vec3): number =>
  target.faces
    .flatMap(({ id: a }) => tool.faces.map(({ id: b }) => [a, b] as const))
    .filter(([a, b]) => {
      if (a.type !== "plane" || b.type !== "plane" || Math.abs(vecDot(a.normal, axis)) < 1e-6) return false;
      const cosine = vecDot(a.normal, b.normal);
      return Math.abs(cosine) > 1 - 1e-9 && Math.abs(a.offset - cosine * b.offset) < NUDGE;
    }).length;

/** Moves the parts of the shape, and answers others as they are. */
function movedParts(
  oc: Oc,
  shape: TopoDS_Shape,
  move: (part: TopoDS_Shape) => TopoDS_Shape,
): (part: TopoDS_Shape) => TopoDS_Shape {
  const parts = [...facesOf(oc, shape), ...edgesOf(oc, shape), ...explore(oc, shape, "TopAbs_VERTEX")];
  const known = numberedShapes(oc, parts);
  return (part) => (known.indexOf(part) < 0 ? part : move(part));
}
