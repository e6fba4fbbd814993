/*
 * Puts random chains of edits on a sketch, starting from an empty one, and checks after each step
 * that the result is valid, that pruning finds nothing to remove and that no earlier sketch was
 * written to. fast-check picks a key of `edits` and eight numbers for each step; a `Choices` turns
 * those numbers into places, ids and sizes that suit the sketch of that moment. An edit that is
 * refused hands back the sketch it was given, so the chain goes on from there.
 */
import fc from "fast-check";
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { CONSTRAINT_KINDS, EMPTY_SKETCH, ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { validateSketch } from "#foundation/model/sketch/validate-sketch.ts";

import { addComposerDimension, SketchComposer } from "./composer.ts";
import { applyConstraintRules } from "./constraint-rules.ts";
import { circularSketchPattern } from "./copy/circular-pattern.ts";
import { disconnectSketchPoints } from "./copy/disconnect.ts";
import { editSketchPattern } from "./copy/edit-pattern.ts";
import { linearSketchPattern } from "./copy/linear-pattern.ts";
import { mirrorSketchItems } from "./copy/mirror.ts";
import { roundSketchCorner } from "./corner/round-corner.ts";
import { deleteSketchItems } from "./delete-items.ts";
import { checkSketchTurn } from "./move-geometry/check-sketch-turn.ts";
import { moveSketchGeometry } from "./move-geometry/move-sketch-geometry.ts";
import { offsetSketchCurves } from "./offset/offset-curves.ts";
import { pointAtCut } from "./point-at-cut.ts";
import type { FittedCurve } from "./project/fit-edge.ts";
import { addProjectedGeometry, unlinkProjectedGeometry } from "./project/projected-geometry.ts";
import { pruneSketch } from "./prune.ts";
import { addArcSlotShape } from "./shapes/arc-slot.ts";
import { addEllipseShape } from "./shapes/ellipse.ts";
import { addPolygonShape } from "./shapes/polygon.ts";
import { addSlotShape } from "./shapes/slot.ts";
import type { PlacedPoint } from "./sketch-edit.ts";
import { toggleConstruction } from "./toggle-construction.ts";
import { trimSketchCurve } from "./trim/trim-curve.ts";

/** Answers random choices, the same ones whenever the test runs them again. */
class Choices {
  #next = 0;
  readonly #numbers: readonly number[];

  constructor(numbers: readonly number[]) {
    this.#numbers = numbers;
  }

  /**
   * Each call uses up one number, and after the last the first comes again, so an edit may ask
   * more often than there are numbers. A 17 with `below` 5 gives 2. `below` has to be at least 1,
   * since a remainder by 0 is NaN.
   */
  number(below: number): number {
    return (this.#numbers[this.#next++ % this.#numbers.length] ?? 0) % below;
  }

  /**
   * An empty list gives undefined, but still uses up a number.
   */
  of<Item>(items: readonly Item[]): Item | undefined {
    return items[this.number(Math.max(1, items.length))];
  }

  /**
   * The same id can come up more than once. Without records each id is "gone", so edits also meet
   * ids that the sketch doesn't have.
   */
  ids(records: readonly { readonly id: string }[], count: number): string[] {
    return Array.from({ length: count }, () => this.of(records)?.id ?? "gone");
  }

  /** Somewhere on a small grid, and often on what is there. */
  placed({ entities }: Sketch): PlacedPoint {
    const pos: Vec2 = [this.number(6) * 10, this.number(5) * 10];
    const caught = this.of(entities);
    // With nothing to catch, the draw below 3 is skipped; otherwise it leaves some places free
    // although the sketch has entities. One in four of the free ones becomes the origin.
    if (!caught || this.number(3) === 0)
      return this.number(4) === 0 ? { pos: [0, 0], pointId: ORIGIN_POINT_ID } : { pos };
    // A caught point gives its own coordinates, so `pos` and `pointId` agree. For a curve or a
    // midpoint `pos` stays on the grid and needn't lie there.
    if (caught.kind === "point") return { pos: [caught.x, caught.y], pointId: caught.id };
    return caught.kind === "line" && this.number(2) === 0
      ? { pos, midpointOf: caught.id }
      : { pos, curveId: caught.id };
  }

  /** Not the same one twice: no tool draws a shape of no size. */
  twoPlaces(sketch: Sketch): readonly [PlacedPoint, PlacedPoint] {
    const first = this.placed(sketch);
    // The second place is 5 further along x, so the two are at least 5 apart, and it refers to
    // nothing in the sketch.
    return [first, { pos: [first.pos[0] + 5, first.pos[1] + this.number(20)] }];
  }
}

/**
 * Has to return a sketch in every case, and must not write to the one it gets: the test has frozen
 * it by then.
 */
type Edit = (sketch: Sketch, choices: Choices) => Sketch;

/**
 * Choices are made from `sketch`, which stays as it was at the start, while additions go to the
 * composer; an edit therefore can't pick something that it has just added.
 */
const composed =
  (edit: (composer: SketchComposer, choices: Choices, sketch: Sketch) => void): Edit =>
  (sketch, choices) => {
    const composer = new SketchComposer(sketch);
    edit(composer, choices, sketch);
    return composer.result().sketch;
  };

/**
 * Every projection in the test refers to this one edge. Its midpoint and length needn't fit,
 * because `project` hands in an outline of its own.
 */
const edge: EdgeRef = {
  bodyId: "body:a",
  key: "e",
  signature: { curve: "line", midpoint: [0, 0, 0], length: 1, direction: null },
};

/**
 * The test draws from these keys, so a new entry takes part at once, and also changes which chains
 * the fixed seed leads to.
 */
const edits: Readonly<Record<string, Edit>> = {
  line: composed((composer, choices, sketch) => {
    composer.addLine(composer.pointFor(choices.placed(sketch)), composer.pointFor(choices.placed(sketch)));
  }),
  rectangle: composed((composer, choices) => {
    const [x, y] = [choices.number(9) * 7, choices.number(9) * 7];
    const corners = [
      [0, 0],
      [20, 0],
      [20, 15],
      [0, 15],
    ].map(([u = 0, v = 0]) => composer.addPoint([x + u, y + v]));
    corners.forEach((corner, i) => composer.addLine(corner, corners[(i + 1) % 4] ?? corner));
    // The middle between corners 0 and 2, so the symmetry and the dimension below already hold as
    // drawn: with x = 7 the center is at 17, and so is the value.
    const center = composer.addPoint([x + 10, y + 7.5]);
    composer.constrain("symmetric", [corners[0] ?? "", corners[2] ?? "", center]);
    addComposerDimension(composer, "horizontalDistance", [ORIGIN_POINT_ID, center], x + 10);
  }),
  circle: composed((composer, choices, sketch) => {
    composer.addCircle(composer.pointFor(choices.placed(sketch)), 1 + choices.number(9), choices.number(2) === 0);
  }),
  spline: composed((composer, choices, sketch) => {
    const points = [1, 2, 3].map(() => composer.pointFor(choices.placed(sketch)));
    // One handle is a point and the other null, so that later edits meet both forms in one spline.
    composer.add({
      id: composer.id("s"),
      kind: "spline",
      mode: "fit",
      points,
      handles: [composer.addPoint([1, 1]), null],
    });
  }),
  slot: composed((composer, choices, sketch) => {
    const [from, to] = choices.twoPlaces(sketch);
    // The typed width of 4 is twice the half width of 2, so the dimension agrees with what is
    // drawn.
    if (choices.number(2) === 0) addSlotShape(composer, from, to, 2, { length: 9, width: 4 });
    else addArcSlotShape(composer, from, to, [choices.number(50), 7], 2, choices.number(2) === 0, { width: 4 });
  }),
  ellipse: composed((composer, choices, sketch) => {
    const arc = choices.number(2) === 0 ? ([1, 4] as const) : undefined;
    addEllipseShape(composer, ...choices.twoPlaces(sketch), 2, { arc, minorValue: 2 });
  }),
  polygon: composed((composer, choices, sketch) => {
    const options = { sides: 3 + choices.number(4), inscribed: choices.number(2) === 0 };
    addPolygonShape(composer, ...choices.twoPlaces(sketch), options);
  }),
  mirror: (sketch, choices) => {
    const axis = choices.of(sketch.entities.filter(({ kind }) => kind === "line"))?.id ?? "gone";
    return mirrorSketchItems(sketch, choices.ids(sketch.entities, 3), axis)?.sketch ?? sketch;
  },
  linearPattern: (sketch, choices) => {
    // Both parts of the direction can be 0, and so can the spacing, so the pattern also gets
    // requests that lead nowhere.
    const direction = () => ({
      direction: [choices.number(5), choices.number(5)] as const,
      spacing: choices.number(9),
      count: 2 + choices.number(2),
      horizontal: true,
    });
    // Drawn before the ids and the first direction. With a second direction this edit asks 1 + 4 +
    // 2 + 4 = 11 times, so the last three answers come from the first three numbers again.
    const second = choices.number(2) === 0 ? direction() : undefined;
    return linearSketchPattern(sketch, choices.ids(sketch.entities, 2), direction(), second)?.sketch ?? sketch;
  },
  circularPattern: (sketch, choices) => {
    // Angles go from 360 down to -40 in steps of 50, so a turn the other way comes up too.
    const [count, angle] = [2 + choices.number(3), 360 - 50 * choices.number(9)];
    const ids = choices.ids(sketch.entities, 2);
    return circularSketchPattern(sketch, ids, count, choices.placed(sketch), angle)?.sketch ?? sketch;
  },
  changePattern: (sketch, choices) => {
    const pattern = choices.of(sketch.patterns ?? []);
    // The changes are picked without regard to the pattern's kind: an angle can meet a linear
    // pattern, and `count2` a circular one.
    const changes = choices.of([{ count: 4 }, { count: 2, count2: 3 }, { angle: 90 }]) ?? {};
    const edit = editSketchPattern(sketch, pattern?.id ?? "gone", changes);
    return "sketch" in edit ? edit.sketch : sketch;
  },
  disconnect: (sketch, choices) => {
    const edit = disconnectSketchPoints(sketch, choices.ids(sketch.entities, 3));
    return "sketch" in edit ? edit.sketch : sketch;
  },
  project: (sketch, choices) => {
    const [x, y] = [choices.number(9), choices.number(9)];
    // The arc starts where the line ends and makes a half turn of radius 3 about a point straight
    // above, so the outline is connected.
    const outline: readonly FittedCurve[] = [
      { kind: "line", a: [x, y], b: [x + 9, y] },
      { kind: "arc", c: [x + 9, y + 3], start: [x + 9, y], end: [x + 9, y + 6] },
    ];
    return addProjectedGeometry(sketch, { kind: "edge", ref: edge }, outline, false)?.sketch ?? sketch;
  },
  unlink: (sketch, choices) => unlinkProjectedGeometry(sketch, choices.ids(sketch.entities, 2))?.sketch ?? sketch,
  cut: composed((composer, choices, sketch) => {
    const line = composer.entities.get(choices.of(sketch.entities)?.id ?? "");
    if (line?.kind !== "line") return;
    const by = choices.of(sketch.entities.filter(({ kind }) => kind !== "point"))?.id ?? "";
    // Sets a copy with a new `b`, since the line itself is frozen along with the sketch. The
    // cutting curve can be the line itself.
    composer.entities.set({ ...line, b: pointAtCut(composer, { point: [choices.number(50), 5], by }) });
  }),
  constraint: composed((composer, choices, sketch) => {
    const kind = choices.of(CONSTRAINT_KINDS) ?? "fixed";
    const answer = applyConstraintRules(sketch, kind, choices.ids(sketch.entities, 2));
    // Takes the refs from the rules' answer, not the chosen ids, and one choice may yield several
    // constraints, each with a flag of its own.
    if (answer.ok) for (const { refs } of answer.constraints) composer.constrain(kind, refs, choices.number(2) === 0);
  }),
  dimension: composed((composer, choices, sketch) => {
    const refs = choices.ids(sketch.entities, 2);
    if (!refs.includes("gone")) addComposerDimension(composer, "distance", refs, choices.number(40));
  }),
  trim: (sketch, choices) => {
    const curve = choices.of(sketch.entities.filter(({ kind }) => kind !== "point"))?.id ?? "";
    return trimSketchCurve(sketch, curve, [choices.number(50), choices.number(40)])?.sketch ?? sketch;
  },
  offset: (sketch, choices) => {
    const curveId = choices.of(sketch.entities.filter(({ kind }) => kind !== "point"))?.id ?? "";
    // Distances run from -4 to 4, so both sides and 0 are asked for.
    const request = { curveId, distance: choices.number(9) - 4, single: choices.number(2) === 0 };
    return offsetSketchCurves(sketch, [request])?.sketch ?? sketch;
  },
  corner: (sketch, choices) => {
    const corner = choices.of(sketch.entities.filter(({ kind }) => kind === "point"))?.id ?? "";
    const mode = choices.number(2) === 0 ? "fillet" : "chamfer";
    const rounded = roundSketchCorner(sketch, corner, 1 + choices.number(4), mode);
    return "reason" in rounded ? sketch : rounded.sketch;
  },
  delete: (sketch, choices) => {
    // The entities stand in the list twice so that they are deleted more often than constraints or
    // dimensions.
    const list = choices.of([sketch.entities, sketch.entities, sketch.constraints, sketch.dimensions]) ?? [];
    return deleteSketchItems(sketch, choices.ids(list, 1 + choices.number(3)));
  },
  construction: (sketch, choices) => toggleConstruction(sketch, choices.ids(sketch.entities, 3)),
  move: (sketch, choices) => {
    // Without a profile the key is undefined as well, just as when none is asked for.
    const key = choices.number(2) === 0 ? undefined : choices.of(sketchProfiles(sketch))?.key;
    const moved = moveSketchGeometry(sketch, key, choices.number(9), choices.number(9));
    return moved.ok ? moved.sketch : sketch;
  },
  turn: (sketch, choices) => {
    const key = choices.of(sketchProfiles(sketch))?.key ?? "";
    const turned = checkSketchTurn(sketch, key, [choices.number(9), 0], (choices.number(4) * Math.PI) / 2);
    return turned.ok ? turned.sketch : sketch;
  },
};

/**
 * Modules run in strict mode, where writing to a frozen object throws, so an edit that changes its
 * input fails at that very write. Whatever is frozen already is skipped with all it holds: that
 * spares the records shared with earlier sketches, and ends cycles because an object is frozen
 * before its values are visited.
 */
function deepFreeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    Object.values(value).forEach(deepFreeze);
  }
  return value;
}

it("leaves a valid sketch in which nothing dangles, and every earlier one as it was, whatever the edits", () => {
  // Each step brings its own numbers, so dropping a step while a failure is shrunk doesn't shift
  // the choices of the others.
  const step = fc.record({
    name: fc.constantFrom(...Object.keys(edits)),
    numbers: fc.array(fc.nat(999), { minLength: 8, maxLength: 8 }),
  });
  fc.assert(
    fc.property(fc.array(step, { minLength: 12, maxLength: 30 }), (steps) => {
      let sketch = deepFreeze(EMPTY_SKETCH);
      for (const { name, numbers } of steps) {
        sketch = deepFreeze(edits[name]?.(sketch, new Choices(numbers)) ?? sketch);
        expect(validateSketch(sketch)).toBeUndefined();
        // Compares by identity: `pruneSketch` has to give back the very same object when there is
        // nothing to remove, and an equal copy would fail.
        expect(pruneSketch(sketch)).toBe(sketch);
      }
    }),
    { numRuns: 150, seed: 1 },
  );
});
