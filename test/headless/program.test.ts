/** How the program is started, what it reads and writes, and how it ends. */
import { spawn, spawnSync } from "node:child_process";
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { afterAll, beforeAll, expect, it, test } from "vitest";

import { buildHeadless, HeadlessClient, type HeadlessBuild } from "../support/program/headless-program.ts";

/**
 * Made once and shared, so what a test leaves in the folder or changes in the build is there for
 * the tests after it.
 */
let build: HeadlessBuild;
let folder = "";

beforeAll(() => {
  build = buildHeadless();
  folder = mkdtempSync(join(tmpdir(), "korvath-parts-"));
  // Valid JSON with no project in it, so that opening fails on the content and not on the syntax.
  writeFileSync(join(folder, "broken.orvk"), '{"schemaVersion": 1}');
});
afterAll(() => {
  build.remove();
  rmSync(folder, { recursive: true });
});

/**
 * Blocks until the program has ended, which it does when its input runs out. Paths in the options
 * are relative to the shared folder.
 */
function run(options: readonly string[], input = "") {
  const { status, stdout, stderr } = spawnSync(process.execPath, [build.program, ...options], {
    cwd: folder,
    input,
    encoding: "utf8",
  });
  return { status, stdout, stderr };
}

/**
 * Without params the key is missing from the line, because JSON leaves out undefined values.
 */
const request = (id: unknown, method: string, params?: object): string =>
  JSON.stringify({ jsonrpc: "2.0", id, method, params });
/** Saving writes down when. */
const undated = (project: unknown) => ({ ...Object(JSON.parse(String(project))), modifiedAt: "" });

/**
 * An area of 200, which makes 600 when extruded by 3.
 */
const block = { kind: "rectangle", x: 0, y: 0, width: 20, height: 10 };

// Wrong options end with 2 and a project that can't be opened with 1. Only the fields given are
// compared, so a case without stderr leaves its words open.
test.each<[string, readonly string[], object]>([
  ["help", ["--help"], { status: 0, stdout: expect.stringContaining("--kernel-timeout <ms>"), stderr: "" }],
  ["its version", ["--version"], { status: 0, stdout: expect.stringMatching(/^\d+\.\d+\.\d+(?:-\w+)?\n$/u) }],
  ["an unknown option", ["--fast"], { status: 2, stdout: "", stderr: expect.stringContaining("--fast") }],
  ["an unknown capability", ["--capabilities", "document.read,root"], { status: 2, stdout: "" }],
  ["no time at all", ["--kernel-timeout", "0"], { status: 2, stdout: "" }],
  ["a missing project", ["none.orvk"], { status: 1, stderr: expect.stringContaining("none.orvk") }],
  ["a broken project", ["broken.orvk"], { status: 1, stdout: "" }],
])("answers %s with an exit code and the right words", (_case, options, expected) => {
  expect(run(options)).toMatchObject(expected);
});

it("answers each request with a line of its own, in order, and says nothing else", () => {
  // The awkward input in one go: a byte order mark, a line separator inside a name, an empty line,
  // broken JSON and a notification without an id. JSON.stringify leaves U+2028 as it is, so a
  // reader that took it for a line end would tear the first request apart.
  const lines = [
    `\uFEFF${request(1, "project.new", { name: "Two\u2028lines" })}`,
    "",
    "{",
    JSON.stringify({ jsonrpc: "2.0", method: "document.get" }),
    request("last", "document.get"),
  ];
  // Lines end in CRLF, and the last one has no end at all but must still be answered.
  const { status, stdout, stderr } = run(["--log", "debug"], lines.join("\r\n"));
  const answers = stdout
    .trimEnd()
    .split("\n")
    .map((line) => JSON.parse(line));
  // Five lines give three answers, since the empty one and the notification get none. Broken JSON
  // has no id to repeat, so its answer carries null and the parse error of JSON-RPC.
  expect(answers).toMatchObject([
    { id: 1, result: { projectName: "Two\u2028lines" } },
    { id: null, error: { code: -32700 } },
    { id: "last", result: { projectName: "Two\u2028lines" } },
  ]);
  // The log goes to stderr even at its most talkative here, as a word of it on stdout would break
  // the parsing above.
  expect([status, stderr.includes("CAD kernel")]).toEqual([0, true]);
});

it("gives up a computation that takes too long", () => {
  const sketch = { kind: "sketch", params: { plane: { kind: "plane", plane: "XY" }, profiles: [block] } };
  const { status, stdout } = run(["--kernel-timeout", "1", "--log", "error"], request(1, "feature.create", sketch));
  // Parsing the whole output at once also shows that there was just one answer.
  expect(JSON.parse(stdout)).toMatchObject({
    error: { data: { code: "kernelTimeout", details: { committed: false } } },
  });
  // A timeout fails the request, not the program.
  expect(status).toBe(0);
});

it("says in a word that nobody reads its answers", async () => {
  // Needs a running child, because the reading end of its output has to be closed while it works.
  const child = spawn(process.execPath, [build.program]);
  child.stdout.destroy();
  let words = "";
  child.stderr.setEncoding("utf8").on("data", (text: string) => (words += text));
  // The first answer only finds out.
  child.stdin.end([1, 2, 3].map((id) => `${request(id, "api.describe")}\n`).join(""));
  // Waits for close and not for exit, so that stderr has been read to its end before the words are
  // compared.
  const status = await new Promise((resolve) => void child.once("close", resolve));
  expect([status, words]).toEqual([1, "write EPIPE\n"]);
});

it("saves a project where the user is, and opens it again", async () => {
  const first = new HeadlessClient(build.program, [], folder);
  const sketch = { kind: "sketch", params: { plane: { kind: "plane", plane: "XY" }, profiles: [block] } };
  const { featureId } = Object(await first.ask("feature.create", sketch));
  const extrude = { kind: "extrude", params: { profile: { kind: "sketch", featureId }, distance: 3 } };
  expect(await first.ask("feature.create", extrude)).toMatchObject({ bodies: [{ volume: 600 }] });

  // What is refused leaves no trace, neither in the document nor on the disk.
  const before = await first.ask("project.save", { name: "Block" });
  // The calls run one after the other on the same document: a distance given as text, a fillet
  // with no rules, a broken file, a missing file and a missing folder.
  const refusals = [
    await first.ask("feature.create", { ...extrude, params: { ...extrude.params, distance: "3" } }),
    await first.ask("feature.create", { kind: "fillet", params: { rules: [], radius: 50 } }),
    await first.ask("project.open", { path: "broken.orvk" }),
    await first.ask("project.open", { path: "none.orvk" }),
    await first.ask("project.save", { path: "none/block.orvk" }),
  ];
  // One expected code for each refusal, so a call that went through would fail here.
  expect(refusals).toMatchObject(refusals.map(() => ({ code: expect.any(String) })));
  const { text } = Object(await first.ask("project.save", { name: "Block" }));
  // The two saves differ in their time stamp even when the document is the same, so it is blanked
  // in both.
  expect(undated(text)).toEqual(undated(Object(before).text));

  const path = join(folder, "block.orvk");
  // A relative path is taken from the program's working folder and answered in full.
  expect(await first.ask("project.save", { path: "block.orvk", name: "Block" })).toMatchObject({ path });
  expect(await first.end()).toBe(0);
  // Nothing else may lie here, not even a folder for the refused path. This holds only while tests
  // that write other projects come later.
  expect(readdirSync(folder).toSorted()).toEqual(["block.orvk", "broken.orvk"]);

  // A second process sees nothing but the file, so what it answers was really saved. It may only
  // read, so a new project and a copy are both refused.
  const reader = new HeadlessClient(build.program, ["--capabilities", "document.read", "block.orvk"], folder);
  // The sketch and the extrude are the two features.
  expect(await reader.ask("document.get")).toMatchObject({ projectName: "Block", featureCount: 2, bodyCount: 1 });
  expect(await reader.ask("project.new")).toMatchObject({ code: "permissionDenied" });
  expect(await reader.ask("project.save", { path: "copy.orvk" })).toMatchObject({ code: "permissionDenied" });
  expect(await reader.end()).toBe(0);
  expect(JSON.parse(readFileSync(path, "utf8"))).toMatchObject({ projectName: "Block" });
});

it("leaves the picture of a project and the user's camera in the file that it edits", async () => {
  const client = new HeadlessClient(build.program, [], folder);
  // Saving without a path answers the project as text, which gives a valid file to add the foreign
  // fields to.
  const project = JSON.parse(Object(await client.ask("project.save")).text);
  const thumbnail = "data:image/png;base64,iVBORw0KGgo=";
  const pose = { target: [1, 2, 3], distance: 50, yaw: 1, pitch: 0.5, fov: 45 };
  const viewState = { ...project.viewState, workspace: { pose } };
  writeFileSync(join(folder, "seen.orvk"), JSON.stringify({ ...project, thumbnail, viewState }));
  await client.ask("project.open", { path: "seen.orvk" });
  // A real edit between opening and saving, so that the file is written from a changed document
  // and not just copied.
  await client.ask("feature.create", { kind: "primitive", params: { shape: "sphere", radius: 5 } });
  await client.ask("project.save", { path: "seen.orvk" });
  const saved = JSON.parse(readFileSync(join(folder, "seen.orvk"), "utf8"));
  expect(saved).toMatchObject({ thumbnail, viewState: { workspace: { pose } }, features: [{ name: "Sphere 1" }] });

  // What was kept belongs to the opened project, so a new one in the same process must not inherit
  // it.
  await client.ask("project.new");
  const { text } = Object(await client.ask("project.save", {}));
  expect(text).not.toMatch(/thumbnail|workspace/u);
  await client.end();
});

it("tells when the kernel can't be started", () => {
  const assets = join(dirname(build.program), "assets");
  const library = readdirSync(assets).find((name) => name.startsWith("replicad") && name.endsWith(".wasm"));
  // Empties the kernel in the shared build, so no test that needs the kernel can follow this one.
  // If no such file were found, the write would hit the folder itself and throw.
  writeFileSync(join(assets, library ?? ""), "");
  const { status, stdout } = run([], `${request(1, "api.hello")}\n${request(2, "bodies.list")}\n`);
  // Two answers, each with a line end, split into three pieces. The exit code 3 is apart from
  // those for wrong options and projects.
  expect([status, stdout.split("\n").length]).toEqual([3, 3]);
  expect(stdout).toContain('"message":"CAD kernel failed to load');
});
