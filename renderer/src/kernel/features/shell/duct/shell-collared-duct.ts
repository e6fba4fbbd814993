/*
 * Hollows a body in which a duct with fading corners lies between straight parts. It looks for
 * closed rings of edges at one depth behind an open face, the mouth, and cuts the body there into
 * stretches, exactly one of which has to be such a duct. The room is then taken out either in
 * parts, stretch by stretch, or at once as a single solid, and if one way fails the other is
 * tried. A result counts only after the checks for hollowness and sound walls. Failures of the
 * modelling come out as null, with a time limit set for what runs next, while other errors pass
 * through.
 */
import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { endsMeet } from "#kernel/library/geometry/chain-edges.ts";
import { curveEnds, sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { halfSpaceBlock } from "#kernel/operations/solids/half-space-block.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";

import { buildShell } from "../build-shell.ts";
import { requireSoundWalls } from "../checks/require-sound-walls.ts";
import { failForRoom, requireHollow } from "../hollow-solid.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob } from "../shell-job.ts";
import { wallOrOpeningKey } from "../wall-key.ts";

import { ductOf, hasFadingCorner, type Duct, type SidePlace } from "./duct.ts";
import { roomWithEnds } from "./room-with-ends.ts";
import { movedSolid, SEARCH_LIMIT_MS } from "./shell-duct.ts";
import { straightEndOf } from "./straight-end.ts";

/** In millimetres. */
const SAME_DEPTH = 1e-5;
/** Each costs two booleans. */
const MOST_RINGS = 4;

/**
 * Hollows a loft with fading corners that goes on beyond a level ring of edges, as a nozzle does into its collar: the
 * library can't build the walls of both at once, and may crash over them. Null for other bodies, and where that fails.
 */
export function shellCollaredDuct(job: ShellJob): BodyRecord | null {
  const { context, request, options } = job;
  const { solid, openFaces, thicknesses } = request;
  // The first open face with a normal and a centroid serves as the mouth, from which all depths
  // are measured.
  const [mouth] = [...openFaces].flatMap((face): SidePlace[] => {
    const { normal, centroid: point } = solid.faces[face] ?? {};
    return normal && point ? [{ normal, point }] : [];
  });
  if (!mouth || options.outward || thicknesses.size > 0) return null;
  const rings = ringsBehind(context, solid, mouth);
  if (rings.length === 0 || rings.length > MOST_RINGS) return null;
  try {
    return hollowBetween(job, { mouth, depths: rings });
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    context.clock.limit(SEARCH_LIMIT_MS, "try again, or a thinner wall");
    return null;
  }
}

/**
 * Grows into the body, against the mouth's normal: with the mouth at z = 0 facing up, a place at z
 * = -20 has the depth 20.
 */
const depthBehind = ({ point, normal }: SidePlace, place: Vec3): number => vecDot(vecSub(point, place), normal);

/** How deep behind the mouth free-form sides end at others, all round at one depth. */
function ringsBehind({ oc, topologyOf }: KernelContext, solid: NamedShape, mouth: SidePlace): readonly number[] {
  const { edges, edgeFaces } = topologyOf(solid.shape);
  // A face without a normal counts as not level.
  const isLevel = (face: number) => Math.abs(vecDot(solid.faces[face]?.normal ?? [0, 0, 0], mouth.normal)) > 1 - 1e-9;
  const borders = edges.flatMap((edge, index) => {
    const faces = edgeFaces[index] ?? [];
    // Keeps edges that border a free-form side, but not the rims of level faces, since the body
    // ends there and nothing goes on beyond them.
    if (!faces.some((face) => solid.faces[face]?.surface === "other") || faces.some(isLevel)) return [];
    const [depth = 0, ...others] = sampleEdges(oc, [edge], 5).map((place) => depthBehind(mouth, place));
    const isRound = others.every((other) => Math.abs(other - depth) < SAME_DEPTH);
    return isRound ? [{ depth, ends: curveEnds(oc, edge) }] : [];
  });
  // Edges of one ring may differ by rounding, so sorted depths that nearly equal the one before
  // are dropped: 20, 20.000001 and 35 become 20 and 35.
  const depths = borders
    .map(({ depth }) => depth)
    .toSorted((a, b) => a - b)
    .filter((depth, index, all) => depth - (all[index - 1] ?? -Infinity) > SAME_DEPTH);
  return depths.filter((depth) => {
    const ends = borders.flatMap((border) => (Math.abs(border.depth - depth) < SAME_DEPTH ? border.ends : []));
    // In a closed ring an end meets itself and one neighbour, which makes two; a full circle meets
    // itself with its own two ends. The end of an open chain finds just itself, and the depth is
    // dropped.
    return ends.every((end) => ends.filter((other) => endsMeet(end, other)).length === 2);
  });
}

interface Rings {
  readonly mouth: SidePlace;
  /** Behind the mouth. */
  readonly depths: readonly number[];
}

/** A part of the body between two depths behind the mouth. */
interface Stretch extends Hollowing {
  readonly solid: BodyRecord;
}

interface CollaredDuct {
  readonly mouth: SidePlace;
  /** The part with the leaning sides, and between which depths it lies. */
  readonly duct: Duct;
  readonly part: Stretch;
  /**
   * Minus infinity where the duct starts at the mouth's side of the body, and infinity for to
   * where it reaches the far side.
   */
  readonly from: number;
  readonly to: number;
  readonly between: (from: number, to: number) => Stretch;
  /** Whether the face with this key was made by taking the body apart. */
  readonly isCut: (key: string | undefined) => boolean;
}

/**
 * Null unless exactly one stretch is a duct with fading corners. If both ways of hollowing fail,
 * the error of the second goes on to the caller.
 */
function hollowBetween(job: ShellJob, { mouth, depths }: Rings): BodyRecord | null {
  const { context, state, body, request, options } = job;
  const { solid, openFaces } = request;
  const { featureId } = options;
  const cutKey = `${featureId}:new`;
  // Keys that occur more than once may carry a suffix, which has to go before they are compared.
  const isCut = (key: string | undefined): boolean => stripDuplicateSuffix(key ?? "") === cutKey;
  const openKeys = new Set([...openFaces].map((face) => solid.faces[face]?.key));

  const between = (from: number, to: number): Stretch => {
    // The combining below changes the record it is given, so it gets a copy and the body stays
    // whole for the next stretch.
    const part = { ...body };
    // The first cut keeps what lies deeper than from, the second what lies nearer to the mouth
    // than to. An infinite depth needs no cut.
    for (const [depth, way] of [
      [from, -1],
      [to, 1],
    ] as const) {
      if (!Number.isFinite(depth)) continue;
      const point = vecAdd(mouth.point, vecScale(mouth.normal, -depth));
      const block = halfSpaceBlock(context, body.shape, point, vecScale(mouth.normal, way));
      // All faces of the block get the same key, by which isCut later tells the faces made here
      // from those of the body.
      const named = keyNewShapeBy(context, block, () => cutKey);
      context.combine(part, named, "intersect", featureId, state.featureOrder);
    }
    // Cut faces count as open, as a wall across them would block the passage from one stretch to
    // the next.
    const open = part.faces.flatMap(({ key }, index) => (openKeys.has(key) || isCut(key) ? [index] : []));
    return { solid: part, openFaces: new Set(open), thicknesses: new Map() };
  };

  // Depths of 20 and 70 give three stretches: up to 20, from 20 to 70, and from 70 on.
  const borders = [-Infinity, ...depths, Infinity];
  const ducts = borders.slice(1).flatMap((to, index): readonly CollaredDuct[] => {
    const from = borders[index] ?? -Infinity;
    const part = between(from, to);
    const duct = ductOf(context, part);
    return duct && hasFadingCorner(duct, part.solid) ? [{ mouth, duct, part, from, to, between, isCut }] : [];
  });
  const [found, another] = ducts;
  if (!found || another) return null;

  const requireSound = (shell: BodyRecord): BodyRecord => {
    requireHollow(context, solid, shell.shape, options);
    requireSoundWalls(context, request, shell, options);
    return shell;
  };
  // In parts, the walls of two straight ends mostly don't meet those between them.
  const [way, otherWay] = depths.length > 1 ? [hollowAtOnce, hollowInParts] : [hollowInParts, hollowAtOnce];
  // Both ways cut copies of the body record, so the second starts from the uncut body.
  try {
    return requireSound(way(job, found));
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    return requireSound(otherWay(job, found));
  }
}

/** Takes out the room between the leaning sides, and then those in the straight ends. */
function hollowInParts(
  job: ShellJob,
  { mouth, duct, part: middle, from: start, to: end, between, isCut }: CollaredDuct,
): BodyRecord {
  const { context, state, body } = job;
  const { featureId, thickness } = job.options;
  const cut = (target: BodyRecord, tool: NamedShape): void =>
    context.combine(target, tool, "cut", featureId, state.featureOrder);
  // Where a side leans inwards, its wall reaches beyond the ring; there the room goes on straight.
  const reach = thickness * Math.tan(leanOf(duct, mouth.normal) / 2);
  const keyOf = (face: number) =>
    wallOrOpeningKey(featureId, middle.solid.faces[face]?.key ?? "", middle.openFaces.has(face));
  // The open ends stay where they are, so the room ends flush with the cuts and the passages below
  // can start from its faces there.
  const room = movedSolid(context, duct, middle, [-thickness, 0], keyOf);
  if (!room) return failForRoom(thickness);
  const shell = { ...body };
  cut(shell, room);
  for (const [index, { key, normal }] of room.faces.entries()) {
    const face = context.topologyOf(room.shape).faces[index];
    if (!face || !normal || !isCut(key)) continue;
    // Longer than the reach by one thickness, so that it runs well into the room of the straight
    // part, which starts a reach beyond the ring.
    const passage = prismOf(context.oc, face, vecScale(normal, reach + thickness));
    cut(
      shell,
      keyNewShapeBy(context, passage, () => `${featureId}:new`),
    );
  }
  for (const [from, to] of [
    [-Infinity, start - reach],
    [end + reach, Infinity],
  ] as const) {
    // Where the duct itself ends the body, its border is infinite and stays so after the reach is
    // added, which leaves no stretch to hollow.
    if (from === to) continue;
    const part = between(from, to);
    const rest = { ...part.solid };
    // What remains of a stretch after its own shell is taken away is its room, and that is cut
    // from the whole.
    cut(rest, buildShell({ ...job, body: part.solid, request: part }));
    cut(shell, rest);
  }
  return shell;
}

/** Takes out one room that reaches through the straight ends. */
function hollowAtOnce(
  { context, state, body, options }: ShellJob,
  { mouth, duct, part, between, isCut }: CollaredDuct,
): BodyRecord {
  const { featureId, thickness } = options;
  const straightEnds = duct.ends.map((end, which) => {
    // An end that is no cut is a real end of the body and has no straight part beyond it.
    if (!isCut(part.solid.faces[end.face]?.key)) return null;
    const depth = depthBehind(mouth, end.point);
    // The normals of the ends point out of the duct, so the end that looks the same way as the
    // mouth has its straight part between itself and the mouth.
    const isNearMouth = vecDot(end.normal, mouth.normal) > 0;
    const beyond = isNearMouth ? between(-Infinity, depth) : between(depth, Infinity);
    return straightEndOf(beyond, duct.sides, which === 0 ? 0 : 1, end) ?? failForRoom(thickness);
  });
  const [first = null, last = null] = straightEnds;
  const room = roomWithEnds(context, duct, part, [first, last], options) ?? failForRoom(thickness);
  const shell = { ...body };
  context.combine(shell, room, "cut", featureId, state.featureOrder);
  return shell;
}

/** The widest angle between the sides and the axis at their ends. */
function leanOf({ sides }: Duct, axis: Vec3): number {
  const places = sides.flatMap(({ at }) => [0, 0.25, 0.5, 0.75].flatMap((round) => [at(round, 0), at(round, 1)]));
  // The sine of the lean is the share of the normal along the axis: 0.5 means 30 degrees. Rounding
  // may lift it just above 1, where the arcsine would give NaN.
  return Math.asin(Math.min(1, Math.max(...places.map(({ normal }) => Math.abs(vecDot(normal, axis))))));
}
