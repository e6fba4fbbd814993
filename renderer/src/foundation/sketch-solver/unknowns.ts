/** The number of a value that a sketch is solved for: a coordinate, a radius, a length. Constants have one too. */
export type Unknown = number;

export interface SolverPoint {
  readonly x: Unknown;
  readonly y: Unknown;
}

export interface SolverLine {
  readonly a: SolverPoint;
  readonly b: SolverPoint;
}

/** A circle, or the circle of an arc. */
export interface SolverCircle {
  readonly center: SolverPoint;
  readonly radius: Unknown;
}

export interface SolverEllipse {
  readonly center: SolverPoint;
  readonly focus: SolverPoint;
  /** The length of the minor semi-axis. */
  readonly minor: Unknown;
}

/** Values by the number of their unknown. */
export class Unknowns {
  readonly values: number[] = [];
  readonly #fixed: boolean[] = [];

  add(value: number, fixed = false): Unknown {
    this.#fixed.push(fixed);
    return this.values.push(value) - 1;
  }

  valueOf(unknown: Unknown): number {
    return this.values[unknown] ?? Number.NaN;
  }

  /** Takes over what was solved. */
  take(valueOf: (unknown: Unknown) => number): void {
    this.values.forEach((_, unknown) => (this.values[unknown] = valueOf(unknown)));
  }

  isFixed(unknown: Unknown): boolean {
    return this.#fixed[unknown] === true;
  }
}
