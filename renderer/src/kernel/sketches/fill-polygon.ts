import { bezierPoint } from "#foundation/curves/bezier.ts";
import { sampleCurve } from "#foundation/curves/curve-measures.ts";
import type { BezierSegment, Curve2D } from "#foundation/curves/curve.ts";
import { length2, type Vec2 } from "#foundation/math/vec2.ts";
import { regionPolygon } from "#foundation/profiles/loop-polygon.ts";
import type { ProfileLoop } from "#foundation/profiles/sketch-profile.ts";

/** How far the corners of a fill may leave its outline, in millimetres. */
const DEFLECTION = 0.02;
/** How sketch curves are drawn: the largest angle between two points, and the points of a Bezier piece. */
const ARC_STEP = Math.PI / 48;
const BEZIER_STEPS = 16;

/** The loop as the polygon that it is filled with: the drawn one, and a finer one where large curves need it. */
export function fillPolygon(loop: ProfileLoop): readonly Vec2[] {
  const curves = loop.pieces.map(({ curve }) => ({ curve, refinement: refinementOf(curve) }));
  if (curves.every(({ refinement }) => refinement === 1)) return regionPolygon(loop);
  return curves.flatMap(({ curve, refinement }) => samplePoints(curve, refinement).slice(0, -1));
}

/** How many times finer than drawn the curve has to be sampled. */
function refinementOf(curve: Curve2D): number {
  if (curve.kind === "line") return 1;
  const deviation =
    curve.kind === "bezier"
      ? Math.max(...curve.segs.map((piece) => (0.75 * bendOf(piece)) / BEZIER_STEPS ** 2))
      : ((curve.kind === "arc" ? curve.r : Math.max(curve.rx, curve.ry)) * ARC_STEP ** 2) / 8;
  return Math.max(1, Math.ceil(Math.sqrt(deviation / DEFLECTION)));
}

/** The largest second difference of the control points, which bounds how far the piece leaves a chord. */
const bendOf = (piece: BezierSegment): number =>
  Math.max(
    0,
    ...piece.slice(2).map((c, i) => {
      const [a, b] = [piece[i] ?? c, piece[i + 1] ?? c];
      return length2([a[0] - 2 * b[0] + c[0], a[1] - 2 * b[1] + c[1]]);
    }),
  );

function samplePoints(curve: Curve2D, refinement: number): readonly Vec2[] {
  if (curve.kind !== "bezier") return sampleCurve(curve, ARC_STEP / refinement);
  const start = curve.segs[0]?.[0];
  const inner = curve.segs.flatMap((piece) => {
    const steps = piece.length === 2 ? 1 : BEZIER_STEPS * refinement;
    return Array.from({ length: steps }, (_, k) => bezierPoint(piece, (k + 1) / steps));
  });
  return start ? [start, ...inner] : inner;
}
