/*
 * Collects the text of new STEP records for planes, round surfaces, lines, circles, ellipses and
 * their placements. The parts of a shape are added before the record that refers to them, since
 * their numbers are known only once add has given them out. Callers put the finished text into the
 * file behind its own records, and point existing records to the numbers they got back.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { PlainCurve } from "./fit-curve.ts";
import type { PlainSurface } from "./fit-surface.ts";

/** Writes records that a file lacks, and answers their numbers. */
export class StatementWriter {
  readonly #statements: string[] = [];
  readonly #angleUnit: number | undefined;
  #lastId: number;

  /** The unit of the file's angles in radians, if it has one. */
  constructor(highestId: number, angleUnit: number | undefined) {
    // Has to be the highest number in the file, or new records would take numbers that are already
    // in use.
    this.#lastId = highestId;
    this.#angleUnit = angleUnit;
  }

  get text(): string {
    return this.#statements.join("");
  }

  /** Angles about the axis run from the start. Null when the file's angles can't be told. */
  surface(surface: PlainSurface, start: Vec3): number | null {
    // Asked before anything is added, so that a refused cone leaves no stray placement behind.
    if (surface.type === "cone" && this.#angleUnit === undefined) return null;
    const placement = this.placement(surface, start);
    switch (surface.type) {
      case "plane":
        return this.add(`PLANE('',${placement})`);
      case "cylinder":
        return this.add(`CYLINDRICAL_SURFACE('',${placement},${real(surface.radius)})`);
      case "cone":
        // Radians become the file's unit by division: with degrees, where the unit is about
        // 0.01745, an angle of 0.7854 is written as about 45.
        return this.add(
          `CONICAL_SURFACE('',${placement},${real(surface.radius)},${real(surface.angle / (this.#angleUnit ?? 1))})`,
        );
      case "sphere":
        return this.add(`SPHERICAL_SURFACE('',${placement},${real(surface.radius)})`);
      case "torus":
        return this.add(`TOROIDAL_SURFACE('',${placement},${real(surface.radius)},${real(surface.thickness)})`);
    }
  }

  curve(curve: PlainCurve): number {
    if (curve.type === "line") {
      const vector = this.add(`VECTOR('',#${this.#direction(curve.axis)},1.)`);
      return this.add(`LINE('',#${this.#point(curve.point)},#${vector})`);
    }
    const placement = this.placement(curve, curve.start);
    return curve.type === "circle"
      ? this.add(`CIRCLE('',${placement},${real(curve.radius)})`)
      : this.add(`ELLIPSE('',${placement},${real(curve.radius)},${real(curve.smallRadius)})`);
  }

  /** Answers a reference to it. */
  placement({ point, axis }: { readonly point: Vec3; readonly axis: Vec3 }, start: Vec3): string {
    // The start becomes the reference direction, from which angles about the axis count.
    const parts = [this.#point(point), this.#direction(axis), this.#direction(start)];
    return `#${this.add(`AXIS2_PLACEMENT_3D('',${parts.map((id) => `#${id}`).join()})`)}`;
  }

  #point(point: Vec3): number {
    // The point 0, 0.5, 12 is written as (0.E+0,5.E-1,1.2E+1).
    return this.add(`CARTESIAN_POINT('',(${point.map(real).join()}))`);
  }

  #direction(direction: Vec3): number {
    return this.add(`DIRECTION('',(${direction.map(real).join()}))`);
  }

  add(body: string): number {
    this.#lastId += 1;
    this.#statements.push(`#${this.#lastId}=${body};\n`);
    return this.#lastId;
  }
}

/** Numbers need a point, and exponents a capital letter. */
const real = (value: number): string =>
  value
    .toExponential()
    .replace(/^(-?\d)e/u, "$1.e")
    .toUpperCase();
