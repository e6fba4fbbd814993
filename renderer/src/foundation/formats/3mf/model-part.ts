/*
 * Turns the XML of one model part into maps and lists in a single pass. The scanner reports tags
 * as they open and close, and a few variables remember the object, colour group and metadata name
 * that their children belong to. References aren't resolved here: an id may lead nowhere and a
 * vertex index may be NaN or out of range until the objects are placed and meshed.
 */
import { NO_PLACEMENT, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { ReadProgress } from "../mesh-files/imported-mesh-file.ts";
import { wordsOf } from "../mesh-files/text-lines.ts";

import { scanXml, type AttributeOf } from "./scan-xml.ts";

/** A component, or an item of the build. Its transform may also scale and mirror. */
export interface ObjectUse {
  readonly objectid: string;
  readonly transform: RigidTransform;
  /** Of another part of the package, which holds the object. */
  readonly path: string | undefined;
  readonly partnumber: string | undefined;
}

/** Triangles in a row with the same entry of the same group of properties. */
interface PropertyRun {
  readonly group: string | undefined;
  readonly index: number;
  /**
   * Grows while the triangles that follow share the same entry.
   */
  count: number;
}

export interface ModelObject {
  readonly id: string;
  readonly name: string;
  readonly pid: string | undefined;
  /**
   * For triangles that name no group of their own.
   */
  readonly pindex: number;
  /**
   * Three numbers a vertex, so vertex n starts at 3n; the triangles likewise hold three vertex
   * indices each.
   */
  readonly vertices: number[];
  readonly triangles: number[];
  readonly runs: PropertyRun[];
  readonly components: ObjectUse[];
}

export interface ModelPart {
  readonly unit: string;
  readonly metadata: ReadonlyMap<string, string>;
  readonly objects: ReadonlyMap<string, ModelObject>;
  readonly items: readonly ObjectUse[];
  /** The colours of each group of properties. */
  readonly properties: ReadonlyMap<string, readonly (string | null)[]>;
}

/**
 * The model element is at depth 1 and its direct children at 2. Metadata inside an object lies
 * deeper, so an object's designer isn't taken for that of the file.
 */
const DEPTH_OF_METADATA = 2;

export function parse3mfModel(text: string, onProgress?: ReadProgress): ModelPart {
  const metadata = new Map<string, string>();
  const objects = new Map<string, ModelObject>();
  const items: ObjectUse[] = [];
  const properties = new Map<string, (string | null)[]>();
  let unit = "millimeter";
  let object: ModelObject | null = null;
  let colours: (string | null)[] | null = null;
  let metadataName = "";
  let depth = 0;

  function open(name: string, attribute: AttributeOf): void {
    depth++;
    if (name === "vertex") {
      // A missing coordinate becomes NaN; a vertex outside an object is dropped.
      object?.vertices.push(Number(attribute("x")), Number(attribute("y")), Number(attribute("z")));
    } else if (name === "triangle") {
      if (object) addTriangle(object, attribute);
    } else if (name === "object") {
      object = newObject(attribute);
      // Entered at its opening tag and filled through the same reference afterwards. Of objects
      // with the same id the last one stays.
      objects.set(object.id, object);
    } else if (name === "component" || name === "item") {
      (name === "item" ? items : object?.components)?.push(...objectUses(attribute));
    } else if (name === "basematerials" || name === "colorgroup") {
      colours = [];
      properties.set(attribute("id") ?? "", colours);
    } else if (name === "base" || name === "color") {
      // An unreadable colour still takes its place as null, because triangles refer to colours by
      // position and the later ones would otherwise shift.
      colours?.push(normalizeHexColour(attribute(name === "base" ? "displaycolor" : "color")));
    } else if (name === "model") {
      unit = attribute("unit") ?? unit;
    } else if (name === "metadata") {
      metadataName = attribute("name") ?? "";
    }
  }

  function close(name: string): void {
    depth--;
    if (name === "object") object = null;
    else if (name === "basematerials" || name === "colorgroup") colours = null;
  }

  const wantsText = (name: string): boolean => name === "metadata" && depth === DEPTH_OF_METADATA;
  const record = (_: string, content: string): void => {
    // Where a name comes twice, the later text replaces the earlier.
    if (metadataName !== "" && content !== "") metadata.set(metadataName, content);
  };
  scanXml(text, { open, close, wantsText, text: record }, onProgress);
  return { unit, metadata, objects, items, properties };
}

const newObject = (attribute: AttributeOf): ModelObject => ({
  id: attribute("id") ?? "",
  name: attribute("name") ?? "",
  pid: attribute("pid"),
  pindex: Number(attribute("pindex") ?? 0),
  vertices: [],
  triangles: [],
  runs: [],
  components: [],
});

function addTriangle({ triangles, runs, pid, pindex }: ModelObject, attribute: AttributeOf): void {
  triangles.push(Number(attribute("v1")), Number(attribute("v2")), Number(attribute("v3")));
  // A triangle without a group takes both group and index from its object. With pid 5 and pindex 1
  // on the object, a plain triangle gets entry 1 of group 5, while one with pid 6 and p1 0 gets
  // entry 0 of group 6.
  const own = attribute("pid");
  const group = own ?? pid;
  const index = own === undefined ? pindex : Number(attribute("p1") ?? pindex);
  // Only the last run can grow, so a colour that returns after another starts a new run;
  // commonestColour adds them up.
  const run = runs.at(-1);
  if (run && run.group === group && run.index === index) run.count++;
  else runs.push({ group, index, count: 1 });
}

/** None without an object. */
function objectUses(attribute: AttributeOf): readonly ObjectUse[] {
  const objectid = attribute("objectid");
  if (objectid === undefined) return [];
  const transform = parse3mfTransform(attribute("transform"));
  return [{ objectid, transform, path: attribute("path"), partnumber: attribute("partnumber") }];
}

function parse3mfTransform(text: string | undefined): RigidTransform {
  if (text === undefined) return NO_PLACEMENT;
  const numbers = wordsOf(text).map(Number);
  if (numbers.length !== 12 || !numbers.every((number) => Number.isFinite(number))) {
    throw new Error(`Invalid 3MF transform "${text}"`);
  }
  // Where each axis goes, then the origin.
  const [xx = 0, yx = 0, zx = 0, xy = 0, yy = 0, zy = 0, xz = 0, yz = 0, zz = 0, x = 0, y = 0, z = 0] = numbers;
  // The file lists the image of one axis after another, whereas m is kept row by row, so the
  // numbers are transposed. From 0 1 0 -2 0 0 0 0 1 0 0 0 comes m = [0, -2, 0, 1, 0, 0, 0, 0, 1]:
  // x turns to y, and y to minus x at double length.
  return { m: [xx, xy, xz, yx, yy, yz, zx, zy, zz], t: [x, y, z] };
}

/** Without its opacity. */
function normalizeHexColour(text = ""): string | null {
  // Six digits may be followed by two for opacity, which are dropped; three digits are each
  // doubled. So #ff8000cc gives #FF8000 and #0af gives #00AAFF.
  const [, six, three] = /^#(?:([\dA-F]{6})(?:[\dA-F]{2})?|([\dA-F]{3}))$/u.exec(text.trim().toUpperCase()) ?? [];
  const digits = six ?? three?.replaceAll(/./gu, "$&$&");
  return digits === undefined ? null : `#${digits}`;
}
