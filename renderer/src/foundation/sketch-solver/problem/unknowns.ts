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

type Kind = "constant" | "size" | "coordinate" | "other";

/** Values by the number of their unknown. */
export class Unknowns {
  readonly values: number[] = [];
  readonly #kinds: Kind[] = [];

  add(value: number, kind: Kind = "other"): Unknown {
    this.#kinds.push(kind);
    return this.values.push(value) - 1;
  }

  addConstant(value: number): Unknown {
    return this.add(value, "constant");
  }

  addSize(value: number): Unknown {
    return this.add(value, "size");
  }

  /** Of a point that can move. */
  addCoordinate(value: number): Unknown {
    return this.add(value, "coordinate");
  }

  readonly valueOf = (unknown: Unknown): number => this.values[unknown] ?? Number.NaN;

  isFixed(unknown: Unknown): boolean {
    return this.#kinds[unknown] === "constant";
  }

  isCoordinate(unknown: Unknown): boolean {
    return this.#kinds[unknown] === "coordinate";
  }

  reluctanceOf(unknown: Unknown): number {
    return this.#kinds[unknown] === "size" ? SIZE_RELUCTANCE : 1;
  }

  /** Takes over what was solved. */
  take(valueOf: (unknown: Unknown) => number): void {
    for (const unknown of this.values.keys()) this.values[unknown] = valueOf(unknown);
  }
}
