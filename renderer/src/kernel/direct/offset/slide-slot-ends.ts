/*
 * Takes the ends of slots and bars out of a list of faces to offset and slides them along their
 * flat sides, by combining prisms with the edited body. `slideSlotEnds` picks the ends and gives
 * each a signed way, which `slideSlotEnd` turns into one or two combines with solids from
 * `pieceOfSlot`. Ends are handed on by key and measured again before each slide, since an earlier
 * slide has changed the body.
 */
import { vecAdd, vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { arcThrough, straightEdge } from "#kernel/library/shapes.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceIdentity, FaceName } from "#kernel/topology/face-record.ts";

import { areParallel } from "../axis-line.ts";
import { baseKeyOf, type BodyEdit } from "../body-edit.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

import { slotEndAt, type SlotEnd } from "./slot-end.ts";

/**
 * Slots, and bars of that shape, get longer or shorter where the faces are their ends alone: moved like other round
 * faces, these would have steps beside them. Answers the keys of the other faces, and of ends between slanted ones.
 */
export function slideSlotEnds(edit: BodyEdit, keys: readonly string[], distance: number): readonly string[] {
  const listed = new Set(keys.flatMap((key) => piecesOfRoundFace(edit, edit.find(key).index)));
  const ends = new Map(
    keys.flatMap((key) => {
      const end = slotEndAt(edit, edit.find(key).index);
      // An end stays with the caller if one of its flat sides is to move as well, or if the faces
      // at the ends of its axis are slanted.
      return end?.span && !end.sides.some((side) => listed.has(side)) ? [[key, end] as const] : [];
    }),
  );
  // Keyed by the name of the whole end, so that two listed halves slide it once. An offset of 2
  // makes a bar 2 longer but a slot 2 shorter, hence the sign.
  const ways = new Map([...ends.values()].map(({ name, convex }) => [name.key, convex ? distance : -distance]));
  for (const [key, way] of ways) slideSlotEnd(edit, key, way);
  return keys.filter((key) => !ends.has(key));
}

/** By so much longer, or else shorter. */
function slideSlotEnd(edit: BodyEdit, key: string, way: number): void {
  const end = slotEndAt(edit, edit.find(key).index);
  if (!end?.span) return;
  const { convex, length, span } = end;
  // A way of exactly the length fails too, as no flat side would be left.
  if (way <= -length) {
    edit.fail(`This round end can't move back by ${formatMm(-way)} mm: its flat sides are ${formatMm(length)} mm long`);
  }
  const [own, other] = convex ? (["join", "cut"] as const) : (["cut", "join"] as const);
  // For a bar, a way of -3 first cuts off everything from -3 on, old round end included, and then
  // joins a bare half disc at -3. A way of 5 only joins the stretch from 0 to 5 with its new round
  // end. A slot swaps the two operations.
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
  const wire = new oc.BRepBuilderAPI_MakeWire();
  // After shortening, both places are the same and the section is a half disc; straight sides of
  // no length can't be built as edges.
  if (to > from) wire.Add(straightEdge(oc, at(from, radius), start));
  wire.Add(arcThrough(oc, start, tip, end));
  if (to > from) wire.Add(straightEdge(oc, end, at(from, -radius)));
  wire.Add(straightEdge(oc, at(from, -radius), at(from, radius)));
  const section = new oc.BRepBuilderAPI_MakeFace(wire.Wire(), true).Face();
  const shape = prismOf(oc, section, vecScale(axis.dir, high - low));
  const faces = context.describeShape(shape);
  const names = faces.map(({ id }): FaceName => {
    // The round face keeps the name of the end, and flat ones in the plane of a neighbour take
    // that neighbour's base key, so they carry on faces the body already has.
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
  // Planes that look opposite ways have offsets of opposite sign: 10 along +z is the same plane as
  // -10 along -z.
  return Math.abs(a.offset - Math.sign(vecDot(a.normal, b.normal)) * b.offset) < 1e-4;
}
