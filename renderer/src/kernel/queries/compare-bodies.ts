import type { BOPAlgo_GlueEnum } from "replicad-opencascadejs";

import { hausdorffDistance } from "#foundation/geometry/triangles/tree/hausdorff-distance.ts";
import { withArena } from "#kernel/library/arena.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { quickVolumeOf } from "#kernel/library/geometry/quick-volume.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { copyOf, drainList, listOfShapes, solidsOf } from "#kernel/library/shapes.ts";
import { affordableTolerance, type MeshTolerance } from "#kernel/meshes/mesh-tolerance.ts";
import type { BodyComparison, ComparisonRequest, ComparisonResult } from "#kernel/protocol/measuring.ts";
import type { QueriedModel } from "#kernel/session/model-operations.ts";

import { queriedBody } from "./queried-body.ts";

/** A fine mesh of a large ball takes the library a minute. Equal surfaces have equal meshes, however coarse. */
const COARSER = 8;
/** As a share of the diagonal. */
const COARSE = 1e-4;
/** Meshes keep seven digits of a coordinate. */
const SAME_MM = 1e-4;

type Cells = readonly TopoDS_Shape[];

/** Into what two bodies cut each other; a cell that both fill is in both lists. No cells when it fails. */
function cellsOf(oc: Oc, bodies: readonly TopoDS_Shape[], glue: BOPAlgo_GlueEnum): readonly [Cells, Cells] {
  // An operation that may change its arguments is the quicker one.
  const copies = bodies.map((body) => copyOf(oc, body));
  const splitter = new oc.BRepAlgoAPI_BuilderAlgo();
  splitter.SetArguments(listOfShapes(oc, copies));
  splitter.SetGlue(glue);
  splitter.Build(new oc.Message_ProgressRange());
  const [first = [], second = []] = splitter.HasErrors()
    ? []
    : copies.map((copy) =>
        solidsOf(oc, copy).flatMap((solid) => {
          const cells = drainList(splitter.Modified(solid));
          return cells.length > 0 || splitter.IsDeleted(solid) ? cells : [solid];
        }),
      );
  return [first, second];
}

const cellsBeyond = (cells: Cells, others: Cells): Cells =>
  cells.filter((cell) => !others.some((other) => other.IsSame(cell)));

/** The volumes that only the first and only the second body fill; NaN where the library fails. */
function differences(oc: Oc, bodies: readonly [TopoDS_Shape, TopoDS_Shape]): readonly [number, number] {
  // Two Histories share what no step tells apart, and even then a boolean can go wrong.
  if (bodies[0].IsSame(bodies[1])) return [0, 0];
  try {
    return withArena(() => {
      // That all faces coincide is soon found. Only when some don't does it matter where they cross.
      const [first, second] = cellsOf(oc, bodies, "BOPAlgo_GlueShift");
      const isSame = first.length > 0 && [...cellsBeyond(first, second), ...cellsBeyond(second, first)].length === 0;
      if (isSame) return [0, 0];
      const [ofFirst, ofSecond] = cellsOf(oc, bodies, "BOPAlgo_GlueOff");
      if (ofFirst.length === 0 || ofSecond.length === 0) return [NaN, NaN];
      const volumeBeyond = (cells: Cells, others: Cells): number =>
        cellsBeyond(cells, others).reduce((sum, cell) => sum + Math.abs(quickVolumeOf(oc, cell)), 0);
      return [volumeBeyond(ofFirst, ofSecond), volumeBeyond(ofSecond, ofFirst)];
    });
  } catch (error) {
    if (endsAttempts(oc, error)) throw error;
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
  const { context } = model;
  const { oc } = context;
  const compared = pairs.map(({ a, b }): BodyComparison => {
    const start = performance.now();
    const [first, second] = [queriedBody(modelOfA, a), queriedBody(model, b)];
    const [aMinusB, bMinusA] = differences(oc, [first.shape, second.shape]);
    const diagonal = context.diagonalOf(first.shape);
    const compareMeshes = (linear: number) => {
      const fine = fineTolerance(linear, diagonal);
      return withArena(() => hausdorffDistance(model.meshOf(first, fine), model.meshOf(second, fine)));
    };
    const isSame = aMinusB === 0 && bMinusA === 0;
    const coarse = isSame ? compareMeshes(Math.max(COARSER * tolerance, COARSE * diagonal)) : null;
    const { distance, at, samples } = coarse && coarse.distance <= SAME_MM ? coarse : compareMeshes(tolerance);
    return {
      a,
      b,
      volumeA: context.volumeOf(first.shape),
      volumeB: context.volumeOf(second.shape),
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
