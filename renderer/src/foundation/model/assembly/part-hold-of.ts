/*
 * Finds the face that holds parts once a placement has moved them, and the point and direction of
 * that hold. Bodies whose boxes come near the moved parts are searched for coaxial holes and
 * posts, of which the widest wins. Then the flat contacts are searched for a floor: with a hole or
 * post it only adds a height along the axis, without one it becomes the hold itself. The parts are
 * passed as they were before the move, so each step applies the placement itself.
 */
import { footOnLine, footOnPlane, vecAt, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxCentre, boxDistance, movedBox, type Box3 } from "#foundation/geometry/box3.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";

import {
  areCoaxial,
  axialExtent,
  crestFaceRef,
  cylinderCrests,
  PARALLEL_COSINE,
  type ThreadCrest,
} from "../crests/cylinder-crest.ts";
import { faceCorners } from "../evaluation/face-corners.ts";
import type { ResultBody, ResultFace } from "../evaluation/result-body.ts";
import type { PartHold } from "../references/part-hold.ts";

import { CONTACT, flatContacts } from "./flat-contacts.ts";
import { isPinInBore } from "./round-holders.ts";

/** What parts will be in or on once they are moved so: the widest hole or post of several, or else a flat side. */
export function partHoldOf(
  parts: readonly ResultBody[],
  placement: RigidTransform,
  others: readonly ResultBody[],
): PartHold | undefined {
  const near = parts.map((part) => {
    const box = movedBox([part.min, part.max], placement);
    return { part, bodies: others.filter(({ min, max }) => boxDistance(box, [min, max]) <= CONTACT) };
  });
  const [widest] = near
    .flatMap(({ part, bodies }) =>
      bodies.length > 0 ? cylinderCrests(part).flatMap((crest) => sidesAround(crest, placement, bodies)) : [],
    )
    .toSorted((a, b) => b.radius - a.radius);
  const beneath = near.flatMap(({ part, bodies }) => {
    // Beside a hole or post only its own body can be the floor, such as the bottom of a blind
    // hole; a neighbour that the part also touches doesn't count.
    const holders = widest ? bodies.filter((body) => body === widest.body) : bodies;
    return floorBeneath(part, placement, holders, widest?.dir) ?? [];
  });
  const [floor] = beneath.toSorted((a, b) => b.area - a.area);
  if (widest) {
    const { face, origin, dir } = widest;
    // The centroid of a face that goes only partly round lies off the axis, so it is brought onto
    // it.
    const at = footOnLine(face.centroid, origin, dir);
    return {
      face: crestFaceRef(widest),
      at,
      area: face.area,
      along: dir,
      ...(floor && { floor: heightOf(floor, dir) }),
    };
  }
  const along = floor?.face.normal;
  // Without a normal there is no direction to hold along, so such a floor gives no hold.
  if (!floor || !along) return undefined;
  const at = footOnPlane(floor.middle, floor.face.centroid, along);
  return { face: crestFaceRef(floor), at, area: floor.face.area, along, floor: heightOf(floor, along) };
}

/** Where a part rests on a body. */
interface Floor {
  readonly body: ResultBody;
  readonly face: ResultFace;
  /** Of the smaller of the two sides. */
  readonly area: number;
  /** Of the part. */
  readonly middle: Vec3;
}

/**
 * Measured along the given direction from the origin of the coordinates, so its sign turns with
 * it: a floor at z = 5 has height 5 along +Z and -5 along -Z.
 */
const heightOf = (floor: Floor, along: Vec3) => ({
  face: crestFaceRef(floor),
  height: vecDot(floor.face.centroid, along),
});

/** The largest flat side on which the part comes to lie; in a hole one across its axis. */
function floorBeneath(
  part: ResultBody,
  placement: RigidTransform,
  bodies: readonly ResultBody[],
  axis?: Vec3,
): Floor | undefined {
  const [min, max] = movedBox([part.min, part.max], placement);
  // Only box, normals and centroids are moved. The mesh isn't, so nothing may read corners from
  // this copy.
  const placed = { ...part, min, max, faces: part.faces.map((face) => movedFace(face, placement)) };
  const middle = transformPointBy(placement, boxCentre([part.min, part.max]));
  let best: Floor | undefined;
  for (const { a, b } of flatContacts(bodies, [placed])) {
    const { body, face } = a;
    const area = Math.min(face.area, b.face.area);
    // Either sense of the normal will do. Given an axis, a face without a normal is passed over.
    const isAcross = !axis || (face.normal && Math.abs(vecDot(face.normal, axis)) >= PARALLEL_COSINE);
    // Comes before the box test, which goes through the corners of both faces. Of equal areas the
    // first stays.
    if ((best && area <= best.area) || !isAcross) continue;
    // The triangles are still those of the part before the move.
    if (boxDistance(movedBox(faceBox(part, b.face), placement), faceBox(body, face)) > CONTACT) continue;
    best = { body, face, area, middle };
  }
  return best;
}

const movedFace = (face: ResultFace, placement: RigidTransform): ResultFace => ({
  ...face,
  normal: face.normal && transformDirectionBy(placement, face.normal),
  centroid: transformPointBy(placement, face.centroid),
});

const faceBox = (body: ResultBody, face: ResultFace): Box3 =>
  boxAround(Array.from(faceCorners(body, face), (vertex) => vecAt(body.mesh.positions, vertex)));

function sidesAround(
  crest: ThreadCrest,
  placement: RigidTransform,
  bodies: readonly ResultBody[],
): readonly ThreadCrest[] {
  const { origin, dir, radius, internal } = crest;
  const placed = {
    origin: transformPointBy(placement, origin),
    dir: transformDirectionBy(placement, dir),
    radius,
    internal,
  };
  // Taken before the move, yet comparable with `lo` and `hi`: the axis moves along with the part,
  // so places along it stay the same.
  const [from, to] = axialExtent(crest, crest);
  return bodies.flatMap(cylinderCrests).filter((side) => {
    if (!isPinInBore(placed, side) || !areCoaxial(placed, side)) return false;
    const [lo, hi] = axialExtent(side, placed);
    // Excludes what merely meets end to end: 0 to 10 and 10 to 15 overlap by 0.
    return Math.min(to, hi) - Math.max(from, lo) > 0.001;
  });
}
