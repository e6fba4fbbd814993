/*
 * Turns the bytes of a 3MF package into named, coloured meshes. The package's relationships lead
 * to the root model part, which is parsed first because its unit and its build items govern all
 * that follows. Placing the items may call for further parts, which are read and parsed on demand
 * through the same size-counting reader. An item without triangles becomes a warning, while a
 * package that can't be understood, or that yields no object, ends in an error.
 */
import { readZipDirectory, readZipEntry, type PackedEntry } from "#foundation/basics/bytes/zip/read-zip.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";

import {
  baseNameOf,
  withDistinctNames,
  type ImportedMeshFile,
  type ImportedObject,
  type ReadProgress,
} from "../mesh-files/imported-mesh-file.ts";

import { provenanceFromMetadata } from "./metadata-provenance.ts";
import { parse3mfModel, type ModelPart } from "./model-part.ts";
import { commonestColour, meshOfPlaced, placeItems } from "./place-objects.ts";
import { scanXml } from "./scan-xml.ts";

const MODEL_RELATIONSHIP = "http://schemas.microsoft.com/3dmanufacturing/2013/01/3dmodel";
const MILLIMETRES = new Map(
  Object.entries({ micron: 0.001, millimeter: 1, centimeter: 10, inch: 25.4, foot: 304.8, meter: 1000 }),
);
/** Of all parts that are read. No longer text can be held. */
const MOST_MEGABYTES = 500;

/**
 * References may begin with a slash, but entries are looked up without one: "/3D/3dmodel.model"
 * becomes "3D/3dmodel.model".
 */
const entryName = (path: string): string => path.replace(/^\/+/u, "");

/** One object for each item of the build, in millimetres. */
export async function read3mf(
  bytes: Uint8Array,
  fileName: string,
  onProgress: ReadProgress,
): Promise<ImportedMeshFile> {
  const textAt = openPackage(bytes);
  const modelPath = modelPartPath((await textAt("_rels/.rels")) ?? "");
  const modelText = await textAt(modelPath);
  if (modelText === null) throw new Error(`The 3MF package has no model part (${modelPath})`);
  // Parsing fills the first half of the progress and the loop over the items the second: the first
  // of four items ends at 0.5 + 0.125 = 0.625.
  const model = parse3mfModel(modelText, (fraction) => onProgress(fraction / 2));
  const unitScale = MILLIMETRES.get(model.unit);
  if (unitScale === undefined) throw new Error(`Unknown 3MF unit "${model.unit}"`);

  // Keyed by path without leading slashes and seeded with the root model, so a reference back to
  // that part finds it instead of parsing it again.
  const parts = new Map([[modelPath, model]]);
  async function partAt(path: string): Promise<ModelPart> {
    const known = parts.get(entryName(path));
    if (known) return known;
    const text = await textAt(entryName(path));
    if (text === null) throw new Error(`The 3MF package references a missing part "${path}"`);
    const part = parse3mfModel(text);
    parts.set(entryName(path), part);
    return part;
  }

  const placedItems = await placeItems(model, unitScale, partAt);
  const baseName = baseNameOf(fileName, "3mf") || "3MF";
  const objects: Omit<ImportedObject, "folder">[] = [];
  const warnings: string[] = [];
  for (const [index, { objectid, partnumber }] of model.items.entries()) {
    const placed = placedItems[index] ?? [];
    const mesh = meshOfPlaced(placed);
    onProgress(0.5 + (0.5 * (index + 1)) / model.items.length);
    if (mesh.triangleCount === 0) {
      warnings.push(`Object ${objectid} has no triangles and was skipped`);
      continue;
    }
    // The first placed object with a name wins, then the item's part number. Failing both, the
    // file's name and the item's position serve; skipped items count too, so numbers can have
    // gaps.
    const name = placed.find(({ object }) => object.name !== "")?.object.name ?? partnumber ?? "";
    const { color, isMixed } = commonestColour(placed);
    if (isMixed) warnings.push(`"${name || `Object ${objectid}`}" has several colours; the most common one is used`);
    objects.push({ name: name || `${baseName} ${index + 1}`, color, mesh });
  }
  if (objects.length === 0) throw new Error("The 3MF package has no printable objects");
  if (unitScale !== 1)
    warnings.push(`Converted from ${model.unit} to millimetres (×${unitScale}), as the file declares`);

  const folder = objects.length > 1 ? [baseName] : [];
  const provenance = provenanceFromMetadata(model.metadata);
  return {
    format: "3mf",
    objects: withDistinctNames(objects.map(({ name, color, mesh }) => ({ name, color, folder, mesh }))),
    declaredUnit: model.unit,
    unitScale,
    warnings,
    ...(provenance && { provenance }),
  };
}

/** The function answers null for a part that isn't there. */
function openPackage(bytes: Uint8Array): (name: string) => Promise<string | null> {
  const entries = directoryOf(bytes);
  let unpacked = 0;
  return async (name) => {
    const entry = entries.get(name);
    if (!entry) return null;
    // The size in the directory is added before unpacking, so an entry that would pass the limit
    // is not unpacked at all. A part that is asked for twice counts twice.
    unpacked += entry.size;
    if (unpacked > MOST_MEGABYTES * 1e6) throw new Error(`The 3MF package unpacks to more than ${MOST_MEGABYTES} MB`);
    return new TextDecoder().decode(await readZipEntry(bytes, entry));
  };
}

function directoryOf(bytes: Uint8Array): ReadonlyMap<string, PackedEntry> {
  try {
    return readZipDirectory(bytes);
  } catch (cause) {
    throw new Error(`This is not a readable 3MF package (${errorText(cause)})`, { cause });
  }
}

function modelPartPath(relationships: string): string {
  let target: string | undefined;
  scanXml(relationships, {
    open(name, attribute) {
      // The first matching relationship that has a target wins; later ones don't replace it.
      if (name === "Relationship" && attribute("Type") === MODEL_RELATIONSHIP) target ??= attribute("Target");
    },
  });
  return entryName(target ?? "3D/3dmodel.model");
}
