/*
 * Tests the recent files through the same handlers that the page calls, on real files in a
 * temporary folder. The dialog is replaced by a variable that names the next file chosen, and
 * helpers open projects and shorten the list to names, with a star for a kept one. Many checks
 * start a second set of services, so that they see what was written to the disk and not what the
 * first set remembers.
 */
import { execFileSync } from "node:child_process";
import {
  closeSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";

import { createFileServices } from "../file-services.ts";

/**
 * Has plus, slash and padding in it, which the search for a picture must accept too.
 */
const PICTURE = "data:image/png;base64,iVBORw0KGgo+/w==";

let folder = "";
/**
 * What the dialog answers next, null for a dialog that was cancelled. It isn't reset between
 * tests, so it has to be set before each dialog.
 */
let locatedFile: string | null = null;
const at = (name: string): string => join(folder, name);
const listFile = (): string => join(folder, "korvath-recent-files.json");
/**
 * Indented by two like the text of a renamed copy, so that both can be compared as strings. A
 * `projectName` among the fields replaces "Plate" but keeps its place.
 */
const project = (fields: object): string =>
  JSON.stringify({ format: "orvk", projectName: "Plate", ...fields }, null, 2);
const start = () =>
  createFileServices({ dataFolder: folder, chooseFile: async () => locatedFile && at(locatedFile) }).handlers;
const numbered = (count: number): string[] => Array.from({ length: count }, (_, index) => `${index + 1}.orvk`);

/** Puts the files on the list, the last one first. */
async function open(files: ReturnType<typeof start>, names: readonly string[]): Promise<void> {
  // One after the other, as the order of opening decides the order of the list. The dialog has to
  // come before confirmOpened, which checks the path.
  for (const name of names) {
    writeFileSync(at(name), project({}));
    locatedFile = name;
    await files["project.openDialog"]();
    await files["recentFiles.confirmOpened"](at(name));
  }
}
async function listed(files = start()): Promise<string[]> {
  const entries = await files["recentFiles.list"]();
  // The extension is cut off only in lower case, so "Halter.v2.ORVK" keeps its own.
  return entries.map(({ name, kept = false }) => `${kept ? "*" : ""}${basename(name, ".orvk")}`);
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "korvath-recent-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

it("lists the eight files opened last, and besides them those that are kept", async () => {
  const files = start();
  await open(files, numbered(9));
  // Nine were opened and eight fit, so 1 is gone.
  expect(await listed()).toEqual(["9", "8", "7", "6", "5", "4", "3", "2"]);
  await files["recentFiles.keep"](at("2.orvk"), true);
  await open(files, ["10.orvk", "11.orvk"]);
  // Being kept, 2 no longer counts towards the eight. That leaves room for 10, and 11 then pushes
  // out 3.
  expect(await listed()).toEqual(["11", "10", "9", "8", "7", "6", "5", "4", "*2"]);
  await open(files, ["2.orvk"]);
  // Opening it again moves 2 to the top without losing its star.
  expect(await listed()).toEqual(["*2", "11", "10", "9", "8", "7", "6", "5", "4"]);
  await open(files, ["12.orvk"]);
  await files["recentFiles.keep"](at("5.orvk"), true);
  await open(files, ["13.orvk"]);
  // By now eight others are listed before 5, so it drops out as soon as it is no longer kept.
  await files["recentFiles.keep"](at("5.orvk"), false);
  expect(await listed()).toEqual(["13", "12", "*2", "11", "10", "9", "8", "7", "6"]);
  await files["recentFiles.remove"](at("12.orvk"));
  // Removing 12 leaves seven and the kept one; files that dropped out earlier don't come back.
  expect(await listed()).toEqual(["13", "*2", "11", "10", "9", "8", "7", "6"]);
});

it("loses none of many changes that are made at once", async () => {
  const files = start();
  const paths = numbered(60).map(at);
  // All are kept, since the limit of eight would cut the list down otherwise. The time may be any
  // string, as parsing checks no more than its type.
  const entries = paths.map((path) => ({ path, name: basename(path), openedAt: "2026", kept: true }));
  writeFileSync(listFile(), JSON.stringify({ version: 1, entries }));
  // Sixty edits are under way together: 58 removals, one that ends keeping, and one opening. If
  // each wrote back a list that it had read before the others were done, removed entries would
  // return.
  await Promise.all([
    ...paths.slice(2).map((path) => files["recentFiles.remove"](path)),
    files["recentFiles.keep"](at("1.orvk"), false),
    open(files, ["new.orvk"]),
  ]);
  expect(await listed(files)).toEqual(["new", "1", "*2"]);
});

it("follows a file that the user has moved", async () => {
  const files = start();
  await open(files, numbered(4));
  await files["recentFiles.keep"](at("2.orvk"), true);
  rmSync(at("2.orvk"));
  // A listed file that can't be read gives null, whereas a path that isn't listed makes the call
  // fail.
  expect(await files["recentFiles.openPath"](at("2.orvk"))).toBeNull();
  locatedFile = null;
  expect(await files["recentFiles.locate"](at("2.orvk"))).toBeNull();
  locatedFile = "gone.orvk";
  // Neither the cancelled dialog nor this failure touches the list, as the order found below
  // shows.
  await expect(files["recentFiles.locate"](at("2.orvk"))).rejects.toThrow("ENOENT");
  locatedFile = "4.orvk";
  expect(await files["recentFiles.locate"](at("2.orvk"))).toEqual({ path: at("4.orvk"), text: project({}) });
  // The list was 4, 3, *2, 1. The entry of 2 now leads to 4 and keeps its place and star, and the
  // former entry of 4 is dropped so that no path is listed twice.
  expect(await listed()).toEqual(["3", "*4", "1"]);
  expect(await files["recentFiles.openPath"](at("4.orvk"))).toMatchObject({ path: at("4.orvk") });
});

it("copies a listed project under the next free name", async () => {
  const files = start();
  await open(files, ["Halter.v2.ORVK", "notes.orvk"]);
  // Starts with a byte-order mark, which JSON.parse wouldn't accept unless it was cut off first.
  writeFileSync(at("Halter.v2.ORVK"), `\uFEFF${project({ thumbnail: PICTURE, features: [1] })}`);
  writeFileSync(at("Halter.v2 copy.orvk"), "taken");
  // Valid JSON without a project name, so its copy must have the very same text.
  writeFileSync(at("notes.orvk"), '["no project"]');
  await files["recentFiles.keep"](at("Halter.v2.ORVK"), true);
  // Two copies of one project compete for the same names. Each file is created only if it doesn't
  // exist yet, so one gets "copy 2" and the other "copy 3"; which one is open, hence the sorting.
  const copies = await Promise.all([
    files["recentFiles.duplicate"](at("Halter.v2.ORVK")),
    files["recentFiles.duplicate"](at("Halter.v2.ORVK")),
    files["recentFiles.duplicate"](at("notes.orvk")),
  ]);
  expect(copies.map(({ path }) => path).toSorted()).toEqual(
    ["Halter.v2 copy 2.orvk", "Halter.v2 copy 3.orvk", "notes copy.orvk"].map(at),
  );
  expect(copies[0]).toMatchObject({ kept: true, missing: false, thumbnail: PICTURE });
  // The byte-order mark is gone, and the name inside matches the file's.
  expect(readFileSync(at("Halter.v2 copy 2.orvk"), "utf8")).toBe(
    project({ projectName: "Halter.v2 copy 2", thumbnail: PICTURE, features: [1] }),
  );
  expect(readFileSync(at("notes copy.orvk"), "utf8")).toBe('["no project"]');
  expect(readFileSync(at("Halter.v2 copy.orvk"), "utf8")).toBe("taken");
  expect((await listed()).toSorted()).toEqual([
    "*Halter.v2 copy 2",
    "*Halter.v2 copy 3",
    "*Halter.v2.ORVK",
    "notes",
    "notes copy",
  ]);

  // 250 letters and the extension make 255, the longest name that common file systems take; "
  // copy" brings it to 260. Such an error ends the search for a name at once, since only a name
  // already taken leads to the next.
  const longest = `${"x".repeat(250)}.orvk`;
  await open(files, [longest]);
  await expect(files["recentFiles.duplicate"](at(longest))).rejects.toThrow(
    `Could not write “${"x".repeat(250)} copy.orvk”: its name is too long (ENAMETOOLONG).`,
  );
  rmSync(at("notes.orvk"));
  // The source is read before a copy is created, so this fails with the plain error of the read.
  await expect(files["recentFiles.duplicate"](at("notes.orvk"))).rejects.toThrow("ENOENT");
  await expect(files["recentFiles.duplicate"](at("other.orvk"))).rejects.toThrow("Not a recent file");
  await expect(files["recentFiles.openPath"](at("other.orvk"))).rejects.toThrow("Not a recent file");
  await expect(files["recentFiles.openPath"](5)).rejects.toThrow("Invalid path");
});

// The search covers the first 64 KiB, then 512 KiB. 2 ** 18 letters push the picture past the
// first step but not the second, and 2 ** 19 fill the second alone. Inside a JSON string the
// quotes are escaped, so a picture that is merely quoted in a name doesn't match.
it.each([
  ["right after the name", project({ thumbnail: PICTURE }), PICTURE],
  ["only in a later place", `{"thumbnail":"","a":{"thumbnail" : "${PICTURE}"}}`, PICTURE],
  ["after a long name", project({ notes: "x".repeat(2 ** 18), thumbnail: PICTURE }), PICTURE],
  ["beyond the first 512 KiB", project({ notes: "x".repeat(2 ** 19), thumbnail: PICTURE }), null],
  ["of another kind", project({ thumbnail: PICTURE.replace("png", "jpeg") }), null],
  ["that isn't one", project({ thumbnail: `${PICTURE}"><script>` }), null],
  ["only in a text", project({ projectName: `"thumbnail":"${PICTURE}"` }), null],
])("shows when a project was changed, and its picture: %s", async (_where, text, thumbnail) => {
  const files = start();
  await open(files, ["a.orvk", "gone.orvk"]);
  writeFileSync(at("a.orvk"), text);
  // The times are in seconds: 1000 is 16 minutes and 40 seconds after the start of 1970.
  utimesSync(at("a.orvk"), 0, 1000);
  rmSync(at("gone.orvk"));
  // The path exists but can't be read as a file, which must show as missing too.
  mkdirSync(at("gone.orvk"));
  expect(await files["recentFiles.list"]()).toMatchObject([
    { name: "gone.orvk", missing: true, modifiedAt: null, thumbnail: null },
    { name: "a.orvk", missing: false, modifiedAt: "1970-01-01T00:16:40.000Z", thumbnail },
  ]);
});

// All three pipes lie in one folder, so only one reader may get stuck in them. With one for each
// file, two lists would leave six waiting, more than the four threads there are.
it("lists the other projects while a network share doesn't answer", async () => {
  const files = start();
  const onShare = ["1.orvk", "2.orvk", "3.orvk"].map((name) => join("share", name));
  mkdirSync(at("share"));
  await open(files, [...onShare, "a.orvk"]);
  writeFileSync(at("a.orvk"), project({ thumbnail: PICTURE }));
  for (const name of onShare) {
    rmSync(at(name));
    // Whoever opens it waits until somebody writes.
    execFileSync("mkfifo", [at(name)]);
  }
  try {
    // The second round finds the folder already known to hang and leaves it out, and the answer
    // must be the same.
    for (const _ of ["first", "again"]) {
      expect(await files["recentFiles.list"]()).toMatchObject([
        { name: "a.orvk", thumbnail: PICTURE },
        { name: "3.orvk", missing: false },
        { name: "2.orvk", missing: false },
        { name: "1.orvk", missing: false },
      ]);
    }
  } finally {
    // On Linux, opening a pipe for reading and writing doesn't wait and counts as a writer. That
    // frees the reader still stuck, which would hold its thread beyond the test.
    for (const name of onShare) closeSync(openSync(at(name), "r+"));
  }
});

it("takes what it can from a damaged list, and goes on without one that can't be written", async () => {
  const entry = { path: at("a.orvk"), name: "a.orvk", openedAt: "2026" };
  const write = (list: unknown): void => writeFileSync(listFile(), JSON.stringify(list));
  // Only the last entry survives: null has no path, and a time must be a string. Of that one,
  // `kept` is dropped because it isn't the boolean, and `size` because it isn't a known field.
  write({ version: 1, entries: [null, { ...entry, openedAt: 5 }, { ...entry, kept: "true", size: 5 }] });
  expect(await start()["recentFiles.list"]()).toEqual([{ ...entry, missing: true, modifiedAt: null, thumbnail: null }]);
  for (const list of [{ version: 2, entries: [entry] }, { version: 1, entries: {} }, [entry], null]) {
    write(list);
    expect(await listed()).toEqual([]);
  }
  rmSync(listFile());
  // A folder in place of the list makes each write of it fail, and opening a project must work all
  // the same.
  mkdirSync(listFile());
  await open(start(), ["a.orvk"]);
  // The failed write has left no temporary file behind.
  expect(readdirSync(folder)).toEqual(["a.orvk", "korvath-recent-files.json"]);
});
