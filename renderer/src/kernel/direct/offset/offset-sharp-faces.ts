import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { explore } from "#kernel/library/shapes.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { prismOf, rodOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { squareFace } from "#kernel/operations/solids/square-face.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { runsThroughOthers } from "../crossing-faces.ts";
import { smoothNeighbours } from "../fillets/smooth-neighbours.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { resizeRoundFeature } from "../round/resize-round-feature.ts";
import { piecesOfRoundFace, roundWallAt } from "../round/round-wall.ts";
import { nameSlab, offsetSlab } from "../slabs/offset-slab.ts";

import { innerBordersOf } from "./inner-borders.ts";
import { offsetBetweenNeighbours, type BetweenNeighbours } from "./offset-between-neighbours.ts";
import { offsetFacesWithHistory } from "./offset-faces-with-history.ts";
import { slotEndAt } from "./slot-end.ts";
import { hasSlantedNeighbours, hasSquareNeighbours } from "./square-neighbours.ts";
import { beside, wholeFaces, type Pieces } from "./whole-faces.ts";

/** As a share. */
const SAME_VOLUME = 1e-6;

const LOST = "Nothing is left of the moved face: its neighbours meet on its way";
export const WALLED =
  "The neighbours could not be extended to the moved face: its side walls run along the face normal";

/**
 * As `offsetFaces`, but fillets stay where they are. Answers what the user may not expect of the result; where such a
 * result is of no use, it ends there.
 */
export async function offsetSharpFaces(
  edit: BodyEdit,
  keys: readonly string[],
  distance: number,
  endsAtSurprise = false,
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
  const slabsFor = (some: readonly string[]) =>
    some.flatMap((key) => slabsOf(edit, edit.find(key).index, listed.indexOf(key), distance));

  const [only] = listed;
  if (
    only !== undefined &&
    listed.length === 1 &&
    (await edit.attempt((trial) => cutLayerOff(trial, only, distance)))
  ) {
    return surprises;
  }
  addSlabs(edit, slabsFor(bySlabs.map(keyOf)), distance);
  const arePlanesDone = planes.length > 1 && (await edit.attempt((trial) => tiltAcross(trial, planes, distance)));
  for (const key of others) {
    if (endsAtSurprise && surprises.size > 0) break;
    if (arePlanesDone && planes.includes(key)) continue;
    const leans = hasSlantedNeighbours(edit, key) || slotEndAt(edit, edit.find(key).index) !== null;
    // oxlint-disable-next-line no-await-in-loop -- each face grows where the one before has moved
    const followed = await followWithNeighbours(edit, key, distance);
    if (followed?.isFaceLost) surprises.add(LOST);
    if (followed) continue;
    const slabs = slabsFor([key]);
    // The library takes long to join an unsound slab, whose walls then stay.
    const isHopeless = endsAtSurprise && leans && !slabs.every(({ shape }) => edit.context.isSolidValid(shape));
    if (!isHopeless) addSlabs(edit, slabs, distance);
    if (isHopeless || (leans && hasSideWalls(edit))) surprises.add(WALLED);
  }
  return surprises;
}

/** Whether the space between an old face and its new place has sides of its own, since no other way worked. */
export const hasSideWalls = ({ body, featureId }: BodyEdit): boolean =>
  body.faces.some((face) => baseKeyOf(face).startsWith(`${featureId}:side:`));

const isEndOfFillet = (edit: BodyEdit, index: number): boolean =>
  edit.faceAt(index).geom.normal !== null &&
  hasSquareNeighbours(edit, [index]) &&
  adjacentFaceIndices(edit.topology, index).some(
    (other) => edit.faceAt(other).geom.surface === "cylinder" && !roundWallAt(edit, other),
  );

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
  if (!followed && (await edit.attempt((trial) => resizeRoundFeature(trial, index, distance)))) {
    return { isFaceLost: false };
  }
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

/**
 * Pushes a flat face in between free-form sides that run along its normal, such as the flanks of a gear, by cutting off
 * all that lies there: a slab with such sides of its own takes the library many times as long. False where that takes
 * more than the face passes, or leaves other faces.
 */
function cutLayerOff(edit: BodyEdit, key: string, distance: number): boolean {
  const { context, body, topology, featureId, diagonal } = edit;
  const { oc, volumeOf } = context;
  const { face, geom, index } = edit.find(key);
  const { normal, centroid, area } = geom;
  const isFreeForm = (other: number) => edit.faceAt(other).geom.surface === "other";
  if (!normal || distance > 0 || !adjacentFaceIndices(topology, index).some(isFreeForm)) return false;
  const [volume, names] = [volumeOf(body.shape), namesOf(edit)];
  const outline = oc.BRepTools.OuterWire(face);
  const base = new oc.BRepBuilderAPI_MakeFace(squareFace(oc, centroid, normal, 2 * diagonal));
  // What stands on the face stays.
  for (const wire of explore(oc, face, "TopAbs_WIRE")) if (!wire.IsSame(outline)) base.Add(oc.TopoDS.Wire(wire));
  const layer = prismOf(oc, base.Face(), vecScale(normal, distance));
  edit.combine(nameSlab(context, featureId, 0, geom, distance, layer), "cut");
  const passed = -distance * area;
  return Math.abs(volume - volumeOf(edit.body.shape) - passed) < SAME_VOLUME * passed && namesOf(edit) === names;
}

const namesOf = ({ body }: BodyEdit): string => String(body.faces.map(({ key }) => key).toSorted());

function addSlabs(edit: BodyEdit, slabs: readonly NamedShape[], distance: number): void {
  const { context } = edit;
  if (slabs.length === 0) return;
  const joined = edit.join(slabs);
  try {
    edit.combine(joined, distance > 0 ? "join" : "cut");
  } catch (error) {
    if (endsAttempts(context.oc, error)) throw error;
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
