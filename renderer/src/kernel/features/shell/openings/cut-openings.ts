import { vecDot, vecScale, vecSub } from "#foundation/basics/math/vec3.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { OFFSET_TOLERANCE } from "#kernel/operations/offset-shape.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { failForPieces } from "../checks/require-sound-walls.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";

/** How far the cosine between faces that stand square to each other may be from that of a right angle. */
const SQUARE = 1e-6;

/**
 * Whether flat openings run smoothly into their neighbours, as the top of a block with round edges. The library can't
 * leave such faces out, but openings can be cut into the finished walls if the other neighbours stand square to them.
 */
export function runsIntoRoundEdges(
  context: KernelContext,
  { solid, openFaces }: Pick<Hollowing, "solid" | "openFaces">,
): boolean {
  const { faceEdges, edgeFaces } = context.topologyOf(solid.shape);
  const borderOf = (face: number, edge: number): "smooth" | "square" | "other" => {
    const neighbour = edgeFaces[edge]?.find((other) => other !== face) ?? face;
    const convexity = convexityOfEdge(context, solid, edge);
    if (convexity === "smooth") return convexity;
    return convexity === "convex" && isSquare(solid.faces[face], solid.faces[neighbour]) ? "square" : "other";
  };
  const borders = new Set(
    [...openFaces].flatMap((face) => (faceEdges[face] ?? []).map((edge) => borderOf(face, edge))),
  );
  return borders.has("smooth") && !borders.has("other") && [...openFaces].every((face) => !!solid.faces[face]?.normal);
}

function isSquare(face: FaceRecord | undefined, neighbour: FaceRecord | undefined): boolean {
  if (!face?.normal || !neighbour) return false;
  if (neighbour.id.type === "cylinder") return Math.abs(vecDot(face.normal, neighbour.id.axis)) > 1 - SQUARE;
  return !!neighbour.normal && Math.abs(vecDot(face.normal, neighbour.normal)) < SQUARE;
}

/** Takes the walls behind the open faces out of a solid that was hollowed without any opening. */
export function cutOpenings({ context, state, request, options }: ShellJob, shell: BodyRecord): void {
  const { oc, topologyOf, combine } = context;
  const { solid, openFaces } = request;
  const { featureId, thickness } = options;
  const outside = topologyOf(solid.shape).faces;
  const wallsBehind = (index: number): readonly NamedShape[] => {
    const [face, geom] = [outside[index], solid.faces[index]];
    const normal = geom?.normal;
    if (!face || !normal) return [];
    return topologyOf(shell.shape).faces.flatMap((wall, position) => {
      const record = shell.faces[position];
      if (!record?.normal || vecDot(record.normal, normal) > SQUARE - 1) return [];
      const depth = vecDot(vecSub(geom.centroid, record.centroid), normal);
      if (Math.abs(depth - thickness) > OFFSET_TOLERANCE) return [];
      // Others may lie as deep, but to the side.
      if ((nearestPlaces(oc, face, wall)?.Value() ?? Infinity) > thickness + OFFSET_TOLERANCE) return [];
      return keyNewShapeBy(context, prismOf(oc, wall, vecScale(normal, depth)), () => `${featureId}:opening`);
    });
  };
  let isOpen = true;
  // Each opening lengthens the walls beside it, behind which the next one may lie.
  for (const index of openFaces) {
    const tools = wallsBehind(index);
    isOpen &&= tools.length > 0;
    for (const tool of tools) combine(shell, tool, "cut", featureId, state.featureOrder);
  }
  if (!isOpen || solidsOf(oc, shell.shape).length !== 1) failForPieces();
}
