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

/** How much rather a place moves than a circle changes its size. */
const SIZE_RELUCTANCE = 1e5;

/** Values by the number of their unknown. */
export class Unknowns {
  readonly values: number[] = [];
  readonly #fixed = new Set<Unknown>();
  readonly #sizes = new Set<Unknown>();
  readonly #coordinates = new Set<Unknown>();

  add(value: number): Unknown {
    return this.values.push(value) - 1;
  }

  addConstant(value: number): Unknown {
    const unknown = this.add(value);
    this.#fixed.add(unknown);
    return unknown;
  }

  addSize(value: number): Unknown {
    const unknown = this.add(value);
    this.#sizes.add(unknown);
    return unknown;
  }

  /** Of a point that can move. */
  addCoordinate(value: number): Unknown {
    const unknown = this.add(value);
    this.#coordinates.add(unknown);
    return unknown;
  }

  readonly valueOf = (unknown: Unknown): number => this.values[unknown] ?? Number.NaN;

  isFixed(unknown: Unknown): boolean {
    return this.#fixed.has(unknown);
  }

  isCoordinate(unknown: Unknown): boolean {
    return this.#coordinates.has(unknown);
  }

  reluctanceOf(unknown: Unknown): number {
    return this.#sizes.has(unknown) ? SIZE_RELUCTANCE : 1;
  }

  /** Takes over what was solved. */
  take(valueOf: (unknown: Unknown) => number): void {
    for (const unknown of this.values.keys()) this.values[unknown] = valueOf(unknown);
  }
}
