import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { areParallel } from "../axis-line.ts";
import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { defeature } from "../defeature.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

import { edgeUnder, type PlaceOfFillet } from "./edge-under.ts";
import { filletsMadeWith } from "./fillets-made-with.ts";
import { lastMadeFirst } from "./last-made-first.ts";
import { roundingAt } from "./rounding-at.ts";
import { runsOn } from "./runs-on.ts";
import { isSide } from "./sides-and-fillets.ts";
import { sidesOfEdge } from "./sides-of-edge.ts";
import { smoothNeighbours } from "./smooth-neighbours.ts";

/** Ways for what doesn't come off otherwise may take only this part of the usual work. */
const LAST_PART = 0.2;
/** More of the time than of the work, lest a part should look different wherever the machine is slow or busy. */
const PART_OF_TIME = 0.5;

export interface FilletRecord extends PlaceOfFillet {
  readonly name: FaceName;
  readonly radius: number;
}

/** A face in which fillets meet; it comes back with them. */
export interface CornerRecord {
  readonly name: FaceName;
  readonly neighbours: readonly string[];
}

export interface RemovedFillets {
  readonly fillets: readonly FilletRecord[];
  readonly corners: readonly CornerRecord[];
  /** The edges beside them, by their sides. */
  readonly sharpEdges: ReadonlySet<string>;
}

export interface TakeOffOptions {
  /**
   * Takes those off too that were made with them, and answers null where there are none; by default they come off where
   * the others could not be put back without them.
   */
  readonly withCrossing?: boolean;
  /** Leaves roundings with this axis where they are, and answers null where the others run into none of them. */
  readonly exceptAlong?: Vec3;
  /** Takes them off one after another, and answers null where they all count as made at once. */
  readonly inTurns?: boolean;
}

/**
 * Takes off the fillets along the faces, and all that run into them, so that the faces have sharp edges to move. A
 * fillet among the faces goes too. Null, with the body as it was, unless all of them come off and can be made again.
 */
export async function takeFilletsOff(
  edit: BodyEdit,
  faces: readonly number[],
  options: TakeOffOptions = {},
): Promise<RemovedFillets | null> {
  const { withCrossing, exceptAlong, inTurns } = options;
  const known = new Map<number, readonly number[]>();
  const smoothAt = (index: number): readonly number[] => {
    if (!known.has(index)) known.set(index, smoothNeighbours(edit, index));
    return known.get(index) ?? [];
  };
  const found = blendsAlong(edit, faces, smoothAt, options);
  if (!found) return null;
  const { blends, crossing } = found;

  const fillets = new Map<number, FilletRecord>();
  for (const index of blends) {
    const sides = smoothAt(index).filter((other) => !blends.has(other));
    const fillet = filletAt(edit, index, sides);
    if (fillet) fillets.set(index, fillet);
    else if (edit.faceAt(index).geom.surface === "cylinder") return null;
  }
  const others = [...blends].filter((index) => !fillets.has(index));
  // The faces between crossing fillets end in a crease at these.
  const around = (index: number) => (crossing.has(index) ? adjacentFaceIndices(edit.topology, index) : smoothAt(index));
  const isCorner = (index: number) => around(index).filter((other) => fillets.has(other)).length >= 2;
  if (fillets.size === 0 || !others.every(isCorner)) return null;
  const corners = others.map((index) => ({
    name: nameOfPieces(edit, [index]),
    neighbours: around(index).map((other) => edit.keyAt(other)),
  }));
  const sharpEdges = new Set(edit.topology.edges.map((_, edge) => sidesOfEdge(edit, edge)));
  const removed = { fillets: [...fillets.values()], corners, sharpEdges };
  const turns = inTurns
    ? lastMadeFirst(edit, fillets, new Map(others.map((index) => [index, around(index)])))
    : [[...blends]];
  if (inTurns && turns.length === 1) return null;
  const sharp = edit.branch();
  if (!(await defeatureInTurns(sharp, turns, exceptAlong || inTurns ? LAST_PART : 1))) return null;
  // The library may fill a whole tray to be rid of the fillets in it.
  const edges = removed.fillets.flatMap((fillet) => edgeUnder(sharp, fillet) ?? []);
  if (edges.length < removed.fillets.length) return null;
  const withThose =
    withCrossing === undefined && runsOn(sharp, rawEdges(sharp.topology, edges), sharpEdges)
      ? await takeFilletsOff(edit, faces, { withCrossing: true })
      : null;
  if (withThose) return withThose;
  edit.take(sharp.body);
  return removed;
}

/**
 * The fillets along the faces with all that run into them, and which of these were made with others. Null where there is
 * nothing of what the options ask for.
 */
function blendsAlong(
  edit: BodyEdit,
  faces: readonly number[],
  smoothAt: (index: number) => readonly number[],
  { withCrossing, exceptAlong }: TakeOffOptions,
): { readonly blends: ReadonlySet<number>; readonly crossing: ReadonlySet<number> } | null {
  const blends = new Set(faces.filter((index) => !isSide(edit, index)));
  const left = new Set<number>();
  const isLeft = (index: number): boolean => {
    const { id } = edit.faceAt(index).geom;
    return !!exceptAlong && id.type === "cylinder" && areParallel(id.axis, exceptAlong);
  };
  const spread = (from: readonly number[]) => {
    for (const next of from.flatMap(smoothAt)) if (!isSide(edit, next)) (isLeft(next) ? left : blends).add(next);
  };
  spread(faces);
  const crossing = new Set<number>();
  for (const index of blends) {
    spread([index]);
    for (const other of withCrossing ? filletsMadeWith(edit, index) : []) crossing.add(other);
    for (const other of crossing) blends.add(other);
  }
  return (withCrossing && crossing.size === 0) || (exceptAlong && left.size === 0) ? null : { blends, crossing };
}

async function defeatureInTurns(
  edit: BodyEdit,
  [first = [], ...later]: readonly (readonly number[])[],
  part: number,
): Promise<boolean> {
  const partOfTime = Math.max(part, PART_OF_TIME);
  const laterKeys = later.map((turn) => turn.map((index) => edit.keyAt(index)));
  if (!(await defeature(edit, first, part, partOfTime))) return false;
  for (const keys of laterKeys) {
    const gap = edit.body.faces.flatMap((face, index) => (keys.includes(baseKeyOf(face)) ? [index] : []));
    // oxlint-disable-next-line no-await-in-loop -- each turn needs the faces that the one before has extended
    if (gap.length < keys.length || !(await defeature(edit, gap, part, partOfTime))) return false;
  }
  return true;
}

function filletAt(edit: BodyEdit, index: number, beside: readonly number[]): FilletRecord | null {
  const rounding = roundingAt(edit, index);
  const [first, second, third] = new Set(beside.map((side) => Math.min(...piecesOfRoundFace(edit, side))));
  if (!rounding || first === undefined || second === undefined || third !== undefined) return null;
  return {
    name: nameOfPieces(edit, [index]),
    sides: [edit.keyAt(first), edit.keyAt(second)],
    radius: rounding.radius,
    centroid: edit.faceAt(index).geom.centroid,
  };
}
