/*
 * Tests the file chooser against a fake zenity, a shell script that is put first on the PATH, so
 * that real processes, exit codes and signals are involved but no dialog opens. Each test gets a
 * fresh folder for the script and its files. The last test starts nothing and inspects the
 * commands for the other systems.
 */
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { DIALOG_COMMANDS } from "./file-dialog-command.ts";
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
  // The old PATH stays behind the folder, because the script needs head, sed and dirname.
  vi.stubEnv("PATH", `${folder}${delimiter}${process.env["PATH"]}`);
  // Without KDE in this variable zenity is preferred, even on a machine that has kdialog.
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
  // The empty answer has to stay empty to mean cancelled; join would turn it into the folder's
  // path.
  const answers = ["taken", "free.v2", "", "other.ORVK"].map((name) => name && join(parts, name));
  writeFileSync(join(folder, "answers"), answers.join("\n"));

  const choose = createFileChooser(() => null);
  const save = () => choose({ kind: "save", ...PROJECTS, suggested: "Project.orvk" });
  // The second is asked for while the first dialog is open.
  expect(await Promise.all([save(), save()])).toEqual([join(parts, "free.v2.orvk"), null]);
  expect(await save()).toBeNull();
  // Extensions are compared in lower case, so nothing is added to .ORVK.
  expect(await save()).toBe(join(parts, "other.ORVK"));
  // The first dialog began in the home folder, which differs between machines, so its line is
  // dropped.
  const begun = readFileSync(join(folder, "begun"), "utf8").trim().split("\n").slice(1);
  expect(begun).toEqual(["taken.orvk", "Project.orvk", "Project.orvk"].map((name) => join(parts, name)));
  expect(existsSync(join(parts, "free.v2.orvk"))).toBe(false);
});

it.each([
  ["echo 'Gtk-WARNING: no theme' >&2; exit 1", /^null$/],
  ["echo 'Gtk-WARNING: cannot open display: :9' >&2; exit 1", "cannot open display: :9"],
  ["echo 'libgtk is missing' >&2; exit 127", "The file dialog (zenity) failed: libgtk is missing"],
  ["echo /half/a/pa; kill -SEGV $$", "SIGSEGV"],
])("tells a dialog that fails from one that is cancelled: %s", async (script, failure) => {
  writeFileSync(join(folder, "zenity"), `#!/bin/sh\n${script}`);
  // Both outcomes become text: a cancelled dialog reads "null", a failure "Error: …".
  const outcome = await createFileChooser(() => null)({ kind: "save", ...PROJECTS }).then(String, String);
  expect(outcome).toMatch(failure);
});

it("takes an open dialog along when the program quits", async () => {
  // With exec the signal hits sleep itself; otherwise only the shell would die and sleep would run
  // on.
  writeFileSync(join(folder, "zenity"), "#!/bin/sh\nexec sleep 600");
  const quitting = new AbortController();
  const choice = createFileChooser(() => null, quitting.signal)({ kind: "save", ...PROJECTS });
  // The chooser spawns its program before it first waits, so the abort meets a process that has
  // already been started.
  quitting.abort();
  await expect(choice).rejects.toThrow("aborted");
});

it.each(["osascript", "powershell.exe"] as const)("hands all texts to %s as data, never in its script", (program) => {
  // PowerShell also takes typographic quotes for quotes, so they are among the characters tried.
  const texts = { title: "evil ‘title", folder: "/evil'folder", name: 'evil’; calc; ’" & \\' };
  const filters = [{ name: "evil‚type", extensions: ["evil‛"] }];
  for (const kind of ["open", "save"] as const) {
    const { args, env = {} } = DIALOG_COMMANDS[program]({ kind, ...texts, filters, parent: null });
    // For osascript the data follows "--"; powershell.exe has no such mark, so all its arguments
    // count as script and the texts must turn up in env.
    const scriptEnd = args.includes("--") ? args.indexOf("--") : args.length;
    expect(args.slice(0, scriptEnd).join()).not.toContain("evil");
    expect([...args.slice(scriptEnd), ...Object.values(env)]).toEqual(expect.arrayContaining(Object.values(texts)));
  }
});
