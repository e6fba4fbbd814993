import { describe, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxCorners } from "#foundation/model/evaluation/visible-bounds.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import { panCamera } from "#foundation/viewing/camera/camera-moves.ts";
import { DEFAULT_CAMERA, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

import { CardClearance, type CardLayout, type PlaceOfWork } from "./card-clearance.ts";

const size = { width: 1400, height: 900 };
const cardTo = (bottom: number): CardLayout => ({
  size,
  card: { left: 500, right: 900, top: 60, bottom },
  between: { left: 200, right: 1100 },
});
const cube = (half: number, z: number): readonly Vec3[] =>
  boxCorners({ min: [-half, -half, z - half], max: [half, half, z + half] });
const work = (parts: Partial<PlaceOfWork>): PlaceOfWork => ({
  values: [],
  handles: [],
  held: [],
  changed: [],
  ...parts,
});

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

  it.each([
    ["pans to a small preview", cube(15, 80), false],
    ["zooms out for a large one", cube(60, 20), true],
  ])("%s under the card, once", (_, preview, zooms) => {
    const clearance = new CardClearance();
    const cleared = clearance.poseFor(work({ changed: [preview] }), pose, layout);
    expect(strays(preview, cleared, layout)).toEqual([]);
    expect((cleared?.distance ?? 0) > pose.distance).toBe(zooms);
    expect(clearance.poseFor(work({ changed: [preview] }), cleared ?? pose, layout)).toBeNull();
  });

  it("does not take a part that an earlier tool has pushed over the rim for a close-up", () => {
    const [part, preview] = [cube(30, -140), cube(60, 20)];
    expect(strays(part, pose, layout)).not.toEqual([]);
    const cleared = new CardClearance().poseFor(work({ held: [part], changed: [preview] }), pose, layout);
    expect(strays([...part, ...preview], cleared, layout)).toEqual([]);
  });

  it("brings arrows back that an earlier tool has pushed over the rim, but not those that the user sends there", () => {
    const [part, arrow] = [cube(15, 0), cube(5, -140)];
    const clearance = new CardClearance();
    const cleared = clearance.poseFor(work({ held: [part], handles: [arrow] }), pose, layout);
    expect(strays([...part, ...arrow], cleared, layout)).toEqual([]);
    expect(clearance.poseFor(work({ handles: [cube(5, -400)] }), cleared ?? pose, layout)).toBeNull();
  });

  it("follows the next preview out of the view that it has chosen for the last one", () => {
    const clearance = new CardClearance();
    const sent = clearance.poseFor(work({ changed: [cube(15, 80)] }), pose, layout) ?? pose;
    const wide = [-150, 150].map((at): readonly Vec3[] => [[at, at, 0]]);
    const followed = clearance.poseFor(work({ changed: wide }), sent, layout);
    expect(strays(wide.flat(), sent, layout)).not.toEqual([]);
    expect(strays(wide.flat(), followed, layout)).toEqual([]);
    expect(clearance.poseFor(work({ changed: wide }), followed ?? sent, layout)).toBeNull();
  });

  it("knows the way back, unless the user has moved the view since", () => {
    const clearance = new CardClearance();
    const sent = clearance.poseFor(work({ changed: [cube(15, 80)] }), pose, layout) ?? pose;
    expect(clearance.originFrom(sent)).toBe(pose);
    expect(clearance.originFrom(panCamera(sent, 0, -80, size.height))).toBeNull();
  });

  it.each([
    ["the tool's buttons", { left: 0, right: 900 }, { left: 900, right: 1400 }],
    ["a panel at the side", { left: 500, right: 1400 }, { left: 0, right: 500 }],
  ])("brings an arrow out from under %s, but lets a large part reach there", (_, cover, between) => {
    const [part, arrow] = [cube(15, 0), cube(5, 0)];
    const beside = { ...layout, covers: [{ ...cover, top: 300, bottom: 500 }], between };
    expect(new CardClearance().poseFor(work({ held: [part] }), pose, beside)).toBeNull();
    const cleared = new CardClearance().poseFor(work({ held: [part], handles: [arrow] }), pose, beside);
    expect(strays([...part, ...arrow], cleared, beside)).toEqual([]);
  });

  it("moves the model beside a card that stands aside when that is the shorter way", () => {
    const aside = { ...cardTo(800), card: { left: 720, right: 1100, top: 60, bottom: 800 } };
    const part = cube(15, 0);
    const cleared = new CardClearance().poseFor(work({ held: [part] }), pose, aside);
    expect(cleared?.distance).toBe(pose.distance);
    expect(
      strays(part, cleared, { ...aside, card: { ...aside.card, bottom: 0 }, between: { left: 200, right: 720 } }),
    ).toEqual([]);
  });

  it("stays while the work is clear", () => {
    expect(new CardClearance().poseFor(work({ changed: [cube(15, 0)] }), pose, layout)).toBeNull();
  });

  it.each([
    [
      "a preview that is far too large",
      {
        changed: [
          cube(15, 0),
          [
            [0, 0, 0],
            [0, 0, 5000],
          ] as const,
        ],
      },
    ],
    ["a close-up of what the tool holds", { held: [cube(90, 0)] }],
  ])("only pans to the handle in %s", (_, parts) => {
    const arrow = cube(5, 80);
    const cleared = new CardClearance().poseFor(work({ ...parts, handles: [arrow] }), pose, layout);
    expect(strays(arrow, cleared, layout)).toEqual([]);
    expect(cleared?.distance).toBe(pose.distance);
  });

  it("leaves the view to a user who has moved it, but gives back a value that the card grows over", () => {
    const clearance = new CardClearance();
    const values: readonly Vec3[] = [[0, 0, 0]];
    clearance.poseFor(work({ values }), pose, layout);
    const moved = panCamera(pose, 0, -80, size.height);
    const covered = work({ values, changed: [cube(15, 60)] });
    expect(clearance.poseFor(covered, moved, layout)).toBeNull();
    expect(clearance.poseFor(covered, moved, layout)).toBeNull();
    expect(strays(values, clearance.poseFor(covered, moved, cardTo(480)), cardTo(480))).toEqual([]);
  });
});
