/*
 * Checks where annotationAnchors puts its labels, on a few plain solids whose visible parts can be
 * told beforehand. The helper label frames a scene and returns the anchors together with the
 * camera pose, since a test has to use that same camera to turn an anchor back into a ray or to
 * project a point. Anchors on faces are found on a coarse pixel grid but checked with rays against
 * the triangles, so an error in the grid can't confirm itself. Edges and bodies are checked by
 * their keys, order, number and height on the screen.
 */
import { expect, it } from "vitest";

import { vecDot } from "#foundation/basics/math/vec3.ts";
import { nearestHit } from "#foundation/geometry/triangles/tree/ray-triangle.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { compareText } from "#foundation/model/references/topology-keys.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { viewProjection } from "../camera/camera-matrices.ts";
import { renderCameraPose, type RenderView } from "../camera/render-camera.ts";
import { projectToScreen, screenRay } from "../camera/screen-rays.ts";
import { meshBounds } from "../raster/render-software.ts";
import type { PlaneEquation } from "../section/section-plane.ts";

import type { AnnotationKind } from "./anchor.ts";
import { annotationAnchors } from "./annotation-anchors.ts";

/**
 * Its ratio, 640 to 480, is the 4 / 3 that is given to the camera here and in the tests; if one
 * changes without the others, rays and anchors no longer meet.
 */
const SIZE = { width: 640, height: 480 };

interface Labelled {
  readonly bodies: readonly ResultBody[];
  readonly others?: readonly ResultBody[];
  readonly view: RenderView;
  readonly projection?: "orthographic" | "perspective";
  readonly clip?: PlaneEquation;
  readonly limit?: number;
}

function label(kind: AnnotationKind, { bodies, others = [], view, projection, clip, limit = 40 }: Labelled) {
  // The reference meshes count towards the box too, so that the camera frames them along with the
  // labelled bodies.
  const box = meshBounds([...bodies, ...others]);
  const pose = renderCameraPose(view, projection ?? "orthographic", box, 4 / 3, { margin: 0.05 });
  const picture = { ...SIZE, bodies, others, pose, clip: clip ?? null, cutOnly: false };
  return { pose, anchors: annotationAnchors(picture, kind, limit) };
}

const plate = boxBody("plate", [-30, -20, 0], [30, 20, 6]);
const peg = cylinderBody("peg", [12, 0, 6], { radius: 6, height: 25, sides: 40, rows: 1 });
/**
 * Fourteen teeth, each 1.5 wide with a gap of 1.5, rise from the top of the plate at 6: tooth 0
 * ends at 12, tooth 13 at 25, so that they partly hide one another from low views.
 */
const comb = Array.from({ length: 14 }, (_, tooth) =>
  boxBody(`tooth ${tooth}`, [-28 + 3 * tooth, -18, 6], [-26.5 + 3 * tooth, -4, 12 + tooth]),
);

/** Hardly a pixel thick. */
const ribs = Array.from({ length: 30 }, (_, rib) =>
  boxBody(`rib ${rib}`, [-29 + 2 * rib, -18, 6], [-28.75 + 2 * rib, 18, 7 + rib / 10]),
);

it.each<Labelled>([
  { bodies: [plate, ...ribs], view: { azimuth: 46, elevation: 75 } },
  { bodies: [plate, peg, ...comb], view: "iso" },
  { bodies: [plate, peg, ...comb], view: { azimuth: 160, elevation: 12 }, projection: "perspective" },
  { bodies: [plate, peg, ...comb], view: { azimuth: -60, elevation: 35 }, clip: { normal: [0, -1, 0], offset: 10 } },
  { bodies: [plate, peg], others: comb, view: "iso", clip: { normal: [0, 0, 1], offset: 13 } },
])("puts each number on the face that it names, from $view", (scene) => {
  const { pose, anchors } = label("faces", scene);
  // Without anchors the loop below would check nothing and pass.
  expect(anchors.length).toBeGreaterThan(3);
  const { clip, bodies, others = [] } = scene;
  for (const { at, bodyId, key } of anchors) {
    const ray = screenRay(viewProjection(pose, 4 / 3), at[0], at[1], SIZE.width, SIZE.height);
    if (!ray) throw new Error("A pixel has a ray.");
    // What the section takes away doesn't hide the rest.
    const slope = clip ? vecDot(clip.normal, ray.direction) : 0;
    // A ray that runs into the kept side starts at the plane instead of at the eye. With the
    // normal [0, 0, 1] and the offset 13, a ray straight down from a height of 100 has a slope of
    // -1, so it moves on by (13 - 100) / -1 = 87, to a height of 13.
    const cut = clip && slope < 0 ? (clip.offset - vecDot(clip.normal, ray.origin)) / slope : 0;
    const origin = ray.origin.map((part, axis) => part + cut * (ray.direction[axis] ?? 0));
    const [x = 0, y = 0, z = 0] = origin;
    const hits = [...bodies, ...others].flatMap((body) =>
      body.faces.map((face) => ({
        name: `${body.id} ${face.key}`,
        t: nearestHit(body.mesh, face.triangleStart, face.triangleCount, { ...ray, origin: [x, y, z] }),
      })),
    );
    // The reference meshes are among the hits, so a number on a face behind one of them fails as
    // well. The body's id is part of the name because two boxes have the same face keys.
    expect(hits.toSorted((a, b) => a.t - b.t)[0]?.name).toBe(`${bodyId} ${key}`);
  }
});

const edgesFrom = (view: RenderView): readonly string[] =>
  label("edges", { bodies: [plate], view }).anchors.map(({ key }) => key ?? "");

it("numbers only the edges that are seen", () => {
  expect(edgesFrom("front").toSorted(compareText)).toEqual(["+x|-y", "-x|-y", "-y|+z", "-y|-z"]);
  // Of a box's twelve edges, the three that meet in the corner away from the eye are hidden.
  expect(edgesFrom("iso")).toHaveLength(9);
  expect(edgesFrom("iso").filter((key) => ["-x|+y", "-x|-z", "+y|-z"].includes(key))).toEqual([]);
});

it("keeps the number of a rim off its hidden half", () => {
  const { pose, anchors } = label("edges", { bodies: [peg], view: { azimuth: -90, elevation: 25 } });
  const bottom = anchors.find(({ key }) => key === "bottom|wall");
  const axis = projectToScreen(viewProjection(pose, 4 / 3), [12, 0, 6], SIZE.width, SIZE.height);
  // Heights on the screen grow downwards, so the number has to lie below the middle of the rim, on
  // its near half. A point that can't be projected becomes Infinity and fails the test.
  expect(bottom?.at[1]).toBeGreaterThan(axis?.[1] ?? Infinity);
});

it("labels the largest first, as many as were asked for, and none behind a reference mesh", () => {
  const all = label("bodies", { bodies: [plate, peg, ...comb], view: "top" }).anchors;
  expect(all.slice(0, 2).map(({ bodyId }) => bodyId)).toEqual(["plate", "peg"]);
  expect(label("bodies", { bodies: [plate, peg], view: "top", limit: 1 }).anchors).toHaveLength(1);
  const lid = boxBody("lid", [-40, -40, 40], [40, 40, 41]);
  // The lid covers more than the plate and lies above the peg, so it hides both, and as a
  // reference mesh it gets no label of its own.
  expect(label("bodies", { bodies: [plate, peg], others: [lid], view: "top" }).anchors).toEqual([]);
});
