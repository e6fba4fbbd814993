import { unsharedCopy } from "#kernel/full-library/shape-bytes.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { hashShape, numberedShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { copyOf, edgesOf, explore, facesOf, listOfShapes, require3dShape, solidsOf } from "#kernel/library/shapes.ts";
import type { OperationHistory, OperationResult } from "#kernel/topology/operation-history.ts";

import { hasLostBall } from "./has-lost-ball.ts";
import { historyOfTwins } from "./history-of-twins.ts";
import { isConeCutAslant } from "./is-cone-cut-aslant.ts";
import { isRing } from "./is-ring.ts";
import { keepingOutlines } from "./keep-outlines.ts";
import { historyOf } from "./maker-history.ts";
import { restoreConeBorders } from "./restore-cone-borders.ts";
import { haveEdgesOf, isPinchedTorus, splitRoundFaces } from "./split-round-faces.ts";
import { hasUnnamedCylinder } from "./unnamed-cylinders.ts";

export type BooleanKind = "fuse" | "cut" | "common";

export interface BooleanOptions {
  /** Points this close together count as one, in millimetres; absent or 0 leaves it to the shapes' own tolerances. */
  readonly fuzzy?: number;
  /** Joins coplanar faces and collinear edges; on unless set to false. */
  readonly simplify?: boolean;
  /** Whether nobody else uses the shapes, so that curves which they share with the result may change. */
  readonly mayChangeSources?: boolean;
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
  options: BooleanOptions = {},
): OperationResult {
  const sources = [first, ...[second].flat()] as const;
  const result = combined(oc, kind, sources, options, true);
  if (options.simplify === false || !hasLostBall(oc, result.shape)) return result;
  // The rim of a cap that the seam of its ball crosses has to stay in two pieces.
  result.history.free();
  return combined(oc, kind, sources, options, false);
}

function combined(
  oc: Oc,
  kind: BooleanKind,
  sources: Sources,
  { fuzzy = 0, simplify = true, mayChangeSources = false }: BooleanOptions,
  mayJoinEdges: boolean,
): OperationResult {
  const build = (target: TopoDS_Shape, tools: readonly TopoDS_Shape[]) => {
    const maker = makerOf(oc, kind);
    maker.SetArguments(listOfShapes(oc, [target]));
    maker.SetTools(listOfShapes(oc, tools));
    maker.SetNonDestructive(true);
    if (fuzzy > 0) maker.SetFuzzyValue(fuzzy);
    maker.Build(new oc.Message_ProgressRange());
    if (maker.HasErrors()) throw new Error(`Boolean ${kind} failed`);
    return maker;
  };
  const used = simplify ? withOwnParts(oc, sources) : sources;
  const [first, ...others] = used;
  let maker = build(first, others);
  let history = historyOfCopies(oc, sources, used, maker);
  const splits = simplify ? splitRoundFaces(oc, maker.Shape()) : [];
  const hasSplitCone = splits.some(({ type }) => type === "GeomAbs_Cone");
  const mayJoinFaces = !splits.some((split) => isPinchedTorus(oc, split));
  const joinsRoundFaces = mayJoinFaces && !mayChangeSources && haveEdgesOf(oc, splits, sources);
  if (joinsRoundFaces) {
    // To join such faces the library moves curves of their edges, which the sources share: these would be spoilt.
    const copies = used.map((source) => unsharedCopy(oc, source));
    maker.delete();
    const [copy = first, ...tools] = copies;
    maker = build(copy, tools);
    history = historyOfCopies(oc, sources, copies, maker);
  }
  const isSimplified = !simplify || simplified(oc, maker, { mayJoinEdges, mayJoinFaces, hasSplitCone });
  const shape = require3dShape(oc, maker.Shape(), `Boolean ${kind}`);
  // Where one solid touches a face of the other from inside, the library leaves a line that borders nothing.
  oc.BRepTools.RemoveInternals(shape, false);
  return {
    shape,
    history,
    // Two rings of one torus, as the roundings of a rim are, the library joins to a face that crosses itself.
    warnings: maker.HasWarnings() || !isSimplified || joinsRoundFaces,
  };
}

type Sources = readonly [TopoDS_Shape, ...(readonly TopoDS_Shape[])];

/**
 * The sources, with a copy in place of each that has a solid of another one elsewhere, as the bodies of a pattern do. To
 * join edges the library turns curves of round faces, and what it turns for one solid would no longer fit the next.
 */
function withOwnParts(oc: Oc, sources: Sources): Sources {
  const nowhere = new oc.TopLoc_Location();
  const known = new Set<number>();
  const own = (source: TopoDS_Shape): TopoDS_Shape => {
    const solids = solidsOf(oc, source).map((solid) => hashShape(oc, solid.Located(nowhere, false)));
    const isRepeated = solids.some((solid, index) => known.has(solid) || solids.indexOf(solid) < index);
    for (const solid of solids) known.add(solid);
    return isRepeated ? copyOf(oc, source) : source;
  };
  const [first, ...others] = sources;
  return [own(first), ...others.map(own)];
}

const historyOfCopies = (
  oc: Oc,
  sources: Sources,
  copies: readonly TopoDS_Shape[],
  maker: ReturnType<typeof makerOf>,
): OperationHistory =>
  sources.every((source, index) => source === copies[index])
    ? historyOf(maker)
    : historyOfTwins(historyOf(maker), twinsIn(oc, sources, copies));

/** Finds the parts of the copies by those of the sources, which have the same order. */
function twinsIn(
  oc: Oc,
  sources: readonly TopoDS_Shape[],
  copies: readonly TopoDS_Shape[],
): (part: TopoDS_Shape) => TopoDS_Shape {
  const partsOf = (shape: TopoDS_Shape) =>
    numberedShapes(oc, [...facesOf(oc, shape), ...edgesOf(oc, shape), ...explore(oc, shape, "TopAbs_VERTEX")]);
  const originals = sources.map(partsOf);
  const twins = copies.map((copy) => partsOf(copy).items);
  return (part) => {
    for (const [index, parts] of originals.entries()) {
      const twin = twins[index]?.[parts.indexOf(part)];
      if (twin) return twin;
    }
    return part;
  };
}

/** Joins what is flush, and answers whether that went well. */
function simplified(
  oc: Oc,
  maker: ReturnType<typeof makerOf>,
  { mayJoinEdges, mayJoinFaces, hasSplitCone }: Record<"mayJoinEdges" | "mayJoinFaces" | "hasSplitCone", boolean>,
): boolean {
  // The library crashes when it joins such a face with one beside it, and later booleans fail at a cone so joined.
  const joinsFaces = mayJoinFaces && !hasUnnamedCylinder(oc, maker.Shape()) && !isConeCutAslant(oc, maker.Shape());
  // It joins the cut seams of a ring wrongly, in the arguments as well, or never ends.
  const joinsEdges = mayJoinEdges && !facesOf(oc, maker.Shape()).some((face) => isRing(oc, face));
  try {
    keepingOutlines(oc, maker, () => {
      if (hasSplitCone && joinsFaces) {
        maker.SimplifyResult(false, true, SIMPLIFY_ANGLE);
        restoreConeBorders(oc, maker.Shape());
      }
      maker.SimplifyResult(joinsEdges, joinsFaces, SIMPLIFY_ANGLE);
    });
    return true;
  } catch (error) {
    if (!joinsEdges || !joinsFaces || endsAttempts(oc, error)) throw error;
    // It can't join edges where a round wall ends just where the parameter of its cylinder begins.
    maker.SimplifyResult(false, true, SIMPLIFY_ANGLE);
    return false;
  }
}
