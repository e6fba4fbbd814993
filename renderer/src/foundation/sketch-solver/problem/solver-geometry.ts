/*
 * Turns a sketch into numbered unknowns that start from the drawn values, and hands out points,
 * lines, circles and ellipses that refer to those numbers. The constructor makes the points and
 * then the circles; lengths and ellipses are made on first request and cached, so that everyone
 * who asks for the same one shares its unknowns. Such a request may append to `definitions`, so
 * that list is complete only after all requests are made. What rests on fixed points alone becomes
 * a constant and needs no equation.
 */
import { add2, dist2, normalize2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityMap, ORIGIN_POINT_ID, type EntityMap, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { SolverInputError } from "../solve-request.ts";

import { lineLength, pointOnEllipse, pointOnLine, type Equation } from "./equations.ts";
import { projectedGeometry } from "./held-geometry.ts";
import { findJoints, type JointFinder } from "./joints.ts";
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
  readonly jointOf: JointFinder;
  readonly unknowns = new Unknowns();
  /** Each explains an unknown of its own, so they hold whatever the sketch asks for. */
  readonly definitions: Equation[] = [];

  readonly #points = new Map<string, SolverPoint>();
  readonly #circles = new Map<string, SolverCircle>();
  readonly #ellipses = new Map<string, SolverEllipse>();
  readonly #lengths = new Map<string, Unknown>();

  constructor(sketch: Sketch) {
    const { unknowns } = this;
    this.entities = entityMap(sketch);
    this.jointOf = findJoints(sketch);
    const { pointIds, circleIds } = projectedGeometry(sketch, this.entities);
    this.#points.set(ORIGIN_POINT_ID, this.#addPoint([0, 0], true));
    for (const entity of sketch.entities) {
      if (entity.kind === "point") {
        this.#points.set(entity.id, this.#addPoint([entity.x, entity.y], pointIds.has(entity.id)));
      }
    }
    // A second pass, since an entity may be listed before the points that it refers to. A
    // reference to something other than a point ends the whole construction with an error that
    // names the entity.
    for (const entity of sketch.entities) {
      const missing = entityPointIds(entity).find((id) => this.entities.get(id)?.kind !== "point");
      if (missing !== undefined) throw new SolverInputError(`Missing point "${missing}"`, entity.id);
      const center = entity.kind === "circle" ? this.point(entity.center) : undefined;
      if (entity.kind !== "circle" || !center) continue;
      const fixed = circleIds.has(entity.id);
      const radius = fixed ? unknowns.addConstant(entity.radius) : unknowns.addSize(entity.radius);
      this.#circles.set(entity.id, { center, radius });
    }
  }

  /** The origin, or a point of the sketch. */
  point(id: string | undefined): SolverPoint | undefined {
    return id === undefined ? undefined : this.#points.get(id);
  }

  position(point: SolverPoint): Vec2 {
    return [this.unknowns.valueOf(point.x), this.unknowns.valueOf(point.y)];
  }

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
    return start && end && { a: start, b: end };
  }

  /** The length of a line, or the distance of two points. */
  length(line: SolverLine): Unknown {
    const { a, b } = line;
    // The smaller x number comes first, so that a line and its reverse share one length: points
    // whose x are unknowns 4 and 0 give "0,4" either way round. The x number is enough to tell
    // points apart, because each added point gets numbers of its own.
    const key = a.x < b.x ? `${a.x},${b.x}` : `${b.x},${a.x}`;
    const known = this.#lengths.get(key);
    if (known !== undefined) return known;
    const distance = dist2(this.position(a), this.position(b));
    const fixed = this.isFixed(a, b);
    // The unknown starts at the measured distance, so its definition already holds before anything
    // is solved.
    const length = fixed ? this.unknowns.addConstant(distance) : this.unknowns.add(distance);
    if (!fixed) this.definitions.push(lineLength(line, length));
    this.#lengths.set(key, length);
    return length;
  }

  /** A circle, or the circle that an arc is part of. */
  circle(id: string | undefined): SolverCircle | undefined {
    const entity = id === undefined ? undefined : this.entities.get(id);
    if (entity?.kind === "circle") return this.#circles.get(entity.id);
    // The radius is the distance from the centre to the start only. That the end is as far away is
    // a separate condition, which arcShape asks for.
    const spoke = entity?.kind === "arc" ? this.lineBetween(entity.center, entity.start) : undefined;
    return spoke && { center: spoke.a, radius: this.length(spoke) };
  }

  ellipse(id: string | undefined): SolverEllipse | undefined {
    const entity = id === undefined ? undefined : this.entities.get(id);
    if (entity?.kind !== "ellipse" && entity?.kind !== "ellipticArc") return undefined;
    const known = this.#ellipses.get(entity.id);
    const major = this.lineBetween(entity.center, entity.major);
    const minor = this.lineBetween(entity.center, entity.minor);
    if (known || !major || !minor) return known;

    // Another dimension can make the minor axis the longer one; the foci are then on that.
    const [center, majorEnd, minorEnd] = [major.a, major.b, minor.b].map((point) => this.position(point));
    // The foci lie on the longer axis, so the roles are chosen by the present positions. Because
    // the ellipse is cached, the choice made at the first request stays for this geometry.
    const isSwapped = center && majorEnd && minorEnd && dist2(center, majorEnd) < dist2(center, minorEnd);
    const [long, short] = isSwapped ? [minor, major] : [major, minor];
    const fixed = this.isFixed(major.a, major.b, minor.b);
    const ellipse: SolverEllipse = {
      center: long.a,
      focus: this.#addPoint(ellipseFocus(this.position(long.a), this.position(long.b), this.position(short.b)), fixed),
      minor: this.length(short),
    };
    // The focus brings two new coordinates, and these two equations settle them: it lies on the
    // long axis, and the end of that axis lies on the ellipse. Without them it could wander off
    // freely.
    if (!fixed) this.definitions.push(pointOnLine(ellipse.focus, long), pointOnEllipse(long.b, ellipse));
    this.#ellipses.set(entity.id, ellipse);
    return ellipse;
  }

  #addPoint([x, y]: Vec2, fixed: boolean): SolverPoint {
    const { unknowns } = this;
    return fixed
      ? { x: unknowns.addConstant(x), y: unknowns.addConstant(y) }
      : { x: unknowns.addCoordinate(x), y: unknowns.addCoordinate(y) };
  }
}

/** The focus on the side of the longer semi-axis' end. */
function ellipseFocus(center: Vec2, longEnd: Vec2, shortEnd: Vec2): Vec2 {
  // Semi-axes of 5 and 3 put the focus √(25 − 9) = 4 from the centre. The lower bound of 0 keeps
  // the root real where the axes are equal or rounding makes the difference negative.
  const distance = Math.sqrt(Math.max(0, dist2(center, longEnd) ** 2 - dist2(center, shortEnd) ** 2));
  return add2(center, scale2(normalize2(sub2(longEnd, center)), distance));
}
