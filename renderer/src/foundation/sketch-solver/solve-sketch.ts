import { expressionRefs } from "../expressions/compile.ts";
import { dist2 } from "../math/vec2.ts";
import {
  entityMap,
  pointOf,
  type EntityMap,
  type Sketch,
  type SketchDimension,
  type SketchEntity,
} from "../sketch/sketch.ts";

import { mapChanged } from "./changed-records.ts";
import { determinedItems } from "./determined-items.ts";
import { evaluateDimensionValues, refreshDrivenDimensions } from "./dimension-values.ts";
import type { ValueOf } from "./problem/equations.ts";
import { firstGuess } from "./problem/first-guess.ts";
import type { SolverGeometry } from "./problem/solver-geometry.ts";
import { buildSolverPrimitives, type SolverProblem } from "./problem/solver-problem.ts";
import { SolverInputError, type RefusedSketch, type SolveRequest, type SolveResult } from "./solve-request.ts";
import { dragGeometry } from "./solving/drag-geometry.ts";
import type { Planegcs } from "./solving/load-planegcs.ts";
import { solveProblem } from "./solving/solve-problem.ts";

type Refusal = Pick<RefusedSketch, "status" | "message"> & Partial<RefusedSketch>;

/** A solved problem, from which a drag sets out. */
interface SettledSketch {
  readonly status: "settled";
  readonly problem: SolverProblem;
  /** Of the driving dimensions, by id. */
  readonly values: ReadonlyMap<string, number>;
  readonly dof: number;
}

export type Settled = SettledSketch | Refusal;

/** Curves smaller than this have collapsed. */
const SMALLEST_SIZE = 1e-6;

export function solveSketch(library: Planegcs, request: SolveRequest): SolveResult {
  const start = performance.now();
  return finishSketch(request, settleSketch(library, request), start);
}

/** All that does not depend on a drag. */
export function settleSketch(library: Planegcs, { sketch, paramValues }: SolveRequest): Settled {
  const reader = readerOfDriven(sketch.dimensions);
  if (reader) {
    const message = `Dimension ${reader.name} uses a reference dimension; only driving dimensions can be used in expressions`;
    return { status: "invalid", message, conflicting: [reader.id] };
  }
  const driving = sketch.dimensions.filter(({ driven }) => !driven);
  const evaluation = evaluateDimensionValues(driving, new Map(paramValues));
  if (!evaluation.ok) {
    return { status: "invalid", message: evaluation.message, conflicting: [evaluation.dimensionId] };
  }
  const { values } = evaluation;

  let problem: SolverProblem;
  try {
    problem = buildSolverPrimitives(firstGuess(sketch), values);
  } catch (error) {
    if (!(error instanceof SolverInputError)) throw error;
    return { status: "invalid", message: error.message, conflicting: [error.ownerId] };
  }

  const { solved, freedom: dof, conflicting, redundant } = solveProblem(library, problem);
  if (conflicting.length > 0) {
    return { status: "overconstrained", message: "Conflicting constraints", dof, conflicting, redundant };
  }
  if (redundant.length > 0) return { status: "overconstrained", message: "Redundant constraints", dof, redundant };
  if (!solved) return { status: "failed", message: "The sketch could not be solved with these values", dof };
  return { status: "settled", problem, values, dof };
}

export function refusal({ sketch }: SolveRequest, start: number, reason: Refusal): RefusedSketch {
  const ms = performance.now() - start;
  return { dof: 0, conflicting: [], redundant: [], ...reason, sketch, determined: null, ms };
}

/** Carries out the drag, and tells what became of the sketch. */
export function finishSketch(request: SolveRequest, settled: Settled, start: number): SolveResult {
  if (settled.status !== "settled") return refusal(request, start, settled);
  const { sketch, drag, analyze } = request;
  const { problem, values, dof } = settled;
  const { geometry } = problem;
  const valueOf = drag ? dragGeometry(problem, drag) : geometry.unknowns.valueOf;
  const solved = refreshDrivenDimensions(withValues(sketch, geometry, valueOf, values));
  const entities = entityMap(solved);
  if (solved.entities.some((entity) => !(sizeOf(entities, entity) >= SMALLEST_SIZE))) {
    return refusal(request, start, { status: "failed", message: "These constraints would collapse the geometry", dof });
  }
  const determined = analyze ? determinedItems(problem, solved, dof) : null;
  const ms = performance.now() - start;
  return { status: "ok", sketch: solved, dof, conflicting: [], redundant: [], message: null, determined, ms };
}

/** The first dimension whose expression reads a reference dimension, which has no value until the sketch is solved. */
function readerOfDriven(dimensions: readonly SketchDimension[]): SketchDimension | undefined {
  const driven = new Set(dimensions.filter((dimension) => dimension.driven).map(({ name }) => name));
  if (driven.size === 0) return undefined;
  return dimensions.find(
    (dimension) => !dimension.driven && expressionRefs(dimension.expression ?? "").some((name) => driven.has(name)),
  );
}

/** Keeps every record, and every list, in which nothing changed. */
function withValues(
  sketch: Sketch,
  geometry: SolverGeometry,
  valueOf: ValueOf,
  dimensionValues: ReadonlyMap<string, number>,
): Sketch {
  const entities = mapChanged(sketch.entities, (entity) => {
    if (entity.kind === "point") {
      const point = geometry.point(entity.id);
      const x = point ? valueOf(point.x) : entity.x;
      const y = point ? valueOf(point.y) : entity.y;
      return x === entity.x && y === entity.y ? entity : { ...entity, x, y };
    }
    if (entity.kind !== "circle") return entity;
    const circle = geometry.circle(entity.id);
    const radius = circle ? valueOf(circle.radius) : entity.radius;
    return radius === entity.radius ? entity : { ...entity, radius };
  });
  const dimensions = mapChanged(sketch.dimensions, (dimension) => {
    const value = dimensionValues.get(dimension.id) ?? dimension.value;
    return value === dimension.value ? dimension : { ...dimension, value };
  });
  if (entities === sketch.entities && dimensions === sketch.dimensions) return sketch;
  return { ...sketch, entities, dimensions };
}

/** The size below which a curve is no curve any more; without one, nothing can collapse. */
function sizeOf(entities: EntityMap, entity: SketchEntity): number {
  const distance = (a: string, b: string): number => {
    const start = pointOf(entities, a);
    const end = pointOf(entities, b);
    return start && end ? dist2(start, end) : Number.NaN;
  };
  switch (entity.kind) {
    case "line":
      return distance(entity.a, entity.b);
    case "circle":
      return entity.radius;
    case "arc":
      return distance(entity.center, entity.start);
    case "ellipse":
    case "ellipticArc":
      return Math.min(distance(entity.center, entity.major), distance(entity.center, entity.minor));
    case "point":
    case "spline":
    case "text":
      return Infinity;
  }
}
