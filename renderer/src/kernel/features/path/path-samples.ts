import { vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

/** One curve of a path, by the fraction of its parameter range in the path's sense. */
export interface Leg {
  readonly at: (fraction: number) => Vec3;
  /** Of length 1. */
  readonly tangentAt: (fraction: number) => Vec3;
}

export interface PathSample {
  readonly param: number;
  readonly point: Vec3;
  /** Along the path from its start. */
  readonly distance: number;
}

const MIN_SAMPLES = 400;
const MIN_SAMPLES_PER_LEG = 48;
const GOLDEN_RATIO = (Math.sqrt(5) - 1) / 2;
/** Enough to narrow an interval down to the last digits. */
const REFINEMENTS = 60;
const ON_PLANE = 1e-9;

/** Curves end to end, measured at close samples. The parameter grows by one for each curve. */
export class SampledPath {
  readonly legs: readonly Leg[];
  readonly samples: readonly PathSample[];
  readonly length: number;
  readonly start: Vec3;
  readonly end: Vec3;

  constructor(legs: readonly Leg[]) {
    this.legs = legs;
    this.start = this.at(0);
    this.end = this.at(legs.length);
    const perLeg = Math.max(MIN_SAMPLES_PER_LEG, Math.ceil(MIN_SAMPLES / legs.length));
    let last: PathSample = { param: 0, point: this.start, distance: 0 };
    this.samples = Array.from({ length: perLeg * legs.length + 1 }, (_, index) => {
      const param = index / perLeg;
      const point = this.at(param);
      last = { param, point, distance: last.distance + vecDistance(last.point, point) };
      return last;
    });
    this.length = last.distance;
  }

  at(param: number): Vec3 {
    const index = this.#legAt(param);
    return this.legs[index]?.at(param - index) ?? [0, 0, 0];
  }

  /** At a corner, the direction after it. */
  tangentAt(param: number): Vec3 {
    const index = this.#legAt(param);
    return this.legs[index]?.tangentAt(param - index) ?? [0, 0, 1];
  }

  distanceAt(param: number): number {
    return this.#lookUp("param", param, "distance");
  }

  paramAt(distance: number): number {
    return this.#lookUp("distance", distance, "param");
  }

  /** The parameter of the nearest point. */
  nearestTo(point: Vec3): number {
    const gaps = this.samples.map((sample) => vecDistance(sample.point, point));
    const nearest = gaps.reduce((best, gap, index) => (gap < (gaps[best] ?? 0) ? index : best), 0);
    const last = this.samples.length - 1;
    const gapAt = (param: number) => vecDistance(this.at(param), point);
    const refined = (index: number): number => {
      let low = this.samples[index - 1]?.param ?? 0;
      let high = this.samples[index + 1]?.param ?? this.legs.length;
      for (let step = 0; step < REFINEMENTS; step++) {
        const reach = (high - low) * GOLDEN_RATIO;
        if (gapAt(high - reach) <= gapAt(low + reach)) high = low + reach;
        else low = high - reach;
      }
      return (low + high) / 2;
    };
    if (nearest % last !== 0) return refined(nearest);
    // On a closed path the point may lie on either side of the start.
    const [early, late] = [refined(0), refined(last)];
    return gapAt(late) < gapAt(early) - ON_PLANE ? late : early;
  }

  /** The parameters at which the path meets the plane, in their order. */
  crossings(point: Vec3, normal: Vec3): readonly number[] {
    const heightOf = (place: Vec3) => vecDot(vecSub(place, point), normal);
    return this.samples.flatMap((sample, index) => {
      const height = heightOf(sample.point);
      if (Math.abs(height) < ON_PLANE) return sample.param;
      const next = this.samples[index + 1];
      if (!next || Math.sign(height) * heightOf(next.point) > -ON_PLANE) return [];
      let [low, high] = [sample.param, next.param];
      for (let step = 0; step < REFINEMENTS; step++) {
        const middle = (low + high) / 2;
        if (height * heightOf(this.at(middle)) > 0) low = middle;
        else high = middle;
      }
      return (low + high) / 2;
    });
  }

  #legAt(param: number): number {
    return Math.min(Math.max(Math.floor(param), 0), this.legs.length - 1);
  }

  #lookUp(by: "param" | "distance", value: number, wanted: "param" | "distance"): number {
    let [low, high] = [0, this.samples.length - 1];
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if ((this.samples[middle]?.[by] ?? 0) <= value) low = middle;
      else high = middle;
    }
    const [before, after] = [this.samples[low], this.samples[high]];
    if (!before || !after) return 0;
    const share = Math.min(Math.max((value - before[by]) / (after[by] - before[by] || 1), 0), 1);
    return before[wanted] + share * (after[wanted] - before[wanted]);
  }
}
