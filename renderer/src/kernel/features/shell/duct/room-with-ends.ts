/*
 * Builds the solid that is cut out of a body when a duct and its straight ends are hollowed in one
 * go. It first settles at which levels along the normal of an end the two kinds of wall meet, then
 * moves the duct's sides inwards by the thickness and describes both as outlines with a piece for
 * each side. Walls are lofted through these outlines, carried on straight to the end of the body
 * and closed there by a flat cap. Keys follow the faces by index until after the sewing, so the
 * pieces have to stay in the order of the sides.
 */
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { chainEdges } from "#kernel/library/geometry/chain-edges.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { copyOf, edgesOf, facesOf, straightEdge } from "#kernel/library/shapes.ts";
import { connectEdges, wireOf } from "#kernel/library/wires.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { polygonFace, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";

import { blendedSection } from "../../loft/sections.ts";
import type { Hollowing } from "../read-shell.ts";
import type { WallOptions } from "../shell-job.ts";
import { wallKey, wallOrOpeningKey } from "../wall-key.ts";

import type { Duct, SidePlace } from "./duct.ts";
import { moveSides, sectionAt } from "./outlines.ts";
import {
  meetingLevels,
  mixedOutline,
  straightOutline,
  waysAlong,
  type StraightEnd,
  type StraightSide,
} from "./straight-end.ts";

const NOT_CLOSED = "Shell failed: the walls of the straight ends don't meet those between them";
/** In millimetres. */
const SEWING_TOLERANCE = 1e-4;
const MAX_DEGREE = 5;

type Outline = readonly (readonly Vec3[])[];

interface KeyedFace {
  readonly face: TopoDS_Shape;
  readonly key: string;
}

/**
 * A positive level lies outside the duct, a negative one inside it.
 */
const moveEnd = (end: SidePlace, level: number): SidePlace => ({
  normal: end.normal,
  point: vecAdd(end.point, vecScale(end.normal, level)),
});

/** The room in a duct and in the straight parts that its ends go on into; null where their walls don't meet well. */
export function roomWithEnds(
  context: KernelContext,
  { sides, ends }: Duct,
  part: Hollowing,
  beyond: readonly [StraightEnd | null, StraightEnd | null],
  options: WallOptions,
): NamedShape | null {
  const { oc } = context;
  const { featureId, thickness } = options;
  // Without a straight end there is one level: 0 at an open face, so that the room reaches it, and
  // minus the thickness at a closed one, so that a lid of that thickness stays.
  const levelsOf = (which: 0 | 1) => {
    const [end, straight] = [ends[which], beyond[which]];
    if (straight) return meetingLevels(straight, sides, which, end, thickness);
    return [part.openFaces.has(end.face) ? 0 : -thickness];
  };
  const levels = [levelsOf(0), levelsOf(1)] as const;
  if (!levels[0] || !levels[1]) return null;
  const ductEnds = [moveEnd(ends[0], levels[0][0] ?? 0), moveEnd(ends[1], levels[1][0] ?? 0)] as const;
  const moved = moveSides(sides, { distance: -thickness, ends: ductEnds });
  // A side that vanished while moving would shift the pieces after it, and walls would then take
  // the keys of other sides.
  if (!moved || moved.sides.length < sides.length) return null;

  /** From where the duct's wall stops to where that of the straight end begins. */
  const outlinesOf = (which: 0 | 1): readonly Outline[] => {
    // The index -which picks the first section for end 0 and the last one for end 1.
    const [straight, ring, stops] = [beyond[which], moved.sections.at(-which) ?? [], levels[which] ?? []];
    if (!straight) return [];
    const { normal } = ends[which];
    return stops.map((level, index) => {
      // With several levels the first outline is the duct's own moved border and the last that of
      // the straight end. With a single level the two fall together, and the outline of the
      // straight end is taken at once.
      if (index === 0 && stops.length > 1) return ring;
      // The ring already lies at the first level, so it is shifted by the difference only: for
      // levels 1 and 3, the second outline starts from the ring moved by 2.
      const above = vecScale(normal, level - (stops[0] ?? 0));
      const shifted = ring.map((points) => points.map((place) => vecAdd(place, above)));
      const inEnd = straightOutline(straight, sides, which, shifted, vecScale(normal, level), thickness);
      if (index === stops.length - 1) return inEnd;
      const planes =
        which === 0
          ? ([moveEnd(ends[0], level), ductEnds[1]] as const)
          : ([ductEnds[0], moveEnd(ends[1], level)] as const);
      // Between the first and last level both walls count, so the duct is cut again with just this
      // end's plane moved, using as many points for a piece as the ring has.
      const inDuct = sectionAt(sides, { distance: -thickness, ends: planes }, which, ring[0]?.length ?? 0);
      const whole = (inDuct ?? []).flatMap((points) => (points ? [points] : []));
      return whole.length < sides.length ? inEnd : mixedOutline(straight, sides, which, ends[which], [whole, inEnd]);
    });
  };
  const outlines = [outlinesOf(0), outlinesOf(1)] as const;
  const sections = moved.sections.map((pieces, index) => {
    const which = index === 0 ? 0 : index === moved.sections.length - 1 ? 1 : null;
    // The duct's walls have to end on the very outline at which the next strip starts, or the
    // sewing would find a gap. Ends without a straight part have no outlines and keep the moved
    // section.
    return (which !== null && outlines[which][0]) || pieces;
  });
  const wallsThrough = (through: readonly Outline[]): readonly KeyedFace[] =>
    facesThrough(context, through).map((face, index) => ({
      face,
      key: wallKey(featureId, part.solid.faces[sides[index]?.face ?? -1]?.key ?? ""),
    }));
  const faces = [...wallsThrough(sections)];
  for (const which of [0, 1] as const) {
    const straight = beyond[which];
    const place = moveEnd(ends[which], levels[which]?.at(-1) ?? 0);
    if (!straight) {
      const end = ends[which].face;
      const key = part.solid.faces[end]?.key ?? "";
      faces.push({ face: capOn(oc, faces, place), key: wallOrOpeningKey(featureId, key, part.openFaces.has(end)) });
      continue;
    }
    // The slice drops the first outline, so the index points at the one before next: three
    // outlines give the strips 0 to 1 and 1 to 2.
    for (const [index, next] of outlines[which].slice(1).entries()) {
      faces.push(...wallsThrough([outlines[which][index] ?? [], next]));
    }
    faces.push(...facesToMouth(oc, straight, outlines[which].at(-1) ?? [], place, options));
  }
  const sewn = sewShell(
    oc,
    faces.map(({ face }) => face),
    SEWING_TOLERANCE,
    NOT_CLOSED,
  );
  const shape = closeSolid(oc, [sewn.shape], NOT_CLOSED);
  if (!context.isSolidValid(shape)) return null;
  // The sewn shape may list its faces in another order, so the origins lead from a position there
  // back to the face that was put in, and to its key.
  return keyNewShapeBy(context, shape, (_, position) => faces[sewn.origins[position] ?? -1]?.key ?? `${featureId}:new`);
}

/** The straight walls from the outline at the place to the end of the body, and what closes them there. */
function facesToMouth(
  oc: Oc,
  { sides, mouth }: StraightEnd,
  outline: Outline,
  place: SidePlace,
  { featureId, thickness }: WallOptions,
): readonly KeyedFace[] {
  // A closed mouth keeps a lid, so the walls stop one thickness short of it.
  const point = mouth.isOpen ? mouth.point : vecAdd(mouth.point, vecScale(mouth.normal, -thickness));
  // Only the part along the normal counts, as the two points may lie sideways of each other: an
  // offset of (3, 0, 20) with the normal (0, 0, 1) gives a way of (0, 0, 20).
  const way = vecScale(place.normal, vecDot(vecSub(point, place.point), place.normal));
  const walls = outline.flatMap((points, index) => {
    const side = sides[index];
    return side ? [{ face: straightWall(oc, side, points, way), key: wallKey(featureId, side.face.key) }] : [];
  });
  const cap = capOn(oc, walls, { point, normal: place.normal });
  return [...walls, { face: cap, key: wallOrOpeningKey(featureId, mouth.key, mouth.isOpen) }];
}

/** One for each piece of the outlines. */
function facesThrough(context: KernelContext, outlines: readonly Outline[]): readonly TopoDS_Shape[] {
  const sections = outlines.map((pieces) => blendedSection(context, pieces));
  // Two sections are joined by ruled faces, more of them by smooth ones. The maker returns open
  // walls, not a solid, since the caps come later.
  const maker = new context.oc.BRepOffsetAPI_ThruSections(false, sections.length === 2, 1e-6);
  for (const { wire } of sections) maker.AddWire(wire);
  // Keeps the library from rearranging the wires, so their edges must already match in number and
  // order. The faces can then be looked up by the edges of the first section.
  maker.CheckCompatibility(false);
  maker.SetMaxDegree(MAX_DEGREE);
  maker.Build();
  if (!maker.IsDone()) throw new FeatureError(NOT_CLOSED);
  return (sections[0]?.edges ?? []).map((edge) => maker.GeneratedFace(edge));
}

function straightWall(oc: Oc, side: StraightSide, points: readonly Vec3[], way: Vec3): TopoDS_Shape {
  const [from = [0, 0, 0], to = from] = [points[0], points.at(-1)];
  const { surface } = side;
  if (surface.type === "plane") return polygonFace(oc, [from, to, vecAdd(to, way), vecAdd(from, way)]);
  const { axis, point } = surface;
  // The angle to the last point carries the direction of the turn in its sign. As the turn below
  // gets a positive angle, the axis is reversed instead: -1.2 becomes 1.2 about the opposite axis.
  const angle = waysAlong(side, points).at(-1) ?? 0;
  const turn = vecScale(axis, Math.sign(angle));
  return (
    facesOf(oc, turnOf(oc, straightEdge(oc, from, vecAdd(from, way)), point, turn, Math.abs(angle)))[0] ??
    new oc.TopoDS_Face()
  );
}

/** Closes the faces on a plane that their borders lie on. */
function capOn(oc: Oc, faces: readonly KeyedFace[], { point, normal }: SidePlace): TopoDS_Face {
  // An edge belongs to the border if five places along it lie within 1e-5 of the plane. Edges that
  // run away from the plane drop out, as do those at the other end, so all the faces made so far
  // can be passed in.
  const borders = faces
    .flatMap(({ face }) => edgesOf(oc, face))
    .filter((edge) =>
      sampleEdges(oc, [edge], 5).every((place) => Math.abs(vecDot(vecSub(place, point), normal)) < 1e-5),
    )
    .map((edge) => oc.TopoDS.Edge(copyOf(oc, edge)));
  const edges = chainEdges(oc, borders, NOT_CLOSED);
  connectEdges(oc, edges, true);
  const plane = new oc.gp_Pln(new oc.gp_Pnt(...point), new oc.gp_Dir(...normal));
  return new oc.BRepBuilderAPI_MakeFace(plane, wireOf(oc, edges, true), true).Face();
}
