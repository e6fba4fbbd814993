import { vecCross, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { frameOnAxis, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { ThreadSpan } from "#foundation/model/maker/thread-span.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { sampleEdges } from "#kernel/library/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/face-geometry.ts";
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

const SAME_HEIGHT = 0.001;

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
  const heights = borders.flatMap((border) => border.heights);
  const extent = { lo: Math.min(...heights), hi: Math.max(...heights) };
  if (extent.hi - extent.lo <= SAME_HEIGHT) throw new FeatureError("The cylindrical face has no length");

  /** The faces that close this end: not those of cross holes, nor those that run along the whole cylinder. */
  const neighboursAt = (end: "lo" | "hi"): readonly number[] =>
    borders.flatMap((border) => {
      const reaches = (height: number): boolean => border.heights.some((own) => Math.abs(own - height) < SAME_HEIGHT);
      return reaches(extent[end]) && !(reaches(extent.lo) && reaches(extent.hi)) ? border.neighbours : [];
    });
  const slopeOf = (face: number): number => vecDot(body.faces[face]?.normal ?? [0, 0, 0], axis);
  const isFlat = (face: number): boolean => Math.abs(slopeOf(face)) > 0.5;
  const fromAxis = (place: Vec3): number => vecLength(vecCross(vecSub(place, point), axis));
  const fallsAway = (face: number, end: "lo" | "hi"): boolean => {
    const shape = topology.faces[face];
    if (!shape || isFlat(face)) return slopeOf(face) > 0 === (end === "hi");
    // A point of the face itself: the centroid of a chamfer or a fillet lies on the axis.
    const beyond = fromAxis(faceMidNormal(oc, shape).point) - radius;
    return (convex ? beyond : -beyond) <= 1e-6;
  };
  const isFree = (end: "lo" | "hi"): boolean => {
    const neighbours = neighboursAt(end);
    return neighbours.length > 0 && neighbours.every((face) => fallsAway(face, end));
  };
  return {
    frame: frameOnAxis(point, axis),
    radius,
    internal: !convex,
    span: { ...extent, loFree: isFree("lo"), hiFree: isFree("hi") },
    flatEnds: (["lo", "hi"] as const).filter((end) => neighboursAt(end).some(isFlat)),
  };
}
