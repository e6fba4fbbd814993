import { vecMix, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";

export interface Corner {
  readonly position: Vec3;
  readonly normal: Vec3;
}

/** What of the polygon isn't above a plane; `heights` are those of its corners. */
export function clipPolygonToPlane(polygon: readonly Corner[], heights: readonly number[]): readonly Corner[] {
  return polygon.flatMap((corner, index) => {
    const nextIndex = (index + 1) % polygon.length;
    const next = polygon[nextIndex] ?? corner;
    const [here, there] = [heights[index] ?? 0, heights[nextIndex] ?? 0];
    const isKept = here <= 0;
    if (isKept === there <= 0) return isKept ? [corner] : [];
    // Always from the kept end, so that triangles that share an edge are cut at the very same point.
    return isKept ? [corner, crossing(corner, next, here, there)] : [crossing(next, corner, there, here)];
  });
}

function crossing(kept: Corner, lost: Corner, below: number, above: number): Corner {
  const share = below / (below - above);
  return {
    position: vecMix(kept.position, lost.position, share),
    normal: vecNormalize(vecMix(kept.normal, lost.normal, share)),
  };
}
