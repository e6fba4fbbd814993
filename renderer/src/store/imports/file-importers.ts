import { keyedRegistry } from "#foundation/basics/registry/keyed-registry.ts";
import { fileExtension } from "#foundation/formats/import-format.ts";

/** A kind of file that a module takes when it is dropped or imported. */
export interface FileImporter {
  /** Such as "canvas.picture". */
  readonly id: string;
  readonly module: string;
  readonly label: string;
  /** In lower case, without the dot. */
  readonly extensions: readonly string[];
  /** Answers why the file couldn't be imported, or nothing. */
  importFile(file: { readonly name: string; readonly bytes: Uint8Array<ArrayBuffer> }): Promise<string | undefined>;
}

const importers = keyedRegistry<FileImporter>("File importer", ({ id }) => id);

export const registerFileImporter = importers.register;
export const fileImporters = importers.all;

export const fileImporterFor = (fileName: string): FileImporter | undefined =>
  importers.all().find(({ extensions }) => extensions.includes(fileExtension(fileName)));
