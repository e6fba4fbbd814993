import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { DIALOG_ARGUMENTS } from "./file-dialog-command.ts";
import { createFileChooser } from "./file-dialog.ts";

/** Chooses what stands in the next line of "answers", and notes where it was to begin. */
const DIALOG_PROGRAM = `#!/bin/sh
cd "$(dirname "$0")"
for argument in "$@"; do case "$argument" in --filename=*) echo "\${argument#--filename=}" >> begun;; esac; done
head -n 1 answers
sed -i 1d answers
`;

let folder = "";
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "korvath-dialog-"));
  writeFileSync(join(folder, "zenity"), DIALOG_PROGRAM);
  chmodSync(join(folder, "zenity"), 0o755);
  vi.stubEnv("PATH", `${folder}${delimiter}${process.env["PATH"]}`);
  vi.stubEnv("XDG_CURRENT_DESKTOP", "");
});
afterEach(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

const PROJECTS = { title: "Save Project", filters: [{ name: "Project", extensions: ["orvk"] }] };

it("adds a forgotten extension, but asks again before that replaces a file", async () => {
  const parts = join(folder, "parts");
  mkdirSync(parts);
  writeFileSync(join(parts, "taken.orvk"), "");
  const answers = ["taken", "free.v2", "", "other.ORVK"].map((name) => name && join(parts, name));
  writeFileSync(join(folder, "answers"), answers.join("\n"));

  const choose = createFileChooser(() => null);
  const save = () => choose({ kind: "save", ...PROJECTS, suggested: "Project.orvk" });
  expect(await save()).toBe(join(parts, "free.v2.orvk"));
  expect(await save()).toBeNull();
  expect(await save()).toBe(join(parts, "other.ORVK"));
  const begun = readFileSync(join(folder, "begun"), "utf8").trim().split("\n").slice(1);
  expect(begun).toEqual(["taken.orvk", "Project.orvk", "Project.orvk"].map((name) => join(parts, name)));
  expect(existsSync(join(parts, "free.v2.orvk"))).toBe(false);
});

it("lets no name end the text in which it stands", () => {
  const dialog = { kind: "save", ...PROJECTS, folder: "/Übung", parent: null } as const;
  expect(DIALOG_ARGUMENTS.osascript({ ...dialog, name: 'a" & (do shell script "x") & "\\' }).join(" ")).toContain(
    String.raw`default name "a\" & (do shell script \"x\") & \"\\" default`,
  );
  expect(DIALOG_ARGUMENTS["powershell.exe"]({ ...dialog, name: "a'; x; '" }).join(" ")).toContain(
    "FileName = 'a''; x; '''",
  );
});
