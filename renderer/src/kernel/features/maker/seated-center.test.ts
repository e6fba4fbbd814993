/*
 * Checks where screws and other parts end up when the steps before them change. Each case builds a
 * drilled plate, puts parts on it and then edits the History one step at a time through
 * EditedHistory, which hands the last evaluation to followModel before it evaluates anew. What a
 * part has learnt about its hole thus passes from edit to edit, so the order and the number of
 * edits are part of each case. Positions are compared as the middle of a body's bounds, mostly
 * seen from above.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { edgeRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { boundsCentre } from "#foundation/model/evaluation/visible-bounds.ts";
import { patternCopyId } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { followModel } from "#foundation/sketch-solver/follow-model.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { worldAxis } from "#test/support/kernel/shown-model.ts";
import { circles, extrudeStep, faceRef, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { near } from "#test/support/values/near.ts";

registerDocumentModel();
/**
 * One session serves all cases; what differs between them is kept in the EditedHistory that each
 * one makes for itself.
 */
const session = await openKernelSession();

/** A History under edits, as the window makes them: each begins with what the last evaluation found. */
class EditedHistory {
  #steps: readonly FeatureRecord[] = [];
  #result: EvaluationResult = EMPTY_EVALUATION;
  /**
   * Id of the first step that is left out of the evaluation, or null to evaluate them all.
   */
  #rollbackBefore: string | null = null;

  async #edit(edited: readonly FeatureRecord[]): Promise<void> {
    // Steps, evaluation and bar must still be those from before the edit, since followModel is
    // given the edited steps next to them. Edits therefore have to be awaited one by one: a second
    // one begun too early would start from an outdated result.
    const [evaluation, rollbackBefore] = [this.#result, this.#rollbackBefore];
    this.#steps = followModel(edited, { features: this.#steps, evaluation, rollbackBefore });
    await this.#evaluate();
  }

  async #evaluate(): Promise<void> {
    // Gives -1 for null and also for an id that no step has; either way everything is evaluated.
    // The step at the bar is itself left out.
    const bar = this.#steps.findIndex(({ id }) => id === this.#rollbackBefore);
    this.#result = await session.evaluate(bar < 0 ? this.#steps : this.#steps.slice(0, bar));
    // An error of any step ends the case at once, while warnings stay in the result for warning()
    // to read.
    const [failure] = Object.values(this.#result.errors);
    if (failure !== undefined) throw new Error(failure);
  }

  /** Changes the steps that there are, and adds the others. */
  set(...changed: readonly FeatureRecord[]): Promise<void> {
    // Steps with a known id are exchanged in their place, so a changed sketch still comes before
    // what is built on it. New ones go to the end, in the order given.
    const known = new Set(this.#steps.map(({ id }) => id));
    return this.#edit([
      ...this.#steps.map((step) => changed.find(({ id }) => id === step.id) ?? step),
      ...changed.filter(({ id }) => !known.has(id)),
    ]);
  }

  rollBackBefore(step: string | null): Promise<void> {
    // Moves the bar without passing the steps through followModel, so they stay as they are until
    // the next edit.
    this.#rollbackBefore = step;
    return this.#evaluate();
  }

  replace(former: string, ...steps: readonly FeatureRecord[]): Promise<void> {
    // Puts any number of steps where the former one was, so that later steps still find them
    // evaluated before their own turn.
    return this.#edit(this.#steps.flatMap((step) => (step.id === former ? steps : step)));
  }

  step(id: string): FeatureRecord {
    // The step as followModel left it, with what was recorded in it meanwhile. Cases that change a
    // single value spread this one, as the step they first made would take those records back.
    const step = this.#steps.find((each) => each.id === id);
    if (!step) throw new Error(`No step ${id}`);
    return step;
  }

  middle(id: string): readonly number[] {
    const body = this.#result.bodies.find((each) => each.id === `body:${id}`);
    // A missing body gives an empty list, which fails the comparison of positions instead of
    // throwing here.
    return body ? boundsCentre(body) : [];
  }

  /** Where the part stands, seen from above. */
  place(id: string): readonly number[] {
    return this.middle(id).slice(0, 2);
  }

  warning(id: string): string | undefined {
    return this.#result.warnings[id];
  }

  edge(key: string): EdgeRef {
    // Looked up in the last result, so the edge must exist after the edits made so far.
    const edge = edgeRefAt(this.#result, "body:plate", key);
    if (!edge) throw new Error(`No edge ${key}`);
    return edge;
  }

  face(key: string, body = "plate") {
    // The reference is taken from the last evaluation: the body has to be there before a step can
    // be put on its face.
    return { kind: "face", face: faceRef(this.#result, `body:${body}`, key) } as const;
  }
}

/** A plate whose holes are drilled at the given places. */
async function drilledPlate(...holes: readonly (readonly [x: number, y: number, radius: number])[]) {
  // The plate spans 0 to 60 in x and 0 to 40 in y, with its top at z = 10. The holes come from a
  // sketch of their own, named "holes", so a case moves them by setting that sketch again; the
  // order of the circles tells which hole is which.
  const history = new EditedHistory();
  await history.set(sketchStep("outline", rectangle([0, 0], 60, 40)), extrudeStep("plate", "outline"));
  await history.set(
    sketchStep("holes", circles(...holes)),
    extrudeStep("drill", "holes", { operation: "cut", targetBodyId: "body:plate" }),
  );
  return history;
}

/**
 * Stands on the top face of the plate. Whether it counts as put into a hole depends on what lies
 * at its centre, as nothing here names a hole.
 */
const screw = (history: EditedHistory, id: string, center: Vec3) =>
  partStep("fastener", { id, part: "screw", size: "M3", length: 12, plane: history.face("plate:end:0"), center });

it("keeps screws in their holes, wherever these go and whatever their size", async () => {
  const history = await drilledPlate([10, 10, 1.7], [50, 10, 1.7]);
  await history.set(screw(history, "left", [10, 10, 10]), screw(history, "right", [50, 10, 10]));
  // Stands on the plain face between the holes and has to stay at [30, 20] through all that
  // follows.
  await history.set(screw(history, "free", [30, 20, 10]));
  await history.set(sketchStep("holes", circles([12.3456, 30, 2], [44, 10, 1.7])));
  const places = () => ["left", "right", "free"].map((id) => history.place(id));
  expect(places()).toEqual([near([12.3456, 30]), near([44, 10]), near([30, 20])]);

  // Both holes change sides, and the second comes to where the left screw first stood. Following
  // the nearest hole would swap the screws; each has to go with its own.
  await history.set(sketchStep("holes", circles([50, 30, 2], [10, 10, 1.7])));
  expect(places()).toEqual([near([50, 30]), near([10, 10]), near([30, 20])]);
  // The step lags one edit behind the model: the screw already stands at [50, 30], but its centre
  // was recorded from the evaluation before, with 12.3456 rounded to three decimals.
  expect(history.step("left")).toMatchObject({ center: [12.346, 30, 10] });

  // A centre typed in by hand takes the screw out of its hole, so the next move of that hole must
  // leave it at [25, 5].
  await history.set({ ...history.step("left"), center: [25, 5, 10] });
  await history.set(sketchStep("holes", circles([40, 30, 2], [10, 10, 1.7])));
  expect(places()).toEqual([near([25, 5]), near([10, 10]), near([30, 20])]);
});

it("takes a screw on a plain face along when an earlier step moves the whole part, but none that was moved by hand", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  const turn = { bodyId: "body:plate", copy: false, pivot: [0, 0, 0], rx: 0, ry: 0, rz: 0, dx: 0, dy: 0, dz: 0 };
  await history.set(stepOf("transform", "turn", { ...turn, dx: 20 }));
  await history.set(screw(history, "free", [50, 20, 10]), screw(history, "away", [60, 20, 10]));
  await history.set(stepOf("move", "by hand", { bodyId: "body:away", dx: 0, dy: 9, dz: 0 }));
  const places = () => [history.place("free"), history.place("away")];
  // The plate goes from a shift of 20 to one of 25 and 5, so the free screw gains [5, 5]. The
  // other was moved by hand to [60, 29] and keeps that place.
  await history.set(stepOf("transform", "turn", { ...turn, dx: 25, dy: 5 }));
  expect(places()).toEqual([near([55, 25]), near([60, 29])]);
  // The shift in x is back to 0 here. Seen from the plate the free screw is at [30, 20], and a
  // quarter turn about the origin brings that to [-20, 30].
  await history.set(stepOf("transform", "turn", { ...turn, rz: 90, dz: 6 }));
  expect(places()).toEqual([near([-20, 30]), near([60, 29])]);
  // Without the move by hand the second screw belongs to the plate again: [40, 20] on it turns to
  // [-20, 40].
  await history.set({ ...history.step("by hand"), suppressed: true });
  expect(places()).toEqual([near([-20, 30]), near([-20, 40])]);
});

/**
 * A copy of the plate, turned about the origin before it is shifted.
 */
const copyAt = (dx: number, rz: number) =>
  stepOf("transform", "copy", {
    bodyId: "body:plate",
    copy: true,
    pivot: [0, 0, 0],
    rx: 0,
    ry: 0,
    rz,
    dx,
    dy: 0,
    dz: 0,
  });

/**
 * The same placement as copyAt gives, but by way of a component instance.
 */
const instanceAt = (dx: number, angle: number) =>
  stepOf("componentInstance", "instance", {
    source: { kind: "bodies", bodyIds: ["body:plate"] },
    placements: [{ translate: [dx, 0, 0], rotate: { axis: [0, 0, 1], angle } }],
  });

it("takes screws on plain faces of copies along when these get other places", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  await history.set(copyAt(100, 0), instanceAt(200, 0));
  const screwOn = (body: string, id: string, center: Vec3) => ({
    ...screw(history, id, center),
    plane: history.face("plate:end:0", body),
  });
  await history.set(screwOn("copy", "a", [150, 20, 10]), screwOn("instance:0", "b", [250, 20, 10]));
  // Both screws are at [50, 20] on their own plate. The quarter turn makes that [-20, 50], and the
  // shifts of 110 and 230 bring them to x = 90 and x = 210.
  await history.set(copyAt(110, 90), instanceAt(230, 90));
  expect([history.place("a"), history.place("b")]).toEqual([near([90, 50]), near([210, 50])]);
});

it("leaves a screw where its hole was until that is back, and says so", async () => {
  const history = await drilledPlate([10, 10, 1.7], [50, 10, 1.7]);
  await history.set(screw(history, "screw", [50, 10, 10]));
  await history.set(sketchStep("holes", circles([10, 10, 1.7], [45, 20, 1.7])));
  // Takes away all holes at once. The screw has to stay at [45, 20], where its hole was last, and
  // not go back to [50, 10], where it was first put.
  await history.set({ ...history.step("drill"), suppressed: true });
  expect(history.place("screw")).toEqual(near([45, 20]));
  expect(history.warning("screw")).toBe(
    'The hole or post on "Body 1" that it was put on is gone; it stays where that was',
  );
  // The hole moves on while its step is suppressed. Once it is back it is 15 mm from the screw,
  // which must still know it as its own and lose the warning.
  await history.set(sketchStep("holes", circles([10, 10, 1.7], [30, 20, 1.7])));
  await history.set({ ...history.step("drill"), suppressed: false });
  expect([history.place("screw"), history.warning("screw")]).toEqual([near([30, 20]), undefined]);
});

it("leaves a screw where it was moved by hand, and takes it along again once that move is gone", async () => {
  const history = await drilledPlate([10, 10, 1.7], [50, 10, 1.7]);
  await history.set(screw(history, "moved", [10, 10, 10]), screw(history, "lifted", [50, 10, 10]));
  // Two moves of the hole come before the one by hand, so the screw has already followed from [10,
  // 10] to [20, 20] when it is shifted by 20.
  await history.set(sketchStep("holes", circles([15, 15, 1.7], [50, 10, 1.7])));
  await history.set(sketchStep("holes", circles([20, 20, 1.7], [50, 10, 1.7])));
  const away = stepOf("move", "away", { bodyId: "body:moved", dx: 20, dy: 0, dz: 0 });
  // One screw is moved across its axis and the other along it. Only the first has left its hole:
  // the lifted one still follows to [50, 30].
  await history.set(away, stepOf("move", "up", { bodyId: "body:lifted", dx: 0, dy: 0, dz: 30 }));
  const places = () => [history.place("moved"), history.place("lifted")];
  expect(places()).toEqual([near([40, 20]), near([50, 10])]);
  await history.set(sketchStep("holes", circles([10, 30, 1.7], [50, 30, 1.7])));
  expect(places()).toEqual([near([40, 20]), near([50, 30])]);

  const all = { bodyId: "body:plate", bodyIds: ["body:moved", "body:lifted"], copy: false };
  const shift = { rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], dx: 5, dy: 0, dz: 0 };
  // With the move by hand gone, the screw is back over its hole at [10, 30]. The new step then
  // shifts the plate and both screws by 5, hence 15 and 55.
  await history.set({ ...away, suppressed: true }, stepOf("transform", "all", { ...all, ...shift }));
  expect(places()).toEqual([near([15, 30]), near([55, 30])]);
});

it("keeps a knob on its axis that was posed before and after this moved", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  await history.set(screw(history, "knob", [10, 10, 10]));
  const posed = (id: string, [x, y]: readonly [x: number, y: number], rz: number) => {
    // Names the wall of the hole as what the turn is about, so that the pivot can go along when
    // the hole moves.
    const hold = { about: { face: history.face("drill:side:0:circle0").face }, at: [x, y, 10], along: [0, 0, 1] };
    const turn = { pivot: [x, y, 0], dx: 0, dy: 0, dz: 0, rx: 0, ry: 0, rz };
    return stepOf("transform", id, { bodyId: "body:knob", copy: false, ...turn, hold });
  };
  await history.set(posed("open", [10, 10], 90));
  // The hole moves between the two turns and once more after them, so that both pivots have to
  // follow. Were the first left at [10, 10], its quarter turn would throw a knob from [40, 10] to
  // [10, 40].
  await history.set(sketchStep("holes", circles([30, 20, 1.7])));
  await history.set(posed("close", [30, 20], -90));
  await history.set(sketchStep("holes", circles([40, 10, 1.7])));
  expect(history.place("knob")).toEqual(near([40, 10]));
});

it("leaves a screw where it was turned or aligned to, also once other steps have followed that", async () => {
  const history = await drilledPlate([10, 10, 1.7], [50, 10, 1.7]);
  await history.set(screw(history, "turned", [10, 10, 10]), screw(history, "aligned", [50, 10, 10]));
  const axis = worldAxis("Z", [30, 10, 0]);
  // A quarter turn about the upright line through [30, 10] takes the screw from [10, 10] to [30,
  // -10], away from its hole.
  await history.set(stepOf("rotateAxis", "turn", { bodyIds: ["body:turned"], axis, angle: 90, copy: false }));
  const ends = { from: history.face("aligned:top#2", "aligned"), to: history.face("plate:end:0") };
  const slide = { flip: true, center: false, offset: 20, shift: [7, 3] };
  await history.set(stepOf("align", "align", { bodyId: "body:aligned", ...ends, ...slide }));
  const places = () => [history.place("turned"), history.place("aligned")];
  // Kept as matchers before the holes move, so that the two later results can be compared with
  // them in one go.
  const before = places().map((place) => near(place));
  await history.set(sketchStep("holes", circles([15, 15, 1.7], [45, 15, 1.7])));
  const after = places();
  // A second move, because what followModel corrects in one edit rests on the evaluation before
  // it. An error in what was recorded would show only now.
  await history.set(sketchStep("holes", circles([15, 20, 1.7], [45, 20, 1.7])));
  expect([after, places()]).toEqual([before, before]);
  // Without the turn the screw must be found in its hole, where that has gone in the meantime.
  await history.set({ ...history.step("turn"), suppressed: true });
  expect(history.place("turned")).toEqual(near([15, 20]));
});

/**
 * Count includes the pin itself, and a negative spacing makes the row run towards lower x.
 */
const row = (spacing: number, count: number) =>
  stepOf("pattern", "row", {
    bodyIds: ["body:pin"],
    pattern: { kind: "linear", direction: { kind: "world", axis: "X" }, spacing, count },
  });

it("leaves a screw where it was turned to while the History is rolled back", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  await history.set(screw(history, "turned", [10, 10, 10]));
  const axis = worldAxis("Z", [30, 10, 0]);
  await history.set(stepOf("rotateAxis", "turn", { bodyIds: ["body:turned"], axis, angle: 90, copy: false }));
  await history.set(sketchStep("holes", circles([12, 10, 1.7])));
  const before = history.place("turned");
  // From here on the evaluations know nothing of the turn, so the screw is seen in its hole while
  // that moves twice.
  await history.rollBackBefore("turn");
  await history.set(sketchStep("holes", circles([15, 15, 1.7])));
  await history.set(sketchStep("holes", circles([15, 20, 1.7])));
  // The turn applies again, and the screw must be where it had put it, not shifted by what the
  // hole did meanwhile.
  await history.rollBackBefore(null);
  expect(history.place("turned")).toEqual(near(before));
});

it("leaves a screw where it is when a pattern has no hole for it any more", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  // The ids of the second and third pin, which the cut needs before the pattern has been
  // evaluated.
  const copies = [1, 2].map((index) => patternCopyId("row", 0, [index, 0, 0]));
  await history.set(
    sketchStep("round", circles([10, 30, 1.7])),
    extrudeStep("pin", "round"),
    row(15, 3),
    stepOf("boolean", "cut", {
      operation: "subtract",
      targetBodyId: "body:plate",
      toolBodyIds: ["body:pin", ...copies],
    }),
  );
  await history.set(screw(history, "second", [25, 30, 10]), screw(history, "third", [40, 30, 10]));
  // Two holes are left, at 10 and 28. The second screw goes from 25 to 28 with its own, while the
  // third has none and stays at 40 with a warning.
  await history.set(row(18, 2));
  expect([history.place("second"), history.place("third")]).toEqual([near([28, 30]), near([40, 30])]);
  expect(history.warning("third")).toMatch("is gone");
});

it("keeps each screw in its own hole of a pattern whatever their number", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  // The pins stand at x = 50, 35 and 20, and each cuts a hole into the plate.
  const [second, third] = [1, 2].map((index) => patternCopyId("row", 0, [index, 0, 0]));
  await history.set(
    sketchStep("round", circles([50, 30, 1.7])),
    extrudeStep("pin", "round"),
    row(-15, 3),
    stepOf("boolean", "cut", {
      operation: "subtract",
      targetBodyId: "body:plate",
      toolBodyIds: ["body:pin", second, third],
    }),
  );
  await history.set(screw(history, "first", [50, 30, 10]), screw(history, "last", [20, 30, 10]));
  // Copies of the first screw with the same spacing, so these come to lie in the second and third
  // hole. That makes two screws in the third: screws:2 and last.
  await history.set({ ...row(-15, 3), id: "screws", bodyIds: ["body:first"] });
  const places = () => ["first", "screws:1", "screws:2", "last"].map((id) => history.place(id)[0]);
  const inRow = near([50, 35, 20, 20]);
  // Now the holes are at 50, 40, 30 and 20. The new fourth one is just where the screws of the
  // third stood, yet these have to follow theirs to 30.
  await history.set(row(-10, 4));
  expect(places()).toEqual(near([50, 40, 30, 30]));
  await history.set(row(-15, 3));
  expect(places()).toEqual(inRow);
  // The second hole comes to the place of the third.
  await history.set(row(-30, 2));
  expect(places()).toEqual(near([50, 20, 20, 20]));
  // With the third hole back, screws:2 and last must return to it, though at x = 20 they could
  // have been taken for screws of the second.
  await history.set(row(-15, 3));
  expect(places()).toEqual(inRow);
});

it("goes along with another hole that was drilled in the place of the first", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  await history.set(screw(history, "screw", [10, 10, 10]));
  const cut = { operation: "cut", targetBodyId: "body:plate" } as const;
  // Brings the screw to [50, 30] first, where the new hole will be drilled.
  await history.set(sketchStep("holes", circles([50, 30, 1.7])));
  // The old hole and its step vanish in the same edit in which another one appears at that place,
  // so the screw can change over without having been left alone in between.
  await history.replace("drill", sketchStep("anew", circles([50, 30, 1.7])), extrudeStep("again", "anew", cut));
  await history.set(sketchStep("anew", circles([20, 25, 1.7])));
  expect([history.place("screw"), history.warning("screw")]).toEqual([near([20, 25]), undefined]);
});

it("returns to its own hole after another one stood in for that", async () => {
  const history = await drilledPlate([10, 10, 1.7], [30, 10, 1.7], [50, 10, 1.7]);
  await history.set(screw(history, "first", [10, 10, 10]), screw(history, "third", [50, 10, 10]));
  const shift = { rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], dx: 40, dy: 0, dz: 0 };
  // The copy lands 40 further, at [50, 10], in the same hole as the third screw. Both a screw and
  // a copy are thus checked from here on.
  await history.set(stepOf("transform", "copy", { bodyId: "body:first", ...shift, copy: true }));
  const places = () => [history.place("third"), history.place("copy")];
  // The third circle is gone, but the second now stands where it was, at [50, 10], and takes its
  // part.
  await history.set(sketchStep("holes", circles([10, 10, 1.7], [50, 10, 1.7])));
  await history.set(sketchStep("holes", circles([10, 10, 1.7], [45, 15, 1.7])));
  expect(places()).toEqual([near([45, 15]), near([45, 15])]);
  // Three circles again: the second is at [30, 10] and the third at [50, 12]. Both screws have to
  // go back to the third instead of following the second to 30.
  await history.set(sketchStep("holes", circles([10, 10, 1.7], [30, 10, 1.7], [50, 12, 1.7])));
  expect(places()).toEqual([near([50, 12]), near([50, 12])]);
  // Moves both holes once more, to show that the screws have really let go of the one that stood
  // in.
  await history.set(sketchStep("holes", circles([10, 10, 1.7], [45, 15, 1.7], [52, 12, 1.7])));
  expect(places()).toEqual([near([52, 12]), near([52, 12])]);
});

it("goes along with an ear or a post that is partly sunk into a wall", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  const join = { operation: "join", targetBodyId: "body:plate" } as const;
  // Both centres lie outside the plate, at y = -2 and x = 64, so more than half of each round wall
  // stands free and the rest is lost in the plate.
  await history.set(sketchStep("ears", circles([30, -2, 5], [64, 20, 5])), extrudeStep("joined", "ears", join));
  await history.set(screw(history, "front", [30, -2, 10]), screw(history, "right", [64, 20, 10]));
  await history.set(sketchStep("ears", circles([20, -3, 6], [64, 30, 5])));
  expect(["front", "right"].map((id) => history.place(id))).toEqual([near([20, -3]), near([64, 30])]);
});

it("takes a rounded corner for no post", async () => {
  const history = await drilledPlate([30, 20, 1.7]);
  const corner = history.edge("plate:side:0:line1|plate:side:0:line2");
  await history.set(stepOf("fillet", "round", { edges: [corner], radius: 6 }));
  // The corner of the plate is at [60, 40], so a fillet of 6 has its axis at [54, 34], exactly
  // beneath this screw.
  await history.set(screw(history, "screw", [54, 34, 10]));
  // The axis of the fillet moves to [57, 37], and the screw must not go with it.
  await history.set(stepOf("fillet", "round", { edges: [corner], radius: 3 }));
  expect(history.place("screw")).toEqual(near([54, 34]));
});

it("leaves a screw on a plain face when a hole passes by, until it is put into that", async () => {
  const history = await drilledPlate([10, 10, 1.7]);
  await history.set(screw(history, "screw", [30, 20, 10]), screw(history, "nut", [30, 20, 10]));
  // The hole arrives beneath both parts, which were put there when the face was still plain.
  await history.set(sketchStep("holes", circles([30, 20, 1.7])));
  // Putting the nut on another face counts as placing it anew, now with the hole there. The screw
  // is not touched and so remains on the plain face.
  await history.set({ ...history.step("nut"), plane: history.face("plate:start:0") });
  await history.set(sketchStep("holes", circles([40, 20, 1.7])));
  expect([history.place("screw"), history.place("nut")]).toEqual([near([30, 20]), near([40, 20])]);
  // This time the screw itself is put where the hole already is, and from then on follows it.
  await history.set({ ...history.step("screw"), center: [40, 20, 10] });
  await history.set(sketchStep("holes", circles([45, 25, 1.7])));
  expect(history.place("screw")).toEqual(near([45, 25]));
});

it("keeps copies of a screw in the holes that they were put into, not beside their original", async () => {
  const history = await drilledPlate([10, 10, 1.7], [30, 10, 1.7], [10, 30, 1.7]);
  await history.set(screw(history, "screw", [10, 10, 10]));
  const still = { bodyId: "body:screw", rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], dx: 0, dy: 0, dz: 0, copy: true };
  const pattern = { kind: "linear", direction: worldAxis("Y"), spacing: 20, count: 2 };
  // The copies reach [30, 10] by a shift, [10, 30] by the row and [30, 10] again by the mirror at
  // x = 20. Only the spare one, at [55, 10], has no hole and depends on the screw alone.
  await history.set(
    stepOf("transform", "copy", { ...still, dx: 20 }),
    stepOf("transform", "spare", { ...still, dx: 45 }),
    stepOf("pattern", "row", { bodyIds: ["body:screw"], pattern }),
    stepOf("mirror", "image", {
      bodyIds: ["body:screw"],
      plane: { kind: "plane", plane: "YZ", offset: 20 },
      keepOriginal: true,
    }),
  );
  const places = () => ["screw", "copy", "row:1", "image:0", "spare"].map((id) => history.place(id));
  expect(places()).toEqual([near([10, 10]), near([30, 10]), near([10, 30]), near([30, 10]), near([55, 10])]);

  // Only the hole of the screw moves, by [4, 2]. The copies stay in theirs, and the spare one goes
  // along to [59, 12].
  await history.set(sketchStep("holes", circles([14, 12, 1.7], [30, 10, 1.7], [10, 30, 1.7])));
  expect(places()).toEqual([near([14, 12]), near([30, 10]), near([10, 30]), near([30, 10]), near([59, 12])]);
  await history.set(sketchStep("holes", circles([14, 12, 1.7], [33, 15, 2], [15, 33, 1.7])));
  expect(places()).toEqual([near([14, 12]), near([33, 15]), near([15, 33]), near([33, 15]), near([59, 12])]);

  // Changed by hand, the step counts again: from the screw at [14, 12] it leads to [45, 20], and
  // the copy has left its hole.
  await history.set({ ...history.step("copy"), dx: 31, dy: 8 });
  expect(history.place("copy")).toEqual(near([45, 20]));
  await history.set(stepOf("move", "away", { bodyId: "body:row:1", dx: 10, dy: 0, dz: 0 }));
  await history.set(sketchStep("holes", circles([10, 10, 1.7], [33, 18, 2], [20, 30, 1.7])));
  // The copy is now 31 and 8 from the screw at [10, 10]. The one of the row stays at 15 + 10 = 25,
  // where it was dragged to, although its hole has moved on.
  expect(places()).toEqual([near([10, 10]), near([41, 18]), near([25, 33]), near([33, 18]), near([55, 10])]);
});

it("finds a copy of a screw in its hole again when its step was suppressed meanwhile", async () => {
  const history = await drilledPlate([10, 10, 1.7], [30, 10, 1.7]);
  await history.set(screw(history, "screw", [10, 10, 10]));
  const shift = { rx: 0, ry: 0, rz: 0, pivot: [0, 0, 0], dx: 20, dy: 0, dz: 0 };
  await history.set(stepOf("transform", "copy", { bodyId: "body:screw", ...shift, copy: true }));
  await history.set({ ...history.step("copy"), suppressed: true });
  // The copy does not exist while both holes move, so it cannot be seen in its hole and only its
  // step can still know of that.
  await history.set(sketchStep("holes", circles([14, 12, 1.7], [30, 10, 1.7])));
  await history.set(sketchStep("holes", circles([18, 15, 1.7], [33, 12, 1.7])));
  await history.set({ ...history.step("drill"), suppressed: true });
  // The copy comes back before the holes do, and must not take the missing hole for a reason to
  // forget it.
  await history.set({ ...history.step("copy"), suppressed: false });
  await history.set({ ...history.step("drill"), suppressed: false });
  expect([history.place("screw"), history.place("copy")]).toEqual([near([18, 15]), near([33, 12])]);

  // The screw is put elsewhere, so its copy no longer keeps to the hole and stands where the step
  // brings it, 20 further in x.
  await history.set({ ...history.step("screw"), center: [40, 30, 10] });
  expect(history.place("copy")).toEqual(near([60, 30]));
});

it("takes screws along with faces that are moved later, but not by steps of older projects", async () => {
  const history = await drilledPlate([10, 10, 1.7], [30, 10, 1.7], [50, 10, 1.7]);
  await history.set(screw(history, "first", [10, 10, 10]), screw(history, "second", [30, 10, 10]));
  const free = { ...screw(history, "free", [30, 30, 10]), part: "washer" };
  await history.set(free);
  const wall = history.face("drill:side:0:circle0").face;
  await history.set(stepOf("moveFace", "slide", { face: wall, vector: [0, 8, 0] }));
  await history.set(stepOf("offsetFace", "raise", { faces: [history.face("plate:end:0").face], distance: 4 }));
  const places = () => ["first", "second", "free"].map((id) => history.middle(id));
  // The moved wall takes its screw from y = 10 to 18 and leaves the other at 10. Heights are
  // compared too, as the raised face lifts all three parts by 4.
  expect(places()).toEqual([near([10, 18, 9.5]), near([30, 10, 9.5]), near([30, 30, 14.25])]);
  await history.set(sketchStep("holes", circles([15, 5, 1.7], [35, 10, 1.7], [50, 10, 1.7])));
  expect(places()).toEqual([near([15, 13, 9.5]), near([35, 10, 9.5]), near([30, 30, 14.25])]);

  // A step without partIds takes no parts along. All three are 4 lower afterwards, at 5.5 instead
  // of 9.5 and 10.25 instead of 14.25, and raising the face by 6 does not lift them either.
  const { partIds: _unknown, ...raise } = history.step("raise");
  await history.set(raise);
  await history.set({ ...raise, distance: 6 });
  expect(places()).toEqual([near([15, 13, 5.5]), near([35, 10, 5.5]), near([30, 30, 10.25])]);
});

it("leaves a screw where it was dragged to when the step that had moved its hole moves that otherwise", async () => {
  const history = await drilledPlate([10, 10, 1.7], [50, 10, 1.7]);
  await history.set(screw(history, "screw", [10, 10, 10]));
  const wall = history.face("drill:side:0:circle0").face;
  await history.set(stepOf("moveFace", "slide", { face: wall, vector: [0, 8, 0] }));
  // From [10, 18], where the moved wall had taken the screw, it is dragged to [30, 18].
  await history.set(stepOf("move", "away", { bodyId: "body:screw", dx: 20, dy: 0, dz: 0 }));
  // The hole goes 4 further than before. The screw would be at y = 22 if it were still taken
  // along.
  await history.set({ ...history.step("slide"), vector: [0, 12, 0] });
  const afterSlide = history.place("screw");
  await history.set(sketchStep("holes", circles([15, 5, 1.7], [50, 10, 1.7])));
  expect([afterSlide, history.place("screw")]).toEqual([near([30, 18]), near([30, 18])]);
  await history.set({ ...history.step("away"), suppressed: true });
  // Back in its hole, which the sketch has at [15, 5] and the moved wall brings 12 further in y.
  expect(history.place("screw")).toEqual(near([15, 17]));
});
