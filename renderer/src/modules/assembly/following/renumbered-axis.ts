import { vecAcross, vecCross, vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import type { JointAxis, ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import { facesOfCopies, findFaceAlike, resolveAxisRef } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { isSamePlace } from "#foundation/model/evaluation/body-motion.ts";
import { edgeRefOf, faceRefOf, faceSignature } from "#foundation/model/evaluation/find-topology.ts";
import { renumberedEdge, renumberedFace, type RenumberedBody } from "#foundation/model/evaluation/renumbered.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { splitEdgeKey } from "#foundation/model/references/topology-keys.ts";

/** The axis on the very face or edge on which it lay, whatever that is called now. */
export function renumberedAxis(axis: JointAxis, body: RenumberedBody): JointAxis {
  const bodyId = body.after.id;
  if (axis.kind === "face") {
    const { key, signature } = axis.face;
    const copies = signature.copies ?? findFaceAlike(body.before, axis.face)?.copies;
    const ofCopy = { ...axis.face, signature: { ...signature, ...(copies && { copies }) } };
    const [only, another] = facesOfCopies(body.after, ofCopy) ?? [null];
    // A post of a pattern that makes fewer for now is waited for.
    if (!only && only !== null) return { kind: "face", face: ofCopy };
    if (only && !another) {
      const present = { ...faceSignature(only), ...(copies && { copies }) };
      return only.key === key ? axis : { kind: "face", face: { bodyId, key: only.key, signature: present } };
    }
    const face = renumberedFace(body, key, signature.surface);
    if (!face || face.key === key) return axis;
    return { kind: "face", face: faceRefOf(bodyId, face) };
  }
  if (axis.kind !== "edge") return axis;
  const edge = renumberedEdge(body, axis.edge.key);
  if (!edge || edge.key === axis.edge.key) return axis;
  return { kind: "edge", edge: edgeRefOf(bodyId, edge) };
}

/** In place of an axis whose face or edge is gone: one like it on the same line, such as a half of a post that was split. */
export function axisOnSameLine(axis: JointAxis, body: ResultBody, { origin, direction }: ResolvedAxis) {
  const { id: bodyId, faces, edges } = body;
  const lostFace = axis.kind === "face" ? axis.face.signature : null;
  const lostEdge = axis.kind === "edge" ? axis.edge.signature : null;
  const alike: readonly JointAxis[] = [
    ...faces
      .filter(({ surface }) => surface === lostFace?.surface)
      .map((face) => ({ kind: "face", face: faceRefOf(bodyId, face) }) as const),
    ...edges
      .filter(({ curve }) => curve === lostEdge?.curve)
      .map((edge) => ({ kind: "edge", edge: edgeRefOf(bodyId, edge) }) as const),
  ];
  return alike.find((other) => {
    const found = resolveAxisRef(other, { bodies: [body], sketches: [] }, direction);
    if (!found || vecLength(vecCross(found.direction, direction)) > 1e-4) return false;
    return isSamePlace(vecAcross(vecSub(found.origin, origin), direction), [0, 0, 0]);
  });
}

/** In place of a slider's edge that was rounded or bevelled: where one of its two faces ends now. */
export function axisAlongBlend(axis: JointAxis, body: ResultBody, { origin, direction }: ResolvedAxis) {
  const besides = axis.kind === "edge" ? splitEdgeKey(axis.edge.key) : null;
  let nearest: JointAxis | undefined;
  let least = Infinity;
  for (const edge of body.edges) {
    if (!edge.direction || vecLength(vecCross(edge.direction, direction)) > 1e-4) continue;
    const distance = vecLength(vecAcross(vecSub(edge.midpoint, origin), direction));
    if (distance >= least || !splitEdgeKey(edge.key)?.some((face) => besides?.includes(face))) continue;
    nearest = { kind: "edge", edge: edgeRefOf(body.id, edge) };
    least = distance;
  }
  return nearest;
}
