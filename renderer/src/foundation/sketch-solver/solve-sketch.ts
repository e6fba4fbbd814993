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

import { determinedItems } from "./determined-items.ts";
import { evaluateDimensionValues, refreshDrivenDimensions } from "./dimension-values.ts";
import type { Pull } from "./gcs-system.ts";
import type { SolverGeometry } from "./geometry-primitives.ts";
import type { Planegcs } from "./load-planegcs.ts";
import { solveProblem } from "./solve-problem.ts";
import {
  SolverInputError,
  type DragTarget,
  type RefusedSketch,
  type SolvedSketch,
  type SolveRequest,
  type SolveResult,
} from "./solve-request.ts";
import { buildSolverPrimitives, type SolverProblem } from "./solver-problem.ts";

type Refusal = Pick<RefusedSketch, "status" | "message"> & Partial<RefusedSketch>;

/** Curves smaller than this have collapsed. */
const SMALLEST_SIZE = 1e-6;

export function solveSketch(library: Planegcs, request: SolveRequest): SolveResult {
  const start = performance.now();
  const answer = solve(library, request);
  const ms = performance.now() - start;
  if (answer.status === "ok") return { ...answer, ms };
  return { dof: 0, conflicting: [], redundant: [], ...answer, sketch: request.sketch, determined: null, ms };
}

function solve(
  library: Planegcs,
  { sketch, paramValues, drag = [], analyze }: SolveRequest,
): Omit<SolvedSketch, "ms"> | Refusal {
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

  let problem: SolverProblem;
  try {
    problem = buildSolverPrimitives(sketch, evaluation.values);
  } catch (error) {
    if (!(error instanceof SolverInputError)) throw error;
    return { status: "invalid", message: error.message, conflicting: [error.ownerId] };
  }

  const { solved, freedom: dof, conflicting, redundant } = solveProblem(library, problem, pullsOf(problem, drag));
  const report = { dof, conflicting, redundant };
  if (conflicting.length > 0) return { status: "overconstrained", message: "Conflicting constraints", ...report };
  if (redundant.length > 0) return { status: "overconstrained", message: "Redundant constraints", ...report };
  if (!solved) return { status: "failed", message: "The sketch could not be solved with these values", dof };

  const solvedSketch = refreshDrivenDimensions(withSolvedValues(sketch, problem.geometry, evaluation.values));
  const entities = entityMap(solvedSketch);
  if (solvedSketch.entities.some((entity) => !(sizeOf(entities, entity) >= SMALLEST_SIZE))) {
    return { status: "failed", message: "These constraints would collapse the geometry", dof };
  }
  const determined = analyze ? determinedItems(library, problem, solvedSketch, dof) : null;
  return { status: "ok", sketch: solvedSketch, message: null, determined, ...report };
}

/** The first dimension whose expression reads a reference dimension, which has no value until the sketch is solved. */
function readerOfDriven(dimensions: readonly SketchDimension[]): SketchDimension | undefined {
  const driven = new Set(dimensions.filter((dimension) => dimension.driven).map(({ name }) => name));
  if (driven.size === 0) return undefined;
  return dimensions.find(
    (dimension) => !dimension.driven && expressionRefs(dimension.expression ?? "").some((name) => driven.has(name)),
  );
}

const pullsOf = ({ geometry }: SolverProblem, drag: readonly DragTarget[]): readonly Pull[] =>
  drag.flatMap(({ pointId, target }) => {
    const point = geometry.point(pointId);
    if (!point) return [];
    return [
      { unknown: point.x, target: target[0] },
      { unknown: point.y, target: target[1] },
    ];
  });

/** Keeps every record, and every list, in which nothing changed. */
function withSolvedValues(sketch: Sketch, geometry: SolverGeometry, values: ReadonlyMap<string, number>): Sketch {
  const entities = mapChanged(sketch.entities, (entity) => {
    if (entity.kind === "point") {
      const point = geometry.point(entity.id);
      const [x, y] = point ? geometry.position(point) : [entity.x, entity.y];
      return x === entity.x && y === entity.y ? entity : { ...entity, x, y };
    }
    if (entity.kind !== "circle") return entity;
    const circle = geometry.circle(entity.id);
    const radius = circle ? geometry.unknowns.valueOf(circle.radius) : entity.radius;
    return radius === entity.radius ? entity : { ...entity, radius };
  });
  const dimensions = mapChanged(sketch.dimensions, (dimension) => {
    const value = values.get(dimension.id) ?? dimension.value;
    return value === dimension.value ? dimension : { ...dimension, value };
  });
  if (entities === sketch.entities && dimensions === sketch.dimensions) return sketch;
  return { ...sketch, entities, dimensions };
}

function mapChanged<T>(items: readonly T[], change: (item: T) => T): readonly T[] {
  const changed = items.map(change);
  return changed.every((item, index) => item === items[index]) ? items : changed;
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
