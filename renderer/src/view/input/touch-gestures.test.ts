/*
 * Plays scripted finger events, with made-up times, through the gesture recogniser and compares
 * what it answers with what is expected. No clock or browser event is involved, so limits of time
 * and distance can be hit exactly, on either side. Twists and the glide after a release have
 * checks of their own, because there the numbers matter more than the order of gestures.
 */
import { expect, it } from "vitest";

import { near } from "#test/support/values/near.ts";

import { glideStep } from "./glide.ts";
import type { TouchGesture } from "./touch-gesture.ts";
import { TouchGestures } from "./touch-gestures.ts";

type Step =
  | readonly ["down" | "move", id: number, x: number, y: number, t: number]
  | readonly ["up", id: number, t: number]
  | readonly ["poll", t: number]
  | readonly ["cancel", id: number];

/**
 * Each script gets a new recogniser, so no earlier tap or finger leaks in. The answers of all
 * steps are joined in order, and a step that answers nothing leaves no trace.
 */
function play(...steps: readonly Step[]): readonly TouchGesture[] {
  const gestures = new TouchGestures();
  return steps.flatMap((step) => {
    if (step[0] === "up") return gestures.up(step[1], step[2]);
    if (step[0] === "poll") return gestures.poll(step[1]);
    if (step[0] === "cancel") return gestures.cancel(step[1]);
    const [kind, id, x, y, t] = step;
    return gestures[kind]({ id, x, y, t });
  });
}

/**
 * The finger lifts 50 ms after `t`, and the wait for a second tap counts from there: a next tap at
 * 449 comes after 399 ms and is a double one, at 451 after 401 ms and is not.
 */
const tapAt = (x: number, t: number): readonly Step[] => [
  ["down", 1, x, 0, t],
  ["up", 1, t + 50],
];

// Many rows sit right at a limit. A move of 10 px is still a tap, while 10.5 px orbits. Two
// fingers tap if the last lifts within 300 ms, so the pair that takes 301 ms yields nothing. In
// the swipe the mean travel reaches -70 px only with the third finger's move, past the 60 px
// needed.
it.each<[string, readonly Step[], readonly Partial<TouchGesture>[]]>([
  [
    "a finger that hardly moves taps",
    [
      ["down", 1, 0, 0, 0],
      ["move", 1, 10, 0, 10],
      ["up", 1, 20],
    ],
    [{ type: "tap", count: 1, x: 10 }],
  ],
  [
    "two quick taps are a double tap, and a third starts afresh",
    [...tapAt(0, 0), ...tapAt(30, 449), ...tapAt(30, 600)],
    [
      { type: "tap", count: 1 },
      { type: "tap", count: 2 },
      { type: "tap", count: 1 },
    ],
  ],
  [
    "taps far from each other in time are single ones",
    [...tapAt(0, 0), ...tapAt(0, 451)],
    [
      { type: "tap", count: 1 },
      { type: "tap", count: 1 },
    ],
  ],
  [
    "a resting finger asks for a menu",
    [
      ["down", 1, 5, 5, 0],
      ["poll", 499],
      ["poll", 500],
      ["poll", 900],
      ["up", 1, 950],
    ],
    [{ type: "longPress" }, { type: "contextMenu", x: 5, y: 5 }],
  ],
  [
    "a finger that rests and then moves draws a box",
    [
      ["down", 1, 5, 5, 0],
      ["poll", 500],
      ["move", 1, 16.5, 5, 600],
      ["move", 1, 40, 30, 610],
      ["up", 1, 620],
    ],
    [
      { type: "longPress" },
      { type: "boxStart", x0: 5 },
      { type: "boxMove", x: 16.5 },
      { type: "boxMove", x: 40, y: 30 },
      { type: "boxEnd", x0: 5, y0: 5, x: 40, y: 30 },
    ],
  ],
  [
    "a moving finger orbits, and leaves with its speed",
    [
      ["down", 1, 0, 0, 0],
      ["move", 1, 10.5, 0, 10],
      ["move", 1, 20, 0, 20],
      ["up", 1, 20],
    ],
    [
      { type: "orbitStart", x: 0 },
      { type: "orbit", dx: 10.5 },
      { type: "orbit", dx: 9.5 },
      { type: "orbitEnd", vx: 1, vy: 0 },
    ],
  ],
  [
    "a second finger turns an orbit into a transform at once",
    [
      ["down", 1, 0, 0, 0],
      ["move", 1, 20, 0, 10],
      ["down", 2, 120, 0, 20],
      ["move", 2, 220, 0, 30],
      ["cancel", 2],
      ["move", 1, 90, 0, 40],
      ["up", 1, 50],
    ],
    [
      { type: "orbitStart" },
      { type: "orbit" },
      { type: "orbitEnd", vx: 0 },
      { type: "transformStart", cx: 70 },
      { type: "transform", cx: 120, dx: 50, scale: 2, rotation: 0 },
      { type: "transformEnd", vx: 0 },
    ],
  ],
  [
    "short touches of several fingers are taps of their own",
    [
      ["down", 1, 0, 0, 0],
      ["down", 2, 50, 0, 20],
      ["up", 1, 100],
      ["up", 2, 300],
      ["down", 1, 0, 0, 1000],
      ["down", 2, 50, 0, 1000],
      ["down", 3, 90, 0, 1000],
      ["up", 1, 1400],
      ["up", 2, 1400],
      ["up", 3, 1450],
      ["down", 1, 0, 0, 2000],
      ["down", 2, 50, 0, 2000],
      ["up", 1, 2100],
      ["up", 2, 2301],
    ],
    [{ type: "twoFingerTap" }, { type: "threeFingerTap" }],
  ],
  [
    "three fingers swipe",
    [
      ["down", 1, 100, 0, 0],
      ["down", 2, 150, 0, 0],
      ["down", 3, 200, 0, 0],
      ["move", 1, 30, 10, 50],
      ["move", 2, 80, 10, 50],
      ["move", 3, 130, 10, 50],
      ["up", 1, 60],
      ["up", 2, 60],
      ["up", 3, 60],
    ],
    [{ type: "threeFingerSwipe", direction: "left" }],
  ],
])("%s", (_name, steps, expected) => {
  // Fields left out of a row are not compared, but the number and order of gestures must match
  // exactly.
  expect(play(...steps)).toEqual(expected.map((gesture) => expect.objectContaining(gesture)));
});

const rotationsOfTwist = (threshold: number): readonly number[] => {
  const gestures = new TouchGestures(threshold);
  gestures.down({ id: 1, x: 0, y: 0, t: 0 });
  gestures.down({ id: 2, x: 100, y: 0, t: 0 });
  const turns = [10, 15, 25, 20].map((degrees, step) => {
    const angle = (degrees * Math.PI) / 180;
    // The page's y grows downwards, so the minus makes the turn anticlockwise, which counts as
    // positive.
    return gestures.move({ id: 2, x: 100 * Math.cos(angle), y: -100 * Math.sin(angle), t: step });
  });
  return turns.flat().flatMap((gesture) => (gesture.type === "transform" ? [gesture.rotation] : []));
};

it("rolls only by what a twist exceeds its threshold, and only where rolling is wanted", () => {
  // The turns are 10, 5, 10 and -5 degrees. The second brings the twist to 15, 3 beyond the
  // threshold of 12; from then on each turn passes whole, also backwards.
  expect(rotationsOfTwist(12)).toEqual(near([0, 3, 10, -5], 9));
  expect(rotationsOfTwist(Infinity)).toEqual([0, 0, 0, 0]);
});

it("glides to a halt", () => {
  let [travel, time] = [0, 0];
  // The time also grows after the step that ends the glide, so 680 means 68 steps of 10 ms.
  for (let speed: { vx: number; vy: number } | null = { vx: 1, vy: 0 }; speed; time += 10) {
    const { dx, next } = glideStep(speed, 10);
    travel += dx;
    speed = next;
  }
  // A precision of -1 lets the travel differ from 170 by less than 5, while the time must be
  // exact.
  expect([travel, time]).toEqual([expect.closeTo(170, -1), 680]);
});
