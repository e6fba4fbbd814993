import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/** A point under the pointer: it follows as far as the constraints allow. */
export interface DragTarget {
  readonly pointId: string;
  /** In the sketch's plane, in millimetres. */
  readonly target: Vec2;
}

export interface SolveRequest {
  readonly sketch: Sketch;
  /** What expressions may name besides the sketch's own dimensions; the window adds the document's parameters. */
  readonly paramValues?: readonly (readonly [name: string, value: number])[];
  readonly drag?: readonly DragTarget[];
  /** Also find the geometry that can no longer move. */
  readonly analyze?: boolean;
  /** Projected edges have moved, and the rest follows by the nearest way. */
  readonly followsSources?: boolean;
  /** What the user sees, where `sketch` is as it was drawn first: of what costs about as much, that stays. */
  readonly shown?: Sketch;
}

interface SolveReport {
  /** Degrees of freedom left; 0 when nothing was solved. */
  readonly dof: number;
  /** Ids of constraints, dimensions or entities. */
  readonly conflicting: readonly string[];
  readonly redundant: readonly string[];
  /** Milliseconds that the solve took. */
  readonly ms: number;
}

export interface SolvedSketch extends SolveReport {
  readonly status: "ok";
  /** Records that did not change are those of the request. */
  readonly sketch: Sketch;
  readonly message: null;
  /** Entities whose place and size are fixed; null when not analysed. */
  readonly determined: readonly string[] | null;
}

export interface RefusedSketch extends SolveReport {
  readonly status: "invalid" | "failed" | "overconstrained";
  /** As requested: a refusal never carries half-solved geometry. */
  readonly sketch: Sketch;
  readonly message: string;
  readonly determined: null;
}

export type SolveResult = SolvedSketch | RefusedSketch;

/** Solves in a worker or on the spot: callers can't tell. */
export interface SketchSolver {
  solve(request: SolveRequest): Promise<SolveResult>;
  /** Absent where there is nothing to release. */
  dispose?(): void;
}

/** An entity, constraint or dimension that can't be expressed; `ownerId` names it. */
export class SolverInputError extends Error {
  readonly ownerId: string;

  constructor(message: string, ownerId: string) {
    super(message);
    this.name = "SolverInputError";
    this.ownerId = ownerId;
  }
}
