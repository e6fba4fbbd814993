/*
 * Translates one description of a file dialog into the command line of each supported dialog
 * program. The caller looks up the entry by program name, spawns that same name with the
 * arguments, adds env to its own environment, and reads the chosen path from the output. An empty
 * output with status 0 means cancelled, as does the entry's cancelStatus.
 */
import type { FileDialog, FileType } from "../desktop-shell.ts";

export type DialogProgram = "zenity" | "kdialog" | "osascript" | "powershell.exe";

export interface PlacedDialog extends Pick<FileDialog, "kind" | "title" | "filters"> {
  readonly folder: string;
  /** Empty where the user has to choose one. */
  readonly name: string;
  /** The number of the window on X11. */
  readonly parent: number | null;
}

interface DialogCommand {
  readonly args: readonly string[];
  readonly env?: Readonly<Record<string, string>>;
  /** The exit status that says that the user has cancelled, where that isn't 0. */
  readonly cancelStatus?: number;
}

/**
 * How the program shows the dialog and prints the chosen path, or nothing. Names come from project files, so they are
 * handed over as data and never stand in a script.
 */
export const DIALOG_COMMANDS: Readonly<Record<DialogProgram, (dialog: PlacedDialog) => DialogCommand>> = {
  // Each text shares an argument with its option, so a title that begins with a dash is not taken
  // for an option. An empty name leaves "folder/", which opens the folder with nothing selected. A
  // filter reads "Project | *.orvk".
  zenity: ({ kind, title, filters, folder, name, parent }) => ({
    cancelStatus: 1,
    args: [
      "--file-selection",
      "--modal",
      `--title=${title}`,
      `--filename=${folder}/${name}`,
      ...(kind === "save" ? ["--save", "--confirm-overwrite"] : []),
      ...filters.map((type) => `--file-filter=${type.name} | ${patterns(type).join(" ")}`),
      ...(parent === null ? [] : [`--attach=${parent}`]),
    ],
  }),

  // The start path and the filters are positional and have to follow the option in this order. A
  // filter reads "Project (*.orvk)".
  kdialog: ({ kind, title, filters, folder, name, parent }) => ({
    cancelStatus: 1,
    args: [
      "--title",
      title,
      ...(parent === null ? [] : ["--attach", String(parent)]),
      kind === "save" ? "--getsavefilename" : "--getopenfilename",
      `${folder}/${name}`,
      filters.map((type) => `${type.name} (${patterns(type).join(" ")})`).join(" | "),
    ],
  }),

  // The script reads its arguments by position: 1 title, 2 folder, 3 name, from 4 on the
  // extensions. Whoever reorders them below has to change the item numbers too.
  osascript: ({ kind, title, filters, folder, name }) => {
    const types = filters.flatMap(({ extensions }) => extensions).filter((extension) => extension !== "*");
    // Without extensions the type clause has to go, since argv then has no item 4 to take.
    const choice =
      kind === "save"
        ? "choose file name default name (item 3 of argv)"
        : `choose file${types.length === 0 ? "" : " of type (items 4 thru -1 of argv)"}`;
    const lines = [
      "on run argv",
      "set startFolder to POSIX file (item 2 of argv)",
      "try",
      `POSIX path of (${choice} with prompt (item 1 of argv) default location startFolder)`,
      // The user has cancelled.
      "on error number -128",
      'return ""',
      "end try",
      "end run",
    ];
    // Every script line gets its own -e, and "--" ends the options, so that what follows reaches
    // argv.
    return { args: [...lines.flatMap((line) => ["-e", line]), "--", title, folder, name, ...types] };
  },

  "powershell.exe": ({ kind, title, filters, folder, name }) => {
    const types = filters.map((type) => `${type.name}|${patterns(type).join(";")}`).join("|");
    // The script is constant but for the dialog's class and reads its texts from the environment.
    // Errors stop it with a failing status, while cancelling prints nothing and ends with 0. The
    // output is set to UTF-8 because the caller decodes it as such.
    const script = [
      "$ErrorActionPreference = 'Stop'",
      "Add-Type -AssemblyName System.Windows.Forms",
      "[Console]::OutputEncoding = [Text.Encoding]::UTF8",
      "$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }",
      `$dialog = New-Object System.Windows.Forms.${kind === "save" ? "SaveFileDialog" : "OpenFileDialog"}`,
      "$dialog.Title = $env:KORVATH_DIALOG_TITLE",
      "$dialog.InitialDirectory = $env:KORVATH_DIALOG_FOLDER",
      "$dialog.Filter = $env:KORVATH_DIALOG_TYPES",
      "$dialog.FileName = $env:KORVATH_DIALOG_NAME",
      "if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Write($dialog.FileName) }",
    ];
    return {
      args: ["-NoProfile", "-STA", "-Command", script.join("; ")],
      env: {
        KORVATH_DIALOG_TITLE: title,
        KORVATH_DIALOG_FOLDER: folder,
        KORVATH_DIALOG_TYPES: types === "" ? "*.*|*.*" : types,
        KORVATH_DIALOG_NAME: name,
      },
    };
  },
};

/**
 * Turns "orvk" into "*.orvk" and leaves "*" alone. Being a const, it can stand below the table
 * only because the entries call it later, when a dialog is asked for.
 */
const patterns = ({ extensions }: FileType): string[] =>
  extensions.map((extension) => (extension === "*" ? "*" : `*.${extension}`));
