import { anyPerpendicular, vecAngle, vecCross, vecDistance, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  axisAngleMatrix,
  placementProduct,
  transformDirectionBy,
  turnBetween,
  UNIT_MATRIX,
  type Matrix3,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";

import type { SampledPath } from "../path/path-samples.ts";

/** A place on a path, and how the profile is held there. */
export interface Station {
  readonly point: Vec3;
  readonly tangent: Vec3;
  /** Square to the tangent; it turns about it only by the twist. */
  readonly across: Vec3;
  /** Of the path's length. */
  readonly share: number;
}

/** A part of a path without corners. */
export interface Stretch {
  /** The edges from this position up to the one before that. */
  readonly from: number;
  readonly to: number;
  readonly stations: readonly Station[];
  readonly start: Station;
  readonly end: Station;
}

const MIN_STATIONS = 200;
const MIN_STATIONS_PER_EDGE = 24;
/** In radians, from one station to the next. */
const MAX_TWIST_STEP = Math.PI / 36;

/** A path with a twist in radians, measured at stations along each of its edges. */
export class Course {
  /** For each edge, from its start to its end. */
  readonly #edges: readonly (readonly Station[])[];
  readonly #curve: SampledPath;
  readonly #twist: number;

  constructor(curve: SampledPath, twist: number) {
    this.#curve = curve;
    this.#twist = twist;
    const tangent = curve.tangentAt(0);
    let last: Station = { point: curve.start, tangent, across: anyPerpendicular(tangent), share: 0 };
    this.#edges = curve.legs.map((leg, index) => {
      const share = (curve.distanceAt(index + 1) - curve.distanceAt(index)) / curve.length;
      const count = Math.ceil(
        Math.max(MIN_STATIONS_PER_EDGE, share * MIN_STATIONS, (share * Math.abs(twist)) / MAX_TWIST_STEP),
      );
      return Array.from({ length: count + 1 }, (_, step) => {
        last = this.#carried(last, index + step / count, leg.tangentAt(step / count));
        return last;
      });
    });
  }

  stationAt(param: number): Station {
    const index = Math.min(Math.floor(param), this.#edges.length - 1);
    const stations = this.#edges[index] ?? [];
    const near = stations[Math.round((param - index) * (stations.length - 1))];
    if (!near) throw new RangeError(`No station at ${param}`);
    return this.#carried(near, param, this.#curve.tangentAt(param));
  }

  /** The path cut wherever it turns by more than the angle, in radians, from one edge to the next, and before the edge `cutAt`. */
  stretches(cornerAngle: number, cutAt = 0): readonly Stretch[] {
    const stretches: Stretch[] = [];
    for (const [index, stations] of this.#edges.entries()) {
      const [start, end, last] = [stations[0], stations.at(-1), stretches.at(-1)];
      if (!start || !end) continue;
      if (last && index !== cutAt && vecAngle(last.end.tangent, start.tangent) <= cornerAngle) {
        stretches.splice(-1, 1, { ...last, to: index + 1, stations: [...last.stations, ...stations.slice(1)], end });
      } else stretches.push({ from: index, to: index + 1, stations, start, end });
    }
    return stretches;
  }

  #carried(from: Station, param: number, tangent: Vec3): Station {
    const share = this.#curve.distanceAt(param) / this.#curve.length;
    const across = turned(
      axisAngleMatrix(tangent, this.#twist * (share - from.share)),
      turned(turnBetween(from.tangent, tangent), from.across),
    );
    return { point: this.#curve.at(param), tangent, across, share };
  }
}

const turned = (m: Matrix3, direction: Vec3): Vec3 => transformDirectionBy({ m, t: [0, 0, 0] }, direction);

/** What takes the profile from one station to the other. */
export function motionBetween(from: Station, to: Station, parallel: boolean): RigidTransform {
  if (parallel) return { m: UNIT_MATRIX, t: vecSub(to.point, from.point) };
  const [a, b] = [vecCross(from.tangent, from.across), vecCross(to.tangent, to.across)];
  const [x, z] = [to.across, to.tangent];
  const out: RigidTransform = { m: [x[0], b[0], z[0], x[1], b[1], z[1], x[2], b[2], z[2]], t: to.point };
  const into: RigidTransform = { m: [...from.across, ...a, ...from.tangent], t: [0, 0, 0] };
  return placementProduct(out, placementProduct(into, { m: UNIT_MATRIX, t: vecSub([0, 0, 0], from.point) }));
}

/** The radius of the tightest bend; infinite on a straight line. */
export const tightestBend = (stations: readonly Station[]): number =>
  stations.reduce((least, station, index) => {
    const next = stations[index + 1];
    return next
      ? Math.min(least, vecDistance(station.point, next.point) / vecAngle(station.tangent, next.tangent))
      : least;
  }, Infinity);
