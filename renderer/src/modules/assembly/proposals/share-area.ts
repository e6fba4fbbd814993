/*
 * Decides whether two flat faces in contact really cover some common area. Each face is cut down
 * to the triangles near the bounding box of the other, and these are tested in pairs. One pair
 * that no line can part is enough. An overlap within the contact tolerance counts as none.
 */
import { vecAt, vecCross, vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxDistance } from "#foundation/geometry/box3.ts";
import { CONTACT, type BodyFace, type FlatContact } from "#foundation/model/assembly/flat-contacts.ts";
import { faceBounds } from "#foundation/model/evaluation/face-bounds.ts";
import { faceCorners } from "#foundation/model/evaluation/face-corners.ts";

type Triangle = readonly [Vec3, Vec3, Vec3];

/** A knob shares some with its drawer, but none with the cabinet around that, although both end in one plane. */
export function shareArea({ a, b }: FlatContact): boolean {
  const { normal } = a.face;
  if (!normal) return false;
  const others = trianglesNear(b, a);
  return trianglesNear(a, b).some((one) => others.some((other) => !areApart(one, other, normal)));
}

function trianglesNear({ body, face }: BodyFace, other: BodyFace): readonly Triangle[] {
  const bounds = faceBounds(other.body.mesh, other.face);
  if (!bounds) return [];
  const corners = Array.from(faceCorners(body, face), (vertex) => vecAt(body.mesh.positions, vertex));
  // The corners come in threes, so a triangle starts only at every third index; the others add
  // nothing.
  return corners.flatMap((first, index) => {
    const [second, third] = [corners[index + 1], corners[index + 2]];
    if (index % 3 !== 0 || !second || !third) return [];
    const triangle: Triangle = [first, second, third];
    return boxDistance(boxAround(triangle), [bounds.min, bounds.max]) <= CONTACT ? [triangle] : [];
  });
}

/** Whether a straight line runs between two triangles of one plane, be it along a side of both. */
function areApart(one: Triangle, other: Triangle, normal: Vec3): boolean {
  // Triangles are convex, so if any line parts them, one along a side of either does: six
  // directions are enough.
  return [one, other].some(([a, b, c]) =>
    [vecSub(b, a), vecSub(c, b), vecSub(a, c)].some((side) => {
      const across = vecNormalize(vecCross(side, normal));
      const [first, second] = [one, other].map((corners) => corners.map((corner) => vecDot(corner, across)));
      if (!first || !second) return false;
      // Length common to both spans, negative for a gap: 0 to 4 and 3 to 9 share 1.
      const shared =
        Math.min(Math.max(...first), Math.max(...second)) - Math.max(Math.min(...first), Math.min(...second));
      return shared <= CONTACT;
    }),
  );
}
