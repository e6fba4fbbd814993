import type { BRepFilletAPI_MakeFillet, NCollection_Array1_gp_Pnt2d } from "replicad-opencascadejs";

import { edgeLength } from "#kernel/library/geometry/edge-geometry.ts";
import { isTorn } from "#kernel/library/geometry/is-torn.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { isNullCall } from "#kernel/library/repairs/null-call.ts";
import { undoCrash } from "#kernel/library/repairs/undo-crash.ts";
import { edgesOf, require3dShape } from "#kernel/library/shapes.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import { chainsOf, type TangentChains } from "#kernel/topology/tangent-chains.ts";

import { joinCorners } from "./join-corners.ts";
import { historyOf } from "./maker-history.ts";
import { mitreBends } from "./mitre-bends.ts";
import { narrowCorners } from "./narrow-corners.ts";
import { closedRamp, sliceRadiusLaw, type RadiusLaw } from "./radius-law.ts";
import { restoreLengths } from "./restore-lengths.ts";
import { restoreSeams } from "./restore-seams.ts";

export type EdgeBlendKind = "fillet" | "chamfer";

/**
 * "corners" finds where fillets end on their faces a hundred times as exactly, "borders" draws their borders so too, and
 * "fine" does everything so. Each finds fillets that the others don't; over some, "fine" never ends.
 */
export type FilletPrecision = "corners" | "borders" | "fine";

type Precisions = Parameters<BRepFilletAPI_MakeFillet["SetParams"]>;
const PRECISIONS: Readonly<Record<FilletPrecision, Precisions>> = {
  corners: [1e-2, 1e-4, 1e-7, 1e-4, 1e-5, 1e-3],
  borders: [1e-2, 1e-4, 1e-7, 1e-6, 1e-5, 1e-3],
  fine: [1e-3, 1e-6, 1e-7, 1e-6, 1e-7, 1e-4],
};

export interface EdgeBlendOptions {
  /**
   * Fillets: one entry for each edge, instead of the one size. A law runs along the whole chain of tangent edges, in
   * the direction of the edge that is added first; an edge without an entry is left to its neighbours in the chain.
   */
  readonly radii?: readonly (number | RadiusLaw | null | undefined)[];
  /** The radius at the far end of each chain, or the second distance of a chamfer. */
  readonly size2?: number;
  /** Chamfers: how the size is measured; absent means alike on both faces. */
  readonly chamfer?: "twoDistances" | "distanceAngle";
  /** For each edge the face along which a chamfer's size is measured. */
  readonly faces?: readonly (TopoDS_Face | undefined)[];
  /** In radians, from that face. */
  readonly angle?: number;
  /** Whether the library is known to crash over some blends like this one. */
  readonly mayCrash?: boolean;
  /** Fillets: how exactly, where the library's own precision is not enough. */
  readonly precision?: FilletPrecision;
  /** Hears of all edges that will be blended together, before the library changes them. */
  readonly hearChains?: (chains: TangentChains["chains"]) => void;
}

/** Rounds or bevels edges of a solid. */
export function filletOrChamferWithHistory(
  oc: Oc,
  kind: EdgeBlendKind,
  shape: TopoDS_Shape,
  edges: readonly TopoDS_Edge[],
  size: number,
  options: EdgeBlendOptions = {},
): OperationResult {
  const maker =
    kind === "fillet" ? makeFillet(oc, shape, edges, size, options) : makeChamfer(oc, shape, edges, size, options);
  const chains = chainsOf(maker);
  options.hearChains?.(chains);
  const progress = new oc.Message_ProgressRange();
  try {
    if (options.mayCrash) undoCrash(oc, () => maker.Build(progress));
    else maker.Build(progress);
  } catch (error) {
    // In a corner that the blends can't fill, the library takes a curve that is not there. Up to then it has written
    // nothing but lists of its own; once it cuts the body's edges, the same error comes from memory gone astray.
    if (!isNullCall(error) || edgesOf(oc, shape).some((edge) => !maker.IsDeleted(edge))) throw error;
  }
  const built = maker.IsDone() ? require3dShape(oc, maker.Shape(), kind) : null;
  if (built) restoreSeams(oc, built);
  const mitred = built && mitreBends(oc, { shape: built, history: historyOf(maker) }, chains);
  if (!mitred || isTorn(oc, mitred.shape, [shape], size / 10)) {
    throw new Error(`${kind === "fillet" ? "Fillet" : "Chamfer"} could not be built`);
  }
  const result = restoreLengths(oc, mitred);
  return narrowCorners(oc, joinCorners(oc, result));
}

function makeFillet(
  oc: Oc,
  shape: TopoDS_Shape,
  edges: readonly TopoDS_Edge[],
  size: number,
  { radii, size2 = size, precision }: EdgeBlendOptions,
) {
  const maker = new oc.BRepFilletAPI_MakeFillet(shape, "ChFi3d_Rational");
  if (precision) maker.SetParams(...PRECISIONS[precision]);
  for (const [index, edge] of edges.entries()) {
    const radius = radii ? radii[index] : size;
    if (typeof radius === "number" && (radii || size2 === size)) maker.Add(radius, edge);
    else if (radius) maker.Add(edge);
    if (typeof radius === "object" && radius) setChainLaw(oc, maker, maker.Contour(edge), radius);
  }
  if (!radii && size2 !== size) {
    for (let chain = 1; chain <= maker.NbContours(); chain++) setChainRamp(oc, maker, chain, size, size2);
  }
  return maker;
}

function setChainRamp(oc: Oc, maker: BRepFilletAPI_MakeFillet, chain: number, first: number, last: number): void {
  if (maker.Closed(chain)) {
    setChainLaw(oc, maker, chain, closedRamp(first, last));
  } else {
    // oxlint-disable typescript/no-unsafe-class-instance-assignment -- to TypeScript, vertices and edges look the same
    maker.SetRadius(first, chain, maker.FirstVertex(chain));
    maker.SetRadius(last, chain, maker.LastVertex(chain));
    // oxlint-enable typescript/no-unsafe-class-instance-assignment
  }
}

/** The library takes a law for one edge only, so each edge of the chain gets its part. */
function setChainLaw(oc: Oc, maker: BRepFilletAPI_MakeFillet, chain: number, law: RadiusLaw): void {
  const lengths = Array.from({ length: maker.NbEdges(chain) }, (_, edge) =>
    edgeLength(oc, maker.Edge(chain, edge + 1)),
  );
  const total = lengths.reduce((sum, length) => sum + length, 0);
  let from = 0;
  for (const [edge, length] of lengths.entries()) {
    const to = from + length / total;
    maker.SetRadius(toPointArray(oc, sliceRadiusLaw(law, from, to)), chain, edge + 1);
    from = to;
  }
}

function toPointArray(oc: Oc, law: RadiusLaw): NCollection_Array1_gp_Pnt2d {
  const points = new oc.NCollection_Array1_gp_Pnt2d(1, law.length);
  for (const [index, [at, radius]] of law.entries()) points.SetValue(index + 1, new oc.gp_Pnt2d(at, radius));
  return points;
}

function makeChamfer(
  oc: Oc,
  shape: TopoDS_Shape,
  edges: readonly TopoDS_Edge[],
  size: number,
  { chamfer, faces, size2, angle }: EdgeBlendOptions,
) {
  const maker = new oc.BRepFilletAPI_MakeChamfer(shape);
  for (const [index, edge] of edges.entries()) {
    const face = faces?.[index];
    if (chamfer === "twoDistances" && face && size2 !== undefined) maker.Add(size, size2, edge, face);
    else if (chamfer === "distanceAngle" && face && angle !== undefined) maker.AddDA(size, angle, edge, face);
    else maker.Add(size, edge);
  }
  return maker;
}
