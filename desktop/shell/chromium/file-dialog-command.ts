import type { FileDialog, FileType } from "../desktop-shell.ts";

export type DialogProgram = "zenity" | "kdialog" | "osascript" | "powershell.exe";

export interface PlacedDialog extends Pick<FileDialog, "kind" | "title" | "filters"> {
  readonly folder: string;
  /** Empty where the user has to choose one. */
  readonly name: string;
  /** The number of the window on X11. */
  readonly parent: number | null;
}

/** The arguments with which the program shows the dialog and prints the chosen path, or nothing. */
export const DIALOG_ARGUMENTS: Readonly<Record<DialogProgram, (dialog: PlacedDialog) => string[]>> = {
  zenity: ({ kind, title, filters, folder, name, parent }) => [
    "--file-selection",
    "--modal",
    `--title=${title}`,
    `--filename=${folder}/${name}`,
    ...(kind === "save" ? ["--save", "--confirm-overwrite"] : []),
    ...filters.map((type) => `--file-filter=${type.name} | ${patterns(type).join(" ")}`),
    ...(parent === null ? [] : [`--attach=${parent}`]),
  ],

  kdialog: ({ kind, title, filters, folder, name, parent }) => [
    "--title",
    title,
    ...(parent === null ? [] : ["--attach", String(parent)]),
    kind === "save" ? "--getsavefilename" : "--getopenfilename",
    `${folder}/${name}`,
    filters.map((type) => `${type.name} (${patterns(type).join(" ")})`).join(" | "),
  ],

  osascript: ({ kind, title, filters, folder, name }) => {
    const place = `default location POSIX file ${appleText(folder)}`;
    const types = filters.flatMap(({ extensions }) => extensions.map(appleText)).join(", ");
    const choice =
      kind === "save"
        ? `choose file name with prompt ${appleText(title)} default name ${appleText(name)} ${place}`
        : `choose file with prompt ${appleText(title)}${types === "" ? "" : ` of type {${types}}`} ${place}`;
    // Cancelling is error -128.
    const lines = ["try", `POSIX path of (${choice})`, "on error number -128", 'return ""', "end try"];
    return lines.flatMap((line) => ["-e", line]);
  },

  "powershell.exe": ({ kind, title, filters, folder, name }) => {
    const types = filters.map((type) => `${type.name}|${patterns(type).join(";")}`).join("|");
    const script = [
      "Add-Type -AssemblyName System.Windows.Forms",
      "[Console]::OutputEncoding = [Text.Encoding]::UTF8",
      "$owner = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }",
      `$dialog = New-Object System.Windows.Forms.${kind === "save" ? "SaveFileDialog" : "OpenFileDialog"}`,
      `$dialog.Title = ${powerShellText(title)}`,
      `$dialog.InitialDirectory = ${powerShellText(folder)}`,
      `$dialog.Filter = ${powerShellText(types === "" ? "*.*|*.*" : types)}`,
      `$dialog.FileName = ${powerShellText(name)}`,
      "if ($dialog.ShowDialog($owner) -eq 'OK') { [Console]::Write($dialog.FileName) }",
    ];
    return ["-NoProfile", "-STA", "-Command", script.join("; ")];
  },
};

const patterns = ({ extensions }: FileType): string[] => extensions.map((extension) => `*.${extension}`);
const appleText = (text: string): string => `"${text.replaceAll(/["\\]/g, String.raw`\$&`)}"`;
const powerShellText = (text: string): string => `'${text.replaceAll("'", "''")}'`;
