import { formatMm } from "#foundation/basics/text/format-mm.ts";

import type { FallbackKey } from "../../model/kernel-context.ts";
import { filletOrChamferWithHistory } from "../../operations/fillet-chamfer.ts";
import { adjacentFaceIndices } from "../../topology/adjacent-faces.ts";
import type { OperationResult } from "../../topology/operation-history.ts";
import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { Misfit } from "../misfit.ts";

import { edgeUnder } from "./edge-under.ts";
import { runsOn } from "./runs-on.ts";
import type { FilletRecord, RemovedFillets } from "./take-off.ts";

const sizeOf = ({ radius }: FilletRecord): number => Math.round(radius * 1e6) / 1e6;

/** Rounds the edges again, wherever they have gone; the fillets get their names back. */
export function putFilletsBack(edit: BodyEdit, removed: RemovedFillets | null): void {
  if (!removed) return;
  // A small fillet can run round a large one, but not the other way.
  for (const radius of [...new Set(removed.fillets.map(sizeOf))].toSorted((a, b) => b - a)) {
    const fillets = removed.fillets.filter((fillet) => sizeOf(fillet) === radius);
    round(edit, removed, fillets, radius);
  }

  const aliases = new Map([...removed.fillets, ...removed.corners].map(({ name }) => [name.key, name.aliases]));
  const faces = edit.body.faces.map((face) => {
    const earlier = aliases.get(baseKeyOf(face));
    return earlier ? { ...face, aliases: [...face.aliases, ...earlier] } : face;
  });
  edit.take({ shape: edit.body.shape, faces });
}

function round(edit: BodyEdit, removed: RemovedFillets, fillets: readonly FilletRecord[], radius: number): void {
  const { oc, isFailure, isSolidValid } = edit.context;
  const refuse = (what: string): never => {
    throw new Misfit(`Move Face failed: the ${formatMm(radius)} mm fillets ${what} after the move; try a smaller move`);
  };
  const generators = fillets.flatMap((fillet) => {
    const raw = edit.topology.edges[edgeUnder(edit, fillet) ?? -1];
    return raw ? [{ raw, role: fillet.name.key }] : [];
  });
  if (generators.length === 0) return;
  const edges = [...new Set(generators.map(({ raw }) => raw))];
  if (runsOn(edit, edges, removed.sharpEdges)) {
    throw new Misfit(`Move Face failed: the ${formatMm(radius)} mm fillets would go on along sharp edges`);
  }
  let rounded: OperationResult;
  try {
    rounded = filletOrChamferWithHistory(oc, "fillet", edit.body.shape, edges, radius);
  } catch (error) {
    if (isFailure(error)) throw error;
    return refuse("could not be put back");
  }
  if (!isSolidValid(rounded.shape)) refuse("do not fit");
  edit.apply(rounded, cornerKey(edit, removed), generators);
}

/** A corner is known by the faces round it. */
const cornerKey =
  ({ featureId }: BodyEdit, { corners }: RemovedFillets): FallbackKey =>
  (face, names, topology) => {
    const around = new Set(adjacentFaceIndices(topology, face).flatMap((neighbour) => names[neighbour]?.key ?? []));
    const corner = corners.find(({ neighbours }) => neighbours.every((key) => around.has(key)));
    return corner?.name.key ?? `${featureId}:round`;
  };
