import fc from "fast-check";
import { expect, it } from "vitest";

import type { Vec2 } from "../math/vec2.ts";
import { sketchProfiles } from "../profiles/sketch-profiles.ts";
import { CONSTRAINT_KINDS, EMPTY_SKETCH, ORIGIN_POINT_ID, type Sketch } from "../sketch/sketch.ts";
import { validateSketch } from "../sketch/validate-sketch.ts";

import { addComposerDimension, SketchComposer } from "./composer.ts";
import { applyConstraintRules } from "./constraint-rules.ts";
import { deleteSketchItems } from "./delete-items.ts";
import { checkSketchTurn } from "./move-geometry/check-sketch-turn.ts";
import { moveSketchGeometry } from "./move-geometry/move-sketch-geometry.ts";
import { pointAtCut } from "./point-at-cut.ts";
import { pruneSketch } from "./prune.ts";
import type { PlacedPoint } from "./sketch-edit.ts";
import { toggleConstruction } from "./toggle-construction.ts";

/** Answers random choices, the same ones whenever the test runs them again. */
class Choices {
  #next = 0;
  readonly #numbers: readonly number[];

  constructor(numbers: readonly number[]) {
    this.#numbers = numbers;
  }

  number(below: number): number {
    return (this.#numbers[this.#next++ % this.#numbers.length] ?? 0) % below;
  }

  of<Item>(items: readonly Item[]): Item | undefined {
    return items[this.number(Math.max(1, items.length))];
  }

  ids(records: readonly { readonly id: string }[], count: number): string[] {
    return Array.from({ length: count }, () => this.of(records)?.id ?? "gone");
  }

  /** Somewhere on a small grid, and often on what is there. */
  placed({ entities }: Sketch): PlacedPoint {
    const pos: Vec2 = [this.number(6) * 10, this.number(5) * 10];
    const caught = this.of(entities);
    if (!caught || this.number(3) === 0)
      return this.number(4) === 0 ? { pos: [0, 0], pointId: ORIGIN_POINT_ID } : { pos };
    if (caught.kind === "point") return { pos: [caught.x, caught.y], pointId: caught.id };
    return caught.kind === "line" && this.number(2) === 0
      ? { pos, midpointOf: caught.id }
      : { pos, curveId: caught.id };
  }
}

type Edit = (sketch: Sketch, choices: Choices) => Sketch;

const composed =
  (edit: (composer: SketchComposer, choices: Choices, sketch: Sketch) => void): Edit =>
  (sketch, choices) => {
    const composer = new SketchComposer(sketch);
    edit(composer, choices, sketch);
    return composer.result().sketch;
  };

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
    const center = composer.addPoint([x + 10, y + 7.5]);
    composer.constrain("symmetric", [corners[0] ?? "", corners[2] ?? "", center]);
    addComposerDimension(composer, "horizontalDistance", [ORIGIN_POINT_ID, center], x + 10);
  }),
  circle: composed((composer, choices, sketch) => {
    composer.addCircle(composer.pointFor(choices.placed(sketch)), 1 + choices.number(9), choices.number(2) === 0);
  }),
  spline: composed((composer, choices, sketch) => {
    const points = [1, 2, 3].map(() => composer.pointFor(choices.placed(sketch)));
    composer.add({
      id: composer.id("s"),
      kind: "spline",
      mode: "fit",
      points,
      handles: [composer.addPoint([1, 1]), null],
    });
  }),
  pattern: composed((composer, choices, sketch) => {
    const source = choices.of(sketch.entities.filter(({ kind }) => kind === "circle"));
    if (source?.kind !== "circle") return;
    const center = composer.pointFor(choices.placed(sketch));
    const copy = composer.addPoint([choices.number(50), 3]);
    composer.constraints.set({ id: composer.id("k"), kind: "rotate", refs: [source.center, copy, center], value: 90 });
    const created = [copy, composer.addCircle(copy, source.radius)];
    composer.patterns.set({
      id: composer.id("pat"),
      kind: "circular",
      sources: [source.id],
      created,
      count: 2,
      center,
      angle: 90,
    });
  }),
  cut: composed((composer, choices, sketch) => {
    const line = composer.entities.get(choices.of(sketch.entities)?.id ?? "");
    if (line?.kind !== "line") return;
    const by = choices.of(sketch.entities.filter(({ kind }) => kind !== "point"))?.id ?? "";
    composer.entities.set({ ...line, b: pointAtCut(composer, { point: [choices.number(50), 5], by }) });
  }),
  constraint: composed((composer, choices, sketch) => {
    const kind = choices.of(CONSTRAINT_KINDS) ?? "fixed";
    const answer = applyConstraintRules(sketch, kind, choices.ids(sketch.entities, 2));
    if (answer.ok) for (const { refs } of answer.constraints) composer.constrain(kind, refs, choices.number(2) === 0);
  }),
  dimension: composed((composer, choices, sketch) => {
    const refs = choices.ids(sketch.entities, 2);
    if (!refs.includes("gone")) addComposerDimension(composer, "distance", refs, choices.number(40));
  }),
  delete: (sketch, choices) => {
    const list = choices.of([sketch.entities, sketch.entities, sketch.constraints, sketch.dimensions]) ?? [];
    return deleteSketchItems(sketch, choices.ids(list, 1 + choices.number(3)));
  },
  construction: (sketch, choices) => toggleConstruction(sketch, choices.ids(sketch.entities, 3)),
  move: (sketch, choices) => {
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

function deepFreeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    Object.values(value).forEach(deepFreeze);
  }
  return value;
}

it("leaves a valid sketch in which nothing dangles, and every earlier one as it was, whatever the edits", () => {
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
        expect(pruneSketch(sketch)).toBe(sketch);
      }
    }),
    { numRuns: 150 },
  );
});
