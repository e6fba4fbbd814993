import { transformPoint4 } from "#foundation/basics/math/matrix4.ts";
import { add2, cross2, dist2, length2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";

/** The plane of a sketch as the camera shows it. Places are in pixels of the view. */
export interface PlaneView {
  readonly width: number;
  readonly height: number;
  /** Each times (u, v, 1): the place is the first two divided by the third. */
  readonly rows: readonly [x: Vec3, y: Vec3, w: Vec3];
  /** Null behind the eye. */
  readonly toScreen: (position: Vec2) => Vec2 | null;
  /** Null where the plane is seen from its edge, or not at all. */
  readonly toPlane: (place: Vec2) => Vec2 | null;
}

/** Below this the plane's axes run along one line on the screen, within the precision of the camera's matrix. */
const EDGE_ON = 1e-5;
/** The axes are measured over this length, which keeps them clear of rounding. */
const AXIS_MM = 1000;

export function planeView(pose: CameraPose, width: number, height: number, frame: PlaneFrame): PlaneView {
  const matrix = viewProjection(pose, Math.max(1, width) / Math.max(1, height));
  const seen = (u: number, v: number): Vec3 => {
    const { x, y, w } = transformPoint4(matrix, planePoint(frame, u, v));
    return [((x + w) * width) / 2, ((w - y) * height) / 2, w];
  };
  const origin = seen(0, 0);
  const [alongU, alongV] = [vecSub(seen(AXIS_MM, 0), origin), vecSub(seen(0, AXIS_MM), origin)];
  const row = (index: 0 | 1 | 2): Vec3 => [alongU[index] / AXIS_MM, alongV[index] / AXIS_MM, origin[index]];
  const [x, y, w] = [row(0), row(1), row(2)];
  // Written out: each frame of a moving camera asks for all points of a drawing.
  const toScreen = (position: Vec2): Vec2 | null => {
    const u = position[0];
    const v = position[1];
    const depth = w[0] * u + w[1] * v + w[2];
    if (depth <= 1e-6 || width * height === 0) return null;
    return [(x[0] * u + x[1] * v + x[2]) / depth, (y[0] * u + y[1] * v + y[2]) / depth];
  };
  const toPlane = ([px, py]: Vec2): Vec2 | null => {
    const column = (index: 0 | 1 | 2): Vec2 => [x[index] - px * w[index], y[index] - py * w[index]];
    const [u, v, rest] = [column(0), column(1), column(2)];
    const determinant = cross2(u, v);
    if (Math.abs(determinant) <= EDGE_ON * Math.max(length2(u), length2(v)) ** 2) return null;
    const position: Vec2 = [cross2(v, rest) / determinant, cross2(rest, u) / determinant];
    return toScreen(position) && position;
  };
  return { width, height, rows: [x, y, w], toScreen, toPlane };
}

/** Along the axis that looks longer there; 1 where nothing is seen. */
export function mmPerPixel({ toScreen }: PlaneView, position: Vec2 = [0, 0]): number {
  const [at, u, v] = [toScreen(position), toScreen(add2(position, [1, 0])), toScreen(add2(position, [0, 1]))];
  const pixels = at && u && v ? Math.max(dist2(at, u), dist2(at, v)) : 0;
  return pixels > 1e-9 ? 1 / pixels : 1;
}

/** Null unless all of them are seen. */
export function allToScreen({ toScreen }: Pick<PlaneView, "toScreen">, positions: readonly Vec2[]): Vec2[] | null {
  const places = positions.map(toScreen);
  return places.every((place) => place !== null) ? places : null;
}
