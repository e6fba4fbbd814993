import { vecAdd, vecDot, vecNegate, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { FaceSignature } from "./face-and-edge-refs.ts";
import { frameFromNormal, type PlaneFrame } from "./plane-frame.ts";
import type { PlaneRef } from "./plane-refs.ts";

type Drawn = Pick<FaceSignature, "normal" | "axes">;

/** A face that has turned further looks another way now, and gets the axes of its new side. */
const MOST_TILT = Math.PI / 4;

export const hasTurnedAway = (from: Vec3, to: Vec3): boolean => vecDot(from, to) < Math.cos(MOST_TILT);

/**
 * The plane of a face with the axes for what was drawn on it. The plane's own axes leap by a quarter or a half turn when
 * a straight wall begins to lean, which would throw sketches and holes off it: each is kept or exchanged so that they
 * run on from those of the recorded face.
 */
export function faceFrame({ normal: former, axes }: Drawn, normal: Vec3, point: Vec3): PlaneFrame {
  const own = frameFromNormal(normal, point);
  const from = former && vecNormalize(former);
  if (!from || hasTurnedAway(from, own.normal)) return own;
  const recorded = axes ?? frameFromNormal(from, point);
  const [u, v] = [tilted(recorded.u, from, own.normal), tilted(recorded.v, from, own.normal)];
  const isExchanged = Math.abs(vecDot(u, own.u)) < Math.abs(vecDot(u, own.v));
  const [first, second] = isExchanged ? [own.v, own.u] : [own.u, own.v];
  return { ...own, u: pointing(first, u), v: pointing(second, v) };
}

/** The plane of a face with the axes and the origin of what was drawn on it, which goes along with the whole body. */
export function drawingFrame(signature: Drawn & Pick<FaceSignature, "frame">, normal: Vec3, point: Vec3): PlaneFrame {
  const { frame, normal: former } = signature;
  const own = faceFrame(signature, normal, point);
  const from = former && vecNormalize(former);
  if (!frame || !from || hasTurnedAway(from, own.normal)) return own;
  return {
    origin: swungOnto(frame.origin, from, own.normal, point),
    u: tilted(frame.u, from, own.normal),
    v: tilted(frame.v, from, own.normal),
    normal: own.normal,
  };
}

/** About the line where both planes meet, so that a plane that swings back takes the point to where it was. */
function swungOnto(origin: Vec3, from: Vec3, to: Vec3, point: Vec3): Vec3 {
  const way = vecDot(vecSub(point, origin), to) / (1 + vecDot(from, to));
  return vecAdd(origin, vecScale(vecAdd(from, to), way));
}

/** For what stands on a plane, given where that is now. */
export const frameOnPlane = (ref: PlaneRef, normal: Vec3, point: Vec3): PlaneFrame =>
  ref.kind === "face" ? faceFrame(ref.face.signature, normal, point) : frameFromNormal(normal, point);

/** What a reference to the face has to record, so that it finds the same axes again. */
export function recordedAxes(drawn: Drawn, normal: Vec3 | null, point: Vec3): Pick<FaceSignature, "axes"> {
  if (!normal) return {};
  const { u, v } = faceFrame(drawn, normal, point);
  const own = frameFromNormal(normal, point);
  return vecDot(u, own.u) > 0.5 && vecDot(v, own.v) > 0.5 ? {} : { axes: { u, v } };
}

const pointing = (axis: Vec3, towards: Vec3): Vec3 => (vecDot(axis, towards) < 0 ? vecNegate(axis) : axis);

/** Turned along with one unit vector to another, the shortest way. */
function tilted(axis: Vec3, from: Vec3, to: Vec3): Vec3 {
  const middle = vecAdd(from, to);
  const less = vecScale(middle, vecDot(axis, middle) / (1 + vecDot(from, to)));
  return vecAdd(vecSub(axis, less), vecScale(to, 2 * vecDot(axis, from)));
}
