import { vecCross, vecDot, vecLength, vecSub } from "#foundation/basics/math/vec3.ts";
import { cylinderSpan, SAME_HEIGHT } from "#foundation/model/maker/cylinder-span.ts";
import { frameOnAxis, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { ThreadSpan } from "#foundation/model/maker/thread-span.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

/** A boss or a hole; its span is the whole face, in heights of the frame. */
export interface ThreadCylinder {
  readonly frame: MakerFrame;
  readonly radius: number;
  readonly internal: boolean;
  readonly span: ThreadSpan;
  /** The ends at which it meets a plane; any other is chamfered or rounded already. */
  readonly flatEnds: readonly ("lo" | "hi")[];
}

export function threadFaceInfo(
  { oc, resolveFace, warn }: KernelContext,
  body: BodyRecord,
  ref: FaceRef,
): ThreadCylinder {
  const { geom, topology, index } = resolveFace(body, ref, warn);
  if (geom.id.type !== "cylinder") {
    throw new FeatureError("A thread needs a cylindrical face: a boss (external) or a hole (internal)");
  }
  const { point, axis, radius, convex } = geom.id;
  const borders = (topology.faceEdges[index] ?? []).map((edge) => ({
    heights: sampleEdges(oc, topology.edges.slice(edge, edge + 1)).map((sample) => vecDot(vecSub(sample, point), axis)),
    neighbours: (topology.edgeFaces[edge] ?? []).filter((face) => face !== index),
  }));
  const { span, flatEnds } = cylinderSpan({
    convex,
    borders,
    slopeOf: (face) => vecDot(body.faces[face]?.normal ?? [0, 0, 0], axis),
    beyondOf(face) {
      const shape = topology.faces[face];
      // A point of the face itself: the centroid of a chamfer or a fillet lies on the axis.
      return shape ? vecLength(vecCross(vecSub(faceMidNormal(oc, shape).point, point), axis)) - radius : 0;
    },
  });
  if (span.hi - span.lo <= SAME_HEIGHT) throw new FeatureError("The cylindrical face has no length");
  return { frame: frameOnAxis(point, axis), radius, internal: !convex, span, flatEnds };
}
