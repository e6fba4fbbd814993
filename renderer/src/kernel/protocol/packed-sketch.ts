/*
 * Turns an evaluated sketch into a few typed arrays for the trip to the window, and back into an
 * object of the same shape. Packing writes the points of all outlines, holes and curves into one
 * array and leaves only counts in the records. Unpacking walks the same order and cuts the array
 * by those counts, so the two functions must change together. The unpacked profiles and curves
 * keep views into the array and build their lists of points on first access.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type {
  EvaluatedCurve,
  EvaluatedProfile,
  EvaluatedSketch,
} from "#foundation/model/evaluation/evaluated-sketch.ts";
import { keepSketchShapes, makeSketchShapes, type SketchShapes } from "#foundation/model/evaluation/sketch-shapes.ts";

import { triplesOf } from "./write-triples.ts";

/** Points stand in `numbers` and triangles in `shapes`, and here only how many numbers they are. */
interface PackedProfile extends Pick<EvaluatedProfile, "key" | "center" | "area"> {
  /**
   * A count of points, each of which takes three places in `numbers`.
   */
  readonly outline: number;
  readonly holes: readonly number[];
  /**
   * A count of single numbers in the fill positions, not of triangles or points.
   */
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
  readonly shapes: SketchShapes;
}

export function packSketch(sketch: EvaluatedSketch): PackedSketch {
  // A typed array can't grow and drops writes past its end without an error, so the size has to
  // count exactly what `pack` writes.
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
    // The properties are evaluated in this order, outline before holes, and that fixes the layout.
    // An outline of 4 points with one hole of 3 takes places 0 to 11 and then 12 to 20.
    return { ...profile, outline: pack(outline), holes: holes.map(pack), triangles: triangles.length };
  });
  // Has to run after the profiles, because `pack` moves the shared position `at` on.
  const curves = sketch.curves.map(({ points, ...curve }): PackedCurve => ({ ...curve, points: pack(points) }));
  return { ...sketch, profiles, curves, numbers, shapes: makeSketchShapes(sketch) };
}

/** To be handed over instead of copied. */
export const buffersOfSketch = ({ numbers, shapes: { curves, fill } }: PackedSketch): readonly ArrayBufferLike[] =>
  [numbers, curves.segments, curves.localIndex, fill.positions, fill.indices, fill.localIndex].map(
    ({ buffer }) => buffer,
  );

/**
 * Has to visit the same lists as `packSketch`: outlines, holes and curve points, but not
 * triangles, which travel in `shapes`.
 */
function numberCount({ profiles, curves }: EvaluatedSketch): number {
  let count = 0;
  for (const { outline, holes } of profiles) {
    count += 3 * outline.length;
    for (const hole of holes) count += 3 * hole.length;
  }
  for (const { points } of curves) count += 3 * points.length;
  return count;
}

export function unpackSketch({ numbers, shapes, ...sketch }: PackedSketch): EvaluatedSketch {
  let start = 0;
  // The first argument is read before the second moves `start` on. With `start` at 12 and a count
  // of 3, the view covers places 12 to 20 and `start` becomes 21. A view shares the buffer, so no
  // points are copied here.
  const next = (count: number): Float64Array => numbers.subarray(start, (start += 3 * count));
  let triangle = 0;
  const profiles = sketch.profiles.map(({ outline, holes, triangles, ...profile }) => {
    // Relies on the fill positions holding the profiles one after another in the order of the
    // list. The count is already in single numbers, so there is no factor of 3.
    const fill = shapes.fill.positions.subarray(triangle, (triangle += triangles));
    // Arguments are evaluated from left to right, so the outline is taken before the holes, as it
    // was packed.
    return new UnpackedProfile(profile, fill, next(outline), holes.map(next));
  });
  const curves = sketch.curves.map((curve) => new UnpackedCurve(curve, next(curve.points)));
  const unpacked = { ...sketch, profiles, curves };
  // The shapes came ready made; they are handed over with the very object that is returned, not
  // with a copy.
  keepSketchShapes(unpacked, shapes);
  return unpacked;
}

/** Lists of points are made when somebody asks for them, which for most regions of a drawing nobody does. */
class UnpackedProfile implements EvaluatedProfile {
  readonly key: string;
  readonly center: Vec3;
  readonly area: number;
  readonly triangles: Float32Array;
  readonly outlineNumbers: Float64Array;
  readonly #holeNumbers: readonly Float64Array[];
  #outline: readonly Vec3[] | undefined;
  #holes: readonly (readonly Vec3[])[] | undefined;

  constructor(
    { key, center, area }: Pick<EvaluatedProfile, "key" | "center" | "area">,
    triangles: Float32Array,
    outlineNumbers: Float64Array,
    holeNumbers: readonly Float64Array[],
  ) {
    this.key = key;
    this.center = center;
    this.area = area;
    this.triangles = triangles;
    this.outlineNumbers = outlineNumbers;
    this.#holeNumbers = holeNumbers;
  }

  /**
   * A getter on the prototype, so a spread or a structured clone of the profile does not carry it;
   * read it by name.
   */
  get outline(): readonly Vec3[] {
    // Later reads return the same list, so code that compares by identity sees no change.
    return (this.#outline ??= triplesOf(this.outlineNumbers));
  }

  get holes(): readonly (readonly Vec3[])[] {
    return (this.#holes ??= this.#holeNumbers.map(triplesOf));
  }
}

/**
 * Keeps the points of a curve as a view until they are read, in the same way as the profile above.
 */
class UnpackedCurve implements EvaluatedCurve {
  readonly entityId: string;
  readonly kind: EvaluatedCurve["kind"];
  readonly construction: boolean;
  readonly #numbers: Float64Array;
  #points: readonly Vec3[] | undefined;

  constructor({ entityId, kind, construction }: Omit<EvaluatedCurve, "points">, numbers: Float64Array) {
    this.entityId = entityId;
    this.kind = kind;
    this.construction = construction;
    this.#numbers = numbers;
  }

  get points(): readonly Vec3[] {
    return (this.#points ??= triplesOf(this.#numbers));
  }
}
