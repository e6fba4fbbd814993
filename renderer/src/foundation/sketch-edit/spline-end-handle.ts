import type { SplineEntity } from "#foundation/model/sketch/sketch.ts";

/** The point that sets the spline's direction at one of its ends; none elsewhere or where no handle is stored. */
export function splineEndHandle({ mode, points, handles }: SplineEntity, pointId: string): string | undefined {
  if (points.length < 2) return undefined;
  if (pointId === points[0]) return mode === "control" ? points[1] : (handles?.[0] ?? undefined);
  if (pointId === points.at(-1)) return mode === "control" ? points.at(-2) : (handles?.[1] ?? undefined);
  return undefined;
}
