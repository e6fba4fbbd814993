import { cross2, dist2, dot2, length2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

import { difference } from "../problem/equations.ts";
import type { SolverGeometry } from "../problem/solver-geometry.ts";
import type { SolverPrimitives } from "../problem/solver-primitives.ts";
import type { SolverLine, Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";

import { keepMost } from "./keep-most.ts";
import { leavingCounter } from "./shape-order.ts";
import type { WholeShape } from "./whole-shapes.ts";

/** Gives the geometry its new sizes while this is met, if that can be. Answers how many degrees of freedom are left. */
export type ResizeHolding = (asks: SolverPrimitives) => number | undefined;

interface Attempt {
  readonly freedom: number;
  /** How many lines have turned round, or shrunk to nothing. */
  readonly turned: number;
  /** How many shapes have left another that they lay in, and how many arcs have turned over. */
  readonly spoiled: number;
  readonly values: readonly number[];
}

interface DrawnLine {
  readonly line: SolverLine;
  readonly way: Vec2;
}

/** With the line from its start to its end. */
interface DrawnArc extends DrawnLine {
  /** From its centre to its start. */
  readonly spoke: SolverLine;
  /** Positive with its centre on one side of that line, negative on the other. */
  readonly side: number;
}

/** A usual sketch needs a dozen. */
const MOST_TRIES = 40;
/** How many unknowns all tries together may solve for. */
const MOST_UNKNOWNS = 10_000;

export const asksAnything = ({ equal = [], equations = [] }: SolverPrimitives): boolean =>
  equal.length + equations.length > 0;

/** Solves the same start again and again while more and more is wished, and keeps the best that came of it. */
export class ResizeAttempts {
  readonly #geometry: SolverGeometry;
  readonly #resizeHolding: ResizeHolding;
  readonly #before: readonly number[];
  readonly #lines: readonly DrawnLine[];
  readonly #arcs: readonly DrawnArc[];
  readonly #countLeaving: () => number;
  readonly #mostTries: number;
  #best: Attempt | undefined;

  constructor(geometry: SolverGeometry, sketch: Sketch, shapes: readonly WholeShape[], resizeHolding: ResizeHolding) {
    this.#geometry = geometry;
    this.#resizeHolding = resizeHolding;
    this.#before = [...geometry.unknowns.values];
    this.#mostTries = Math.min(MOST_TRIES, Math.ceil(MOST_UNKNOWNS / this.#before.length));
    const drawn = (line: SolverLine): DrawnLine => ({ line, way: this.#wayOf(line) });
    this.#lines = sketch.entities.flatMap(({ id }) => geometry.line(id) ?? []).map(drawn);
    this.#arcs = sketch.entities.flatMap((entity) => {
      if (entity.kind !== "arc") return [];
      const chord = geometry.lineBetween(entity.start, entity.end);
      const spoke = geometry.lineBetween(entity.center, entity.start);
      return chord && spoke ? [{ ...drawn(chord), spoke, side: this.#sideOf(chord, spoke) }] : [];
    });
    this.#countLeaving = leavingCounter(shapes, geometry.unknowns.valueOf);
  }

  /** Where it was before any attempt. */
  readonly start = (unknown: Unknown): number => this.#before[unknown] ?? Number.NaN;

  /** Wishes that these coordinates stay where they were. */
  readonly staying = (coordinates: readonly Unknown[]): SolverPrimitives => ({
    equal: coordinates.map((unknown) => [unknown, this.#geometry.unknowns.addConstant(this.start(unknown))]),
  });

  /** Wishes that the line keeps its length and direction. */
  readonly asItIs = ({ a, b }: SolverLine): SolverPrimitives => {
    const { unknowns } = this.#geometry;
    return {
      equations: [
        difference(a.x, b.x, unknowns.addConstant(this.start(b.x) - this.start(a.x))),
        difference(a.y, b.y, unknowns.addConstant(this.start(b.y) - this.start(a.y))),
      ],
    };
  };

  /** Adds to what is kept as many of the wishes as can be met together with it. */
  readonly keep = (
    kept: readonly SolverPrimitives[],
    wishes: readonly SolverPrimitives[],
    mostTurned?: number,
  ): readonly SolverPrimitives[] =>
    keepMost(kept, wishes.filter(asksAnything), (all) => this.canMeet(all, mostTurned), this.#mostTries);

  /** Whether the wishes can be met together without turning more lines or arcs round, or shapes leaving others for them. */
  canMeet(wishes: readonly SolverPrimitives[], mostTurned = this.#best?.turned ?? Infinity): boolean {
    const best = this.#best;
    if (best && best.turned <= mostTurned && wishes.every((wish) => this.#isMet(wish, best))) return true;
    this.#put(this.#before);
    const equal = wishes.flatMap((wish) => wish.equal ?? []);
    const freedom = this.#resizeHolding({ equal, equations: wishes.flatMap((wish) => wish.equations ?? []) });
    if (freedom === undefined) return false;
    const turned = this.turnedLines().length;
    // A rounded corner that its side has passed would bulge out of the outline.
    const spoiled = this.#countLeaving() + this.#turned(this.#arcs).length;
    if (turned > mostTurned || (turned === best?.turned && spoiled > best.spoiled)) return false;
    this.#best = { freedom, turned, spoiled, values: [...this.#geometry.unknowns.values] };
    return true;
  }

  /** Whether nothing is left to wish for. */
  get isSettled(): boolean {
    return this.#best?.freedom === 0 && this.#best.turned === 0;
  }

  /** Gives the geometry the best that was found, if anything was. */
  takeBest(): boolean {
    this.#put(this.#best?.values ?? this.#before);
    return this.#best !== undefined;
  }

  /** That have turned round, or shrunk to nothing. */
  turnedLines(): readonly SolverLine[] {
    return this.#turned(this.#lines);
  }

  /**
   * The spokes of arcs whose centre is on the other side of their ends now. Where these moved by just twice its distance,
   * it can stay with the same radius, and a shallow bow becomes a deep one.
   */
  flippedArcs(): readonly SolverLine[] {
    return this.#arcs.flatMap(({ line, spoke, side }) =>
      side * this.#sideOf(line, spoke) < -SAME_VALUE ? [spoke] : [],
    );
  }

  linesOf(shapes: readonly WholeShape[]): readonly SolverLine[] {
    const points = new Set(shapes.flatMap((shape) => shape.points));
    return this.#lines.flatMap(({ line }) => (points.has(line.a) ? [line] : []));
  }

  /** That have another length or direction, the shortest first. */
  changedLines(): readonly SolverLine[] {
    const changed = this.#lines.filter(({ line, way }) => dist2(this.#wayOf(line), way) > SAME_VALUE);
    return changed.toSorted((a, b) => length2(a.way) - length2(b.way)).map(({ line }) => line);
  }

  #turned(drawn: readonly DrawnLine[]): readonly SolverLine[] {
    return drawn.flatMap(({ line, way }) => (dot2(this.#wayOf(line), way) < SAME_VALUE ? [line] : []));
  }

  #put(values: readonly number[]): void {
    const { unknowns } = this.#geometry;
    unknowns.take((unknown) => values[unknown] ?? unknowns.valueOf(unknown));
  }

  #isMet({ equal = [], equations = [] }: SolverPrimitives, { values }: Attempt): boolean {
    const valueOf = (unknown: Unknown): number => values[unknown] ?? this.#geometry.unknowns.valueOf(unknown);
    const errors = equations.flatMap((equation) => equation.errors(valueOf));
    return [...equal.map(([a, b]) => valueOf(a) - valueOf(b)), ...errors].every(
      (error) => Math.abs(error) < SAME_VALUE,
    );
  }

  #sideOf(chord: SolverLine, spoke: SolverLine): number {
    return cross2(this.#wayOf(chord), this.#wayOf(spoke));
  }

  #wayOf({ a, b }: SolverLine): Vec2 {
    return sub2(this.#geometry.position(b), this.#geometry.position(a));
  }
}
