import { vecAdd, vecCross, vecDot, vecScale } from "#foundation/basics/math/vec3.ts";
import { faceNormalAt, normalBesideEdge } from "#kernel/library/geometry/face-normals.ts";
import { borderDirection, convexityOfEdge, type EdgeConvexity } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";

/** How far beside an edge its faces show whether they are round, in millimetres. */
const STEP = 0.01;
/** By how much the normal of a flat face turns on the way there. */
const FLAT = 1e-7;

/**
 * Whether a rounding sticks out past a face into which it passed smoothly before one of them leaned. A draft ends both
 * where their surfaces meet next, be that behind the line at which the rounding turns back.
 */
export function leavesLip(context: KernelContext, before: NamedShape, after: NamedShape): boolean {
  const { edges, edgeFaces } = context.topologyOf(before.shape);
  const topology = context.topologyOf(after.shape);
  const positions = new Map(after.faces.map(({ key }, index) => [key, index]));
  const successors = before.faces.map(({ key }) => positions.get(key) ?? -1);
  const leans = before.faces.map(({ id }, index) => {
    const successor = after.faces[successors[index] ?? -1];
    return !!successor && !sameFaceIdentity(id, successor.id);
  });
  return edges.some((_, edge) => {
    const beside = edgeFaces[edge] ?? [];
    if (!beside.some((face) => leans[face]) || convexityOfEdge(context, before, edge) !== "smooth") return false;
    const [face = -1, other = -1] = beside.map((index) => successors[index] ?? -1);
    const kinks = (topology.faceEdges[face] ?? [])
      .filter((border) => topology.edgeFaces[border]?.includes(other))
      .map((border) => convexityOfEdge(context, after, border));
    const turn = turnAcross(context, before, edge);
    return turn !== "smooth" && kinks.includes(turn === "convex" ? "concave" : "convex");
  });
}

/** How the faces beside a smooth edge bend away from it; "smooth" for flat ones, and for those that bend both ways. */
function turnAcross({ oc, topologyOf }: KernelContext, { shape }: NamedShape, index: number): EdgeConvexity {
  const { edges, edgeFaces, edgeGeoms, faces } = topologyOf(shape);
  const [edge, middle] = [edges[index], edgeGeoms[index]?.midpoint];
  const turns = (edgeFaces[index] ?? []).map((beside) => {
    const face = faces[beside];
    const normal = face && edge && normalBesideEdge(oc, face, edge);
    if (!normal || !middle) return 0;
    const inwards = vecCross(normal, borderDirection(oc, edge, face));
    const further = faceNormalAt(oc, face, vecAdd(middle, vecScale(inwards, STEP)));
    return further ? vecDot(further, inwards) : 0;
  });
  const [isConvex, isConcave] = [turns.some((turn) => turn > FLAT), turns.some((turn) => turn < -FLAT)];
  if (isConvex === isConcave) return "smooth";
  return isConvex ? "convex" : "concave";
}
