// oxlint-disable no-await-in-loop -- there is one document
import { expect, it } from "vitest";

import { installModules } from "#store/modules/install-modules.ts";
import { report } from "#test/support/bench/report.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { blockStep } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ask, openSteps, state } from "#test/support/program/measured-document.ts";

import { displayModule } from "../display-module.ts";

installModules([displayModule]);

/**
 * Rounds that count; a warm-up round comes on top. The number is odd, so the median is one
 * measured time.
 */
const ROUNDS = 15;

const BOX = [blockStep("box", [0, 0, 0], [60, 40, 20])];
/**
 * Centres of a 15 × 15 grid, 12 apart: n = 16 is column 1 of row 1, at [22, 22], and the last is
 * at [178, 178].
 */
const HOLES = Array.from({ length: 225 }, (_, n) => [10 + 12 * (n % 15), 10 + 12 * Math.floor(n / 15), 4] as const);
const onWall = { kind: "plane", plane: "YZ", offset: 0 } as const;
/**
 * The order matters: an extrusion names the sketch before it, and the cut names the body that the
 * first extrusion made. The sketches lie on YZ, so the tube lies along X.
 */
const TUBE = [
  sketchStep("ring", circles([0, 0, 10]), onWall),
  extrudeStep("rod", "ring", { distance: 120 }),
  sketchStep("bore", circles([0, 0, 8]), onWall),
  extrudeStep("tube", "bore", {
    operation: "cut",
    targetBodyId: "body:rod",
    extent: { kind: "throughAll" },
  }),
];
/**
 * One cut makes all 225 holes, so the test measures a body with many faces without needing many
 * steps.
 */
const PLATE = [
  sketchStep("outline", rectangle([0, 0], 188, 188)),
  extrudeStep("plate", "outline"),
  sketchStep("discs", circles(...HOLES)),
  extrudeStep("holes", "discs", { operation: "cut", targetBodyId: "body:plate", extent: { kind: "throughAll" } }),
];

/** A ball. */
function million(): Parameters<ReturnType<typeof state>["importReferenceMesh"]>[0] {
  // 708 × 708 cells of two triangles make 1,002,528 triangles.
  const steps = 708;
  // A grid of 708 cells has 709 points per side, so 709 × 709 = 502,681 normals of three numbers;
  // the points where a turn closes are stored twice.
  const normals = new Float32Array(3 * (steps + 1) ** 2);
  const indices: number[] = [];
  for (let row = 0; row <= steps; row += 1) {
    for (let column = 0; column <= steps; column += 1) {
      const [tilt, turn] = [(Math.PI * row) / steps, (2 * Math.PI * column) / steps];
      const at = row * (steps + 1) + column;
      normals.set([Math.sin(tilt) * Math.cos(turn), Math.sin(tilt) * Math.sin(turn), Math.cos(tilt)], 3 * at);
      if (row < steps && column < steps)
        indices.push(at, at + steps + 1, at + 1, at + 1, at + steps + 1, at + steps + 2);
    }
  }
  // On a ball around the origin a normal times the radius is the point itself, hence the factor of
  // 30 and the bounds of ±30.
  return {
    id: "ball",
    name: "Ball",
    fileName: "ball.stl",
    positions: normals.map((part) => 30 * part),
    normals,
    indices: Uint32Array.from(indices),
    min: [-30, -30, -30],
    max: [30, 30, 30],
    transform: { dx: 0, dy: 0, dz: 0 },
    hidden: false,
  };
}

/**
 * A cut keeps the body it changes, so the finished tube is asked for as `rod`.
 */
const only = (id: string) => ["view.render", { bodyIds: [`body:${id}`] }] as const;

/** The median of each request, sent in turn, so that all meet the same load. */
async function timesOf(requests: readonly (readonly [method: string, params: object])[]): Promise<readonly number[]> {
  // One list per request, so the medians come back in the order of the requests.
  const times = requests.map((): number[] => []);
  for (let round = 0; round <= ROUNDS; round += 1) {
    for (const [index, [method, params]] of requests.entries()) {
      const start = performance.now();
      const answer = await ask(method, { renderer: "software", ...params });
      const time = performance.now() - start;
      expect(answer.renderer).toBe("software");
      // The first round warms up the code.
      if (round > 0) times[index]?.push(time);
    }
  }
  // Sorted as numbers, since the default order compares text and puts 10 before 9. Of 15 times the
  // median has index 15 >> 1 = 7.
  return times.map((all) => all.toSorted((a, b) => a - b)[ROUNDS >> 1] ?? 0);
}

it("draws pictures of small and large models in time", { timeout: 300_000 }, async () => {
  await openSteps([...BOX, ...TUBE, ...PLATE]);
  expect(state().importReferenceMesh(million())).toBe(true);
  const box = { bodyIds: ["body:box"] };
  // The box must stay first, as the reference, and the rest in the order of the table below,
  // because results and limits are matched by position.
  const times = await timesOf([
    only("box"),
    only("rod"),
    only("plate"),
    ["view.render", { meshIds: ["ball"], ...box }],
    ["view.render", { ...box, width: 2048, height: 2048 }],
    ["view.inspect", box],
    ["view.render", { ...box, annotate: "edges" }],
  ]);
  const [boxTime = Infinity, ...others] = times;
  // The limits are multiples of the box's time, not milliseconds, so that they depend less on the
  // speed of the machine.
  const timesTheBox = [
    ["a lying tube", 1.5],
    ["a plate with 225 holes", 2],
    ["a mesh of a million triangles", 4],
    ["the box at 2048 × 2048", 6],
    ["four views of the box", 2],
    ["the box with numbers on its edges", 2],
  ] as const;
  for (const [index, [what, limit]] of timesTheBox.entries()) {
    report({ what, ours: others[index] ?? Infinity, reference: boxTime, referenceIs: "the box", limit });
  }
  reportAgainstYardstick("a box as a PNG of 768 × 576", boxTime, 100);
});
