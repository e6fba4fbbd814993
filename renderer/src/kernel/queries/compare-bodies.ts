import { hausdorffDistance } from "#foundation/geometry/triangles/hausdorff-distance.ts";

import { withArena } from "../library/arena.ts";
import { isFatalKernelError } from "../library/describe-error.ts";
import type { Oc, TopoDS_Shape } from "../library/oc.ts";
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

export function compareBodies(model: QueriedModel, { pairs, tolerance = 0.002 }: ComparisonRequest): ComparisonResult {
  const { oc, volumeOf } = model.context;
  const fine = { linear: tolerance, angular: 0.1 };
  const compared = pairs.map(({ a, b }): BodyComparison => {
    const start = performance.now();
    const [first, second] = [queriedBody(model, a), queriedBody(model, b)];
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
