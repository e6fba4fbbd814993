/*
 * Runs the file handlers as the page would call them, on real files in a temporary folder, with
 * scripted answers in place of the user's dialogs. Each call of the start helper stands for one
 * run of the program: permissions and fingerprints live in memory and begin afresh, while recovery
 * copies in the data folder carry over. A path therefore has to come from a dialog or from
 * readProject before a test can write to it.
 */
import {
  chmodSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, it } from "vitest";

import type { FileDialog } from "../shell/desktop-shell.ts";

import { createFileServices } from "./file-services.ts";

let folder = "";
const at = (name: string): string => join(folder, name);
const read = (name: string): string => readFileSync(at(name), "utf8");
const recoveryFile = (): string => join("data", "korvath-recovery.json");

/** The program after a start, with a user who answers each dialog with the next name. */
function start(...choices: (string | null)[]) {
  const dialogs: FileDialog[] = [];
  const services = createFileServices({
    dataFolder: at("data"),
    async chooseFile(dialog) {
      dialogs.push(dialog);
      // Once the choices run out, each further dialog counts as cancelled.
      const choice = choices.shift() ?? null;
      return choice === null ? null : at(choice);
    },
  });
  return { ...services.handlers, ...services, dialogs };
}

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "korvath-files-"));
  mkdirSync(at("data"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

it("writes only where the user has allowed it since the program started", async () => {
  const refusal = "Path was not obtained from an open/save/export dialog";
  writeFileSync(at("started-with.ORVK"), "{}");
  writeFileSync(at("notes.txt"), "");
  const first = start("opened.orvk", "saved.orvk", "export.stl");
  // The chosen file isn't there yet, so opening it fails, but the loop below expects the choice
  // itself to permit writing.
  await expect(first["project.openDialog"]()).rejects.toThrow("ENOENT");
  await first["project.saveDialog"]("saved.orvk");
  await first["project.exportDialog"]("export.stl", []);
  expect(await first.readProject(at("started-with.ORVK"))).toEqual({ path: at("started-with.ORVK"), text: "{}" });
  expect([await first.readProject(at("notes.txt")), await first.readProject(at("gone.orvk"))]).toEqual([null, null]);
  for (const name of ["opened.orvk", "saved.orvk", "export.stl", "started-with.ORVK"]) {
    await first["project.save"](at(name), name);
    expect(read(name)).toBe(name);
  }
  // Permission belongs to the exact string: a relative name, or another spelling of a permitted
  // path, is refused like a stranger.
  const paths = [at("notes.txt"), at("gone.orvk"), "saved.orvk", `${folder}/./saved.orvk`, 5, undefined];
  for (const path of paths) await expect(first["project.save"](path, "")).rejects.toThrow(refusal);

  const second = start();
  await expect(second["project.save"](at("saved.orvk"), "")).rejects.toThrow(refusal);
  await expect(second["project.writeBinary"](at("saved.orvk"), new Uint8Array(1))).rejects.toThrow(refusal);
  await expect(second["recentFiles.confirmOpened"](at("saved.orvk"))).rejects.toThrow(refusal);
});

it("exports exactly the given bytes, and keeps the export before", async () => {
  // Only the first filter is well formed, and even that one must lose its extra field on the way
  // to the dialog.
  const filters = [
    { name: "STL", extensions: ["stl"], hidden: true },
    { name: "Wrong", extensions: [5] },
    { name: 5, extensions: [] },
    null,
  ];
  const files = start("a.stl");
  const { path } = Object(await files["project.exportDialog"](undefined, filters));
  expect(files.dialogs).toMatchObject([{ kind: "save", suggested: "export" }]);
  expect(files.dialogs[0]?.filters).toEqual([{ name: "STL", extensions: ["stl"] }]);
  // The view covers bytes 2 and 3 of a six-byte buffer, which are "BB". Writing the whole buffer
  // would give "AABBCC", and counting elements instead of bytes would give "B".
  await files["project.writeBinary"](path, new Uint16Array([0x4141, 0x4242, 0x4343]).subarray(1, 2));
  await files["project.writeBinary"](path, new Uint8Array([0x43]));
  expect([read("a.stl"), read("a.stl.bak1")]).toEqual(["C", "BB"]);
  for (const payload of [new ArrayBuffer(1), "text", [1]]) {
    await expect(files["project.writeBinary"](path, payload)).rejects.toThrow("Invalid binary payload");
  }
  expect([await files["project.exportDialog"]("", "stl"), await files["project.saveDialog"](5)]).toEqual([null, null]);
  expect(files.dialogs.slice(1)).toMatchObject([{ filters: [] }, { suggested: "Project.orvk" }]);
});

it("ends with what was asked for last, however quickly saves and recovery copies follow each other", async () => {
  const files = start("a.orvk");
  await files["project.saveDialog"]("");
  const long = '\\"😀\n'.repeat(500_000);
  // Nothing is awaited here, so the order rests on the write queue. Five saves leave "5" in the
  // file and "4", "3" and "2" in the backups; "1" has dropped off the end.
  for (let number = 1; number <= 5; number += 1) {
    void files["project.save"](at("a.orvk"), `${number} ${long}`);
    void files["project.writeRecovery"]([`${number} `, long]);
  }
  await files.whenWritten();
  const versions = ["a.orvk", "a.orvk.bak1", "a.orvk.bak2", "a.orvk.bak3"].map(read);
  expect(versions.map((text) => text.slice(0, 2))).toEqual(["5 ", "4 ", "3 ", "2 "]);
  expect(await start()["project.readRecovery"]()).toEqual({
    text: `5 ${long}`,
    when: expect.stringMatching(/^\d{4}-\d\d-\d\dT[\d:]{8}\.\d{3}Z$/),
  });

  // The clearing is asked for while this copy may still be unwritten, and must win nonetheless.
  // Clearing again with nothing there must not fail.
  void files["project.writeRecovery"]("late");
  await files["project.clearRecovery"]();
  await files["project.clearRecovery"]();
  expect([existsSync(at(recoveryFile())), await files["project.readRecovery"]()]).toEqual([false, null]);
  expect(readdirSync(at("data"))).toEqual(["korvath-recent-files.json"]);
});

it.each(["", "null", "[]", '{"text":"{}"}', '{"text":"{}","when":5}', '{"text":"{}","when":"2026'])(
  "offers no work from a recovery file with %j",
  async (text) => {
    writeFileSync(at(recoveryFile()), text);
    expect(await start()["project.readRecovery"]()).toBeNull();
  },
);

it("refuses to replace a write-protected project", async () => {
  // Replacing by rename needs write permission for the folder, not for the file, so the system
  // alone would not stop this save.
  writeFileSync(at("final.orvk"), "approved");
  chmodSync(at("final.orvk"), 0o444);
  const files = start("final.orvk");
  await files["project.openDialog"]();
  await expect(files["project.save"](at("final.orvk"), "changed")).rejects.toThrow("“final.orvk” is write-protected");
  expect([read("final.orvk"), readdirSync(folder)]).toEqual(["approved", ["data", "final.orvk"]]);
});

it("never saves over what another program has made of the file, unless the user chooses that", async () => {
  writeFileSync(at("a.orvk"), "opened");
  const files = start("a.orvk");
  await files.readProject(at("a.orvk"));
  const save = (text: string) => files["project.save"](at("a.orvk"), text);
  // The text ends in half a surrogate pair, which UTF-8 can store only as a replacement character.
  // The next save must still recognise the file as the program's own.
  await save("mine 😀\ud83d");
  await save("mine, later");
  writeFileSync(at("a.orvk"), "theirs");
  const refusal = "“a.orvk” was changed by another program";
  await expect(save("lost")).rejects.toThrow(refusal);
  // The user may be asked about unsaved changes first, and then keep the project as it is.
  await files.readProject(at("a.orvk"));
  // Reading the project again only offers the new fingerprint; the former one counts until
  // confirmOpened, so the save is still refused.
  await expect(save("lost")).rejects.toThrow(refusal);
  expect(read("a.orvk")).toBe("theirs");
  await files["recentFiles.confirmOpened"](at("a.orvk"));
  await save("theirs, changed");
  writeFileSync(at("a.orvk"), "theirs");
  // Choosing the file in a dialog stores no fingerprint, which permits replacing whatever is
  // there. The other program's version becomes the backup.
  await files["project.saveDialog"]("a.orvk");
  await save("mine again");
  expect([read("a.orvk"), read("a.orvk.bak1")]).toEqual(["mine again", "theirs"]);
  // A file that can't be read counts as unchanged, so a deleted project can be saved again.
  rmSync(at("a.orvk"));
  await save("back again");
  expect(read("a.orvk")).toBe("back again");
});

it("begins the first dialog beside the project that was opened", async () => {
  const files = start("elsewhere/copy.orvk");
  mkdirSync(at("parts"));
  writeFileSync(at("parts/a.orvk"), "{}");
  await files.readProject(at("parts/a.orvk"));
  await files["recentFiles.confirmOpened"](at("parts/a.orvk"));
  await files["project.saveDialog"]("a.orvk");
  await files["project.exportDialog"]("a.stl", []);
  // The folder is handed out once: the first dialog uses it up, and the second gets none.
  expect(files.dialogs.map((dialog) => dialog.folder)).toEqual([at("parts"), undefined]);
});

it("keeps the recovery copies of earlier runs beneath the newest", async () => {
  // With true, a run puts its copy on top of the pile; with false, it replaces the top one.
  // Clearing depth 1 of "third, later", "second", "first" then takes out "second", and "first"
  // moves up.
  for (const text of ["first", "second", "third"]) await start()["project.writeRecovery"](text, true);
  const files = start();
  await files["project.writeRecovery"]("third, later", false);
  await files["project.clearRecovery"](1);
  const pile = await Promise.all([0, 1, 2].map(async (depth) => files["project.readRecovery"](depth)));
  expect(pile.map((copy) => copy?.text)).toEqual(["third, later", "first", undefined]);
});

// The first case names a folder that was never made; the second has 260 characters with its
// ending, above the usual limit of 255.
it.each([
  ["gone", "part", "its folder is gone (ENOENT)"],
  [".", "a".repeat(256), "its name is too long (ENAMETOOLONG)"],
])("says which file could not be written to %s, and why", async (place, name, reason) => {
  const path = `${place}/${name}.stl`;
  const files = start(path);
  await files["project.exportDialog"]("part.stl", []);
  const writing = files["project.writeBinary"](at(path), new Uint8Array(1));
  await expect(writing).rejects.toThrow(`Could not write “${name}.stl”: ${reason}.`);
});
