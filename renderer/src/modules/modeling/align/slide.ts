/*
 * Works out how one aligned plane slides over another: the two arrows, where they stand and the
 * values they snap to. The moving plane is first placed with no shift, and arrows and snapping
 * both measure from that placement. A slide is therefore the whole shift, not an addition to the
 * previous one. Unless both references are flat, there are no arrows.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecDistance, vecDot, vecMean, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withFields } from "#foundation/basics/values/with-fields.ts";
import { composePlacements, transformPointBy } from "#foundation/geometry/placement.ts";
import { edgeEnds } from "#foundation/model/evaluation/edge-points.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { profileOutline } from "#foundation/model/evaluation/profile-outline.ts";
import { sketchProfileRef } from "#foundation/model/feature-kinds/profile-ref.ts";
import { planeOntoPlane } from "#foundation/model/references/align-motion.ts";
import type { AlignReference } from "#foundation/model/references/align-reference.ts";
import { frameFromNormal, planePoint } from "#foundation/model/references/plane-frame.ts";
import { planePointNormal, type PointAndNormal } from "#foundation/model/references/resolve-plane.ts";
import type { DraftHandle } from "#store/tools/draft-tool.ts";

import { sketchOutlinePoints } from "../axes-and-planes/items-box.ts";

import { movingBodyIds, ownerBodyId, type AlignDraft } from "./draft.ts";

/** Every moving corner is compared with every corner of the target. */
const MOST_CORNERS = 600;
const ARROW_MM = 12;

const SLIDES = [
  { index: 0, prefix: "↔", axis: "u" },
  { index: 1, prefix: "↕", axis: "v" },
] as const;

/** The shift with one of its two parts replaced; none when it goes nowhere. */
export function shiftWith([u, v]: Vec2 = [0, 0], index: 0 | 1, value: number): Vec2 | undefined {
  const shift: Vec2 = index === 0 ? [value, v] : [u, value];
  // Setting index 0 of [3, 0] to 0 gives [0, 0] and so undefined, which means that a plane slid
  // back to its start carries no shift.
  return shift.some((part) => part !== 0) ? shift : undefined;
}

/** Null for what isn't flat. */
export function planeOf(reference: AlignReference, evaluation: EvaluationResult): PointAndNormal | null {
  if (reference.kind === "axis") return null;
  if (reference.kind !== "sketch") {
    return planePointNormal(reference.kind === "plane" ? reference.plane : reference, evaluation) ?? null;
  }
  const outline = profileOutline(evaluation, sketchProfileRef(reference.featureId, reference.regionKey));
  // The plane passes through the mean of the outline's points. A missing or empty outline gives
  // null, as there is nothing to average.
  return outline?.points.length ? { point: vecMean(outline.points), normal: outline.normal } : null;
}

/** Two arrows in the target plane, where the moved one lands. */
export function slideHandles(draft: AlignDraft, evaluation: EvaluationResult): readonly DraftHandle<AlignDraft>[] {
  const [from, to] = [planeOf(draft.from, evaluation), planeOf(draft.to, evaluation)];
  if (!from || !to) return [];
  const { center, offset, turn = 0, shift = [0, 0] } = draft;
  // The comparison inverts `flip` for a sketch: an unflipped profile passes true on to
  // planeOntoPlane, while an unflipped face passes false.
  const flip = draft.flip !== (draft.from.kind === "sketch");
  const unslid = composePlacements(planeOntoPlane(from, to, { flip, center, offset, turn, shift: [0, 0] }));
  // The directions u and v come from the target's normal, but the origin is where the moving point
  // lands before sliding. Adding the shift to it puts the arrows on the moved plane.
  const frame = { ...frameFromNormal(to.normal, to.point), origin: transformPointBy(unslid, from.point) };
  // A function, so that corners are gathered when a snap is asked for and not each time the
  // handles are built.
  const moved = (): readonly Vec3[] => movingCorners(draft, evaluation).map((point) => transformPointBy(unslid, point));
  return SLIDES.map(({ index, prefix, axis }) => ({
    kind: "linear",
    id: `slide${index}`,
    label: `Slide ${index + 1}`,
    prefix,
    unit: "mm",
    value: shift[index],
    base: planePoint(frame, ...shift),
    dir: frame[axis],
    length: ARROW_MM,
    // Reads the shift from `now`, so that dragging one arrow keeps what the other has set.
    apply: (now, value) => withFields(now, { shift: shiftWith(now.shift, index, roundTo(value, 6)) }),
    snapTo: (value) => linedUp(value, frame[axis], moved(), cornersOf([ownerBodyId(draft.to)], evaluation)),
  }));
}

/** The nearest slide at which two corners line up along the direction, if one is near. */
function linedUp(slide: number, direction: Vec3, moving: readonly Vec3[], targets: readonly Vec3[]): number {
  const [first, last] = [moving[0], moving.at(-1)];
  // Only the position along the direction matters. Corners that share it merge in the set, which
  // shortens the double loop below.
  const placesOf = (points: readonly Vec3[]) => new Set(points.map((point) => vecDot(point, direction)));
  const targetPlaces = placesOf(targets);
  // The snapping reach is 2% of the distance between the first and last moving corner, but at
  // least 0.5: corners 100 apart give 2, corners 10 apart give 0.5. If nothing is nearer than
  // that, the slide is returned merely rounded.
  let [best, miss] = [slide, Math.max(0.5, first && last ? 0.02 * vecDistance(first, last) : 0)];
  for (const place of placesOf(moving)) {
    for (const target of targetPlaces) {
      // A corner at `place` meets `target` when the slide equals their difference. With place 10,
      // target 25 and a slide of 14.6 the distance is 0.4, so the slide becomes 15.
      const distance = Math.abs(target - place - slide);
      if (distance < miss) [best, miss] = [target - place, distance];
    }
  }
  return roundTo(best, 6);
}

/**
 * The corners of bodies come first, so the cap drops sketch points before them.
 */
const movingCorners = (draft: AlignDraft, evaluation: EvaluationResult): readonly Vec3[] =>
  [
    ...cornersOf(movingBodyIds(draft), evaluation),
    ...(draft.from.kind === "sketch" ? sketchOutlinePoints(evaluation, draft.from.featureId) : []),
  ].slice(0, MOST_CORNERS);

/**
 * An id that finds no body adds no corners, and edges without segments are dropped because they
 * have no ends to read. The cap counts edges, 300 of them, as an edge has two ends.
 */
const cornersOf = (bodyIds: readonly string[], evaluation: EvaluationResult): readonly Vec3[] =>
  bodyIds
    .flatMap((id) => findBody(evaluation, id)?.edges ?? [])
    .filter(({ segments }) => segments.length > 0)
    .slice(0, MOST_CORNERS / 2)
    .flatMap(({ segments }) => edgeEnds(segments));
