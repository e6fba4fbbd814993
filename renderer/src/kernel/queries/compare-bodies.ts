import { hausdorffDistance } from "#foundation/geometry/triangles/hausdorff-distance.ts";

import { withArena } from "../library/arena.ts";
import { isFatalKernelError } from "../library/describe-error.ts";
import type { Oc, TopoDS_Shape } from "../library/oc.ts";
import { drainList, listOfShapes, solidsOf } from "../library/shapes.ts";
import { affordableTolerance, type MeshTolerance } from "../meshes/mesh-tolerance.ts";
import type { BodyComparison, ComparisonRequest, ComparisonResult } from "../protocol/measuring.ts";
import type { QueriedModel } from "../session/model-operations.ts";

import { queriedBody } from "./queried-body.ts";

/** An operation that may change its arguments is the quicker one. */
const copyOf = (oc: Oc, shape: TopoDS_Shape): TopoDS_Shape =>
  new oc.BRepBuilderAPI_Transform(shape, new oc.gp_Trsf(), true, false).Shape();

/**
 * The volumes that only the first and only the second shape fill. Both come from one operation, which cuts the shapes
 * into the cells that they share and those that they don't, since most of the time goes into where surfaces meet.
 */
function differences(oc: Oc, first: TopoDS_Shape, second: TopoDS_Shape): readonly [number, number] {
  try {
    return withArena(() => {
      const [ownFirst, ownSecond] = [copyOf(oc, first), copyOf(oc, second)];
      const splitter = new oc.BRepAlgoAPI_BuilderAlgo();
      splitter.SetArguments(listOfShapes(oc, [ownFirst, ownSecond]));
      splitter.Build(new oc.Message_ProgressRange());
      if (splitter.HasErrors()) return [NaN, NaN];
      const cellsOf = (shape: TopoDS_Shape): readonly TopoDS_Shape[] =>
        solidsOf(oc, shape).flatMap((solid) => {
          const cells = drainList(splitter.Modified(solid));
          return cells.length > 0 || splitter.IsDeleted(solid) ? cells : [solid];
        });
      const [ofFirst, ofSecond] = [cellsOf(ownFirst), cellsOf(ownSecond)];
      const volumeOf = (cell: TopoDS_Shape): number => {
        const properties = new oc.GProp_GProps();
        oc.BRepGProp.VolumeProperties(cell, properties, false, false, false);
        return Math.abs(properties.Mass());
      };
      const volumeBeyond = (cells: readonly TopoDS_Shape[], others: readonly TopoDS_Shape[]): number =>
        cells.reduce(
          (sum, cell) => (others.some((other) => other.IsSame(cell)) ? sum : sum + volumeOf(cell)),
          cells.length > 0 ? 0 : NaN,
        );
      return [volumeBeyond(ofFirst, ofSecond), volumeBeyond(ofSecond, ofFirst)];
    });
  } catch (error) {
    if (isFatalKernelError(oc, error)) throw error;
    return [NaN, NaN];
  }
}

/** Bodies of metres are meshed more coarsely than asked; a finer angle keeps their chords from reading as a difference. */
function fineTolerance(linear: number, diagonal: number): MeshTolerance {
  const asked = { linear, angular: 0.1 };
  const granted = affordableTolerance(asked, diagonal).linear;
  return { linear, angular: Math.max(0.02, (asked.angular * linear) / granted) };
}

export function compareBodies(
  model: QueriedModel,
  { pairs, tolerance = 0.002 }: ComparisonRequest,
  modelOfA = model,
): ComparisonResult {
  const { oc, volumeOf, diagonalOf } = model.context;
  const compared = pairs.map(({ a, b }): BodyComparison => {
    const start = performance.now();
    const [first, second] = [queriedBody(modelOfA, a), queriedBody(model, b)];
    const fine = fineTolerance(tolerance, diagonalOf(first.shape));
    const [aMinusB, bMinusA] = differences(oc, first.shape, second.shape);
    const { distance, at, samples } = withArena(() =>
      hausdorffDistance(model.meshOf(first, fine), model.meshOf(second, fine)),
    );
    return {
      a,
      b,
      volumeA: volumeOf(first.shape),
      volumeB: volumeOf(second.shape),
      aMinusB,
      bMinusA,
      hausdorff: distance,
      worst: at,
      tolerance,
      samples,
      ms: performance.now() - start,
    };
  });
  return { pairs: compared, ms: performance.now() - model.askedAt };
}
