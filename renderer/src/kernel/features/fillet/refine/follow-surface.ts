import type { Geom_Surface } from "replicad-opencascadejs";

import {
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { nearestParameters } from "#kernel/library/geometry/face-normals.ts";
import type { Oc } from "#kernel/library/oc.ts";

const MOST_STEPS = 10;
const ARRIVED = 1e-10;

export interface SurfacePlace {
  readonly point: Vec3;
  readonly normal: Vec3;
}

/**
 * Answers the place of the surface that is nearest to a point, for points that lie close to one another: each search
 * begins where the last one ended, since the library's own search of a free-form surface begins everywhere at once.
 */
export function followSurface(oc: Oc, surface: Geom_Surface): (point: Vec3) => SurfacePlace | null {
  let last: readonly [u: number, v: number] | null = null;
  return (point) => {
    last ??= nearestParameters(oc, surface, point);
    if (!last) return null;
    let [u, v] = last;
    for (let step = 0; step < MOST_STEPS; step++) {
      const [at, byU, byV] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
      surface.D1(u, v, at, byU, byV);
      const [place, alongU, alongV] = [toVec3(at), toVec3(byU), toVec3(byV)];
      const offset = vecSub(point, place);
      const [uu, uv, vv] = [vecDot(alongU, alongU), vecDot(alongU, alongV), vecDot(alongV, alongV)];
      const [du, dv] = [vecDot(offset, alongU), vecDot(offset, alongV)];
      const determinant = uu * vv - uv * uv;
      if (determinant <= 0) return null;
      const [stepU, stepV] = [(du * vv - dv * uv) / determinant, (dv * uu - du * uv) / determinant];
      if (vecLength(vecAdd(vecScale(alongU, stepU), vecScale(alongV, stepV))) <= ARRIVED) {
        last = [u, v];
        return { point: place, normal: vecNormalize(vecCross(alongU, alongV)) };
      }
      u += stepU;
      v += stepV;
    }
    return null;
  };
}
