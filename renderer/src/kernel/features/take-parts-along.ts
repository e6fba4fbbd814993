/*
 * Wraps the evaluator of a step so that parts standing on the host body follow its faces. What
 * supports each part is recorded before the step runs; afterwards the recorded faces are looked up
 * by key among the host's new ones. A part's move is the rise of its floor along the normal, or
 * that of the part beneath it, plus the slide of the hole it sits in. Without parts or a host, the
 * step runs unchanged.
 */
import { footOnLine, vecAdd, vecDistance, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { shiftSteps } from "#foundation/geometry/placement.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { TakesParts } from "#foundation/model/references/part-seat.ts";
import { areParallel } from "#kernel/direct/axis-line.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import type { BodyRecord, PartStand } from "#kernel/model/evaluation-state.ts";
import type { FeatureEvaluator, KernelContext } from "#kernel/model/kernel-context.ts";
import { facesWithKey } from "#kernel/references/faces-by-key.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { isOnAxis } from "./maker/round-seats.ts";
import { transformBodyInPlace } from "./transform-body.ts";

const SAME_PLACE = 2e-3;
/**
 * Serves both as a difference of radii and as a margin on the cosine between two normals, where it
 * allows about 0.08 degrees.
 */
const SAME_SIZE = 1e-6;
const NO_MOVE: Vec3 = [0, 0, 0];

/** What a part stands on and in, before faces of the body move. */
interface Support {
  readonly stand: PartStand;
  /**
   * The host's face in the plane of the stand; it gives the rise.
   */
  readonly floor: FaceRecord | undefined;
  /**
   * A cylinder of the host about the part's axis; it gives the slide, and is looked for on seated
   * parts alone.
   */
  readonly wall: FaceRecord | undefined;
  /** Such as a washer. */
  readonly partBeneath: BodyRecord | undefined;
}

/** The same step, after which the library parts on the faces that it moves stand as they did before. */
export const takingPartsAlong =
  <Feature extends FeatureRecord & TakesParts>(
    evaluate: FeatureEvaluator<Feature>,
    hostOf: (feature: Feature) => string | undefined,
  ): FeatureEvaluator<Feature> =>
  async (feature, state, context) => {
    const { id, partIds = [], leftSlides = {} } = feature;
    const parts = partIds.flatMap((partId) => state.bodies.get(partId) ?? []);
    const host = parts.length > 0 && state.bodies.get(hostOf(feature) ?? "");
    if (!host) return evaluate(feature, state, context);

    // Has to come before the step, which may replace the faces measured here. The host's faces are
    // read again from the same record afterwards, so the step must update that record for a move
    // to be seen.
    const supports = new Map(parts.map((part) => [part, supportOf(context, host, part, parts)]));
    const before = host.faces;
    await evaluate(feature, state, context);
    // A floor on the host wins over a part beneath. A nut on a washer takes the washer's rise: if
    // the washer's floor went up by 3, both go up by 3. `above` holds the parts already passed
    // through, so two parts that each count as beneath the other end in no move instead of endless
    // recursion.
    const riseOfPart = (part: BodyRecord, above: readonly BodyRecord[] = []): Vec3 => {
      const { floor, partBeneath } = supports.get(part) ?? {};
      if (floor) return riseOf(floor, host.faces);
      return partBeneath && !above.includes(partBeneath) ? riseOfPart(partBeneath, [...above, part]) : NO_MOVE;
    };
    for (const [part, support] of supports) {
      const present = support?.wall ? slideOf(support.wall, support.stand, before, host.faces) : NO_MOVE;
      // A slide given for the part replaces the measured one, even when it is zero; the rise is
      // added either way.
      const slide = leftSlides[part.id] ?? present;
      const steps = shiftSteps(vecAdd(riseOfPart(part), slide));
      if (steps.length > 0) transformBodyInPlace(context, state, id, part, steps);
    }
  };

function supportOf(
  context: KernelContext,
  { shape, faces }: BodyRecord,
  part: BodyRecord,
  parts: readonly BodyRecord[],
): Support | undefined {
  const { stand } = part;
  if (!stand) return undefined;
  const { faces: shapes } = context.topologyOf(shape);
  const floors = faces.flatMap((face, index) => {
    // The face records and the shape's faces are paired by index, so both lists must be in the
    // same order.
    const whole = isFloor(face, stand) && shapes[index];
    return whole ? [{ face, distance: pointToShapeDistance(context.oc, stand.at, whole) }] : [];
  });
  // Several faces may lie in the plane of the stand, such as the tops of two bosses; the one
  // nearest to the stand point carries the part.
  const floor = floors.toSorted((a, b) => a.distance - b.distance)[0]?.face;
  const walls = stand.isSeated ? faces.filter((face) => isAround(face, stand.at, stand.axis)) : [];
  // The other part must stand on this one's axis and have a face in the plane of this one's stand.
  const partBeneath = parts.find(
    (other) =>
      other !== part &&
      other.stand &&
      vecDistance(other.stand.at, footOnLine(other.stand.at, stand.at, stand.axis)) < SAME_PLACE &&
      other.faces.some((face) => isFloor(face, stand)),
  );
  return { stand, floor, wall: walls[0], partBeneath };
}

/**
 * The plane is taken as endless, so a face far to the side passes too; supportOf settles that by
 * distance.
 */
const isFloor = ({ normal, centroid }: FaceRecord, { at, axis }: PartStand): boolean =>
  normal !== null && areParallel(normal, axis) && Math.abs(vecDot(vecSub(at, centroid), normal)) < SAME_PLACE;

const isAround = ({ id }: FaceRecord, point: Vec3, axis: Vec3): boolean =>
  id.type === "cylinder" && areParallel(id.axis, axis) && isOnAxis(id, point);

/** Along its normal. */
function riseOf({ key, normal, centroid }: FaceRecord, after: readonly FaceRecord[]): Vec3 {
  const [present] = facesWithKey(after, key)
    .flatMap((index) => after[index] ?? [])
    .filter((face) => normal && face.normal && vecDot(normal, face.normal) > 1 - SAME_SIZE)
    .toSorted((a, b) => vecDistance(a.centroid, centroid) - vecDistance(b.centroid, centroid));
  // Movement within the plane is dropped: a centroid going from (0, 0, 10) to (4, 0, 13) under an
  // upward normal gives a rise of 3.
  return present && normal ? vecScale(normal, vecDot(vecSub(present.centroid, centroid), normal)) : NO_MOVE;
}

/** Across its axis. The holes of a pattern bear the same name, so it is the one that stands where none has been. */
function slideOf(
  { key, id }: FaceRecord,
  { at, axis }: PartStand,
  before: readonly FaceRecord[],
  after: readonly FaceRecord[],
): Vec3 {
  // Gives the point of each matching axis that is nearest to the stand, so places compare across
  // the axis whatever the depth of the hole. A hole whose radius changed no longer matches.
  const alike = (faces: readonly FaceRecord[]) =>
    facesWithKey(faces, key).flatMap((index) => {
      const other = faces[index]?.id;
      const isAlike =
        id.type === "cylinder" &&
        other?.type === "cylinder" &&
        areParallel(other.axis, axis) &&
        Math.abs(other.radius - id.radius) < SAME_SIZE;
      return isAlike ? [footOnLine(at, other.point, other.axis)] : [];
    });
  const former = alike(before);
  const isNew = (place: Vec3) => former.every((other) => vecDistance(place, other) > SAME_PLACE);
  const present = alike(after);
  // A hole still at the stand keeps the part there. With holes at 0 and 20 and the part at 20, new
  // holes at 0 and 25 give a slide of 5, while 0, 20 and 40 give none.
  const [moved] = present.some((place) => vecDistance(place, at) < SAME_PLACE) ? [] : present.filter(isNew);
  return moved ? vecSub(moved, at) : NO_MOVE;
}
