/*
 * Pins down the frame counts and the first and last frames of video plans, at 30 fps unless a case
 * says otherwise. The plans are made from one small document with three exploded views and a
 * motion study, and the expected numbers follow from phases, seconds and frame rate.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { part } from "#test/support/values/assemblies.ts";

import { planVideoFrames, type PlannedFrame } from "./plan-frames.ts";
import type { VideoContent, VideoRequest } from "./video-request.ts";

const step = (id: string) => ({ id, name: id, components: [part("a")], direction: "auto", distance: 20 }) as const;
const view = (id: string, fields: Partial<ExplodeView>): ExplodeView => ({
  id,
  name: `View ${id}`,
  steps: [],
  ...fields,
});
/**
 * The second view has three phases, its automatic spread and two steps. The third has an amount of
 * 0 and no steps, so it has no phase at all.
 */
const document = {
  assembly: EMPTY_ASSEMBLY,
  explodeViews: [
    view("one", { steps: [step("s")] }),
    view("three", { auto: { amount: 0.5 }, steps: [step("s"), step("t")] }),
    view("none", { auto: { amount: 0 } }),
  ],
  motionStudies: [{ id: "study", name: "Open", duration: 4, tracks: [] }],
};
const plan = (content: VideoContent, more: Partial<VideoRequest> = {}) =>
  planVideoFrames({ content, width: 1280, height: 720, fps: 30, ...more }, { assemblyDocument: document });
/**
 * NaN makes the comparisons fail if a plan answers a frame of the wrong kind.
 */
const positionOf = (frame: PlannedFrame): number => (frame.kind === "explode" ? frame.position : NaN);

it("explodes, stands still and comes together again in equal times", () => {
  const { frameCount, seconds, frameAt } = plan({ kind: "explodeCollapse", view: "View one" });
  // One phase out, one back and the pause take 1 + 1 + 0.5 seconds, and 2.5 × 30 = 75 frames. The
  // view is found by its name here.
  expect([frameCount, seconds]).toEqual([75, 2.5]);
  const positions = Array.from({ length: frameCount }, (_, index) => positionOf(frameAt(index)));
  expect(positions[0]).toBe(0);
  expect(positions[74]).toBe(0);
  // The pause is 0.2 of the video, so each way takes 0.4 of it and the position rises by 1 / 0.4 =
  // 2.5 times the share of time. Frame 15 of 0 to 74 is at 15 / 74.
  expect(positions[15]).toBeCloseTo((2.5 * 15) / 74, 9);
  // Played backwards the film is the same, within rounding.
  expect(positions).toEqual(positions.toReversed().map((position) => expect.closeTo(position, 9)));
  // 0.5 s of 2.5 s.
  expect(positions.filter((position) => position === 1)).toHaveLength(15);
});

it.each<[ExplodeKind: "explode" | "collapse" | "orbitExplode", first: number, last: number, turn: number]>([
  ["explode", 0, 3, 0],
  ["collapse", 3, 0, 0],
  ["orbitExplode", 0, 3, 360],
])("plans %s from its first to its last phase, however short", (kind, first, last, turn) => {
  for (const seconds of [undefined, 0.01, 600]) {
    const { frameCount, frameAt } = plan({ kind, view: "three" }, seconds === undefined ? {} : { seconds });
    // Three phases of a second each give 90 frames. For 0.01 seconds the product is 0.3, and the
    // least count of 2 keeps both the first and the last phase in the video.
    expect(frameCount).toBe(Math.max(2, (seconds ?? 3) * 30));
    expect([frameAt(0), frameAt(frameCount - 1)]).toEqual([
      { kind: "explode", position: first, orbitDeg: 0 },
      { kind: "explode", position: last, orbitDeg: turn },
    ]);
  }
});

it("plays a study from its start to its end in whatever time", () => {
  const study = { kind: "motion", study: "Open" } as const;
  // The study lasts 4 seconds. Asking for 1 second gives fewer frames but still ends at 4, so it
  // plays faster. A range from 3 to 3 has no length and becomes a single frame, which is first and
  // last at once.
  for (const [more, content, count, from, to] of [
    [{}, study, 120, 0, 4],
    [{ seconds: 1 }, study, 30, 0, 4],
    [{}, { ...study, from: 1, to: 2 }, 30, 1, 2],
    [{}, { ...study, from: 3, to: 3 }, 1, 3, 3],
  ] as const) {
    const { frameCount, frameAt } = plan(content, more);
    expect([frameCount, frameAt(0), frameAt(frameCount - 1)]).toMatchObject([count, { t: from }, { t: to }]);
  }
});

// NaN is neither too small nor too large, so it shows that the check of the rate catches it as
// well. The cases with "invalidParams" are thrown without a code and rely on the default.
it.each<[VideoContent, Partial<VideoRequest>, code: string, message: string]>([
  [{ kind: "explode", view: "one" }, { fps: NaN }, "invalidParams", "fps must be in 1 … 120"],
  [{ kind: "explode", view: "two" }, {}, "notFound", 'No exploded view "two"'],
  [{ kind: "motion", study: "two" }, {}, "notFound", 'No motion study "two"'],
  [{ kind: "explode", view: "none" }, {}, "invalidParams", 'The view "View none" has no steps and no automatic spread'],
])("refuses %j with %j", (content, more, code, message) => {
  expect(() => plan(content, more)).toThrow(expect.objectContaining({ code, message }));
});
