import { vecScale } from "#foundation/basics/math/vec3.ts";
import { curvePoint, FULL_TURN, type ArcCurve, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { framePoint, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import type { ProfileLoop } from "#foundation/model/profiles/sketch-profile.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { buildProfileFace } from "#kernel/sketches/profile-face.ts";

/** Counter-clockwise about the frame's axis, from one angle to the other. */
export const arcAboutAxis = (r: number, from: number, to: number): ArcCurve => ({
  kind: "arc",
  c: [0, 0],
  r,
  a0: from,
  sweep: to - from,
});

/** The solid over a counter-clockwise outline in (u, v), between two heights. A bore made here costs no boolean. */
export function outlinePrism(
  oc: Oc,
  frame: MakerFrame,
  outline: readonly Curve2D[],
  from: number,
  to: number,
  boreRadius = 0,
): TopoDS_Shape {
  const plane = { origin: framePoint(frame, 0, 0, from), u: frame.u, v: frame.v, normal: frame.n };
  const holes = boreRadius > 0 ? [loopOf([arcAboutAxis(boreRadius, 0, FULL_TURN)])] : [];
  const { face } = buildProfileFace(oc, plane, { outer: loopOf(outline), holes });
  return prismOf(oc, face, vecScale(frame.n, to - from));
}

/** Of the area only the sign is read. */
const loopOf = (curves: readonly Curve2D[]): ProfileLoop => ({
  area: 1,
  pieces: curves.map((curve, index) => {
    const next = curves[(index + 1) % curves.length] ?? curve;
    return {
      entityId: String(index),
      curve,
      ...(next !== curve && { start: curvePoint(curve, 0), end: curvePoint(next, 0) }),
    };
  }),
});
