import { fileStem } from "#foundation/basics/text/file-stem.ts";
import { getHost } from "#interface/host/get-host.ts";

export interface FileType {
  readonly label: string;
  /** New files get the first. */
  readonly extensions: readonly [string, ...string[]];
  readonly mediaType: string;
}

export const ZIP_FILE: FileType = { label: "ZIP", extensions: ["zip"], mediaType: "application/zip" };

/** Asks the user for a place, suggesting that name; false when they cancel. */
export async function saveExport(
  bytes: Uint8Array<ArrayBuffer>,
  name: string,
  { label, extensions, mediaType }: FileType,
): Promise<boolean> {
  const fileName = `${fileStem(name, "Model")}.${extensions[0]}`;
  return (await getHost().files.exportBinary(bytes, fileName, [{ name: label, extensions }], mediaType)) !== null;
}
