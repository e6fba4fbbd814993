import {
  footOnLine,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { CONTACT, type BodyFace, type FlatContact } from "#foundation/model/assembly/flat-contacts.ts";
import { axialExtent, type RoundAxis, type ThreadCrest } from "#foundation/model/crests/cylinder-crest.ts";

/** Within a degree the face is square to the axis, and slides over the other one. */
const LEAST_SLOPE = Math.sin(Math.PI / 180);

/** Whether the parts press on each other whichever way one turns. A closed lid does so one way only. */
export function contactsStopTurning(contacts: Iterable<FlatContact>, { origin, dir }: RoundAxis): boolean {
  let [back, forth] = [0, 0];
  for (const { a, b } of contacts) {
    const across = vecCross(a.face.normal ?? dir, dir);
    if (vecLength(across) < LEAST_SLOPE) continue;
    const lever = vecNormalize(across);
    const along = vecCross(a.face.normal ?? dir, lever);
    const [from, to] = sharedExtent(a, b, origin, lever);
    const [low, high] = sharedExtent(a, b, origin, along);
    if (to - from <= CONTACT || high - low <= CONTACT) continue;
    [back, forth] = [Math.min(back, from), Math.max(forth, to)];
  }
  return back < -CONTACT && forth > CONTACT;
}

function sharedExtent(a: BodyFace, b: BodyFace, origin: Vec3, dir: Vec3): readonly [number, number] {
  const [first, second] = [axialExtent(a, { origin, dir }), axialExtent(b, { origin, dir })];
  return [Math.max(first[0], second[0]), Math.min(first[1], second[1])];
}

/** Whether a pin in its bore does: it lets go only when the turn draws it out, as that of a lid with a peg. */
export function pinStopsTurning({ face, origin, dir, radius }: ThreadCrest, axis: RoundAxis): boolean {
  const way = vecCross(axis.dir, vecSub(footOnLine(face.centroid, origin, dir), axis.origin));
  return Math.abs(vecDot(way, dir)) < Math.max(0.9 * vecLength(way), radius);
}
