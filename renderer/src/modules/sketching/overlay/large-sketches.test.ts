/*
 * Checks two promises kept for drawings of thousands of curves: removing one entity changes a
 * single drawn group, and the search for regions lets other tasks run and leaves no result when it
 * is told to stop. Both tests share one sketch converted from a perforated sheet.
 */
import { expect, it } from "vitest";

import { drawingToSketch } from "#foundation/formats/drawings/to-sketch.ts";
import {
  prepareSketchProfiles,
  readySketchProfiles,
  sketchProfiles,
} from "#foundation/model/profiles/sketch-profiles.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import { perforatedSheet } from "#test/support/files/perforated-sheet.ts";

import { groupsToDraw, hasSameMembers } from "./large-sketches.ts";
import { planeView } from "./plane-view.ts";

const { sketch } = drawingToSketch(perforatedSheet(30, 15), { scaleToMm: 1 });

it("draws few groups of a large drawing anew when one curve goes", () => {
  const groupsOf = (entities: typeof sketch.entities) =>
    groupsToDraw(sketchIndex({ entities }).curves(), ({ id }) => id, sketch);
  const line = sketch.entities.findIndex(({ kind }) => kind === "line");
  const [before, after] = [groupsOf(sketch.entities), groupsOf(sketch.entities.toSpliced(line, 1))];
  // That is 2254 curves, each of them in exactly one group.
  expect(before.flatMap(({ members }) => members)).toHaveLength(30 * 15 * 5 + 4);
  expect(before.length).toBeLessThan(100);
  // Both sides get this one view, because hasSameMembers compares views by identity.
  const view = planeView(DEFAULT_CAMERA, 900, 600, principalPlaneFrame("XY", 0));
  const kept = after.filter(({ key, members }) => {
    const former = before.find((group) => group.key === key);
    return former && hasSameMembers({ members: former.members, view }, { members, view });
  });
  // Only the group that held the line has changed or gone.
  expect(kept).toHaveLength(before.length - 1);
});

it("finds the regions of a large drawing while other tasks run, unless it has changed meanwhile", async () => {
  let tasks = 0;
  const timer = setInterval(() => tasks++, 0);
  // Two separate sketches with equal entities, so that stopping the work on one says nothing about
  // the other.
  const [wanted, given] = [{ entities: [...sketch.entities] }, { entities: [...sketch.entities] }];
  // The callback turns false at the second tick of the timer, which ends the search early.
  await prepareSketchProfiles(given, () => tasks < 2);
  expect([readySketchProfiles(given), readySketchProfiles(wanted)]).toEqual([undefined, undefined]);
  await prepareSketchProfiles(wanted);
  clearInterval(timer);
  expect(tasks).toBeGreaterThan(2);
  expect(readySketchProfiles(wanted)).toEqual(sketchProfiles(sketch));
});
