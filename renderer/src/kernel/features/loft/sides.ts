import { vecAdd, vecAngle, vecDistance, vecMix, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { LoftEndCondition, LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { Leg } from "../path/path-samples.ts";

import { closedSpans, openSpans, quinticBlend, straightSpans, type Span, type SpanEnd } from "./blend.ts";
import type { Contact } from "./contacts.ts";
import { FOLD_SHARES, loops, turnsOver } from "./folds.ts";
import type { Outline } from "./outline.ts";
import type { LegRange, PieceMark } from "./piece-marks.ts";

/** Where the sides head at a place of the first or last outline; it advances by about 1 along the outline's normal. */
export type EndSlope = (leg: number, fraction: number) => Vec3;

export interface LoftCourse extends Pick<LoftFeature, "ruled" | "periodic" | "start" | "end"> {
  readonly outlines: readonly Outline[];
  readonly contacts: readonly Contact[];
  readonly marks: readonly PieceMark[];
  readonly startSlope?: EndSlope | undefined;
  readonly endSlope?: EndSlope | undefined;
}

/** For each quarter turn of a piece. */
const LOFT_SECTION_POINTS = 12;

const cosineShares = (count: number) =>
  Array.from({ length: count }, (_, index) => (1 - Math.cos((Math.PI * (index + 1)) / (count + 1))) / 2);
const EVEN_SHARES = [1, 2, 3, 4, 5, 6].map((step) => step / 7);
/** The library knows nothing of directions: only sections close to a profile make it keep them there. */
const TANGENT_SHARES = cosineShares(15);
const PERIODIC_SHARES = cosineShares(9);

/** The sides of a loft as the ways of corresponding points. A gap is the part from one profile to the next. */
export class LoftSides {
  readonly #course: LoftCourse;
  /** By piece mark, point and gap. */
  readonly #spans: readonly (readonly (readonly Span[])[])[];

  constructor(course: LoftCourse) {
    this.#course = course;
    this.#spans = course.marks.map(({ ranges }) => {
      const legs = ranges.flatMap((range, index) => {
        const leg = course.outlines[index]?.curve.legs[range.leg];
        return leg ? { leg, range } : [];
      });
      const turning = Math.max(...legs.map(({ leg, range }) => turningOf(leg, range)));
      const count = Math.ceil(LOFT_SECTION_POINTS * Math.max(1, turning / (Math.PI / 2)) - 1e-6);
      // Evenly in the curves' own parameters, as the library matches them: else the sides would shear at the profiles.
      return Array.from({ length: count }, (_, index) => {
        const share = index / (count - 1);
        return this.#spansThrough(
          legs.map(({ leg, range }) => leg.at(fractionAt(range, share))),
          ranges,
          share,
        );
      });
    });
  }

  /** Where the library needs sections in the gap. */
  sharesIn(gap: number): readonly number[] {
    const { ruled, periodic, outlines, contacts } = this.#course;
    if (ruled) return [];
    if (periodic) return PERIODIC_SHARES;
    if (this.#conditionsOf(gap).length > 0) return TANGENT_SHARES;
    return outlines.length > 2 || contacts.some(({ guideAt }) => guideAt) ? EVEN_SHARES : [];
  }

  /** The points of each piece at a share of the gap, drawn towards the guides. */
  sectionAt(gap: number, share: number): readonly (readonly Vec3[])[] {
    const { contacts, marks } = this.#course;
    const pieces = this.#spans.map((points) =>
      points.flatMap((spans) => spans.slice(gap, gap + 1)).map((span) => quinticBlend(span, share)),
    );
    const pulls = contacts.map(({ guideAt }, index): Vec3 => {
      const blended = pieces[marks.findIndex(({ stretch }) => stretch === index)]?.[0];
      return guideAt && blended ? vecSub(guideAt(gap, share), blended) : [0, 0, 0];
    });
    return marks.map(({ stretch, from, to }, index) => {
      const [first = [0, 0, 0], second = first] = [pulls[stretch], pulls[(stretch + 1) % pulls.length]];
      return (pieces[index] ?? []).map((point, at, { length }) =>
        vecAdd(point, vecMix(first, second, from + ((to - from) * at) / (length - 1))),
      );
    });
  }

  /** Fails when the sides fold back in the gap. */
  checkFolds(gap: number): void {
    const sections = FOLD_SHARES.map((share) => this.sectionAt(gap, share));
    const isFolded = this.#spans.some(
      (points, mark) =>
        points.some((spans) => spans.slice(gap, gap + 1).some(loops)) ||
        turnsOver(sections.map((pieces) => pieces[mark] ?? [])),
    );
    if (!isFolded) return;
    const conditions = this.#conditionsOf(gap);
    const advice =
      conditions.length > 0
        ? `lower the ${conditions.join(" and ")} magnitude or remove the ${conditions.join("/")} condition`
        : "check the guides and connectors";
    const next = ((gap + 1) % this.#course.outlines.length) + 1;
    throw new FeatureError(
      `Loft: the sides between profiles ${gap + 1} and ${next} fold back on themselves; ${advice}`,
    );
  }

  #conditionsOf(gap: number): readonly string[] {
    const { start, end, outlines } = this.#course;
    return [...(start && gap === 0 ? ["start"] : []), ...(end && gap === outlines.length - 2 ? ["end"] : [])];
  }

  #spansThrough(points: readonly Vec3[], ranges: readonly LegRange[], share: number): readonly Span[] {
    const { outlines, ruled, periodic, start, end, startSlope, endSlope } = this.#course;
    if (ruled) return straightSpans(periodic ? [...points, ...points.slice(0, 1)] : points);
    const gaps = outlines.map(({ center }, index) =>
      vecDistance(center, outlines[(index + 1) % outlines.length]?.center ?? center),
    );
    if (periodic) return closedSpans(points, gaps);
    const spanEnd = (condition?: LoftEndCondition, slope?: EndSlope, range?: LegRange, gap = 0): SpanEnd | undefined =>
      condition &&
      slope &&
      range && {
        speed: vecScale(slope(range.leg, fractionAt(range, share)), (condition.magnitude ?? 1) * gap),
        flat: condition.continuity === "g2",
      };
    return openSpans(
      points,
      spanEnd(start, startSlope, ranges[0], gaps[0]),
      spanEnd(end, endSlope, ranges.at(-1), gaps.at(-2)),
    );
  }
}

const fractionAt = ({ from, to }: LegRange, share: number): number => from + (to - from) * share;

/** In radians, left and right alike. */
function turningOf(leg: Leg, range: LegRange): number {
  const tangents = Array.from({ length: 65 }, (_, index) => leg.tangentAt(fractionAt(range, index / 64)));
  return tangents.reduce((total, tangent, index) => total + vecAngle(tangent, tangents[index + 1] ?? tangent), 0);
}
