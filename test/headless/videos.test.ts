/** An agent takes a box apart in the built program, and films it with and without ffmpeg. */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, expect, test, vi } from "vitest";

import { decodePng } from "#foundation/formats/heightmap/read-png.ts";

import { judgedVideo } from "../support/judges/judge-video.ts";
import { lacksJudge } from "../support/judges/judges.mjs";
import { buildHeadless, HeadlessClient, type HeadlessBuild } from "../support/program/headless-program.ts";

import { Modeller, XY } from "./parts/part.ts";

// The hook builds the whole program and the tests draw and encode videos, so both get three
// minutes.
vi.setConfig({ testTimeout: 180_000, hookTimeout: 180_000 });

let build: HeadlessBuild;
const folder = mkdtempSync(join(tmpdir(), "korvath-videos-"));
/**
 * The height is odd on purpose: the encoded videos below are expected to be 182 high.
 */
const SMALL = { width: 320, height: 181, fps: 24 };

/**
 * Each test gets its own program with its own environment, opened on the project that beforeAll
 * saved. The first question makes sure it answers before the test goes on.
 */
async function started(variables: NodeJS.ProcessEnv = {}): Promise<HeadlessClient> {
  const client = new HeadlessClient(build.program, ["box.orvk"], folder, variables);
  await client.ask("document.get");
  return client;
}

beforeAll(async () => {
  build = buildHeadless();
  const client = new HeadlessClient(build.program, [], folder);
  const modeller = new Modeller(client);
  await modeller.ask("project.new", {});
  const components: unknown[] = [];
  // The lid's offset of 20 equals the box's height, so it lies right on top. The order matters as
  // well, because the explode step below takes the lid as components[1].
  for (const [name, offset, height] of [
    ["Box", 0, 20],
    ["Lid", 20, 3],
  ] as const) {
    const size = { shape: "box", width: 60, depth: 40, height, center: [0, 0, offset], operation: "new" };
    // oxlint-disable no-await-in-loop -- in this order
    const { bodyId } = await modeller.step("primitive", name, { ...size, plane: { ...XY, offset } });
    const { component } = await modeller.ask("assembly.components.create", { bodyIds: [bodyId], name });
    // oxlint-enable no-await-in-loop
    components.push({ kind: "component", componentId: Object(component).id });
  }
  const steps = [{ name: "Lid/Top", components: [components[1]], direction: [0, 0, 1], distance: 60 }];
  await modeller.ask("explode.views.create", { name: "Apart", steps });
  // The tests open this file in programs of their own, so it has to be saved before this client
  // ends.
  await modeller.ask("project.save", { path: "box.orvk" });
  await client.end();
});
afterAll(() => {
  build.remove();
  rmSync(folder, { recursive: true });
});

/**
 * The places are shares from 0 to below 1, so starting the least at 1 and the most at 0 lets the
 * first place replace both or match them.
 */
const range = (places: readonly number[]) => [
  places.reduce((least, place) => Math.min(least, place), 1),
  places.reduce((most, place) => Math.max(most, place), 0),
];

/** Around all that isn't background, as shares of the picture. */
async function filledBox(file: string) {
  const { values, width, height } = await decodePng(readFileSync(file));
  // The first pixel, in the top left corner, stands for the background; a pixel counts as drawn
  // when it differs from that by more than 0.02.
  const drawn = [...values.entries()].filter(([, value]) => Math.abs(value - (values[0] ?? 0)) > 0.02);
  // Pixels are numbered row by row. In a picture 320 wide, pixel 650 is in column 10 of row 2, so
  // it lies 10/320 across.
  const across = drawn.map(([pixel]) => (pixel % width) / width);
  const down = drawn.map(([pixel]) => Math.floor(pixel / width) / height);
  return [...range(across), ...range(down)];
}

test.skipIf(lacksJudge("ffmpeg"))("writes videos of just the planned frames beside their folder", async () => {
  const client = await started();
  // The folder doesn't exist yet, and ffmpeg reads %d in the path of an image sequence as the
  // frame number, so a name like this has to reach it escaped or by another way.
  const path = join("new folder", "100%d done");
  const ask = (more: object) => client.ask("export.video", { view: "Apart", path, ...SMALL, ...more });
  const long = await ask({ seconds: 1, content: "orbitExplode" });
  const target = join(folder, path);
  expect(long).toMatchObject({ ffmpeg: "used", notes: [], frames: 24, framesPath: target, path: `${target}.mp4` });
  expect(judgedVideo(`${target}.mp4`)).toEqual({ codec: "h264", width: 320, height: 182, fps: "24/1", frames: 24 });
  const drawn = await Promise.all(readdirSync(target).map((name) => filledBox(join(target, name))));
  for (const [left = 0, right = 1, top = 0, bottom = 1] of drawn) {
    // The model keeps more than 4% of the picture free on each side in each frame, about 13 pixels
    // across, also when the view turns and the lid is furthest away.
    expect(Math.min(left, 1 - right, top, 1 - bottom)).toBeGreaterThan(0.04);
  }
  // The frames of the longer one are still there.
  expect(await ask({ seconds: 0.25, format: "webm" })).toMatchObject({ mediaType: "video/webm", frames: 6 });
  // A quarter of a second at 24 frames a second is 6 frames. The folder still holds 24, so taking
  // whatever lies there would make the video too long.
  expect(judgedVideo(`${target}.webm`)).toEqual({ codec: "vp9", width: 320, height: 182, fps: "24/1", frames: 6 });
  await client.end();
});

test("writes the frames alone, and says why", async () => {
  // With PATH set to an empty folder no ffmpeg can be found, even on a computer that has one.
  const empty = join(folder, "empty");
  mkdirSync(empty);
  const client = await started({ PATH: empty });
  const request = { view: "Apart", path: "frames", seconds: 0.1, ...SMALL };
  expect(await client.ask("export.video", request)).toMatchObject({
    mediaType: "image/png",
    ffmpeg: "absent",
    notes: ["No ffmpeg on PATH or VOVAROVAD_FFMPEG: only the PNG frames were written."],
  });
  // 0.1 seconds at 24 frames a second are 2.4 frames, which come out as 2.
  expect(readdirSync(join(folder, "frames"))).toEqual(["frame_00001.png", "frame_00002.png"]);
  expect(await client.ask("explode.stepImages", { view: "Apart", path: "a/b/" })).toMatchObject({
    images: [{ step: 0, name: "Lid/Top", path: join(folder, "a", "b", "step-01.png") }],
    count: 1,
  });
  expect(await client.ask("export.video", { view: "Apart" })).toMatchObject({ code: "invalidParams" });
  await client.end();

  // The project file exists but isn't executable, so starting it is denied with EACCES. That has
  // to be reported as failed, not as absent.
  const failing = await started({ VOVAROVAD_FFMPEG: join(folder, "box.orvk") });
  const answer = await failing.ask("export.video", request);
  expect(answer).toMatchObject({ ffmpeg: "failed", notes: [expect.stringContaining("EACCES")] });
  await failing.end();
});
