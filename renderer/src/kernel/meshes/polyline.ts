/** The straight pieces of an edge in order: pairs of points, six numbers each. None at the tip of a cone. */
export type Polyline = Float32Array;

export const isSamePolyline = (a: Polyline, b: Polyline | undefined): boolean =>
  a === b || (a.length === b?.length && a.every((value, index) => value === b[index]));
