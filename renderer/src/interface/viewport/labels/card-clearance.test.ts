/*
 * Checks where the camera is sent to keep a tool's values and handles clear of its card. Each case
 * places points in the model, asks `CardClearance` for a pose, and projects the points again with
 * that pose to see which are still out of the free area. The view measures 1400 by 900 throughout,
 * and the main cases run with a perspective and a zero field of view.
 */
import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import { panCamera } from "#foundation/viewing/camera/camera-moves.ts";
import { DEFAULT_CAMERA, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

import { CardClearance, type CardLayout, type PlaceOfWork } from "./card-clearance.ts";

const size = { width: 1400, height: 900 };
/**
 * The middle between the panels is 650, which the card spans, so the only room is the one below
 * it. For a bottom of 300 that room runs from 348 to 852.
 */
const cardTo = (bottom: number): CardLayout => ({
  size,
  card: { left: 500, right: 900, top: 60, bottom },
  between: { left: 200, right: 1100 },
});
const cube = (half: number, z: number): readonly Vec3[] =>
  boxCorners({ min: [-half, -half, z - half], max: [half, half, z + half] });
const work = (parts: Partial<PlaceOfWork>): PlaceOfWork => ({ values: [], handles: [], ...parts });

/**
 * The points outside the free area. A null pose is taken as the default camera, and a point
 * without a place on the screen counts as 0, 0, which is outside too.
 */
function strays(points: readonly Vec3[], pose: CameraPose | null, { card, between }: CardLayout): readonly Vec3[] {
  const matrix = viewProjection(pose ?? DEFAULT_CAMERA, size.width / size.height);
  return points.filter((point) => {
    const [x = 0, y = 0] = projectToScreen(matrix, point, size.width, size.height) ?? [];
    return x < between.left || x > between.right || y < card.bottom || y > size.height;
  });
}

describe.each([45, 0])("with a field of view of %i°", (fov) => {
  const pose = { ...DEFAULT_CAMERA, fov };
  const layout = cardTo(300);

  it("pans once to an arrow under the card, no further than it needs, and knows the way back", () => {
    const clearance = new CardClearance();
    const arrow = cube(5, 80);
    const sent = clearance.poseFor(work({ handles: [arrow] }), pose, layout) ?? pose;
    expect(strays(arrow, sent, layout)).toEqual([]);
    // The room begins at 348, so an arrow brought just to its edge is still under a card that
    // reaches 360. This shows that the pan went no further than needed.
    expect(strays(arrow, sent, cardTo(360))).not.toEqual([]);
    expect(sent.distance).toBe(pose.distance);
    // The camera now stands where it was sent, which doesn't count as a move by the user.
    expect(clearance.poseFor(work({ handles: [arrow] }), sent, layout)).toBeNull();
    expect(clearance.originFrom(sent)).toBe(pose);
    expect(clearance.originFrom(panCamera(sent, 0, -80, size.height))).toBeNull();
  });

  it.each<[string, number, boolean]>([
    ["goes back for values that are too far apart for the room below the card", -130, true],
    ["leaves out of view what the user isn't looking at", -400, false],
  ])("%s", (_, low, zooms) => {
    const values: readonly Vec3[] = [
      [0, 0, 80],
      [0, 0, low],
    ];
    // Both points also form one handle, which can't fit at the present distance, so the second
    // wish decides, with the values alone. At -130 both are in view and the eye goes back; at -400
    // the lower one is out of view and is dropped, so a pan is enough.
    const cleared = new CardClearance().poseFor(work({ values, handles: [values] }), pose, layout);
    expect(strays(values, cleared, layout)).toEqual(zooms ? [] : values.slice(1));
    expect((cleared?.distance ?? 0) > pose.distance).toBe(zooms);
  });

  it.each([
    ["the tool's buttons", { left: 0, right: 900 }, { left: 900, right: 1400 }],
    ["a panel at the side", { left: 500, right: 1400 }, { left: 0, right: 500 }],
  ])("brings an arrow out from under %s", (_, cover, between) => {
    const arrow = cube(5, 0);
    // The cover and `between` meet at 900 or at 500. An arrow left under the cover is therefore
    // outside `between`, and `strays` reports it without knowing about covers.
    const beside = { ...layout, covers: [{ ...cover, top: 300, bottom: 500 }], between };
    const cleared = new CardClearance().poseFor(work({ handles: [arrow] }), pose, beside);
    expect(strays(arrow, cleared, beside)).toEqual([]);
  });

  it("moves the model beside a card that stands aside when that is the shorter way", () => {
    // Below this card only the strip from 848 to 852 is left, while the room to its left runs from
    // 248 to 672.
    const aside = { ...cardTo(800), card: { left: 720, right: 1100, top: 60, bottom: 800 } };
    const arrow = cube(15, 0);
    const cleared = new CardClearance().poseFor(work({ handles: [arrow] }), pose, aside);
    expect(cleared?.distance).toBe(pose.distance);
    expect(
      strays(arrow, cleared, { ...aside, card: { ...aside.card, bottom: 0 }, between: { left: 200, right: 720 } }),
    ).toEqual([]);
  });

  it("stays while the handles are clear", () => {
    expect(new CardClearance().poseFor(work({ handles: [cube(15, 0)] }), pose, layout)).toBeNull();
  });

  it("leaves the view to a user who has moved it, but gives back a value that the card grows over", () => {
    const clearance = new CardClearance();
    const values: readonly Vec3[] = [[0, 0, 0]];
    // Only records the pose and the card, with which the next calls are compared.
    clearance.poseFor(work({ values }), pose, layout);
    const moved = panCamera(pose, 0, -80, size.height);
    const covered = work({ values, handles: [cube(15, 60)] });
    expect(clearance.poseFor(covered, moved, layout)).toBeNull();
    // Asked again with an unchanged pose, it still treats the view as the user's, because that
    // mark stays once it is set.
    expect(clearance.poseFor(covered, moved, layout)).toBeNull();
    // The card grows from 300 to 480 over a value that was clear of it before, and only that value
    // is brought back.
    expect(strays(values, clearance.poseFor(covered, moved, cardTo(480)), cardTo(480))).toEqual([]);
  });
});
