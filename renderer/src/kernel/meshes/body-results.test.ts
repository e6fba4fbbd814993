/*
 * Checks what is remembered of shown bodies between evaluations and what has to be made anew. An
 * evaluation asks for its bodies in turn and then evicts, which ends it; the tests look at the
 * reused flags, the meshes and the running count of meshed faces. That count goes on from test to
 * test in the shared workshop, so only differences tell anything. The test of the memory budget
 * opens a workshop of its own.
 */
import { beforeAll, expect, it } from "vitest";

import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { EvaluationQuality } from "#kernel/protocol/messages.ts";
import { openBodyWorkshop, type BodyWorkshop } from "#test/support/kernel/kernel-bodies.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import type { BodyResult } from "./body-results.ts";

let workshop: BodyWorkshop;
let solids: ReturnType<typeof solidMaker>;
beforeAll(async () => {
  workshop = await openBodyWorkshop();
  solids = solidMaker(workshop.oc);
});

/** Shows the bodies as an evaluation does. */
function evaluate(
  bodies: readonly BodyRecord[],
  quality: EvaluationQuality = "final",
  { results } = workshop,
): readonly BodyResult[] {
  const records = new Map(bodies.map((body) => [body.id, body]));
  // The order of the list counts: a copy is made from the result of its source, which has to come
  // before it. The last argument lets the results be kept.
  const answers = bodies.map((body) => results.resultOf(body, quality, records, true));
  results.evict(bodies, 0);
  return answers;
}

/** Everything about a body that depends on its place. */
function numbersOf(result: BodyResult | undefined): readonly number[] {
  if (!result) throw new Error("The body was not shown");
  const { min, max, mesh, faces, edges } = result.body;
  const lists: ArrayLike<number>[] = [min, max, mesh.positions, mesh.normals];
  // A missing normal or direction adds nothing, so bodies that differ in this get lists of
  // different lengths and don't compare as equal.
  for (const { centroid, normal } of faces) lists.push(centroid, normal ?? []);
  for (const { midpoint, direction, segments } of edges) lists.push(midpoint, direction ?? [], segments);
  return lists.flatMap((list) => Array.from(list));
}

const facesMeshed = (): number => workshop.results.stats().facesMeshed;

it("meshes the one body of 200 that a step changed", () => {
  const pins = Array.from({ length: 200 }, (_, index) =>
    workshop.body(`pin ${index}`, solids.box([1, 1, 5], [3 * index, 0, 0])),
  );
  const first = evaluate(pins);
  const before = facesMeshed();

  const longer = workshop.body("pin 70", solids.box([1, 1, 6], [210, 0, 0]));
  const second = evaluate(pins.with(70, longer));
  // The new box is another shape, so its six faces are all meshed, while the other 199 bodies are
  // found by their shapes.
  expect(facesMeshed() - before).toBe(6);
  const changed = second.flatMap(({ body, reused }, index) =>
    reused && body.mesh === first[index]?.body.mesh ? [] : body.id,
  );
  expect(changed).toEqual(["pin 70"]);
});

it("shows a final mesh as the preview, but no preview for good", () => {
  const ball = workshop.body("ball", solids.ball(20));
  const [preview] = evaluate([ball], "preview");
  const [final] = evaluate([ball]);
  expect(final?.reused).toBe(false);
  expect(final?.body.mesh.indices.length).toBeGreaterThan(2 * (preview?.body.mesh.indices.length ?? 0));
  // The final mesh took the place of the preview under the same shape, and is fine enough for
  // both.
  expect(evaluate([ball], "preview")).toEqual([{ body: final?.body, reused: true }]);
});

it("names faces anew without meshing them", () => {
  const body = workshop.body("ring", solids.cut(solids.cylinder(9, 3), solids.cylinder(5, 3)));
  const [former] = evaluate([body]);
  const before = facesMeshed();
  const [top, ...others] = body.faces;
  if (!top) throw new Error("The ring has no faces");
  // A new list of faces misses the remembered body, since lists are compared by identity. The
  // meshes of the single faces still serve, under a new mesh id.
  const [renamed] = evaluate([{ ...body, faces: [{ ...top, key: "lid" }, ...others] }]);
  expect(renamed?.body.faces.map(({ key }) => key)).toEqual(["lid", "face 1", "face 2", "face 3"]);
  expect(renamed?.body.meshId).not.toBe(former?.body.meshId);
  expect(facesMeshed()).toBe(before);
});

it("takes over name, colour and styles of an unchanged body", () => {
  const body = workshop.body("box", solids.box([1, 2, 3]));
  const [plain] = evaluate([{ ...body, itemPath: ["Old folder"] }]);
  const look = { name: "Lid", color: "#FF0000", faceStyles: { "face 1": { color: "#00FF00" } } };
  // The second record has no itemPath, so the folder of the first must not linger in what is
  // shown.
  const { itemPath: _, ...expected } = { ...plain?.body, ...look };
  expect(evaluate([{ ...body, ...look }])).toEqual([{ body: expected, reused: true }]);
});

it("keeps to a verdict that came after the mesh", () => {
  // Closed, though its walls cross each other.
  const crossed = workshop.body(
    "crossed",
    solids.prism(
      [
        [0, 0],
        [9, 9],
        [9, 0],
        [0, 4],
      ],
      5,
    ),
  );
  expect(evaluate([crossed], "preview")[0]?.body.valid).toBe(true);
  expect(workshop.measures.isSolidValid(crossed.shape)).toBe(false);
  // The full verdict is stricter than the closure a preview asks for, so it holds from now on,
  // though the mesh is the old one.
  expect(evaluate([crossed], "preview")[0]).toMatchObject({ reused: true, body: { valid: false } });
});

const [cos, sin] = [Math.cos(0.5), Math.sin(0.5)];

// The matrices go column by column, with the shift by (20, 0, 5) in the last; both turn about the
// z axis.
it.each([
  ["turned", [cos, sin, 0, 0, -sin, cos, 0, 0, 0, 0, 1, 0, 20, 0, 5, 1]],
  ["turned by a quarter", [0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1, 0, 20, 0, 5, 1]],
])("shows a %s copy as the original's mesh, moved", (_name, placement) => {
  const original = workshop.body("original", solids.cut(solids.box([10, 10, 10]), solids.ball(4, [10, 10, 10])));
  const shape = solids.placed(original.shape, placement);
  const instance = { sourceBodyId: "original", featureId: "step", index: 0, placement };
  const alone = workshop.body("copy", shape);
  const copy = { ...alone, instance: { ...instance, shape, sourceShape: original.shape } };

  workshop.results.clear();
  const before = facesMeshed();
  const [, placed] = evaluate([original, copy]);
  // The box has six faces and the ball cuts a seventh; the copy adds none.
  expect(facesMeshed() - before).toBe(7);
  expect(evaluate([original, copy])[1]).toEqual({ ...placed, reused: true });

  // It looks as if it had been meshed where it stands.
  const [meshed] = evaluate([alone]);
  expect(placed?.body).toMatchObject({ instance, valid: true });
  expect(numbersOf(placed)).toEqual(numbersOf(meshed).map((value) => expect.closeTo(value, 4)));

  // The copy still names the former shape as its source, so it can't be shown as an instance of
  // the new one.
  const changed = workshop.body("original", solids.box([10, 10, 10]));
  expect(evaluate([changed, copy])[1]?.body.instance).toBeUndefined();
});

it("keeps a mesh whose triangles a copy shares", () => {
  const { results } = workshop;
  const original = workshop.body("original", solids.box([1, 2, 3]));
  const placement = [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 20, 0, 0, 1];
  const shape = solids.placed(original.shape, placement);
  const instance = { sourceBodyId: "original", featureId: "step", index: 0, placement };
  const copy = { ...workshop.body("copy", shape), instance: { ...instance, shape, sourceShape: original.shape } };
  const bodies = new Map([original, copy].map((body) => [body.id, body]));
  const { mesh } = results.resultOf(original, "preview", bodies, false).body;
  expect(results.isPassing(mesh)).toBe(true);
  // Nothing was to live on, so the mesh is passing until a copy is made from it. After that,
  // giving it away would take the triangles from the copy too.
  const { mesh: moved } = results.resultOf(copy, "preview", bodies, false).body;
  results.evict(bodies.values(), 0);
  expect([mesh, moved].map((each) => results.isPassing(each))).toEqual([false, false]);
});

it("exports at a tolerance of its own and leaves the shown mesh alone", () => {
  const ball = workshop.body("ball", solids.ball(5));
  const [shown] = evaluate([ball]);
  const fine = workshop.results.exportMesh(ball, { linear: 0.002, angular: 0.08 });
  // A missing mesh yields NaN, which no number exceeds, so the test fails then too.
  expect(fine.indices.length).toBeGreaterThan(2 * (shown?.body.mesh.indices.length ?? NaN));
  expect(evaluate([ball])).toEqual([{ ...shown, reused: true }]);
});

it("forgets what is not shown when the memory runs out", async () => {
  // Half of the budget goes to the meshes of faces and half to the bodies, 500,000 bytes each.
  const small = await openBodyWorkshop({ budgetBytes: 1_000_000 });
  const balls = [1, 2, 3].map((index) => small.body(`ball ${index}`, solids.ball(20, [50 * index, 0, 0])));
  const reused = (shown: readonly BodyRecord[]): readonly boolean[] =>
    evaluate(shown, "final", small).map((result) => result.reused);
  expect(reused(balls)).toEqual([false, false, false]);
  // All three balls are in use, so they stay even beyond the budget.
  expect(small.results.stats().meshBytes).toBeGreaterThan(1_000_000);
  expect(reused(balls)).toEqual([true, true, true]);
  expect(reused(balls.slice(2))).toEqual([true]);
  expect(small.results.stats().meshBytes).toBeLessThan(1_000_000);
  // While only the third was shown, the first had to go as the longest unused; that was enough for
  // the budget, so the second stayed.
  expect(reused(balls)).toEqual([false, true, true]);
});
