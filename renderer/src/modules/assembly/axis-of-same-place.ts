import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { JointAxis } from "#foundation/model/assembly/assembly-document.ts";
import { findFaceAlike } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { isSamePlace, type BodyMotion } from "#foundation/model/evaluation/body-motion.ts";
import { edgeSignature, faceSignature, findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { edgeSide, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

/**
 * Of faces or edges that share a name, the one that was `old`; undefined where only its number can tell. The numbers
 * follow the places, so they change when the body is turned, and when it gets more of them.
 */
function sameOne<Item>(
  old: Item,
  before: readonly Item[],
  after: readonly Item[],
  placeOf: (item: Item) => Vec3,
  motion: BodyMotion | null,
): Item | undefined {
  if (after.length < 2 || (!motion && before.length === after.length)) return undefined;
  const place = motion ? motion.carry(placeOf(old)) : placeOf(old);
  return after.find((item) => isSamePlace(placeOf(item), place));
}

/** The axis on the very face or edge on which it lay, whatever that is called now. */
export function axisOnSamePlace(
  axis: JointAxis,
  before: ResultBody,
  after: ResultBody,
  motion: BodyMotion | null,
): JointAxis {
  const bodyId = after.id;
  if (axis.kind === "face") {
    const old = findFaceAlike(before, axis.face);
    if (!old) return axis;
    const name = stripDuplicateSuffix(old.key);
    const [from, to] = [before, after].map(({ faces }) =>
      faces.filter(({ key, surface }) => surface === old.surface && stripDuplicateSuffix(key) === name),
    );
    const face = sameOne(old, from ?? [], to ?? [], ({ centroid }) => centroid, motion);
    if (!face || face.key === axis.face.key) return axis;
    return { kind: "face", face: { bodyId, key: face.key, signature: faceSignature(face) } };
  }
  if (axis.kind !== "edge") return axis;
  const old = findEdge(before, axis.edge.key);
  if (!old) return axis;
  const name = edgeSide(old.key);
  const [from, to] = [before, after].map(({ edges }) => edges.filter(({ key }) => edgeSide(key) === name));
  const edge = sameOne(old, from ?? [], to ?? [], ({ midpoint }) => midpoint, motion);
  if (!edge || edge.key === axis.edge.key) return axis;
  return { kind: "edge", edge: { bodyId, key: edge.key, signature: edgeSignature(edge) } };
}
