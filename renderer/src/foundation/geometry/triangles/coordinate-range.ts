/** How far points of three numbers each reach along an axis; no points stand at 0. */
export function coordinateRange(points: Float32Array | Float64Array, axis: number): readonly [number, number] {
  let low = points[axis] ?? 0;
  let high = low;
  for (let at = axis; at < points.length; at += 3) {
    low = Math.min(low, points[at] ?? 0);
    high = Math.max(high, points[at] ?? 0);
  }
  return [low, high];
}
