import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { boxSize } from "#foundation/geometry/box3.ts";
import { overlappingPairs } from "#foundation/model/profiles/finding/overlapping-pairs.ts";

import { DistinctShapes } from "./distinct-shapes.ts";
import { areApart, roughBoxOf } from "./geometry/boxes.ts";
import { isFlatFace } from "./geometry/face-geometry.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "./oc.ts";
import { explore, facesOf } from "./shapes.ts";

/** The library compares every outline of a face with every other: for thousands of holes that takes half a minute. */
const MOST_WIRES_AT_ONCE = 64;
const HOLES_IN_A_GROUP = 24;

/** What the library's own checker says of the whole shape. Faces that it has passed before need not be looked at again. */
export function isValidShape(
  oc: Oc,
  shape: TopoDS_Shape,
  isPassed: (face: TopoDS_Face) => boolean = () => false,
): boolean {
  const passes = (part: TopoDS_Shape): boolean => new oc.BRepCheck_Analyzer(part, true, false, false).IsValid();
  const faces = facesOf(oc, shape);
  const others = faces.filter((face) => !isPassed(face));
  // Alone each face takes longer than among its neighbours.
  const isQuickerInParts = 2 * others.length <= faces.length || faces.some((face) => isPerforated(oc, face));
  const isPassedInParts =
    isQuickerInParts &&
    (shape.ShapeType() === "TopAbs_FACE" || isOneSkin(oc, shape)) &&
    others.every((face) => (isPerforated(oc, face) ? partsOf(oc, face) : [face]).every(passes));
  return isPassedInParts || passes(shape) || passesByCavity(oc, shape, passes);
}

/**
 * Whether a solid passes with each of its cavities alone, if these keep apart. The library follows a single ray to see
 * that none lies within another, and is wrong where that meets the seam of a round one.
 */
function passesByCavity(oc: Oc, shape: TopoDS_Shape, passes: (part: TopoDS_Shape) => boolean): boolean {
  if (shape.ShapeType() !== "TopAbs_SOLID") return false;
  const shells = [...explore(oc, shape, "TopAbs_SHELL")].map((shell) => ({ shell, box: roughBoxOf(oc, shell) }));
  const [outer, ...cavities] = shells.toSorted((a, b) => vecDistance(...b.box) - vecDistance(...a.box));
  if (!outer || cavities.length < 2) return false;
  const keepApart = cavities.every(({ box }, index) =>
    cavities.slice(index + 1).every((other) => areApart(box, other.box)),
  );
  const builder = new oc.TopoDS_Builder();
  const withCavity = (cavity: TopoDS_Shape): TopoDS_Shape => {
    const solid = new oc.TopoDS_Solid();
    builder.MakeSolid(solid);
    for (const shell of [outer.shell, cavity]) builder.Add(solid, shell);
    return solid;
  };
  return keepApart && cavities.every(({ shell }) => passes(withCavity(shell)));
}

/** Whether the shape is a single solid whose faces hang together without a gap, and all look the same way. */
function isOneSkin(oc: Oc, shape: TopoDS_Shape): boolean {
  const shells = [...explore(oc, shape, "TopAbs_SHELL")];
  if (shape.ShapeType() !== "TopAbs_SOLID" || shells.length !== 1) return false;
  const edges = new DistinctShapes<TopoDS_Shape>(oc);
  /** Of each edge the faces beside it, first the one that runs along it and then the one that runs against it. */
  const sides: [along: number | null, against: number | null][] = [];
  const neighbours: number[][] = [];
  for (const [index, face] of [...explore(oc, shape, "TopAbs_FACE")].entries()) {
    neighbours.push([]);
    for (const edge of explore(oc, face, "TopAbs_EDGE")) {
      if (oc.BRep_Tool.Degenerated(oc.TopoDS.Edge(edge))) continue;
      const beside = (sides[edges.add(edge, () => edge)] ??= [null, null]);
      const side = edge.Orientation() === "TopAbs_FORWARD" ? 0 : 1;
      if (beside[side] !== null) return false;
      beside[side] = index;
    }
  }
  for (const [along, against] of sides) {
    if (along === null || against === null) return false;
    neighbours[along]?.push(against);
    neighbours[against]?.push(along);
  }
  const reached = new Set([0]);
  for (const face of reached) for (const next of neighbours[face] ?? []) reached.add(next);
  return reached.size === neighbours.length;
}

const isPerforated = (oc: Oc, face: TopoDS_Face): boolean =>
  face.NbChildren() > MOST_WIRES_AT_ONCE && isFlatFace(oc, face);

/**
 * The face again and again, each time with some of its holes and those that come near them. Where the boxes of two holes
 * are apart, so are the holes.
 */
function partsOf(oc: Oc, face: TopoDS_Face): readonly TopoDS_Shape[] {
  const outer = oc.BRepTools.OuterWire(face);
  const [x, y, z] = boxSize(roughBoxOf(oc, outer));
  const thinnest = Math.min(x, y, z);
  const [across, up] = thinnest === z ? ([0, 1] as const) : ([thinnest === y ? 0 : 1, 2] as const);
  const holes = [...explore(oc, face, "TopAbs_WIRE")]
    .filter((wire) => !wire.IsSame(outer))
    .map((wire) => {
      const [min, max] = roughBoxOf(oc, wire);
      return { wire, bounds: [min[across], min[up], max[across], max[up]] as const, near: new Set([wire]) };
    });
  for (const [hole, other] of overlappingPairs(holes, 0)) hole.near.add(other.wire);

  const builder = new oc.TopoDS_Builder();
  return Array.from({ length: Math.ceil(holes.length / HOLES_IN_A_GROUP) }, (_, group) => {
    const chosen = holes.slice(group * HOLES_IN_A_GROUP, (group + 1) * HOLES_IN_A_GROUP);
    const part = face.EmptyCopied();
    const added = new Set<TopoDS_Shape>([outer]);
    for (const { near } of chosen) for (const wire of near) added.add(wire);
    for (const wire of added) builder.Add(part, wire);
    return part;
  });
}
