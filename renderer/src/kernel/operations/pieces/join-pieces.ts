import type { Box3 } from "#foundation/geometry/box3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { areApart } from "#kernel/library/geometry/boxes.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";

/** A solid on its way to a body, for operations that change a body in place. */
export const asPiece = ({ shape, faces }: NamedShape): BodyRecord => ({
  id: "",
  name: "",
  color: "",
  createdBy: "",
  shape,
  faces,
});

/** Pieces whose boxes are apart don't touch. */
type BoxOf = (piece: NamedShape) => Box3;

/**
 * Makes one piece of several. Only those that may touch go through a boolean; the others are put side by side. What
 * made the pieces may know better boxes than those around them.
 */
export function joinPieces(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  featureId: string,
  pieces: readonly NamedShape[],
  boxOf: BoxOf = ({ shape }) => context.boundsOf(shape),
): NamedShape {
  const [only] = pieces;
  if (!only) throw new FeatureError("Nothing to build: the profile is empty");
  if (pieces.length === 1) return only;
  const joined = clusters(pieces, boxOf).flatMap((cluster) => {
    const [first, ...others] = gatherPieces(context, cluster, boxOf);
    if (!first || others.length === 0) return first ?? [];
    const piece = asPiece(first);
    for (const other of others) {
      context.clock.requireTime();
      context.combine(piece, other, "join", featureId, featureOrder);
    }
    return piece;
  });
  return withDistinctKeys(context, sideBySide(context, joined));
}

/** The pieces in groups that keep apart from each other, each in the order of the list. */
function clusters(pieces: readonly NamedShape[], boxOf: BoxOf): readonly (readonly NamedShape[])[] {
  const boxes = pieces.map(boxOf);
  const left = new Map(boxes.entries());
  const groups: NamedShape[][] = [];
  for (const seed of left) {
    const members = new Map([seed]);
    left.delete(seed[0]);
    for (const box of members.values()) {
      for (const [index, other] of left) {
        if (areApart(box, other)) continue;
        members.set(index, other);
        left.delete(index);
      }
    }
    groups.push([...members.keys()].toSorted((a, b) => a - b).flatMap((index) => pieces[index] ?? []));
  }
  return groups;
}

/** Pieces that were named one by one may share keys. */
function withDistinctKeys({ withKeys }: KernelContext, piece: NamedShape): NamedShape {
  const { shape, faces } = piece;
  if (new Set(faces.map(({ key }) => key)).size === faces.length) return piece;
  const names = faces.map(({ key, aliases }) => ({ key: stripDuplicateSuffix(key), aliases }));
  return { shape, faces: withKeys(faces, numberFaceNames(names, faces)) };
}

/**
 * Puts pieces that keep apart together, so that one boolean does for all of them: a hundred holes cut at once take a
 * tenth of the time of a hundred cuts.
 */
export function gatherPieces(
  context: KernelContext,
  pieces: readonly NamedShape[],
  boxOf: BoxOf = ({ shape }) => context.boundsOf(shape),
): readonly NamedShape[] {
  const [only] = pieces;
  if (only && pieces.length === 1) return [only];
  const groups: { readonly pieces: NamedShape[]; readonly boxes: Box3[] }[] = [];
  for (const piece of pieces) {
    const box = boxOf(piece);
    const group = groups.find(({ boxes }) => boxes.every((other) => areApart(box, other)));
    if (group) {
      group.pieces.push(piece);
      group.boxes.push(box);
    } else groups.push({ pieces: [piece], boxes: [box] });
  }
  return groups.map((group) => sideBySide(context, group.pieces));
}

function sideBySide({ oc, topologyOf, meshDerivedShapes }: KernelContext, pieces: readonly NamedShape[]): NamedShape {
  const [only] = pieces;
  if (only && pieces.length === 1) return only;
  const shapes = pieces.map(({ shape }) => shape);
  const shape = compoundOf(oc, shapes);
  topologyOf(shape, shapes);
  if (shapes.some((piece) => meshDerivedShapes.has(piece))) meshDerivedShapes.add(shape);
  return { shape, faces: pieces.flatMap(({ faces }) => faces) };
}
