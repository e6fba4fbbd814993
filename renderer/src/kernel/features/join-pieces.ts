import { FeatureError } from "../library/kernel-errors.ts";
import { compoundOf } from "../library/shapes.ts";
import type { BodyRecord, EvaluationState } from "../model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "../model/kernel-context.ts";

import { areApart, type Box } from "./boxes.ts";

/** A solid on its way to a body, for operations that change a body in place. */
export const asPiece = ({ shape, faces }: NamedShape): BodyRecord => ({
  id: "",
  name: "",
  color: "",
  createdBy: "",
  shape,
  faces,
});

/** Makes one piece of several, which may touch or overlap. */
export function joinPieces(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  featureId: string,
  pieces: readonly NamedShape[],
): NamedShape {
  const [first, ...others] = gatherPieces(context, pieces);
  if (!first) throw new FeatureError("Nothing to build: the profile is empty");
  if (others.length === 0) return first;
  const joined = asPiece(first);
  for (const other of others) context.combine(joined, other, "join", featureId, featureOrder);
  return joined;
}

/**
 * Puts pieces that keep apart together, so that one boolean does for all of them: a hundred holes cut at once take a
 * tenth of the time of a hundred cuts.
 */
export function gatherPieces(context: KernelContext, pieces: readonly NamedShape[]): readonly NamedShape[] {
  const [only] = pieces;
  if (only && pieces.length === 1) return [only];
  const groups: { readonly pieces: NamedShape[]; readonly boxes: Box[] }[] = [];
  for (const piece of pieces) {
    const box = context.boundsOf(piece.shape);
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
