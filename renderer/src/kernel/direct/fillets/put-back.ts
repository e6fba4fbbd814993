/*
 * Rounds the edges again from which fillets were taken off before a move. Each size is made in
 * turn, large before small; if that would run on along sharp edges, the body goes back to its
 * sharp state and all are made in one go. Every round finds its edges anew, because the one before
 * has changed the topology. At the end the old aliases return to the faces that carry the old
 * names.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import type { FallbackKey } from "#kernel/model/kernel-context.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { Misfit } from "../misfit.ts";

import { edgeUnder } from "./edge-under.ts";
import { runsOn } from "./runs-on.ts";
import type { FilletRecord, RemovedFillets } from "./take-off.ts";

/**
 * Rounded to a millionth, so that radii that differ only by calculation noise count as one size:
 * 2.0000001 becomes 2.
 */
const sizeOf = ({ radius }: FilletRecord): number => Math.round(radius * 1e6) / 1e6;

/** Rounds the edges again, wherever they have gone; the fillets get their names back. */
export function putFilletsBack(edit: BodyEdit, removed: RemovedFillets | null): void {
  if (!removed) return;
  const sharp = { ...edit.body };
  // A small fillet can run round a large one, but not the other way.
  const sizes = [...new Set(removed.fillets.map(sizeOf))].toSorted((a, b) => b - a);
  const isDone = sizes.every((size) =>
    round(
      edit,
      removed,
      removed.fillets.filter((fillet) => sizeOf(fillet) === size),
    ),
  );
  // Some sizes may already be on the body by now, hence the return to the sharp one before the
  // second try.
  if (!isDone) {
    // Where they meet at a corner with a sharp edge, they end there only if they are made together.
    edit.take(sharp);
    if (!round(edit, removed, removed.fillets)) {
      throw new Misfit(
        `Move Face failed: the ${sizes.map(formatMm).join(" and ")} mm fillets would go on along sharp edges`,
      );
    }
  }

  const aliases = new Map([...removed.fillets, ...removed.corners].map(({ name }) => [name.key, name.aliases]));
  const faces = edit.body.faces.map((face) => {
    // Compared by base key, so that each piece of a divided fillet gets the aliases.
    const earlier = aliases.get(baseKeyOf(face));
    return earlier ? { ...face, aliases: [...face.aliases, ...earlier] } : face;
  });
  edit.take({ shape: edit.body.shape, faces });
}

/** False where they would go on along sharp edges. */
function round(edit: BodyEdit, removed: RemovedFillets, fillets: readonly FilletRecord[]): boolean {
  const { oc, isFailure, isSolidValid } = edit.context;
  const sizes = [...new Set(fillets.map(sizeOf))];
  const [radius = 0] = sizes;
  const refuse = (what: string): never => {
    throw new Misfit(
      `Move Face failed: the ${sizes.map(formatMm).join(" and ")} mm fillets ${what} after the move; try a smaller move`,
    );
  };
  const generators = fillets.flatMap((fillet) => {
    // A fillet whose edge no longer exists is left out; if none has an edge, the round counts as
    // done.
    const raw = edit.topology.edges[edgeUnder(edit, fillet) ?? -1];
    return raw ? [{ raw, role: fillet.name.key, size: sizeOf(fillet) }] : [];
  });
  if (generators.length === 0) return true;
  // Two fillets that lead to the same edge give one entry, with the size of the later. Edges and
  // radii are read from this one map, so their order agrees.
  const radii = new Map(generators.map(({ raw, size }) => [raw, size]));
  const edges = [...radii.keys()];
  // Asked before building, so that a refusal leaves the body unchanged for the caller's second
  // try.
  if (runsOn(edit, edges, removed.sharpEdges)) return false;
  const options = sizes.length > 1 ? { radii: [...radii.values()] } : {};
  let rounded: OperationResult;
  try {
    rounded = filletOrChamferWithHistory(oc, "fillet", edit.body.shape, edges, radius, options);
  } catch (error) {
    // Errors that already count as failures pass through as they are; others become a misfit that
    // suggests a smaller move.
    if (isFailure(error)) throw error;
    return refuse("could not be put back");
  }
  if (!isSolidValid(rounded.shape)) refuse("do not fit");
  edit.apply(rounded, cornerKey(edit, removed), generators);
  return true;
}

/** A corner is known by the faces round it. */
const cornerKey =
  ({ featureId }: BodyEdit, { corners }: RemovedFillets): FallbackKey =>
  (face, names, topology) => {
    const around = new Set(adjacentFaceIndices(topology, face).flatMap((neighbour) => names[neighbour]?.key ?? []));
    // All the recorded neighbours must lie around the face, but it may have more. A face that
    // matches no corner gets a name from the feature.
    const corner = corners.find(({ neighbours }) => neighbours.every((key) => around.has(key)));
    return corner?.name.key ?? `${featureId}:round`;
  };
