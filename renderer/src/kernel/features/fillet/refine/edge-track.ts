import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";

import type { StripPosition, StripSurface } from "./strip-surface.ts";

/** How an edge of a strip's face runs over the strip, by the parameters of the edge's curve. */
export interface EdgeTrack {
  readonly first: number;
  readonly last: number;
  readonly at: (parameter: number) => StripPosition;
}

export function edgeTrack(oc: Oc, surface: StripSurface, face: TopoDS_Face, edge: TopoDS_Edge): EdgeTrack {
  const line = new oc.BRepAdaptor_Curve2d(edge, face);
  const at = (parameter: number): StripPosition => {
    const point = line.Value(parameter);
    return surface.locate(point.X(), point.Y());
  };
  return { first: line.FirstParameter(), last: line.LastParameter(), at };
}
