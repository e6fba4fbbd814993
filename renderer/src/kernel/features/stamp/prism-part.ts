/*
 * Supplies the faces that one stretch of a prism adds to the body. A stretch over the full height
 * takes the tool's own faces; for a shorter one the bottom face is moved to the start and swept to
 * the end. Each wall keeps the number of the tool's wall it comes from, from which the history is
 * later answered.
 */
import { vecScale } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { drainList, facesOf } from "#kernel/library/shapes.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import type { FlatFrame } from "./flat-frame.ts";
import type { Stretch } from "./stretches.ts";

/** The faces of a part of a prism; they look outwards. */
export interface PrismPart {
  readonly bottom: TopoDS_Shape;
  readonly top: TopoDS_Shape;
  readonly walls: readonly { readonly source: number; readonly face: TopoDS_Shape }[];
}

/** The prism's own faces if it is used whole, and else those of a shorter one. */
export function prismPart(oc: Oc, tool: TopologyIndex, { axis }: FlatFrame, { prism, from, to }: Stretch): PrismPart {
  const { bottom, top, walls } = prism;
  const own = (face: number): TopoDS_Shape => {
    const shape = tool.faces[face];
    if (!shape) throw new Error(`The tool has no face ${face}`);
    return shape;
  };
  // An exact comparison: the slightest difference in height leads to a new sweep.
  if (from.height === bottom.height && to.height === top.height) {
    return {
      bottom: own(bottom.face),
      top: own(top.face),
      walls: walls.map((source) => ({ source, face: own(source) })),
    };
  }

  const shift = new oc.gp_Trsf();
  // For a prism from -5 to 15 and a stretch from 0 to 10, the bottom moves by 5 and the sweep is
  // 10 long.
  shift.SetTranslation(new oc.gp_Vec(...vecScale(axis, from.height - bottom.height)));
  const place = new oc.TopLoc_Location(shift);
  const sweep = new oc.gp_Vec(...vecScale(axis, to.height - from.height));
  const maker = new oc.BRepPrimAPI_MakePrism(own(bottom.face).Moved(place, false), sweep, false, true);
  const faces = facesOf(oc, maker.Shape());
  // `IsSame` ignores orientation, so this swaps a face reported by the maker for the same face as
  // it is oriented in the finished solid.
  const outward = (face: TopoDS_Shape): TopoDS_Shape => faces.find((candidate) => candidate.IsSame(face)) ?? face;
  const wallAlong = (source: number): TopoDS_Shape[] =>
    (tool.faceEdges[source] ?? [])
      .filter((edge) => tool.edgeFaces[edge]?.includes(bottom.face))
      .flatMap((edge) => {
        // The edge needs the same move as the bottom face, or the maker would not know it as part
        // of what it swept.
        const shape = tool.edges[edge];
        return shape ? drainList(maker.Generated(shape.Moved(place, false))) : [];
      });
  return {
    bottom: outward(maker.FirstShape()),
    top: outward(maker.LastShape()),
    walls: walls.flatMap((source) => wallAlong(source).map((face) => ({ source, face: outward(face) }))),
  };
}
