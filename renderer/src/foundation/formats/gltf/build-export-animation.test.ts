/*
 * Checks exported animations by playing them. Two made-up sources say where bodies are at a given
 * moment; buildExportAnimation samples them, the result is written to a GLB, and three.js loads
 * and plays it. The boxes around the bodies must then match those in still files exported for the
 * same moments. Two tables follow, for exploded views and for requests that must be refused.
 */
import { validateBytes } from "gltf-validator";
import { AnimationMixer, Box3, LoopOnce, Matrix4, Vector3 } from "three";
import { GLTFLoader } from "three/addons/loaders/GLTFLoader.js";
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import {
  registerBodyTransformSource,
  type BodyTransformContext,
} from "#foundation/model/body-transforms/body-transforms.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import { explodeStepOf } from "#test/support/values/explode-steps.ts";
import { near } from "#test/support/values/near.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { exportMeshFile } from "../mesh-files/export-mesh-file.ts";
import type { MeshExportRequest } from "../mesh-files/export-request.ts";

import { buildExportAnimation, type AnimationRequest } from "./build-export-animation.ts";

/**
 * Sixteen numbers column by column, as Matrix4 lays them out, so the shift is at indices 12 to 14.
 */
const lifted = (height: number): number[] => new Matrix4().makeTranslation(0, 0, height).toArray();
/** Once around in four seconds. */
const spun = (t: number): number[] =>
  new Matrix4()
    .makeRotationAxis(new Vector3(1, -2, 3).normalize(), (t * Math.PI) / 2)
    .setPosition(10 * t, 20, -t)
    .toArray();

/**
 * Three cases in one: "base" stays put, "held" is displaced but doesn't move, and "wheel" has no
 * placement until after 0.5 and then spins. Past 5 its first entry is -1, which mirrors it.
 */
const placementsAt = (t: number) =>
  new Map([
    ["base", lifted(0)],
    ["held", spun(1)],
    ...(t > 0.5 ? [["wheel", t > 5 ? lifted(0).with(0, -1) : spun(t)] as const] : []),
  ]);

registerBodyTransformSource({
  kind: "motion",
  module: "test",
  // Requests of another kind get the placements of moment 0.
  provide: (request) => ({ transforms: placementsAt(request.kind === "motion" ? request.t : 0) }),
});
registerBodyTransformSource({
  kind: "explode",
  module: "test",
  // Lifts the wheel by 1000 along z at full progress, which is also taken when the request names
  // no progress.
  provide: (request) => ({
    transforms: new Map([["wheel", lifted(request.kind === "explode" ? 1000 * (request.progress ?? 1) : 0)]]),
  }),
});

const bodies = ["base", "held", "wheel"].map((id) => boxBody(id, [1, 2, 3], [11, 32, 53], { name: id }));
/**
 * The first view has an empty name, so its id has to stand in; the second has no steps and can't
 * be animated. The study lasts 4 seconds, matching one turn of `spun`.
 */
const context: BodyTransformContext = {
  assemblyDocument: {
    assembly: EMPTY_ASSEMBLY,
    motionStudies: [{ id: "study-1", name: "Spin", duration: 4, tracks: [] }],
    explodeViews: [
      { id: "explode-1", name: "", auto: { amount: 0.5 }, steps: [explodeStepOf("wheel")] },
      { id: "explode-2", name: "Empty", auto: { amount: 0 }, steps: [] },
    ],
  },
  bodies,
  features: [],
  sketches: [],
  items: EMPTY_ITEMS_META,
  folderBodies: new Map(),
  parameters: new Map(),
};
const glb = (fields: Partial<MeshExportRequest>) =>
  exportMeshFile({ format: "glb", title: "", bodies, features: [], referenceMeshes: [], ...fields });

/** The box around each body, that long into the file's animation. */
async function boxesAt(file: Uint8Array<ArrayBuffer>, time: number): Promise<number[]> {
  const { scene, animations } = await new GLTFLoader().parseAsync(file.buffer, "");
  const mixer = new AnimationMixer(scene);
  // Each clip plays once, so that a time at the very end doesn't wrap to the start. A still has no
  // clips and is measured as loaded.
  for (const clip of animations) mixer.clipAction(clip).setLoop(LoopOnce, 1).play();
  mixer.update(time);
  // The flag makes three.js measure the vertices themselves; a turned bounding box would come out
  // too large.
  return scene.children
    .map((node) => new Box3().setFromObject(node, true))
    .flatMap(({ min, max }) => [min.x, min.y, min.z, max.x, max.y, max.z]);
}

it("plays a study with every body where a still of that moment has it", async () => {
  const animation = buildExportAnimation({ study: "Spin", fps: 4 }, context);
  // Four seconds at 4 frames a second make 17 samples, as both ends count. One channel is expected
  // because the wheel alone moves.
  expect([animation.name, animation.times.length, animation.channels.length]).toEqual(["Spin", 17, 1]);
  const file = glb({ animation });
  expect((await validateBytes(file)).issues.messages).toEqual([]);
  // At 0.25 the wheel has no placement yet. At 2.125, halfway between two samples, the player has
  // to interpolate; the other times fall on samples.
  const times = [0.25, 0.75, 1.75, 2, 2.125, 3.5];
  const stills = await Promise.all(times.map((t) => boxesAt(glb({ transforms: placementsAt(t) }), 0)));
  expect((await Promise.all(times.map((t) => boxesAt(file, t)))).flat()).toEqual(near(stills.flat()));
  // After one turn the short way, the quaternion is the negative of what it was.
  expect(animation.channels[0]?.rotation?.at(-1)).toBeCloseTo(-1);
});

// An exploded view runs from 0 to 1 unless told otherwise, "collapse" runs it backwards, and
// "explodeCollapse" goes there and back in twice the time. Even 0.01 seconds gets a sample at each
// end.
it.each<[AnimationRequest, times: number[], heights: number[]]>([
  [{ explode: "explode-1", fps: 1 }, [0, 1, 2], [0, 0.5, 1]],
  [{ explode: "explode-1", content: "collapse", seconds: 0.01 }, [0, 0.01], [1, 0]],
  [{ explode: "explode-1", content: "explodeCollapse", fps: 1 }, [0, 1, 2, 3, 4], [0, 0.5, 1, 0.5, 0]],
])("samples %o", (request, times, heights) => {
  const { channels, ...animation } = buildExportAnimation(request, context);
  expect([animation.name, ...animation.times]).toEqual(["explode-1", ...near(times)]);
  // The lift of 1000 along z arrives as 1 along y, since the file is in metres with Y up. The
  // wheel doesn't turn, so its channel has no rotation.
  expect(channels).toEqual([{ bodyId: "wheel", translation: Float32Array.from(heights.flatMap((y) => [0, y, 0])) }]);
});

// The mirrored case starts at 4 and samples every half second, so the first moment past 5 is 5.5,
// reported as 1.500 s from the start of the animation. Studies are found by name or by id, as
// "Spin" and "study-1" show.
it.each<[AnimationRequest, string]>([
  [{ study: "Walk" }, 'No motion study "Walk"'],
  [{ explode: "Spin" }, 'No exploded view "Spin"'],
  [{ explode: "Empty" }, 'The view "Empty" has no steps'],
  [{ study: "Spin", seconds: 0 }, "An animation needs fps > 0 and seconds > 0"],
  [{ study: "study-1", start: 4, seconds: 2, fps: 2 }, "wheel is scaled or mirrored at 1.500 s"],
  [{ study: "Spin" }, "The animation moves wheel, which the export leaves out"],
])("refuses %o", (request, message) => {
  // The export gets just the first two bodies, without the wheel. The last row depends on this:
  // its animation can be built, and the export then refuses it.
  expect(() => glb({ bodies: bodies.slice(0, 2), animation: buildExportAnimation(request, context) })).toThrow(message);
});
