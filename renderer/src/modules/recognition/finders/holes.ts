/*
 * Turns cylindrical bores into hole features with an entry point, a drilling direction and a form:
 * simple, counterbored or countersunk. findHoles starts from each unused bore, gatherHole collects
 * the coaxial bores and the ends that join them, and holeFromBores decides the entry side,
 * measures depths from there and asks holeForm for the type. A bore stack of another form is still
 * reported, but flagged as not rebuildable. Ring heights must share one axis before any are
 * compared, which gatherHole sees to.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { vecDot, vecNegate } from "#foundation/basics/math/vec3.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";

import { heightAlong, isNear, pointAtHeight, sameAxis, type Axis } from "../geometry/axes.ts";
import { onlyOf } from "../geometry/groups.ts";
import { distinct, largestBy, rangeOf } from "../geometry/numbers.ts";
import {
  facesBeyond,
  indicesOf,
  type Face,
  type FaceSet,
  type RecognitionIndex,
} from "../geometry/recognition-index.ts";

import { boreEnd, findBores, type Bore, type BoreEnd, type Ring } from "./bores.ts";
import { measured, type Found, type HoleData, type RecognizedParam } from "./recognized-feature.ts";

/**
 * Drill diameter per thread. A plain hole must match within 0.001: 8.5 gives M10, while 8.6 gives
 * no thread.
 */
const ISO_TAP_DRILLS = { M2: 1.6, "M2.5": 2.05, M3: 2.5, M4: 3.3, M5: 4.2, M6: 5, M8: 6.8, M10: 8.5, M12: 10.2 };

interface HoleParts {
  readonly axis: Axis;
  readonly bores: readonly Bore[];
  readonly ends: readonly BoreEnd[];
}

type HoleForm = Pick<HoleData, "type" | "counterbore" | "countersink">;

/**
 * An end with one ring closes the hole, as a flat floor or a drill point; an end with more rings
 * leads on to something else.
 */
const isCap = ({ rings }: BoreEnd): boolean => rings.length === 1;
/**
 * Turns a half angle in radians into the full angle in degrees: π/4 becomes 90.
 */
const includedAngle = (halfAngle: number): number => (halfAngle * 360) / Math.PI;

function gatherHole(
  index: RecognitionIndex,
  start: Bore,
  boreOf: ReadonlyMap<Face, Bore>,
  claimed: FaceSet,
): HoleParts {
  const { axis } = start;
  const around = ({ rings, faces }: Bore | BoreEnd): Face[] =>
    facesBeyond(
      index,
      rings.flatMap(({ edges }) => edges),
      faces,
    );
  const bores = new Set([start]);
  const ends: BoreEnd[] = [];
  // The set grows while it is being walked, and a Set's loop also visits entries added on the way,
  // so the search spreads from bore to bore until no new end is found.
  for (const bore of bores) {
    for (const face of around(bore)) {
      if (claimed.has(face.index) || ends.some(({ faces }) => faces.includes(face))) continue;
      const end = boreEnd(index, face, axis);
      if (!end) continue;
      const touched = distinct(around(end).flatMap((other) => boreOf.get(other) ?? []));
      // A flat ring must join exactly two bores to count as a step. Otherwise the face around the
      // hole's mouth, which touches just one, could be taken for part of the hole.
      const fits = end.cone !== undefined || isCap(end) || touched.length === 2;
      if (!fits || !touched.every((other) => sameAxis(axis, other.axis, index.tol))) continue;
      ends.push(end);
      for (const other of touched) bores.add(other);
    }
  }
  // Noise may turn the axis of one bore against another's.
  const alongAxis = (bore: Bore): Bore => ({
    ...bore,
    rings: bore.rings.map((ring) => ({ ...ring, z: heightAlong(pointAtHeight(bore.axis, ring.z), axis) })),
  });
  return { axis, bores: [...bores].map(alongAxis), ends };
}

/** Whether the hole is drilled from its low end, along its axis. */
function entersLow({ dir }: Axis, rings: readonly Ring[], cap: BoreEnd | undefined, tolerance: number): boolean {
  // Tries its clues from strongest to weakest: the end away from the floor, then the wider end,
  // then the end whose rim is even. With low 0, high 20 and a cap at 20, 20 - 0 > 20 - 20 holds,
  // so the hole enters low.
  const [low, high] = rangeOf(rings.map(({ z }) => z));
  if (cap) return cap.rings.some(({ z }) => z - low > high - z);
  const at = (level: number): Ring[] => rings.filter(({ z }) => isNear(z, level, tolerance));
  const widthAt = (level: number): number => Math.max(...at(level).map(({ r }) => r));
  if (!isNear(widthAt(low), widthAt(high), tolerance)) return widthAt(low) > widthAt(high);
  const isUneven = (level: number): boolean => at(level).some((ring) => ring.isUneven);
  if (isUneven(low) !== isUneven(high)) return isUneven(high);
  // Nothing tells the ends apart, so the direction decides, with z weighing most: an axis pointing
  // up gives false, and the hole is drilled downwards from its top. Reversing the axis still picks
  // the same physical end.
  return dir[2] * 1e6 + dir[1] * 1e3 + dir[0] <= 0;
}

/** Null for what the Hole tool does not make. The bores come in the order of their depth. */
function holeForm(
  bores: readonly Bore[],
  ends: readonly BoreEnd[],
  depthOf: (ring: Ring) => number,
  tolerance: number,
): HoleForm | null {
  const [first, second, third] = bores;
  // Caps do not affect the form, so blind and through holes share these rules. One step or cone at
  // most may remain.
  const [between, more] = ends.filter((end) => !isCap(end));
  if (!first || third || more) return null;
  if (!between) return second ? null : { type: "simple" };
  if (!between.cone) {
    // The wider bore must come first and begin at the entry level. Rings at depths 0 and 4 on a
    // bore of radius 5 give a counterbore of diameter 10 and depth 4.
    const [near, depth] = rangeOf(first.rings.map(depthOf));
    if (!second || first.radius <= second.radius || near > tolerance) return null;
    return { type: "counterbore", counterbore: { diameter: 2 * first.radius, depth, faces: indicesOf(first.faces) } };
  }
  // The cone's widest ring has to lie at the entry level; a cone deeper inside is not a
  // countersink.
  const mouth = largestBy(between.rings, ({ r }) => r);
  if (second || !mouth || depthOf(mouth) > tolerance) return null;
  return { type: "countersink", countersink: { diameter: 2 * mouth.r, angle: includedAngle(between.cone.halfAngle) } };
}

const angle = (name: string, value: number): RecognizedParam => measured(name, roundTo(value, 2), "deg");

function holeParams({
  diameter,
  through,
  depth,
  counterbore,
  countersink,
  drillPoint,
  thread,
}: HoleData): RecognizedParam[] {
  return [
    measured("Diameter", diameter),
    through ? { name: "Extent", value: "Through" } : measured("Depth", depth),
    ...(counterbore
      ? [measured("Counterbore diameter", counterbore.diameter), measured("Counterbore depth", counterbore.depth)]
      : []),
    ...(countersink
      ? [measured("Countersink diameter", countersink.diameter), angle("Countersink angle", countersink.angle)]
      : []),
    ...(drillPoint === undefined ? [] : [angle("Drill point", drillPoint)]),
    ...(thread ? [{ name: "Thread (tap drill)", value: thread }] : []),
  ];
}

function holeFeature(data: HoleData, faces: readonly Face[], isToolForm: boolean): Found<HoleData> {
  const size = `Ø${formatMm(data.diameter)}`;
  const names = {
    counterbore: "Counterbored hole",
    countersink: "Countersunk hole",
    simple: data.through ? "Hole" : "Blind hole",
  };
  // Each limit blocks the rebuild, while the thread offer below only adds to the note.
  const limits = [
    !isToolForm && "Bore steps the Hole tool does not make: kept as imported geometry.",
    data.entryFace === null && "The hole does not start on one flat face.",
    data.drillPoint !== undefined && "Blind hole with a drill point (the Hole tool makes flat floors).",
  ].filter(Boolean);
  const offer = data.thread ? [`${size} is the ${data.thread} tap drill: a cosmetic thread label is offered.`] : [];
  const note = [...limits, ...offer].join(" ");
  return {
    kind: "hole",
    label: `${isToolForm ? names[data.type] : "Stepped bore"} ${size}`,
    faces: indicesOf(faces),
    params: holeParams(data),
    rebuild: limits.length === 0,
    handle: data.wallFaces.length === 1,
    ...(note !== "" && { note }),
    data,
  };
}

function holeFromBores(index: RecognitionIndex, { axis, bores, ends }: HoleParts): Found<HoleData> | null {
  const { tol } = index;
  // A second cap means that the space is closed at both ends, so there is no entry and the result
  // is null.
  const [cap, secondCap] = ends.filter(isCap);
  const rings = [...bores, ...ends].flatMap((part) => part.rings);
  const faces = [...bores, ...ends].flatMap((part) => part.faces);
  const [low, high] = rangeOf(rings.map(({ z }) => z));
  // The drilling direction points from the entry into the body, whichever way the bore's own axis
  // runs.
  const [level, drilling] = entersLow(axis, rings, cap, tol) ? [low, axis.dir] : [high, vecNegate(axis.dir)];
  const depthOf = ({ z }: Ring): number => Math.abs(z - level);
  const startOf = (bore: Bore): number => Math.min(...bore.rings.map(depthOf));
  // The deepest bore comes last. It sets the hole's diameter and wall faces, while a wider first
  // bore becomes the counterbore.
  const ordered = bores.toSorted((a, b) => startOf(a) - startOf(b));
  const deepest = ordered.at(-1);
  if (secondCap || !deepest) return null;

  const mouth = rings.filter((ring) => depthOf(ring) <= tol).flatMap(({ edges }) => edges);
  // Looks outwards from the rims at the entry level. The entry face is set only if one plane faces
  // the drill squarely; a slanted or split mouth gives null.
  const around = onlyOf(facesBeyond(index, mouth, faces));
  const form = holeForm(ordered, ends, depthOf, tol);
  const diameter = 2 * deepest.radius;
  const isPlain = form?.type === "simple" && !cap?.cone;
  const thread = isPlain && Object.entries(ISO_TAP_DRILLS).find(([, drill]) => isNear(drill, diameter, 0.001))?.[0];
  // Without a form the type stays "simple", and the null form is passed on separately. A blind
  // depth ends at the cap's ring, so a drill point beyond it is not counted.
  const data: HoleData = {
    kind: "hole",
    axis: drilling,
    entry: pointAtHeight(axis, level),
    entryFace: around?.surface === "plane" && vecDot(around.normal, drilling) < -1 + 1e-6 ? around.index : null,
    type: "simple",
    ...form,
    diameter,
    through: !cap,
    depth: cap?.rings.map(depthOf)[0] ?? high - low,
    wallFaces: indicesOf(deepest.faces),
    ...(cap?.cone && { drillPoint: includedAngle(cap.cone.halfAngle) }),
    ...(thread ? { thread } : {}),
  };
  return holeFeature(data, faces, form !== null);
}

/** A hole is the bores of one axis, with the steps and cones between them and its floor. */
export function findHoles(index: RecognitionIndex, claimed: FaceSet): Found<HoleData>[] {
  const bores = findBores(index, claimed);
  const boreOf = new Map(bores.flatMap((bore) => bore.faces.map((face) => [face, bore] as const)));
  const used = new Set<Face>();
  return bores.flatMap((bore) => {
    if (bore.faces.some((face) => used.has(face))) return [];
    const parts = gatherHole(index, bore, boreOf, claimed);
    // Marks the bores even if no hole comes of them, so the same stack is not tried again from its
    // other bores.
    for (const face of parts.bores.flatMap(({ faces }) => faces)) used.add(face);
    return holeFromBores(index, parts) ?? [];
  });
}
