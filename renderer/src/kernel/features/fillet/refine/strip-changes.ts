import type { TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";

import type { ReplacedEdges } from "./replace-edges.ts";
import type { StripSurface } from "./strip-surface.ts";

/** A border that a corner gets, with the number of the face beyond it. */
export interface CornerBorder {
  readonly corner: number;
  readonly edge: TopoDS_Edge;
  readonly beyond: number;
}

/** What new surfaces or new ends of the strips mean for the faces of the rounded body. */
export interface StripChanges {
  /** The new faces of strips, by the numbers of the old ones. */
  readonly faces: ReadonlyMap<number, TopoDS_Face>;
  /** The surfaces of those among them that have left their old ones. */
  readonly surfaces: ReadonlyMap<number, StripSurface>;
  /** For all other faces; a border that is gone has nothing in its place. */
  readonly replaced: ReplacedEdges;
  readonly cornerBorders: readonly CornerBorder[];
}

export const NO_CHANGES: StripChanges = {
  faces: new Map(),
  surfaces: new Map(),
  replaced: new Map(),
  cornerBorders: [],
};
