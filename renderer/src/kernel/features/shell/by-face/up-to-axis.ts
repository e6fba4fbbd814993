import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** What of the outline lies on the side of the axis where `outwards` points to, so that it can be turned about that. */
export function upToAxis(outline: readonly Vec3[], onAxis: Vec3, outwards: Vec3): readonly Vec3[] {
  const distanceOf = (corner: Vec3) => vecDot(vecSub(corner, onAxis), outwards);
  return outline.flatMap((corner, index) => {
    const next = outline[(index + 1) % outline.length] ?? corner;
    const [here, there] = [distanceOf(corner), distanceOf(next)];
    const kept = here >= 0 ? [corner] : [];
    if (here * there >= 0) return kept;
    return [...kept, vecAdd(corner, vecScale(vecSub(next, corner), here / (here - there)))];
  });
}
