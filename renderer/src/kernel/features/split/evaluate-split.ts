/*
 * Cuts the chosen bodies into pieces, either with one tool by a pair of booleans or with a list of
 * elements through the splitter. All bodies are cut first and the results kept aside; the state
 * changes afterwards, body by body. The first piece replaces the body unless the original is kept,
 * and the others become new bodies. On the element path, pieces are ranked against those known
 * from before, so their numbers survive changes of size, and the updated list is handed to the
 * context.
 */
import { vecMidpoint, vecSub } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { copyNumber } from "#foundation/model/feature-kinds/modeling/copies/copy-numbers.ts";
import { bodyIdsOf } from "#foundation/model/feature-kinds/modeling/listed-items.ts";
import {
  rankPieces,
  withPiecesOfNow,
  type KnownPiece,
} from "#foundation/model/feature-kinds/modeling/pieces/known-pieces.ts";
import { pieceBodyId, pieceNumber, type SplitFeature } from "#foundation/model/feature-kinds/modeling/split.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, solidsOf } from "#kernel/library/shapes.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import { asFailure } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { handOnMeshOrigin, replaceShape } from "#kernel/model/replace-shape.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import { splitWithTimeLimit } from "#kernel/operations/shape-operations.ts";
import { splitWithHistory } from "#kernel/operations/splitter.ts";
import { requireBodies } from "#kernel/references/require-body.ts";
import type { OperationHistory, OperationResult } from "#kernel/topology/operation-history.ts";

import { reachOf } from "../through-body.ts";

import { splitElementTools } from "./element-tools.ts";
import { marksOf } from "./piece-marks.ts";
import { splitSolid } from "./split-solid.ts";
import { isFreeFormFace } from "./whole-surface.ts";

export async function evaluateSplit(feature: SplitFeature, state: EvaluationState, context: KernelContext) {
  const { id, elements = [] } = feature;
  const bodies = requireBodies(state, bodyIdsOf(feature));
  const split = elements.length > 0 ? splitByElements : splitByTool;
  // All are cut before any changes, since a face or an edge of one may be what cuts the others.
  const results: SplitResult[] = [];
  for (const [place, body] of bodies.entries()) {
    const index = copyNumber(feature, body.id, place);
    // For step f, the body with number 0 has its cut faces called f:cut, and the one with number 1
    // has f:cut:1.
    const cutKey = index === 0 ? `${id}:cut` : `${id}:cut:${index}`;
    const named = (shape: TopoDS_Shape, history: OperationHistory): NamedShape => {
      handOnMeshOrigin(context, body.shape, shape);
      return { shape, faces: context.nameResult(shape, history, [body], state.featureOrder, () => cutKey) };
    };
    try {
      // oxlint-disable-next-line no-await-in-loop -- the library does one thing at a time
      results.push(await split(context, state, feature, { body, index, cutKey, named }));
    } catch (error) {
      throw asFailure(context, "Split failed", error);
    }
  }
  const known = results.flatMap(({ known: pieces }, index) => (pieces ? [[bodies[index]?.id ?? "", pieces]] : []));
  const knownPieces = Object.fromEntries(known);
  // Only the element path reports known pieces. They are noted just when they differ from the
  // feature's own, so a run that changes nothing notes nothing.
  if (known.length > 0 && !sameContent(knownPieces, feature.knownPieces)) context.noteMoved({ knownPieces });
  for (const [index, body] of bodies.entries()) {
    const look = body.faceStyles && { faceStyles: body.faceStyles };
    // The number and suffix are taken off here, so what goes on is the shape with its faces. This
    // rank counts places in the sorted list, unlike the piece's own rank, which may skip numbers.
    for (const [rank, { number, suffix, ...piece }] of (results[index]?.pieces ?? []).entries()) {
      const names = {
        id: pieceBodyId(id, number),
        name: `${body.name} (${suffix})`,
      };
      if (rank === 0 && !feature.keepOriginal) replaceShape(state, body, piece);
      else context.addBody(state, { ...names, createdBy: id, ...piece, ...look }, body.color);
    }
  }
}

interface SplitBody {
  readonly body: BodyRecord;
  /** Its number in the names of its pieces. */
  readonly index: number;
  /** The faces of the cut are called so. */
  readonly cutKey: string;
  readonly named: (shape: TopoDS_Shape, history: OperationHistory) => NamedShape;
}

interface SplitResult {
  /** The first is the one that stays the body. */
  readonly pieces: readonly Piece[];
  /** By which they are to be known from now on. */
  readonly known?: readonly KnownPiece[];
}

interface Piece extends NamedShape {
  /** In the id of a new body, and so in files; the step's first body has none. */
  readonly number: number | null;
  /**
   * Goes in brackets after the body's name, as in a (split 2).
   */
  readonly suffix: string;
}

/** Less than this is no piece, and a smaller difference is none. */
const leastVolume = ({ volumeOf }: KernelContext, body: BodyRecord): number => 1e-6 * Math.max(1, volumeOf(body.shape));

function splitByTool(
  context: KernelContext,
  state: EvaluationState,
  feature: SplitFeature,
  { body, index, named }: SplitBody,
): SplitResult {
  const { volumeOf } = context;
  const { solid, word } = splitSolid(context, state, feature, body);
  // What lies outside the solid comes first and so is the part that stays the body.
  const rest = soundPart(context, "cut", body, solid);
  const common = soundPart(context, "common", body, solid);
  const parts = [rest.shape, common.shape];
  // Written as a negation so that a volume that is NaN is refused too. A body of 4000 needs parts
  // above 0.004.
  if (parts.some((part) => !(volumeOf(part) > leastVolume(context, body)))) {
    throw new FeatureError(`The ${word} does not cut "${body.name}"`);
  }
  checkPieces(context, body, parts);
  return {
    pieces: [
      { ...named(rest.shape, rest.history), number: pieceNumber(index, "outside"), suffix: "split 1" },
      {
        ...named(common.shape, common.history),
        number: pieceNumber(index, "inside"),
        suffix: feature.keepOriginal ? "split 2" : "split",
      },
    ],
  };
}

/** Joining flush faces may spoil a part of a solid that was a mesh. */
function soundPart(
  { oc, isSolidValid }: KernelContext,
  kind: BooleanKind,
  { shape }: BodyRecord,
  solid: TopoDS_Shape,
): OperationResult {
  const part = booleanWithHistory(oc, kind, shape, solid);
  // A body that was not valid to begin with gets no second run.
  if (isSolidValid(part.shape) || !isSolidValid(shape)) return part;
  // The first result is dropped, so its history is freed before the second run, which leaves flush
  // faces apart.
  part.history.free();
  return booleanWithHistory(oc, kind, shape, solid, { simplify: false });
}

async function splitByElements(
  context: KernelContext,
  state: EvaluationState,
  { elements = [], knownPieces, keepOriginal = false }: SplitFeature,
  { body, index, cutKey, named }: SplitBody,
): Promise<SplitResult> {
  const { oc, volumeOf } = context;
  // Tools are made anew for each body, since their reach comes from that body.
  const reach = reachOf(context, body);
  const namedTools = elements.flatMap((element, place) => splitElementTools(context, state, element, place, reach));
  const tools = namedTools.map(({ shape }) => shape);
  // The library can take for ever over a free-form surface; the second one can be stopped.
  const result =
    context.fullLibrary.isAvailable && tools.some((tool) => isFreeFormFace(oc, tool))
      ? await splitWithTimeLimit(context, [body.shape], tools)
      : splitWithHistory(oc, body.shape, tools);
  if (!result) throw notSplit(body);

  const solids = solidsOf(oc, result.shape);
  // A sheet that stops inside leaves its face within a solid, marked as internal. This is tested
  // before the pieces are counted, because such a cut can leave a single solid and would otherwise
  // be reported as not cutting the body.
  if (solids.some((solid) => hasInternalFace(oc, solid))) {
    throw new FeatureError(
      `A split element ends inside "${body.name}": it must cut through the body (draw it across the whole body)`,
    );
  }
  const least = leastVolume(context, body);
  // Slivers are dropped before the count; the volume check that follows refuses the split if more
  // than 0.1% of the body is lost.
  const pieces = solids.filter((solid) => volumeOf(solid) > least);
  if (pieces.length < 2) {
    throw new FeatureError(`The split ${elements.length > 1 ? "elements do" : "element does"} not cut "${body.name}"`);
  }
  checkPieces(context, body, pieces);
  // The marks and ranks below are matched to these shapes by position, so the order must stay as
  // it is until each rank is joined to its piece.
  const shapes = largestFirst(context, pieces, least).map((piece) => named(piece, result.history));
  const marks = marksOf(context, shapes, result.history, namedTools, cutKey);
  const known = knownPieces?.[body.id] ?? [];
  const now = rankPieces(known, marks, !keepOriginal);
  // Ranks may have gaps: when just the pieces with ranks 0 and 2 remain, they are called split 1
  // and split 3 and keep their numbers.
  const ranked = shapes
    .map((piece, place) => ({ piece, rank: now[place]?.rank ?? place }))
    .toSorted((a, b) => a.rank - b.rank);
  return {
    pieces: ranked.map(({ piece: { shape, faces }, rank }) => ({
      shape,
      faces,
      number: pieceNumber(index, { rank }),
      suffix: `split ${rank + 1}`,
    })),
    known: withPiecesOfNow(known, now),
  };
}

const notSplit = ({ name }: BodyRecord) => new FeatureError(`Split failed: "${name}" could not be split`);

/** Where a tool grazes the body, the library may drop a part of it, count one twice or leave one without thickness. */
function checkPieces(
  { volumeOf, isSolidValid }: KernelContext,
  body: BodyRecord,
  parts: readonly TopoDS_Shape[],
): void {
  const sum = parts.reduce((volume, part) => volume + volumeOf(part), 0);
  // A dropped part takes the ratio below 1, and one counted twice lifts it above. The pieces of a
  // body of 4000 may be off by 4 in total.
  if (Math.abs(sum / volumeOf(body.shape) - 1) > 1e-3) throw notSplit(body);
  // Invalid pieces are let through when the body itself was invalid.
  if (!parts.every(isSolidValid) && isSolidValid(body.shape)) throw notSplit(body);
}

const hasInternalFace = (oc: Oc, solid: TopoDS_Shape): boolean =>
  [...explore(oc, solid, "TopAbs_FACE")].some((face) => face.Orientation() === "TopAbs_INTERNAL");

/** Equal ones go by their places, rounded so that noise in the last digits does not reorder them. */
function largestFirst(
  { volumeOf, boundsOf }: KernelContext,
  solids: readonly TopoDS_Shape[],
  least: number,
): readonly TopoDS_Shape[] {
  const centreOf = (solid: TopoDS_Shape) => vecMidpoint(...boundsOf(solid));
  return solids.toSorted((a, b) => {
    const larger = volumeOf(b) - volumeOf(a);
    if (Math.abs(larger) > least) return larger;
    // The first axis with a clear difference decides, x before y before z, the lower centre first.
    // Centres that agree give 0, which keeps the incoming order because the sort is stable.
    return vecSub(centreOf(a), centreOf(b)).find((difference) => Math.abs(difference) > 1e-4) ?? 0;
  });
}
