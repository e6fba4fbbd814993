/*
 * Runs the slicer handlers against real files and small programs, and the path rules on their own.
 * One folder serves as both data folder and temporary folder, so a test can look at all that is
 * written. The file dialog is a mock that answers with the path a test gives it. Several tests
 * build on the state that their earlier steps left, so the order of their lines matters.
 */
import {
  chmodSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { writeFile } from "node:fs/promises";
import { basename, delimiter, dirname, join } from "node:path";
import { afterEach, expect, it, vi } from "vitest";

import { CHOICE, testFolder, writeProgram } from "../../test/support/slicers/installed-orca.ts";
import { CATALOGUE_DOMAIN, CATALOGUE_PAGES } from "../contract/catalogue-addresses.ts";

import { createSlicerServices } from "./slicer-calls.ts";
import { validateSlicerPath } from "./slicer-paths.ts";

// The functions still do their real work, but a test can replace a single call, as the one with
// the full disk does.
vi.mock("node:fs/promises", { spy: true });

const MODEL = Uint8Array.of(1, 2, 3);

// A stubbed PATH or a stopped clock would otherwise reach the next test.
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

function setUp() {
  const folder = testFolder();
  const chooseFile = vi.fn<() => Promise<string | null>>();
  const { handlers } = createSlicerServices({ dataFolder: folder, chooseFile }, folder);
  const choose = async (path: string | null) => {
    chooseFile.mockResolvedValue(path);
    return handlers["slicers.add"]();
  };
  const add = (name: string) => choose(writeProgram(join(folder, name), "exit 0"));
  // Object returns the answer itself, typed so that its fields can be read without narrowing. The
  // id user:1 is that of the first program added.
  const open = async (name = "Bracket") => Object(await handlers["slicers.open"]("user:1", MODEL, name));
  return { folder, handlers, choose, add, open };
}

/**
 * The time is set after the writing, which would reset it. It counts from Date.now(), so under a
 * faked clock the age is relative to the faked time.
 */
function writeAged(path: string, hours: number): void {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, "");
  const then = new Date(Date.now() - hours * 3_600_000);
  utimesSync(path, then, then);
}

// The platform is an argument, so Windows paths are judged on any system. Case doesn't matter for
// names or endings, and python is refused elsewhere because the rule looks up python.exe.
it.each([
  ["win32", "C:\\Program Files\\OrcaSlicer\\orca-slicer.EXE", null],
  ["win32", "C:\\Windows\\System32\\CMD.exe", "CMD.exe is not a slicer."],
  ["win32", "C:\\Tools\\run.bat", "Choose the slicer program (.exe), not a script or shortcut."],
  ["win32", "\\\\host\\share\\slicer.exe", "Use an absolute path on a drive (e.g. C:\\Program Files\\…)."],
  ["linux", "/usr/bin/env", "env is not a slicer."],
  ["linux", "/usr/bin/python", "python is not a slicer."],
  ["linux", "/opt/start.SH", "Choose the slicer program, not a script."],
  ["linux", "slicer", "Use an absolute path."],
  ["linux", "/opt/a\nb", "The path contains control characters."],
])("on %s judges %j", (platform, path, problem) => {
  expect(validateSlicerPath(path, platform)).toBe(problem);
});

it("keeps the list and its default through adding, losing and removing programs", async () => {
  const { folder, handlers, choose, add } = setUp();
  // Settings that can't be parsed must count as an empty list, not as a failure.
  writeFileSync(join(folder, "korvath-slicers.json"), "damaged");
  expect(await choose(null)).toMatchObject({ slicers: [], defaultId: null, error: null });
  expect(await choose(folder)).toMatchObject({ slicers: [], error: "Not a file." });
  await add("first");
  // The same path again adds no second entry, which is why the next program gets user:2.
  await add("first");
  expect(await add("second")).toMatchObject({ slicers: [{ name: "first" }, { id: "user:2" }], defaultId: "user:1" });
  // A program that is gone stays listed as unavailable and stays the default; only its removal
  // from the list passes the default on to user:2.
  rmSync(join(folder, "first"));
  expect(await handlers["slicers.list"]()).toMatchObject({ slicers: [{ available: false }, {}], defaultId: "user:1" });
  await expect(handlers["slicers.setDefault"]("user:3")).rejects.toThrow("Unknown slicer");
  expect(await handlers["slicers.remove"]("user:1")).toMatchObject({ slicers: [{}], defaultId: "user:2" });
  await add("third");
  expect(await handlers["slicers.setDefault"]("user:2")).toMatchObject({ defaultId: "user:2" });
});

it("knows OrcaSlicer by the beginning of its file's name", async () => {
  const { handlers, add } = setUp();
  await add("prusa-slicer");
  expect(await handlers["orca.slice"](MODEL, "A", CHOICE)).toEqual({
    ok: false,
    error: expect.stringContaining("OrcaSlicer is not installed"),
  });
  // The file's name begins with "OrcaSlicer", whatever follows; "prusa-slicer" above is available
  // too but doesn't match.
  await add("OrcaSlicer_Linux_V2.3.0.AppImage");
  expect(await handlers["orca.status"]()).toMatchObject({ available: true });
});

it("gives each hand-off a file of its own, and sweeps those of yesterday", async () => {
  const { folder, add, open } = setUp();
  await add("slicer");
  // Only the date is faked, so real file work and timers go on. Both hand-offs fall in the same
  // second, which forces the second name to differ by "-2". Month 2 is March, hence 20260314.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(2026, 2, 14, 9, 30, 5) });
  const handoffs = join(folder, "VovaroVAD-Korvath", "slicer-handoff");
  // Only the first goes: it is a 3MF file, in whatever case, and older than a day. The second is
  // an hour too young, the third has another ending.
  writeAged(join(handoffs, "old.3MF"), 25);
  writeAged(join(handoffs, "recent.3mf"), 23);
  writeAged(join(handoffs, "other.txt"), 25);
  // The name loses its leading space and dots, and ":" and "?" become "_".
  const [{ path }] = await Promise.all([open(" ..Bracket: rev B?"), open(" ..Bracket: rev B?")]);
  expect(readdirSync(handoffs)).toEqual([
    "Bracket_ rev B_-20260314-093005-2.3mf",
    "Bracket_ rev B_-20260314-093005.3mf",
    "other.txt",
    "recent.3mf",
  ]);
  expect([...readFileSync(path)]).toEqual([...MODEL]);
  expect(statSync(dirname(handoffs)).mode & 0o777).toBe(0o700);
});

it.each(["VovaroVAD-Korvath", "VovaroVAD-Korvath/slicer-handoff"])("follows no link at %s", async (link) => {
  const { folder, add, open } = setUp();
  await add("slicer");
  const documents = join(folder, "documents", "slicer-handoff");
  writeAged(join(documents, "precious.3mf"), 100);
  mkdirSync(dirname(join(folder, link)), { recursive: true });
  // The link stands for the outer folder in one case and the inner in the other. Its target is
  // chosen so that following it would end in the same documents folder both times.
  symlinkSync(basename(link) === link ? dirname(documents) : documents, join(folder, link));
  expect(await open()).toMatchObject({ ok: true });
  // A followed link would have left the new model here, and swept the file that is 100 hours old.
  expect(readdirSync(documents)).toEqual(["precious.3mf"]);
});

it("tells why a slicer can't take the model, and hands it over once it can", async () => {
  const { folder, add, open } = setUp();
  const program = join(folder, "slicer");
  expect(await open()).toEqual({ ok: false, error: "This slicer is no longer registered." });
  await add("slicer");
  chmodSync(program, 0o644);
  expect(await open()).toEqual({
    ok: false,
    error: "slicer could not be started: its file may not be run as a program. Allow that in the file’s properties.",
  });
  // Writing keeps the mode, so the right to run must be given back. The start now fails because
  // the interpreter is missing, although the program's own file exists; the answer must tell this
  // from a missing program.
  writeFileSync(program, "#!/no/such/interpreter\n");
  chmodSync(program, 0o755);
  expect(await open()).toEqual({
    ok: false,
    error: "slicer could not be started: something that it needs to run is not installed.",
  });
  rmSync(program);
  expect(await open()).toEqual({ ok: false, error: `slicer was not found at ${program}.` });
  await add("slicer");
  // Writing to /dev/full fails with a real ENOSPC. The replacement holds for one call, so the next
  // hand-off succeeds.
  vi.mocked(writeFile).mockImplementationOnce(async () => writeFileSync("/dev/full", "x"));
  await expect(open()).rejects.toThrow("The disk with the temporary folder is full: make room and try again.");
  expect(await open()).toMatchObject({ ok: true, slicer: "slicer" });
});

it("opens the catalogue's pages and no others", async () => {
  const { folder, handlers } = setUp();
  // The opener gets all the time that it needs.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // The folder comes first in PATH, so its xdg-open is found before the system's.
  vi.stubEnv("PATH", `${folder}${delimiter}${process.env["PATH"]}`);
  writeProgram(join(folder, "xdg-open"), `echo "$1" >> "${folder}/opened"`);
  // Each differs from an allowed page in one way: scheme, user name, port, host, a space, a file
  // address, or no text at all.
  for (const url of [
    `http://${CATALOGUE_DOMAIN}/`,
    `https://me@${CATALOGUE_DOMAIN}/`,
    `https://${CATALOGUE_DOMAIN}:8443/`,
    `https://${CATALOGUE_DOMAIN}.example.org/`,
    `https://${CATALOGUE_DOMAIN}/a b`,
    "file:///etc/passwd",
    7,
  ]) {
    expect(await handlers.openWebPage(url)).toEqual({ ok: false, error: "Refused: not a page the app opens." });
  }
  expect(await handlers.openWebPage(`${CATALOGUE_PAGES.toUpperCase()}/part?a=1&b=2`)).toEqual({ ok: true });
  // The address arrives in its normal spelling and as one argument, "&" included. The single line
  // also shows that none of the refused ones reached the opener.
  expect(readFileSync(join(folder, "opened"), "utf8")).toBe(`${CATALOGUE_PAGES}/part?a=1&b=2\n`);
  writeProgram(join(folder, "xdg-open"), "exit 3");
  expect(await handlers.openWebPage(CATALOGUE_PAGES)).toEqual({ ok: false, error: "xdg-open ended with exit code 3." });
});
