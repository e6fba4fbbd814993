import { vecCross, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { FaceRef, FaceSignature } from "#foundation/model/references/face-and-edge-refs.ts";
import { drawingFrame, hasTurnedAway } from "#foundation/model/references/face-frame.ts";
import { isSameReach, wayOfSpan, type FaceReach } from "#foundation/model/references/face-reach.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import { locationOf } from "#kernel/library/transformation.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { facesWithKey } from "./faces-by-key.ts";
import { flushNames } from "./flush-face.ts";
import { signatureOnBody } from "./signature-on-body.ts";

/** One less the cosine of the angle from which on a reference to the face records its new side. */
const LEANING = 1e-7;

interface DrawnFace {
  readonly body: BodyRecord;
  readonly ref: FaceRef;
  /** As the step has it; another one if it has parted from the face that was drawn on. */
  readonly recorded: FaceRef;
  /** The numbers of the face, or of all its pieces. */
  readonly pieces: readonly number[];
  readonly normal: Vec3;
  readonly centroid: Vec3;
}

/**
 * The plane of what a step has drawn on a face. It goes along with the whole body, and with a face that moves within its
 * plane, as the sides of a lid do when the box below gets taller. On a face that leans otherwise now, it keeps its way
 * from the line where both planes meet, so that it comes back with the face.
 */
export function drawingOnFace(
  { oc, topologyOf, noteMoved }: Pick<KernelContext, "oc" | "topologyOf" | "noteMoved">,
  { body, ref, recorded, pieces, normal, centroid }: DrawnFace,
): PlaneFrame {
  const signature = signatureOnBody(ref.signature, body);
  const former = signature.normal ?? normal;
  // Another face stands in for one that will be back.
  if (signature.awaited !== undefined) return drawingFrame(signature, normal, centroid);

  const isSameFace = !hasTurnedAway(former, normal) && isWholeAsBefore(body, pieces, ref.key, signature);
  const hasLeant = !!signature.reach && isSameFace && vecDot(former, normal) < 1 - LEANING;
  const drawn = hasLeant ? { ...signature, frame: drawingFrame(signature, former, signature.centroid) } : signature;
  const frame = drawingFrame(drawn, normal, centroid);
  const { faces } = topologyOf(body.shape);
  const outlines = pieces.flatMap((index) => (faces[index] ? [oc.BRepTools.OuterWire(faces[index])] : []));
  const reach = reachOf(oc, compoundOf(oc, outlines), frame);
  if (!hasLeant && drawn.reach && (isSameReach(drawn.reach, reach) || isLeftOfSeveral(body, pieces, ref.key))) {
    return frame;
  }
  const hasGoneWithBody = signature.frame !== ref.signature.frame;
  const before = drawn.reach && isSameFace && !hasGoneWithBody ? drawn.reach : reach;
  const [x, y] = [wayOfSpan(before.u, reach.u), wayOfSpan(before.v, reach.v)];
  if (x === 0 && y === 0 && !hasLeant) {
    noteMoved({ drawnOn: recorded, reach });
    return frame;
  }
  const { u, v } = frame;
  const origin = planePoint(frame, x, y);
  noteMoved({
    drawnOn: recorded,
    reach: reachOf(oc, compoundOf(oc, outlines), { origin, u, v }),
    frame: { origin, u, v },
  });
  return { ...frame, origin };
}

/** A face that has merged with another, or parted from it, reaches elsewhere without having moved. */
function isWholeAsBefore(
  { faces }: BodyRecord,
  pieces: readonly number[],
  name: string,
  { flush = [] }: FaceSignature,
): boolean {
  const face = faces[pieces[0] ?? -1];
  if (!face || !sameContent(flushNames(face, name), flush)) return false;
  return pieces.length > 1 || face.key === name || face.aliases.includes(name);
}

/** Of several faces, the one that is left may be divided again, and reaches as far as before then. */
function isLeftOfSeveral({ faces }: BodyRecord, pieces: readonly number[], name: string): boolean {
  const key = faces[pieces[0] ?? -1]?.key;
  return key !== name && key === stripDuplicateSuffix(name) && facesWithKey(faces, name).length === 1;
}

/** Exact: what is drawn on the border of a face has to lie there also when it has gone along. */
function reachOf(oc: Oc, outline: TopoDS_Shape, { origin, u, v }: Omit<PlaneFrame, "normal">): FaceReach {
  const w = vecCross(u, v);
  const onPlane = { m: [...u, ...v, ...w], t: [-vecDot(u, origin), -vecDot(v, origin), -vecDot(w, origin)] } as const;
  const box = new oc.Bnd_Box();
  oc.BRepBndLib.AddOptimal(outline.Moved(locationOf(oc, onPlane), false), box, false, false);
  box.SetGap(0);
  return { u: [box.GetXMin(), box.GetXMax()], v: [box.GetYMin(), box.GetYMax()] };
}
