import { vecCross, vecDistance, vecLength } from "#foundation/basics/math/vec3.ts";
import { facesWithKey } from "#kernel/references/faces-by-key.ts";
import type { FaceIdentity, FaceRecord } from "#kernel/topology/face-record.ts";

type Cylinder = Extract<FaceIdentity, { type: "cylinder" }>;

const shareAxis = (a: Cylinder, b: Cylinder): boolean =>
  vecLength(vecCross(a.axis, b.axis)) < 1e-6 && vecDistance(a.point, b.point) < 1e-4;

/**
 * A thread cuts its crest into pieces whose number changes with its length and size: any of them will do. Null where
 * the key could mean several threads. On a screw the head bears the same name, but is in fewer pieces.
 */
export function crestCylinder(faces: readonly FaceRecord[], key: string): Cylinder | null {
  const pieces = facesWithKey(faces, key).flatMap((index) => {
    const face = faces[index];
    return face?.id.type === "cylinder" ? { key: face.key, cylinder: face.id } : [];
  });
  const exact = pieces.find((piece) => piece.key === key)?.cylinder;
  const first = exact ?? pieces[0]?.cylinder;
  if (!first) return null;
  const alike = pieces.flatMap(({ cylinder }) =>
    cylinder.convex === first.convex && shareAxis(cylinder, first) ? cylinder : [],
  );
  if (!exact && alike.length < pieces.length) return null;
  const piecesOf = ({ radius }: Cylinder): number =>
    alike.filter((other) => Math.abs(other.radius - radius) < 1e-4).length;
  return alike.reduce((best, cylinder) => (piecesOf(cylinder) > piecesOf(best) ? cylinder : best), first);
}
