import type { BRepAdaptor_Surface } from "replicad-opencascadejs";

import {
  vecAngle,
  vecCross,
  vecDistance,
  vecDot,
  vecMix,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { sampleEdges, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Face } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import type { Hollowing } from "../read-shell.ts";

/** A place on a side, and the direction out of the body there. */
export interface SidePlace {
  readonly point: Vec3;
  readonly normal: Vec3;
}

/** A face that runs from one end of a duct to the other. */
export interface DuctSide {
  /** Its position in the solid. */
  readonly face: number;
  /** At shares of the way round the duct and along it; a little beyond the side its surface goes on. */
  readonly at: (round: number, along: number) => SidePlace;
}

export interface DuctEnd extends SidePlace {
  readonly face: number;
}

/** A body with leaning sides between two flat ends, such as a loft from one outline to another. */
export interface Duct {
  readonly ends: readonly [DuctEnd, DuctEnd];
  /** Each begins where the one before stops, and the first where the last does. */
  readonly sides: readonly DuctSide[];
}

/** How far apart, in millimetres, borders in common may lie. */
const SAME_PLACE = 1e-4;
const PLACES_ALONG = [0, 0.5, 1];

/** Null for a body of any other shape, and when one of its sides is open. */
export function ductOf({ oc, topologyOf }: KernelContext, { solid, openFaces }: Hollowing): Duct | null {
  const topology = topologyOf(solid.shape);
  const [first = -1] = openFaces;
  const beside = adjacentFaceIndices(topology, first);
  const others = [...solid.faces.keys()].filter((index) => index !== first && !beside.includes(index));
  const [start, end, third] = [first, ...others].flatMap((face): DuctEnd[] => {
    const { normal, centroid: point } = solid.faces[face] ?? {};
    return normal && point ? [{ face, normal, point }] : [];
  });
  if (!start || !end || third || others.length > 1) return null;
  if ([...openFaces].some((face) => face !== start.face && face !== end.face)) return null;

  const sides = beside.flatMap((index): DuctSide[] => {
    const face = topology.faces[index];
    const isBetween = face && (topology.faceEdges[index]?.length ?? 0) <= 4;
    const at = isBetween && fromEndToEnd(placesOn(oc, face, start, end), start, end);
    return at ? [{ face: index, at }] : [];
  });
  return sides.length === beside.length ? ductAround([start, end], sides) : null;
}

/** Null where the sides don't go round the way between the ends, and for a prism. */
export function ductAround(ends: Duct["ends"], found: readonly DuctSide[]): Duct | null {
  const rest = [...found];
  if (!rest.some((side) => leans(side, ends[0].normal))) return null;
  const sides = rest.splice(0, 1);
  for (let last = sides[0]; last && rest.length > 0; last = sides.at(-1)) {
    const before = last;
    const next = rest.findIndex((side) => meets(before, side));
    if (next < 0) return null;
    sides.push(...rest.splice(next, 1));
  }
  return sides.some((side, index) => !meets(sides.at(index - 1) ?? side, side)) ? null : { ends, sides };
}

/** No side of a prism does, and the library hollows those well. */
const leans = ({ at }: DuctSide, axis: Vec3): boolean =>
  PLACES_ALONG.some((along) => PLACES_ALONG.some((round) => Math.abs(vecDot(at(round, along).normal, axis)) > 1e-6));

const meets = (side: DuctSide, next: DuctSide): boolean =>
  PLACES_ALONG.every((along) => vecDistance(side.at(1, along).point, next.at(0, along).point) < SAME_PLACE);

/** In radians. */
const NEARLY_SMOOTH = 0.1;

/**
 * Whether a free-form side passes smoothly into its neighbour, be it only at one end, as the corner of a rectangle that
 * is lofted to a circle. The library finds no border between the walls behind them.
 */
export const hasFadingCorner = ({ sides }: Duct, solid: Pick<Hollowing["solid"], "faces">): boolean =>
  sides.length > 1 &&
  sides.some((side, index) => {
    const previous = sides.at(index - 1) ?? side;
    return (
      [previous, side].some(({ face }) => solid.faces[face]?.surface === "other") &&
      PLACES_ALONG.some((along) => vecAngle(previous.at(1, along).normal, side.at(0, along).normal) < NEARLY_SMOOTH)
    );
  });

/** Whether one free-form side goes all round and on from end to end, as that of a vase. */
export const isFreelyRound = ({ sides, ends }: Duct, solid: Pick<Hollowing["solid"], "faces">): boolean =>
  sides.length === 1 &&
  sides.every(
    ({ face, at }) =>
      solid.faces[face]?.surface === "other" && WAYS_ROUND.every((round) => goesOn((along) => at(round, along), ends)),
  );

const WAYS_ROUND = [0, 0.25, 0.5, 0.75];
const STEPS_ALONG = 16;

const depthUnder = (plane: SidePlace, point: Vec3): number => vecDot(vecSub(plane.point, point), plane.normal);

/** Whether planes that turn from one end to the other meet the way just once, unlike that of a pipe which turns back. */
function goesOn(placeAt: (along: number) => SidePlace, [start, end]: Duct["ends"]): boolean {
  const shares = Array.from({ length: STEPS_ALONG + 1 }, (_, step) => {
    const { point } = placeAt(step / STEPS_ALONG);
    const depth = depthUnder(start, point);
    return depth / (depth + depthUnder(end, point));
  });
  return shares.every((share, step) => step === 0 || share > (shares[step - 1] ?? share));
}

export type Places = DuctSide["at"];

const placesOn = (oc: Oc, face: TopoDS_Face, start: SidePlace, end: SidePlace): Places => {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const isFlat = surface.GetType() === "GeomAbs_Plane";
  return isFlat ? placesBetweenCorners(oc, face, start, end) : placesOfSurface(oc, face, surface);
};

/** Null unless two opposite borders lie on the ends. */
export function fromEndToEnd(read: Places, start: SidePlace, end: SidePlace): Places | null {
  // Always anticlockwise about the way from the start to the end.
  const turns: readonly Places[] = [
    read,
    (round, along) => read(1 - round, along),
    (round, along) => read(round, 1 - along),
    (round, along) => read(1 - round, 1 - along),
    (round, along) => read(along, round),
    (round, along) => read(along, 1 - round),
    (round, along) => read(1 - along, round),
    (round, along) => read(1 - along, 1 - round),
  ];
  return (
    turns.find(
      (at) =>
        [0, 0.3, 0.5, 1].every((round) => isOn(start, at(round, 0)) && isOn(end, at(round, 1))) &&
        runsAnticlockwise(at),
    ) ?? null
  );
}

const isOn = (end: SidePlace, { point }: SidePlace): boolean =>
  Math.abs(vecDot(vecSub(point, end.point), end.normal)) < SAME_PLACE;

function runsAnticlockwise(at: Places): boolean {
  const { point, normal } = at(0.5, 0.5);
  const [round, along] = [vecSub(at(0.6, 0.5).point, point), vecSub(at(0.5, 0.6).point, point)];
  return vecDot(vecCross(round, along), normal) > 0;
}

export function placesOfSurface(oc: Oc, face: TopoDS_Face, surface: BRepAdaptor_Surface): Places {
  const outwards = face.Orientation() === "TopAbs_REVERSED" ? -1 : 1;
  const [u, v] = [surface.FirstUParameter(), surface.FirstVParameter()];
  const [width, height] = [surface.LastUParameter() - u, surface.LastVParameter() - v];
  const [point, alongU, alongV] = [new oc.gp_Pnt(), new oc.gp_Vec(), new oc.gp_Vec()];
  return (a, b) => {
    surface.D1(u + a * width, v + b * height, point, alongU, alongV);
    const normal = vecScale(vecNormalize(vecCross(toVec3(alongU), toVec3(alongV))), outwards);
    return { point: toVec3(point), normal };
  };
}

/** For a flat side, whose surface has no borders of its own. */
function placesBetweenCorners(oc: Oc, face: TopoDS_Face, start: SidePlace, end: SidePlace): Places {
  const { point, normal } = faceMidNormal(oc, face);
  const corners = sampleEdges(oc, edgesOf(oc, face), 2);
  const borderOn = (place: SidePlace): readonly [Vec3, Vec3] => {
    const [first = point, ...others] = corners.filter((corner) => isOn(place, { point: corner, normal }));
    return [first, others.toSorted((a, b) => vecDistance(b, first) - vecDistance(a, first))[0] ?? first];
  };
  const [[a, b], [c, d]] = [borderOn(start), borderOn(end)];
  const [e, f] = vecDot(vecSub(b, a), vecSub(d, c)) > 0 ? [c, d] : [d, c];
  return (round, along) => ({ point: vecMix(vecMix(a, b, round), vecMix(e, f, round), along), normal });
}
