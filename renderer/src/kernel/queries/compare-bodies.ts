import { hausdorffDistance } from "#foundation/geometry/triangles/hausdorff-distance.ts";

import { withArena } from "../library/arena.ts";
import { isFatalKernelError } from "../library/describe-error.ts";
import type { Oc, TopoDS_Shape } from "../library/oc.ts";
import { affordableTolerance, type MeshTolerance } from "../meshes/mesh-tolerance.ts";
import { booleanWithHistory } from "../operations/boolean.ts";
import type { BodyComparison, ComparisonRequest, ComparisonResult } from "../protocol/measuring.ts";
import type { QueriedModel } from "../session/model-operations.ts";

import { queriedBody } from "./queried-body.ts";

function volumeOutside(oc: Oc, shape: TopoDS_Shape, other: TopoDS_Shape): number {
  try {
    return withArena(() => {
      const rest = booleanWithHistory(oc, "cut", shape, other, { simplify: false }).shape;
      const properties = new oc.GProp_GProps();
      oc.BRepGProp.VolumeProperties(rest, properties, false, false, false);
      return Math.abs(properties.Mass());
    });
  } catch (error) {
    if (isFatalKernelError(oc, error)) throw error;
    return NaN;
  }
}

/** Bodies of metres are meshed more coarsely than asked; a finer angle keeps their chords from reading as a difference. */
function fineTolerance(linear: number, diagonal: number): MeshTolerance {
  const asked = { linear, angular: 0.1 };
  const granted = affordableTolerance(asked, diagonal).linear;
  return { linear, angular: Math.max(0.02, (asked.angular * linear) / granted) };
}

export function compareBodies(model: QueriedModel, { pairs, tolerance = 0.002 }: ComparisonRequest): ComparisonResult {
  const { oc, volumeOf, diagonalOf } = model.context;
  const compared = pairs.map(({ a, b }): BodyComparison => {
    const start = performance.now();
    const [first, second] = [queriedBody(model, a), queriedBody(model, b)];
    const fine = fineTolerance(tolerance, diagonalOf(first.shape));
    const { distance, at, samples } = withArena(() =>
      hausdorffDistance(model.meshOf(first, fine), model.meshOf(second, fine)),
    );
    return {
      a,
      b,
      volumeA: volumeOf(first.shape),
      volumeB: volumeOf(second.shape),
      aMinusB: volumeOutside(oc, first.shape, second.shape),
      bMinusA: volumeOutside(oc, second.shape, first.shape),
      hausdorff: distance,
      worst: at,
      tolerance,
      samples,
      ms: performance.now() - start,
    };
  });
  return { pairs: compared, ms: performance.now() - model.askedAt };
}
