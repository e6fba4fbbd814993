/*
 * Carries a joint axis over to a rebuilt body by finding its face or edge there and writing down
 * the new key, body id and signature.
 */
import type { JointAxis } from "#foundation/model/assembly/assembly-document.ts";
import { edgeSignature, faceSignature } from "#foundation/model/evaluation/find-topology.ts";
import { renumberedEdge, renumberedFace, type RenumberedBody } from "#foundation/model/evaluation/renumbered.ts";

/** The axis on the very face or edge on which it lay, whatever that is called now. */
export function renumberedAxis(axis: JointAxis, body: RenumberedBody): JointAxis {
  const bodyId = body.after.id;
  if (axis.kind === "face") {
    const { key, signature } = axis.face;
    const face = renumberedFace(body, key, signature.surface);
    // A face that is gone or kept its key gives back the very same axis object, with its old
    // signature.
    if (!face || face.key === key) return axis;
    return { kind: "face", face: { bodyId, key: face.key, signature: faceSignature(face) } };
  }
  // Axes of other kinds name no face or edge, so no renumbering touches them.
  if (axis.kind !== "edge") return axis;
  const edge = renumberedEdge(body, axis.edge.key);
  if (!edge || edge.key === axis.edge.key) return axis;
  return { kind: "edge", edge: { bodyId, key: edge.key, signature: edgeSignature(edge) } };
}
