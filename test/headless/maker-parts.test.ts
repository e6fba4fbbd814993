/** An agent makes hardware with the built program, and a slicer judges it. */
import { join } from "node:path";
import { beforeEach, expect, test } from "vitest";

import { lacksJudge } from "../support/judges/judges.mjs";
import { runJudge } from "../support/judges/run-judge.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

const { client, folder, ask } = headlessForTests();

beforeEach(() => client.ask("project.new", {}));

/**
 * Runs a step that has to succeed; refusals are tested with ask instead. The body id is put
 * together from the step's id, so it is of use after steps that make a body of their own. A cut
 * into another body is followed up through that body's id.
 */
async function add(method: string, params: object) {
  const answer = await ask(method, params);
  expect(answer).toMatchObject({ committed: true });
  return { ...answer, bodyId: `body:${answer.featureId}` };
}

test.skipIf(lacksJudge("prusa-slicer"))(
  "a bolt with its nut, a gear pair and a hinge are whole",
  { timeout: 300_000 },
  async () => {
    const bolt = await add("feature.create", {
      kind: "primitive",
      name: "Bolt",
      params: { shape: "cylinder", radius: 4, height: 14 },
    });
    const thread = await add("thread.add", { face: { bodyId: bolt.bodyId, select: "%CYLINDER" } });
    expect(thread).toMatchObject({ size: "M8", internal: false, crestDiameter: 7.7, cylinderDiameter: 8 });
    // The nut starts on another plane than the bolt, with its axis along Y, so screwing it on has
    // to turn it as well as move it.
    const nut = await add("library.insert", {
      part: "nut",
      size: "M8",
      thread: "modelled",
      plane: "XZ",
      center: [30, 0, 0],
    });
    await add("thread.screwOn", { part: nut.bodyId, onto: bolt.bodyId, advance: 10 });

    await add("parameter.create", { name: "gear_module", value: 2 });
    const params = { moduleExpression: "gear_module" };
    // Both gears take their module from the parameter. With module 2, 18 teeth give a pitch
    // diameter of 36 and 24 teeth give 48, so the axes must be (36 + 48) / 2 = 42 apart, which is
    // 82 − 40. The wheel's teeth are 15° apart; 187.5° is twelve of these steps plus a half, which
    // turns a gap towards the pinion's tooth.
    const pinion = await add("generator.add", { kind: "gear", params: { ...params, teeth: 18 }, center: [40, 0, 0] });
    const wheel = await add("generator.add", {
      kind: "gear",
      params: { ...params, teeth: 24 },
      center: [82, 0, 0],
      rotation: 187.5,
    });
    expect(pinion.diagnostics).toMatchObject({ pitchDiameter: 36 });
    expect(await ask("gear.pair", { a: pinion.featureId, b: wheel.featureId })).toMatchObject({
      actualBacklash: 0.2,
      notes: [],
    });
    const hinge = await add("generator.add", { kind: "pinHinge", operation: "cut", center: [10, 50, 0] });
    // Bolt, nut, pinion and wheel are four bodies already, so the hinge adds two.
    expect(hinge.bodies).toHaveLength(6);

    // Bodies are exported and judged singly, since a slicer given all of them together would count
    // several parts. They share one file, so a body must be judged before the next one overwrites
    // it.
    for (const { id } of hinge.bodies) {
      const path = join(folder, "part.stl");
      // oxlint-disable-next-line no-await-in-loop -- into one file
      expect(await ask("export.stl", { bodyIds: [id], path })).toMatchObject({ path });
      // Manifold means a closed surface, and one part means that nothing of the body lies loose
      // beside it.
      expect(runJudge("prusa-slicer", "--info", path)).toMatch(/manifold = yes\s+number_of_parts =\s+1\s/u);
    }
  },
);

test("a part that is asked for at a height tells how to get there", async () => {
  const plane = { kind: "plane", plane: "XY", offset: 12 };
  const place = { center: [0, 0, 12] };
  const ball = { shape: "sphere", radius: 4, ...place };
  // The note has to contain the plane as JSON, letter for letter, so that an agent can copy it
  // into its next request. That makes the order of the keys in the plane above matter.
  const told = { notes: [expect.stringContaining(JSON.stringify(plane))] };
  expect(await add("feature.create", { kind: "primitive", params: ball })).toMatchObject(told);
  expect(await add("generator.add", { kind: "knob", ...place })).toMatchObject(told);

  const lifted = await add("feature.create", { kind: "primitive", params: { ...ball, plane } });
  expect(lifted).not.toHaveProperty("notes");
  // The ball is the third body, after the first ball and the knob. Its lowest point is at 12, so
  // it rests on the raised plane. A ball centred at 12 would reach down to 8, and one raised by
  // both the offset and the center would start at 24.
  expect(lifted.bodies[2].bbox.min[2]).toBeCloseTo(12);
});

test("a pocket goes into the body of its face", async () => {
  const plate = await add("feature.create", {
    kind: "primitive",
    params: { shape: "box", width: 20, depth: 20, height: 10 },
  });
  const plane = { kind: "face", face: { bodyId: plate.bodyId, select: ">Z" } };
  // No target body is named: the plane lies on a face, and the body of that face is the one to
  // cut.
  const pocket = await add("library.insert", { part: "magnet", plane, fit: "glue", depth: 4 });
  expect(pocket).toMatchObject({ name: "Magnet Pocket 1", size: "6x3" });
  // A glue fit gives the 6 mm magnet a hole 6.3 mm wide. At 4 mm deep, that takes π · 3.15² · 4,
  // about 124.69 mm³, from the 4000 of the plate.
  expect(pocket.bodies).toMatchObject([{ volume: expect.closeTo(4000 - Math.PI * 3.15 ** 2 * 4, 2) }]);
  expect(await ask("maker.diagnostics", { featureId: pocket.featureId })).toMatchObject({
    label: "Pocket",
    error: null,
  });
  // The plate is a plain box, which has no such diagnostics to give.
  expect(await ask("maker.diagnostics", { featureId: plate.featureId })).toMatchObject({ code: "invalidParams" });
});

test("a cap is screwed on no further than its bore is deep", async () => {
  const cylinder = (params: object) =>
    add("feature.create", { kind: "primitive", params: { shape: "cylinder", ...params } });
  const neck = await cylinder({ radius: 4, height: 14 });
  const cap = await cylinder({ radius: 7, height: 9, center: [30, 0, 0] });
  // The bore is 6 deep in a cap 9 high, which leaves a floor of 3. The neck is 14 long and would
  // run into that floor if it were screwed in any further.
  await cylinder({ radius: 3.5, height: 6, center: [30, 0, 0], operation: "cut", targetBodyId: cap.bodyId });
  // The cap has two cylindrical faces, its outside and its bore, so the selector needs <Z to
  // single out the bore. Both threads get the same size, since a neck 8 wide and a bore 7 wide
  // don't share a diameter to derive it from.
  for (const face of [
    { bodyId: neck.bodyId, select: "%CYLINDER" },
    { bodyId: cap.bodyId, select: "%CYLINDER and <Z" },
  ]) {
    // oxlint-disable-next-line no-await-in-loop -- one document
    await add("thread.add", { face, size: "M8" });
  }
  // No advance is given, so the program has to find out itself how far the cap may go. The
  // clearance below then tells whether the bodies touch or overlap.
  await add("thread.screwOn", { part: cap.bodyId, onto: neck.bodyId });
  const { pairs } = await ask("measure.clearance", { a: cap.bodyId, b: neck.bodyId });
  expect(pairs).toMatchObject([{ relation: "clear" }]);
});

test("two screws are not screwed together", async () => {
  const screw = { part: "screw", size: "M6", length: 10, thread: "modelled" };
  // The awaits in the list run in turn, so the second screw is asked for after the first is in
  // place.
  const [part, onto] = [
    await add("library.insert", screw),
    await add("library.insert", { ...screw, center: [30, 0, 0] }),
  ];
  expect(await ask("thread.screwOn", { part: part.bodyId, onto: onto.bodyId })).toMatchObject({
    code: "featureFailed",
    message: expect.stringContaining("Both threads are external"),
  });
});

test.each([
  ["library.insert", { part: "magnet" }, "invalidParams", "A pocket needs a face plane or a targetBodyId"],
  ["library.insert", { part: "nut", size: "M7" }, "featureFailed", "M7"],
  ["generator.add", { kind: "gear", params: { plane: "XY" } }, "invalidParams", "params.plane is not a gear parameter"],
  ["generator.add", { kind: "gear", params: { teeth: "many" } }, "invalidParams", "teeth"],
  [
    "generator.add",
    { kind: "knob", plane: { kind: "construction", featureId: "x" } },
    "notFound",
    'No construction plane "x"',
  ],
  ["gear.pair", { a: "x", b: "y" }, "notFound", 'a: no step "x"'],
])("%s refuses %j", async (method, params, code, message) => {
  expect(await ask(method, params)).toMatchObject({ code, message: expect.stringContaining(message) });
  // A refused request must leave no step behind, not even a failed one.
  expect(await client.ask("features.list")).toEqual([]);
});

/**
 * Gives one hole per number, at that u and always at v = 5, ready to be spread into the parameters
 * of a hole.
 */
const drilledAt = (...places: readonly number[]) => ({ placements: places.map((u) => ({ kind: "point", u, v: 5 })) });

test("a screw goes along with its hole, and says where it is", async () => {
  const plate = await add("feature.create", {
    kind: "primitive",
    params: { shape: "box", width: 40, depth: 30, height: 6 },
  });
  const face = { bodyId: plate.bodyId, select: ">Z" };
  const hole = await add("feature.create", { kind: "hole", params: { face, diameter: 3.4, ...drilledAt(-10) } });
  // The center lies on the axis of the hole, at the top of the 6 mm plate. Nothing else in the
  // request mentions the hole, so the place alone ties the screw to it.
  const screw = await add("library.insert", { part: "screw", plane: { kind: "face", face }, center: [-10, 5, 6] });
  // Two moves in a row show that the screw is still tied to the hole after it has followed once.
  for (const u of [4, 12]) {
    // oxlint-disable-next-line no-await-in-loop -- one after the other
    await add("feature.edit", { featureId: hole.featureId, params: drilledAt(u) });
  }
  const { params } = await ask("feature.get", { featureId: screw.featureId });
  expect(params).toMatchObject({ center: [12, 5, 6] });
  // The head is 5.5 across and 3 high: 12 + 2.75, 5 + 2.75 and 6 + 3 give the corner.
  expect(await ask("body.get", { bodyId: screw.bodyId })).toMatchObject({ bbox: { max: [14.75, 7.75, 9] } });
  // The parameters that the program reports for a screw must also do for making a new one, here at
  // a place without a hole.
  await add("feature.create", { kind: "fastener", params: { ...params, center: [0, -8, 6] } });
  await add("feature.edit", { featureId: hole.featureId, params: drilledAt(-5) });
  // The hole is at −5 by now, so this center lies away from it. A place that is set by hand
  // counts, and the screw must not be drawn back to the hole.
  await add("feature.edit", { featureId: screw.featureId, params: { center: [12, 5, 6] } });
  expect(await ask("body.get", { bodyId: screw.bodyId })).toMatchObject({ bbox: { max: [14.75, 7.75, 9] } });
});

test("screws stay in their holes when another one is taken out of the list", async () => {
  const plate = await add("feature.create", {
    kind: "primitive",
    params: { shape: "box", width: 60, depth: 30, height: 6 },
  });
  const face = { bodyId: plate.bodyId, select: ">Z" };
  const holes = await add("feature.create", {
    kind: "hole",
    params: { face, diameter: 3.4, ...drilledAt(-20, 0, 20) },
  });
  const screws = [];
  for (const x of [-20, 0, 20]) {
    // oxlint-disable-next-line no-await-in-loop -- one after the other
    screws.push(await add("library.insert", { part: "screw", plane: { kind: "face", face }, center: [x, 5, 6] }));
  }
  // Taking out the middle hole moves the one at 20 up to second place in the list. Screws that
  // went by position would now mix up: the second would jump to 20 and the third would lose its
  // hole.
  await add("feature.edit", { featureId: holes.featureId, params: drilledAt(-20, 20) });
  // The second edit shows that the ties survived the first: −20 becomes −18 and 20 becomes 15,
  // while the screw without a hole stays at 0 with its warning.
  await add("feature.edit", { featureId: holes.featureId, params: drilledAt(-18, 15) });
  const steps = await Promise.all(screws.map(({ featureId }) => ask("feature.get", { featureId })));
  expect(steps).toMatchObject([
    { params: { center: [-18, 5, 6] } },
    { params: { center: [0, 5, 6] }, warning: expect.stringContaining("is gone") },
    { params: { center: [15, 5, 6] } },
  ]);
});

test("the copy of a screw stays in a hole of its own, also in a project that is opened again", async () => {
  const plate = await add("feature.create", {
    kind: "primitive",
    params: { shape: "box", width: 60, depth: 30, height: 6 },
  });
  const face = { bodyId: plate.bodyId, select: ">Z" };
  const hole = { kind: "hole", params: { face, diameter: 3.4, ...drilledAt(-20, 0) } };
  const { featureId } = await add("feature.create", hole);
  const screw = await add("library.insert", { part: "screw", plane: { kind: "face", face }, center: [-20, 5, 6] });
  // Moved by 20 from −20, the copy lands at 0, exactly in the second hole.
  const copy = await add("feature.create", { kind: "transform", params: { bodyId: screw.bodyId, dx: 20, copy: true } });
  await add("feature.edit", { featureId, params: drilledAt(-15, 0) });
  await ask("project.save", { path: "copied.orvk" });
  await ask("project.open", { path: "copied.orvk" });
  const { params } = await ask("feature.get", { featureId: copy.featureId });
  // Sending a step its own parameters back changes nothing, so it must not cut the tie to the hole
  // either.
  await add("feature.edit", { featureId: copy.featureId, params });
  await add("feature.edit", { featureId, params: drilledAt(-10, 15) });
  // The copy is at 15, and half a head of 2.75 makes 17.75. Had it followed its original, now at
  // −10, it would be at 10 and end at 12.75.
  expect(await ask("body.get", { bodyId: copy.bodyId })).toMatchObject({ bbox: { max: [17.75, 7.75, 9] } });
});
