import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type {
  EvaluatedCurve,
  EvaluatedProfile,
  EvaluatedSketch,
} from "#foundation/model/evaluation/evaluated-sketch.ts";

/** Points stand in `numbers`, and here only how many they are. */
interface PackedProfile extends Pick<EvaluatedProfile, "key" | "center" | "area"> {
  readonly outline: number;
  readonly holes: readonly number[];
  readonly triangles: number;
}

interface PackedCurve extends Omit<EvaluatedCurve, "points"> {
  readonly points: number;
}

/**
 * A sketch on its way to the window. A drawing has a million points, and the window would stand still while the browser
 * reads them as so many lists.
 */
export interface PackedSketch extends Omit<EvaluatedSketch, "profiles" | "curves"> {
  readonly profiles: readonly PackedProfile[];
  readonly curves: readonly PackedCurve[];
  readonly numbers: Float64Array;
}

export function packSketch(sketch: EvaluatedSketch): PackedSketch {
  const numbers = new Float64Array(numberCount(sketch));
  let at = 0;
  const pack = (points: readonly Vec3[]): number => {
    for (const point of points) {
      numbers[at++] = point[0];
      numbers[at++] = point[1];
      numbers[at++] = point[2];
    }
    return points.length;
  };
  const profiles = sketch.profiles.map(({ outline, holes, triangles, ...profile }): PackedProfile => {
    const packed = { ...profile, outline: pack(outline), holes: holes.map(pack), triangles: triangles.length };
    numbers.set(triangles, at);
    at += triangles.length;
    return packed;
  });
  const curves = sketch.curves.map(({ points, ...curve }): PackedCurve => ({ ...curve, points: pack(points) }));
  return { ...sketch, profiles, curves, numbers };
}

function numberCount({ profiles, curves }: EvaluatedSketch): number {
  let count = 0;
  for (const { outline, holes, triangles } of profiles) {
    count += 3 * outline.length + triangles.length;
    for (const hole of holes) count += 3 * hole.length;
  }
  for (const { points } of curves) count += 3 * points.length;
  return count;
}

/** Lists of points are made when somebody asks for them, which for most regions of a drawing nobody does. */
export function unpackSketch({ numbers, ...sketch }: PackedSketch): EvaluatedSketch {
  let start = 0;
  const next = (count: number): Float64Array => numbers.subarray(start, (start += count));
  const unpack = (count: number): (() => readonly Vec3[]) => {
    const coordinates = next(3 * count);
    return once(() => pointsOf(coordinates));
  };
  const profiles = sketch.profiles.map(({ outline, holes, triangles, ...profile }): EvaluatedProfile => {
    const outlineNumbers = next(3 * outline);
    const outer = once(() => pointsOf(outlineNumbers));
    const inner = holes.map(unpack);
    const loops = once(() => inner.map((hole) => hole()));
    return {
      ...profile,
      outlineNumbers,
      triangles: next(triangles),
      get outline() {
        return outer();
      },
      get holes() {
        return loops();
      },
    };
  });
  const curves = sketch.curves.map(({ points, ...curve }): EvaluatedCurve => {
    const along = unpack(points);
    return {
      ...curve,
      get points() {
        return along();
      },
    };
  });
  return { ...sketch, profiles, curves };
}

function once<Value>(make: () => Value): () => Value {
  let made: Value | undefined;
  return () => (made ??= make());
}

function pointsOf(coordinates: Float64Array): readonly Vec3[] {
  const points: Vec3[] = [];
  for (let at = 0; at < coordinates.length; at += 3) {
    points.push([coordinates[at] ?? 0, coordinates[at + 1] ?? 0, coordinates[at + 2] ?? 0]);
  }
  return points;
}
