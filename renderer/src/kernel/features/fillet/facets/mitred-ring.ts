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
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { straightEdge } from "#kernel/library/shapes.ts";
import { polygonFace } from "#kernel/operations/solids/prisms-and-turns.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";

import type { FacetedLoop } from "./faceted-loops.ts";

/** In the plane square to a side: how far into the flat face, and how far above it. */
type SectionPoint = readonly [inwards: number, up: number];

/** What a blend takes off or fills in along an edge, seen from its end; the edge itself is at 0, 0. */
export interface BlendSection {
  readonly onCap: SectionPoint;
  readonly onSide: SectionPoint;
  /** Of a rounding; a bevel has none. */
  readonly arc?: { readonly centre: SectionPoint; readonly radius: number };
}

export function roundSection(angle: number, radius: number): BlendSection {
  const reach = radius / Math.tan(angle / 2);
  return { ...bevelSection(angle, reach, reach), arc: { centre: [reach, -radius], radius } };
}

export const bevelSection = (angle: number, onCap: number, onSide: number): BlendSection => ({
  onCap: [onCap, 0],
  onSide: [onSide * Math.cos(angle), -onSide * Math.sin(angle)],
});

/** How far beyond both faces the ring reaches, as a share of the section's width. */
const BEYOND = 0.25;
const SEWING_TOLERANCE = 1e-6;
const ARC_STEPS = 1000;
const FAILED = "The ring along the edges could not be built";

export interface MitredRing {
  readonly shape: TopoDS_Shape;
  /** For each face of the shape the side along which it is the new face; −1 for those that lie outside. */
  readonly sideOfFace: readonly number[];
  /** Of the part between the two faces at the edges. */
  readonly volume: number;
}

/** The solid that the section sweeps along the loop, mitred at its corners; null where it doesn't fit there. */
export function mitredRing(oc: Oc, loop: FacetedLoop, section: BlendSection): MitredRing | null {
  const { sides, mitres, up, angle } = loop;
  const { onCap, onSide, arc } = section;
  const beyond = BEYOND * Math.hypot(onCap[0] - onSide[0], onCap[1] - onSide[1]);
  const outside: SectionPoint = [-beyond * Math.cos(angle / 2), beyond * Math.sin(angle / 2)];
  const next = (index: number): number => (index + 1) % sides.length;
  const at = (index: number, [inwards, height]: SectionPoint): Vec3 =>
    [vecScale(mitres[index] ?? up, inwards), vecScale(up, height)].reduce(vecAdd, sides[index]?.start ?? up);
  const lengthAt = (index: number, point: SectionPoint): number =>
    vecDot(vecSub(at(next(index), point), at(index, point)), sides[index]?.along ?? up);
  if (
    sides.some((_, index) => [onCap, onSide, outside].some((point) => lengthAt(index, point) < SEWING_TOLERANCE * 10))
  ) {
    return null;
  }

  const strip = (index: number, from: SectionPoint, to: SectionPoint): TopoDS_Face =>
    polygonFace(oc, [at(index, from), at(next(index), from), at(next(index), to), at(index, to)]);
  const ends =
    arc &&
    sides.map((_, index) =>
      ellipticalArc(oc, loop, index, at(index, arc.centre), at(index, onCap), at(index, onSide), arc.radius),
    );
  const blendFace = (index: number): TopoDS_Face => {
    const [start, end] = [ends?.[index], ends?.[next(index)]];
    if (!arc || !start || !end) return strip(index, onSide, onCap);
    const wire = new oc.BRepBuilderAPI_MakeWire();
    wire.Add(straightEdge(oc, at(index, onCap), at(next(index), onCap)));
    wire.Add(end);
    wire.Add(straightEdge(oc, at(next(index), onSide), at(index, onSide)));
    wire.Add(start);
    const centre = at(index, arc.centre);
    const seam = vecNormalize(vecSub(centre, sides[index]?.start ?? up));
    const along = sides[index]?.along ?? up;
    const axes = new oc.gp_Ax3(new oc.gp_Pnt(...centre), new oc.gp_Dir(...along), new oc.gp_Dir(...seam));
    const face = new oc.BRepBuilderAPI_MakeFace(new oc.gp_Cylinder(axes, arc.radius), wire.Wire(), true).Face();
    const fix = new oc.ShapeFix_Face(face);
    fix.Perform(new oc.Message_ProgressRange());
    return fix.Face();
  };
  const faces = sides.flatMap((_, index) => [
    blendFace(index),
    strip(index, onCap, outside),
    strip(index, outside, onSide),
  ]);
  const { shape: shell, origins } = sewShell(oc, faces, SEWING_TOLERANCE, FAILED);
  const { area, moment } = measure(section);
  return {
    shape: closeSolid(oc, [shell], FAILED),
    sideOfFace: origins.map((origin) => (origin % 3 === 0 ? origin / 3 : -1)),
    volume: sides.reduce((sum, _, index) => {
      const length = lengthAt(index, [0, 0]);
      return sum + area * length + moment * (lengthAt(index, [1, 0]) - length);
    }, 0),
  };
}

/** Where the cylinders along two sides meet. */
function ellipticalArc(
  oc: Oc,
  { mitres, up }: FacetedLoop,
  corner: number,
  centre: Vec3,
  from: Vec3,
  to: Vec3,
  radius: number,
): TopoDS_Edge {
  const mitre = mitres[corner] ?? up;
  const axes = new oc.gp_Ax2(new oc.gp_Pnt(...centre), new oc.gp_Dir(...vecCross(mitre, up)), new oc.gp_Dir(...mitre));
  const ellipse = new oc.gp_Elips(axes, radius * Math.max(1, vecLength(mitre)), radius);
  return new oc.BRepBuilderAPI_MakeEdge(ellipse, new oc.gp_Pnt(...from), new oc.gp_Pnt(...to)).Edge();
}

/** The area between the two faces and the blend, and its moment about the edge. */
function measure({ onCap, onSide, arc }: BlendSection) {
  const border: SectionPoint[] = [[0, 0], onSide];
  if (arc) {
    const { centre, radius } = arc;
    const angleOf = ([x, y]: SectionPoint): number => Math.atan2(y - centre[1], x - centre[0]);
    const first = angleOf(onSide);
    const turn = (angleOf(onCap) - first - 2 * Math.PI) % (2 * Math.PI);
    for (let step = 1; step < ARC_STEPS; step++) {
      const angle = first + (turn * step) / ARC_STEPS;
      border.push([centre[0] + radius * Math.cos(angle), centre[1] + radius * Math.sin(angle)]);
    }
  }
  border.push(onCap);
  let [area, moment] = [0, 0];
  for (const [index, [x, y]] of border.entries()) {
    const [nextX, nextY] = border[(index + 1) % border.length] ?? [x, y];
    const cross = x * nextY - nextX * y;
    area += cross / 2;
    moment += (cross * (x + nextX)) / 6;
  }
  return { area, moment };
}
