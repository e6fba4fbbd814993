import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";

import { rodOf } from "../../features/solids/prisms-and-turns.ts";
import { isFatalKernelError } from "../../library/describe-error.ts";
import type { NamedShape } from "../../model/kernel-context.ts";
import type { FaceIdentity } from "../../naming/face-record.ts";
import { booleanWithHistory } from "../../operations/boolean.ts";
import { adjacentFaceIndices } from "../../topology/adjacent-faces.ts";
import { areParallel } from "../axis-line.ts";
import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { runsThroughOthers } from "../crossing-faces.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { smoothNeighbours } from "../fillets/smooth-neighbours.ts";
import { isSide, takeFilletsOff, type TakeOffOptions } from "../fillets/take-off.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { piecesOfRoundFace, roundWallAt } from "../round/round-wall.ts";

import { innerBordersOf } from "./inner-borders.ts";
import { offsetBetweenNeighbours, type BetweenNeighbours } from "./offset-between-neighbours.ts";
import { offsetFacesWithHistory } from "./offset-faces-with-history.ts";
import { nameSlab, offsetSlab } from "./offset-slab.ts";
import { slideSlotEnds, slotEndAt } from "./slot-end.ts";
import { trimPassedFillets } from "./trim-passed-fillets.ts";

/** One face as people see it, which may be several halves of a hole. */
type Pieces = readonly number[];

const SQUARE = 1e-7;
const LOST = "Nothing is left of the moved face: its neighbours meet on its way";
const LEFT = "The face was moved past a fillet at its neighbours, and a part of that is left";
const WALLED = "The neighbours could not be extended to the moved face: its side walls run along the face normal";

/** Moves the faces with these base keys along their normals; their neighbours, and the fillets between, follow. */
export async function offsetFaces(edit: BodyEdit, keys: readonly string[], distance: number): Promise<void> {
  const faces = wholeFaces(edit, keys);
  for (const [index = -1] of faces) if (!slotEndAt(edit, index)?.span) checkRoundFaceOffset(edit, index, distance);
  const hasEdges = ([index = -1]: Pieces) => isSide(edit, index);
  let surprises: ReadonlySet<string> = new Set();
  const underFillets = async (trial: BodyEdit, options: TakeOffOptions): Promise<boolean> => {
    const fillets = await takeFilletsOff(trial, faces.flat(), options);
    if (!fillets) return false;
    surprises = await offsetTrimmed(trial, keys, distance);
    putFilletsBack(trial, fillets);
    return true;
  };
  const way = commonNormal(edit, faces);
  // Fillets that were not made so come back in scraps.
  const asWhole = async (trial: BodyEdit, options: TakeOffOptions): Promise<boolean> =>
    (await underFillets(trial, { withCrossing: false, ...options })) &&
    trial.body.faces.length <= edit.body.faces.length;
  const hasFollowed =
    faces.every(hasEdges) &&
    ((await edit.attempt((trial) => underFillets(trial, { withCrossing: true }))) ||
      (await edit.attempt((trial) => underFillets(trial, { withCrossing: false }))) ||
      // The fillets of a pocket don't come off at once. Rounded walls along the way only get longer or shorter.
      (way !== null && (await edit.attempt((trial) => asWhole(trial, { exceptAlong: way })))) ||
      (await edit.attempt((trial) => asWhole(trial, { inTurns: true }))));
  if (!hasFollowed) {
    const before = edit.branch();
    surprises = await offsetTrimmed(edit, keys, distance);
    // The fillets beside the moved face have no room, or don't come off, so it went without them.
    if (hasSideWalls(edit) && hasFillets(before, faces)) surprises = new Set([...surprises, WALLED]);
  }
  for (const surprise of surprises) edit.context.warn(surprise);
}

const beside = (pieces: Pieces, of: (index: number) => readonly number[]) =>
  pieces.flatMap(of).filter((other) => !pieces.includes(other));

/** As `offsetSharpFaces`, but fillets that the faces run into end there. */
async function offsetTrimmed(edit: BodyEdit, keys: readonly string[], distance: number): Promise<ReadonlySet<string>> {
  const before = edit.branch();
  const surprises = await offsetSharpFaces(edit, slideSlotEnds(edit, keys, distance), distance);
  const isTrimmed = await edit.attempt((trial) => keys.every((key) => trimPassedFillets(before, trial, key, distance)));
  return isTrimmed ? surprises : new Set([...surprises, LEFT]);
}

function commonNormal(edit: BodyEdit, faces: readonly Pieces[]): Vec3 | null {
  const [first, ...others] = faces.map(([index = -1]) => edit.faceAt(index).geom.normal);
  return first && others.every((other) => other && areParallel(first, other)) ? first : null;
}

const hasFillets = (edit: BodyEdit, faces: readonly Pieces[]): boolean =>
  beside(faces.flat(), (index) => smoothNeighbours(edit, index)).some((other) => !isSide(edit, other));

/** As `offsetFaces`, but fillets stay where they are. Answers what the user may not expect of the result. */
export async function offsetSharpFaces(
  edit: BodyEdit,
  keys: readonly string[],
  distance: number,
): Promise<ReadonlySet<string>> {
  const surprises = new Set<string>();
  const faces = wholeFaces(edit, keys);
  const all = new Set(faces.flat());
  // The slab's piece of a fillet doesn't always merge with one that comes from a file.
  const lengthensFillets = distance > 0 && all.size === 1 && [...all].every((index) => isEndOfFillet(edit, index));
  const lengthen = (trial: BodyEdit) =>
    tiltAcross(trial, keys, distance) && edit.context.isSolidValid(trial.body.shape);
  if (lengthensFillets && (await edit.attempt(lengthen))) return surprises;
  const isAlone = (pieces: Pieces) =>
    !beside(pieces, (index) => adjacentFaceIndices(edit.topology, index)).some((other) => all.has(other));
  // Slabs are exact between square neighbours, and on faces that pass smoothly into each other.
  const bySlabs = faces.filter(
    (pieces) =>
      (isAlone(pieces) && hasSquareNeighbours(edit, pieces)) ||
      (faces.length > 1 && beside(pieces, (index) => smoothNeighbours(edit, index)).some((other) => all.has(other))),
  );
  const keyOf = ([index = -1]: Pieces) => edit.keyAt(index);
  const listed = faces.map(keyOf);
  const others = faces.filter((pieces) => !bySlabs.includes(pieces)).map(keyOf);
  const planes = others.filter((key) => edit.find(key).geom.normal);
  const offsetBySlabs = (some: readonly string[]) => addSlabs(edit, some, listed, distance);

  offsetBySlabs(bySlabs.map(keyOf));
  const arePlanesDone = planes.length > 1 && (await edit.attempt((trial) => tiltAcross(trial, planes, distance)));
  for (const key of others) {
    if (arePlanesDone && planes.includes(key)) continue;
    const leans = hasSlantedNeighbours(edit, key) || slotEndAt(edit, edit.find(key).index) !== null;
    // oxlint-disable-next-line no-await-in-loop -- each face grows where the one before has moved
    const followed = await followWithNeighbours(edit, key, distance);
    if (followed?.isFaceLost) surprises.add(LOST);
    if (followed) continue;
    offsetBySlabs([key]);
    if (leans && hasSideWalls(edit)) surprises.add(WALLED);
  }
  return surprises;
}

const hasSideWalls = ({ body, featureId }: BodyEdit): boolean =>
  body.faces.some((face) => baseKeyOf(face).startsWith(`${featureId}:side:`));

const isEndOfFillet = (edit: BodyEdit, index: number): boolean =>
  edit.faceAt(index).geom.normal !== null &&
  hasSquareNeighbours(edit, [index]) &&
  adjacentFaceIndices(edit.topology, index).some(
    (other) => edit.faceAt(other).geom.surface === "cylinder" && !roundWallAt(edit, other),
  );

function wholeFaces(edit: BodyEdit, keys: readonly string[]): readonly Pieces[] {
  const faces: Pieces[] = [];
  for (const { index } of keys.map((key) => edit.find(key))) {
    if (!faces.some((pieces) => pieces.includes(index))) faces.push(piecesOfRoundFace(edit, index));
  }
  return faces;
}

export function checkRoundFaceOffset(edit: BodyEdit, index: number, distance: number): void {
  const { id } = edit.faceAt(index).geom;
  if (id.type !== "cylinder" || (id.convex ? -distance : distance) < id.radius - 1e-6) return;
  const effect = id.convex ? "removes the whole round face" : "closes the hole";
  edit.fail(`Offset of ${formatMm(distance)} mm ${effect} (radius ${formatMm(id.radius)} mm)`);
}

/** Whether all neighbours run along the face's normals. */
export function hasSquareNeighbours(edit: BodyEdit, pieces: Pieces): boolean {
  const { id } = edit.faceAt(pieces[0] ?? -1).geom;
  const neighbours = pieces
    .flatMap((index) => adjacentFaceIndices(edit.topology, index))
    .filter((other) => !pieces.includes(other));
  return neighbours.length > 0 && neighbours.every((other) => areSquare(id, edit.faceAt(other).geom.id));
}

function areSquare(face: FaceIdentity, other: FaceIdentity): boolean {
  if (face.type === "cylinder") return other.type === "plane" && areParallel(face.axis, other.normal, SQUARE);
  if (face.type !== "plane" || other.type === "other") return false;
  return other.type === "plane"
    ? Math.abs(vecDot(face.normal, other.normal)) < SQUARE
    : areParallel(face.normal, other.axis, SQUARE);
}

/** Free-form neighbours don't count: a slab may well carry those on. */
function hasSlantedNeighbours(edit: BodyEdit, key: string): boolean {
  const pieces = piecesOfRoundFace(edit, edit.find(key).index);
  const { id } = edit.faceAt(pieces[0] ?? -1).geom;
  const smooth = new Set(pieces.flatMap((index) => smoothNeighbours(edit, index)));
  return beside(pieces, (index) => adjacentFaceIndices(edit.topology, index)).some((other) => {
    const { geom } = edit.faceAt(other);
    return geom.surface !== "other" && !smooth.has(other) && !areSquare(id, geom.id);
  });
}

/** Null where a slab does as well, or nothing else works. */
async function followWithNeighbours(edit: BodyEdit, key: string, distance: number): Promise<BetweenNeighbours | null> {
  const { index, geom } = edit.find(key);
  const pieces = piecesOfRoundFace(edit, index);
  if (hasSquareNeighbours(edit, pieces)) return null;
  if (geom.normal && (await edit.attempt((trial) => tiltAcross(trial, [key], distance)))) return { isFaceLost: false };
  let followed: BetweenNeighbours | null = null;
  await edit.attempt(async (trial) => {
    followed = await offsetBetweenNeighbours(trial, pieces, distance);
    return followed !== null;
  });
  const inner = followed || pieces.length > 1 ? null : innerBordersOf(edit, index);
  if (!inner) return followed;
  await edit.attempt(async (trial) => {
    followed = await offsetBetweenNeighbours(trial, pieces, distance, inner);
    return followed !== null;
  });
  return followed;
}

function tiltAcross(edit: BodyEdit, keys: readonly string[], distance: number): boolean {
  const offsets = keys.map((key) => ({ face: edit.find(key).face, distance }));
  const moved = offsetFacesWithHistory(edit.context, edit.body.shape, offsets);
  if (!moved) return false;
  edit.apply(moved);
  return !runsThroughOthers(
    edit,
    keys.map((key) => edit.find(key).index),
  );
}

function addSlabs(edit: BodyEdit, keys: readonly string[], listed: readonly string[], distance: number): void {
  const { context } = edit;
  const slabs = keys.flatMap((key) => slabsOf(edit, edit.find(key).index, listed.indexOf(key), distance));
  if (slabs.length === 0) return;
  const joined = edit.join(slabs);
  try {
    edit.combine(joined, distance > 0 ? "join" : "cut");
  } catch (error) {
    if (isFatalKernelError(context.oc, error)) throw error;
    context.clock.requireTime();
    edit.fail(`Offset Face failed: ${context.describeError(error)}`);
  }
}

/** A whole cylinder between circles gets a tube. */
function slabsOf(edit: BodyEdit, index: number, position: number, distance: number): readonly NamedShape[] {
  const { context, featureId } = edit;
  const wall = roundWallAt(edit, index);
  if (wall?.surface !== "cylinder" || !wall.rims.every(({ isCircle }) => isCircle)) {
    const pieces = piecesOfRoundFace(edit, index);
    return pieces.map((piece) => offsetSlab(context, featureId, position, edit.faceAt(piece), distance));
  }
  const { oc } = context;
  const { axis, convex, faces, rims } = wall;
  const [low, high] = rims;
  const foot = vecAdd(axis.point, vecScale(axis.dir, low.t));
  const rod = (radius: number) => rodOf(oc, foot, axis.dir, radius, high.t - low.t);
  const radii = [low.radius, low.radius + (convex ? distance : -distance)];
  const tube = booleanWithHistory(oc, "cut", rod(Math.max(...radii)), rod(Math.min(...radii))).shape;
  const moved = { ...edit.faceAt(index).geom, ...nameOfPieces(edit, faces) };
  return [nameSlab(context, featureId, position, moved, distance, tube)];
}
