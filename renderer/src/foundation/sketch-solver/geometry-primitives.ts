/*
 * Turns a sketch into the unknowns and equations that a solver works on. The constructor gives
 * points and circles their unknowns, held where a projection holds them, and lines, arcs and
 * ellipses are then looked up as combinations of those. Asking for a length or an ellipse may add
 * unknowns and push to `definitions` the equations that tie them to the points, so both lists are
 * complete only after the last request. `shapePrimitives` makes such requests itself and returns
 * what keeps an arc or an ellipse in shape.
 */
import { add2, dist2, normalize2, scale2, sub2, type Vec2 } from "../math/vec2.ts";
import { entityPointIds } from "../sketch/entities.ts";
import {
  entityMap,
  ORIGIN_POINT_ID,
  type ArcEntity,
  type EllipseEntity,
  type EllipticArcEntity,
  type EntityMap,
  type Sketch,
  type SketchEntity,
} from "../sketch/sketch.ts";

import { lineLength, perpendicular, pointOnEllipse, pointOnLine, type Equation } from "./equations.ts";
import { SolverInputError } from "./solve-request.ts";
import type { SolverPrimitives } from "./solver-item.ts";
import {
  Unknowns,
  type SolverCircle,
  type SolverEllipse,
  type SolverLine,
  type SolverPoint,
  type Unknown,
} from "./unknowns.ts";

/**
 * The sketch's geometry as unknowns. Points and circles have theirs from the start; lengths and ellipses get them when
 * something asks for them, with the equations that say what they mean.
 */
export class SolverGeometry {
  readonly entities: EntityMap;
  readonly unknowns = new Unknowns();
  /** Each explains an unknown of its own, so they hold whatever the sketch asks for. */
  readonly definitions: Equation[] = [];

  readonly #points = new Map<string, SolverPoint>();
  readonly #circles = new Map<string, SolverCircle>();
  readonly #ellipses = new Map<string, SolverEllipse>();
  /**
   * Keyed by the x unknowns of the two ends, so that each pair of points has one length.
   */
  readonly #lengths = new Map<string, Unknown>();

  constructor(sketch: Sketch) {
    this.entities = entityMap(sketch);
    // Has to come first, because an unknown is told whether it is fixed when it is added.
    const { pointIds, circleIds } = projectedGeometry(sketch, this.entities);
    this.#points.set(ORIGIN_POINT_ID, { x: this.constant(0), y: this.constant(0) });
    for (const entity of sketch.entities) {
      if (entity.kind !== "point") continue;
      const fixed = pointIds.has(entity.id);
      this.#points.set(entity.id, {
        x: this.unknowns.add(entity.x, fixed),
        y: this.unknowns.add(entity.y, fixed),
      });
    }
    // A second pass, since a circle may be listed before its center, whose unknowns must exist by
    // now.
    for (const entity of sketch.entities) {
      requirePoints(this.entities, entity.id, entityPointIds(entity));
      if (entity.kind !== "circle") continue;
      const center = this.point(entity.center);
      const radius = this.unknowns.add(entity.radius, circleIds.has(entity.id));
      if (center) this.#circles.set(entity.id, { center, radius });
    }
  }

  /**
   * Each call adds another fixed unknown, even for a value that was asked for before.
   */
  constant(value: number): Unknown {
    return this.unknowns.add(value, true);
  }

  point(id: string | undefined): SolverPoint | undefined {
    return id === undefined ? undefined : this.#points.get(id);
  }

  position(point: SolverPoint): Vec2 {
    return [this.unknowns.valueOf(point.x), this.unknowns.valueOf(point.y)];
  }

  /**
   * True for no points at all; one free coordinate is enough to make it false.
   */
  isFixed(...points: readonly SolverPoint[]): boolean {
    return points.every(({ x, y }) => this.unknowns.isFixed(x) && this.unknowns.isFixed(y));
  }

  line(id: string | undefined): SolverLine | undefined {
    const entity = id === undefined ? undefined : this.entities.get(id);
    return entity?.kind === "line" ? this.lineBetween(entity.a, entity.b) : undefined;
  }

  lineBetween(a: string | undefined, b: string | undefined): SolverLine | undefined {
    const start = this.point(a);
    const end = this.point(b);
    // The line holds the points' own unknowns, so lines that share an end are joined without an
    // equation.
    return start && end && { a: start, b: end };
  }

  /** The length of a line, or the distance of two points. */
  length(line: SolverLine): Unknown {
    const { a, b } = line;
    // The lower unknown goes first: ends with x unknowns 4 and 2 give "2,4" whichever way the line
    // runs.
    const key = a.x < b.x ? `${a.x},${b.x}` : `${b.x},${a.x}`;
    const known = this.#lengths.get(key);
    if (known !== undefined) return known;
    const fixed = this.isFixed(a, b);
    // It starts at the present distance, so the defining equation holds before anything has moved.
    const length = this.unknowns.add(dist2(this.position(a), this.position(b)), fixed);
    // Between fixed points the length is a constant, and there is nothing left to define.
    if (!fixed) this.definitions.push(lineLength(line, length));
    this.#lengths.set(key, length);
    return length;
  }

  /** A circle, or the circle that an arc is part of. */
  circle(id: string | undefined): SolverCircle | undefined {
    const entity = id === undefined ? undefined : this.entities.get(id);
    // An arc has no radius of its own: it is the length from center to start, the same unknown
    // that `arcShape` sets equal to the length at its end.
    if (entity?.kind !== "arc") return id === undefined ? undefined : this.#circles.get(id);
    const spoke = this.lineBetween(entity.center, entity.start);
    return spoke && { center: spoke.a, radius: this.length(spoke) };
  }

  ellipse(id: string | undefined): SolverEllipse | undefined {
    const entity = id === undefined ? undefined : this.entities.get(id);
    if (entity?.kind !== "ellipse" && entity?.kind !== "ellipticArc") return undefined;
    const known = this.#ellipses.get(entity.id);
    const major = this.lineBetween(entity.center, entity.major);
    const minor = this.lineBetween(entity.center, entity.minor);
    if (known || !major || !minor) return known;

    const lengths = [major, minor].map((axis) => dist2(this.position(axis.a), this.position(axis.b)));
    // The foci lie on the longer axis, whichever that is called: lengths 3 for major and 5 for
    // minor make minor the long one. Equal lengths keep major. The choice is made from the
    // positions at the first request and then kept with the ellipse.
    const [long, short] = (lengths[0] ?? 0) < (lengths[1] ?? 0) ? [minor, major] : [major, minor];
    // Both axes begin at the center, so three points decide.
    const fixed = this.isFixed(major.a, major.b, minor.b);
    const focus = ellipseFocus(this.position(long.a), this.position(long.b), this.position(short.b));
    const ellipse = {
      center: long.a,
      focus: { x: this.unknowns.add(focus[0], fixed), y: this.unknowns.add(focus[1], fixed) },
      minor: this.length(short),
    };
    // Two equations for the two new unknowns: the focus lies on the long axis, and that axis ends
    // on the ellipse.
    if (!fixed) this.definitions.push(pointOnLine(ellipse.focus, long), pointOnEllipse(long.b, ellipse));
    this.#ellipses.set(entity.id, ellipse);
    return ellipse;
  }
}

/** What a body's edges hold in place: their points, and the radii of their circles. */
export function projectedGeometry(
  { projections = [] }: Sketch,
  entities: EntityMap,
): { readonly pointIds: ReadonlySet<string>; readonly circleIds: ReadonlySet<string> } {
  const curves = projections.flatMap((projection) => projection.entities).map((id) => entities.get(id));
  // An arc needs no entry for its radius, which follows from its held points; a circle's radius is
  // an unknown of its own.
  return {
    pointIds: new Set(curves.flatMap(entityPointIds)),
    circleIds: new Set(curves.filter((curve) => curve?.kind === "circle").map(({ id }) => id)),
  };
}

export function requirePoints(entities: EntityMap, ownerId: string, pointIds: readonly string[]): void {
  for (const id of pointIds) {
    // The first id that is absent or names something else ends the solve, with the owner reported
    // along with it.
    if (entities.get(id)?.kind !== "point") throw new SolverInputError(`Missing point "${id}"`, ownerId);
  }
}

/** What makes points a shape: the two ends of an arc are equally far from its centre. */
export function shapePrimitives(geometry: SolverGeometry, entity: SketchEntity): SolverPrimitives | undefined {
  if (entity.kind === "arc") return arcShape(geometry, entity);
  return entity.kind === "ellipse" || entity.kind === "ellipticArc" ? ellipseShape(geometry, entity) : undefined;
}

function arcShape(geometry: SolverGeometry, { center, start, end }: ArcEntity): SolverPrimitives | undefined {
  const first = geometry.lineBetween(center, start);
  const last = geometry.lineBetween(center, end);
  // With all three points held no unknown is left that an equation could move.
  if (!first || !last || geometry.isFixed(first.a, first.b, last.b)) return undefined;
  return { equal: [[geometry.length(first), geometry.length(last)]] };
}

function ellipseShape(
  geometry: SolverGeometry,
  entity: EllipseEntity | EllipticArcEntity,
): SolverPrimitives | undefined {
  const major = geometry.lineBetween(entity.center, entity.major);
  const minor = geometry.lineBetween(entity.center, entity.minor);
  if (!major || !minor) return undefined;
  // Axes that are held entirely get no equation, as nothing could turn them.
  const equations = geometry.isFixed(major.a, major.b, minor.b) ? [] : [perpendicular(major, minor)];
  if (entity.kind === "ellipticArc") {
    // Only an arc asks for the focus here; a whole ellipse gets by with its perpendicular axes.
    const ellipse = geometry.ellipse(entity.id);
    for (const id of [entity.start, entity.end]) {
      const point = geometry.point(id);
      if (point && ellipse && !geometry.isFixed(point)) equations.push(pointOnEllipse(point, ellipse));
    }
  }
  return { equations };
}

/** The focus on the side of the longer semi-axis' end. */
function ellipseFocus(center: Vec2, long: Vec2, short: Vec2): Vec2 {
  // Semi-axes of 5 and 3 put the focus √(25 − 9) = 4 from the center. The lower bound of 0 keeps
  // rounding from asking for the root of a negative number when both are nearly equal.
  const distance = Math.sqrt(Math.max(0, dist2(center, long) ** 2 - dist2(center, short) ** 2));
  return add2(center, scale2(normalize2(sub2(long, center)), distance));
}
