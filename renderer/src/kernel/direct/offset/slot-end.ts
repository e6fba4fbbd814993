import {
  vecAdd,
  vecCross,
  vecDot,
  vecMean,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";

import { prismOf } from "../../features/solids/prisms-and-turns.ts";
import { toVec3 } from "../../library/edge-geometry.ts";
import { faceMidNormal } from "../../library/face-geometry.ts";
import { explore, straightEdge } from "../../library/shapes.ts";
import type { NamedShape } from "../../model/kernel-context.ts";
import type { FaceIdentity, FaceName, FaceRecord } from "../../naming/face-record.ts";
import { numberFaceNames } from "../../naming/name-faces.ts";
import { adjacentFaceIndices } from "../../topology/adjacent-faces.ts";
import { areParallel, awayFrom, positionAlong, type Line } from "../axis-line.ts";
import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { smoothNeighbours } from "../fillets/smooth-neighbours.ts";
import { nameOfPieces } from "../name-of-pieces.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

/** The half cylinder in which a slot, or a bar of that shape, ends between its two flat sides. */
export interface SlotEnd {
  readonly name: FaceName;
  readonly axis: Line;
  readonly radius: number;
  readonly convex: boolean;
  /** From the axis to the middle of the face. */
  readonly out: Vec3;
  /** From the axis to the border with one of the sides. */
  readonly across: Vec3;
  /** The flat faces into which it passes. */
  readonly sides: readonly number[];
  /** These, and the faces beyond its other edges. */
  readonly beside: readonly FaceRecord[];
  /** How long the shorter side is. */
  readonly length: number;
  /** Along the axis; null where the faces at its ends aren't square to it. */
  readonly span: readonly [from: number, to: number] | null;
  /** Fillets run along it, which come off before it moves. */
  readonly isRounded: boolean;
}

export function slotEndAt(edit: BodyEdit, index: number): SlotEnd | null {
  const { id } = edit.faceAt(index).geom;
  if (id.type !== "cylinder") return null;
  const pieces = piecesOfRoundFace(edit, index);
  const isOther = (face: number): boolean => !pieces.includes(face);
  const smooth = [...new Set(pieces.flatMap((piece) => smoothNeighbours(edit, piece)))].filter(isOther);
  const sides = smooth.filter((face) => edit.faceAt(face).geom.normal);
  const [across, opposite, third] = sides.map((side) => edit.faceAt(side).geom.normal);
  if (!across || !opposite || third || vecDot(across, opposite) > 1e-6 - 1) return null;

  const axis = { point: id.point, dir: id.axis };
  const middle = vecMean(
    pieces.map((piece) => awayFrom(axis, faceMidNormal(edit.context.oc, edit.faceAt(piece).face).point)),
  );
  const along = vecNormalize(vecCross(axis.dir, across));
  const out = vecDot(along, middle) < 0 ? vecScale(along, -1) : along;
  const ends = pieces.flatMap((piece) => cornersOf(edit, piece)).map((corner) => positionAlong(axis, corner));
  const beyond = pieces.flatMap((piece) => adjacentFaceIndices(edit.topology, piece)).filter(isOther);
  const isSquare = beyond.every((face) => {
    const { normal } = edit.faceAt(face).geom;
    return sides.includes(face) || (normal !== null && areParallel(normal, axis.dir, 1e-7));
  });
  const lengths = sides.map((side) =>
    Math.max(...cornersOf(edit, side).map((corner) => -vecDot(out, vecSub(corner, axis.point)))),
  );
  return {
    name: nameOfPieces(edit, pieces),
    axis,
    radius: id.radius,
    convex: id.convex,
    out,
    across,
    sides,
    beside: beyond.map((face) => edit.faceAt(face).geom),
    length: Math.min(...lengths),
    span: isSquare ? [Math.min(...ends), Math.max(...ends)] : null,
    isRounded: smooth.length > sides.length,
  };
}

const cornersOf = (edit: BodyEdit, index: number): readonly Vec3[] =>
  [...explore(edit.context.oc, edit.faceAt(index).face, "TopAbs_VERTEX")].map((vertex) =>
    toVec3(edit.context.oc.BRep_Tool.Pnt(edit.context.oc.TopoDS.Vertex(vertex))),
  );

/**
 * Slots, and bars of that shape, get longer or shorter where the faces are their ends alone: moved like other round
 * faces, these would have steps beside them. Answers the keys of the other faces, and of ends between slanted ones.
 */
export function slideSlotEnds(edit: BodyEdit, keys: readonly string[], distance: number): readonly string[] {
  const listed = new Set(keys.flatMap((key) => piecesOfRoundFace(edit, edit.find(key).index)));
  const ends = new Map(
    keys.flatMap((key) => {
      const end = slotEndAt(edit, edit.find(key).index);
      return end?.span && !end.sides.some((side) => listed.has(side)) ? [[key, end] as const] : [];
    }),
  );
  const ways = new Map([...ends.values()].map(({ name, convex }) => [name.key, convex ? distance : -distance]));
  for (const [key, way] of ways) slideSlotEnd(edit, key, way);
  return keys.filter((key) => !ends.has(key));
}

/** By so much longer, or else shorter. */
function slideSlotEnd(edit: BodyEdit, key: string, way: number): void {
  const end = slotEndAt(edit, edit.find(key).index);
  if (!end?.span) return;
  const { convex, length, span } = end;
  if (way <= -length) {
    edit.fail(`This round end can't move back by ${formatMm(-way)} mm: its flat sides are ${formatMm(length)} mm long`);
  }
  const [own, other] = convex ? (["join", "cut"] as const) : (["cut", "join"] as const);
  if (way < 0) edit.combine(pieceOfSlot(edit, end, span, [way, 0]), other);
  edit.combine(pieceOfSlot(edit, end, span, [Math.min(way, 0), way]), own);
}

/** What a slot covers from a place along it to its end, the axis of which is at another. */
function pieceOfSlot(
  { context, featureId }: BodyEdit,
  { name, beside, axis, radius, out, across }: SlotEnd,
  [low, high]: readonly [number, number],
  [from, to]: readonly [from: number, to: number],
): NamedShape {
  const { oc } = context;
  const foot = vecAdd(axis.point, vecScale(axis.dir, low));
  const at = (along: number, aside: number): Vec3 =>
    vecAdd(foot, vecAdd(vecScale(out, along), vecScale(across, aside)));
  const [start, tip, end] = [at(to, radius), at(to + radius, 0), at(to, -radius)];
  const point = (place: Vec3) => new oc.gp_Pnt(...place);
  const arc = new oc.GC_MakeArcOfCircle(point(start), point(tip), point(end)).Value();
  const wire = new oc.BRepBuilderAPI_MakeWire();
  if (to > from) wire.Add(straightEdge(oc, at(from, radius), start));
  wire.Add(new oc.BRepBuilderAPI_MakeEdge(arc).Edge());
  if (to > from) wire.Add(straightEdge(oc, end, at(from, -radius)));
  wire.Add(straightEdge(oc, at(from, -radius), at(from, radius)));
  const section = new oc.BRepBuilderAPI_MakeFace(wire.Wire(), true).Face();
  const shape = prismOf(oc, section, vecScale(axis.dir, high - low));
  const faces = context.describeShape(shape);
  const names = faces.map(({ id }): FaceName => {
    if (id.type === "cylinder") return name;
    const carriedOn = beside.find((face) => isSamePlane(face.id, id));
    return carriedOn
      ? { key: baseKeyOf(carriedOn), aliases: carriedOn.aliases }
      : { key: `${featureId}:side:0:0`, aliases: [] };
  });
  return { shape, faces: context.withKeys(faces, numberFaceNames(names, faces)) };
}

/** Whichever way they look. */
function isSamePlane(a: FaceIdentity, b: FaceIdentity): boolean {
  if (a.type !== "plane" || b.type !== "plane" || !areParallel(a.normal, b.normal)) return false;
  return Math.abs(a.offset - Math.sign(vecDot(a.normal, b.normal)) * b.offset) < 1e-4;
}
