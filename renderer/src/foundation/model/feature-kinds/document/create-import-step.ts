import type { ImportStepFeature } from "./imports.ts";

interface ImportedFile extends Pick<ImportStepFeature, "id" | "name" | "data" | "fileName" | "provenance"> {
  readonly format?: "step" | "iges";
  /** "single" makes one body of the whole file. */
  readonly structure?: "assembly" | "single";
  /** For files that hold bodies of this program, each as one part. */
  readonly wholeParts?: boolean;
  /** False keeps the shapes as the file has them. */
  readonly repair?: boolean;
}

export function createImportStepFeature(file: ImportedFile): ImportStepFeature {
  const { id, name, data, fileName, provenance, format = "step", structure = "assembly", repair = true } = file;
  return {
    id,
    name,
    suppressed: false,
    kind: "importStep",
    data,
    fileName,
    ...(format === "iges" && { format }),
    ...(format === "step" && structure === "assembly" && { structure }),
    ...(file.wholeParts && { wholeParts: true }),
    ...(repair && { repair, plainSplines: true }),
    ...(provenance && { provenance }),
  };
}
