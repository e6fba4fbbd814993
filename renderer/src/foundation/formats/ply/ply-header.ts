/*
 * Reads the text at the start of a PLY file, which declares how the data after it are laid out.
 * The result lists the elements with their properties in the order of the file, and tells at which
 * byte the data begin. Each type name is resolved to its size and a function that reads one value,
 * so binary data can be read without looking at names again. Whatever can't be understood in a
 * format, count or type throws.
 */
import { wordsOf } from "../mesh-files/text-lines.ts";

export interface PlyType {
  readonly bytes: number;
  readonly isFloat: boolean;
  readonly read: (view: DataView, at: number, littleEndian: boolean) => number;
}

export interface PlyProperty {
  readonly name: string;
  readonly type: PlyType;
  /** Only of a list, whose items have the other type. */
  readonly countType?: PlyType;
}

export interface PlyElement {
  readonly name: string;
  readonly count: number;
  readonly properties: PlyProperty[];
}

const FORMATS = ["ascii", "binary_little_endian", "binary_big_endian"] as const;

export interface PlyHeader {
  readonly format: (typeof FORMATS)[number];
  readonly elements: readonly PlyElement[];
  readonly dataAt: number;
}

/**
 * In bytes. If the end of the header does not come within them, it counts as missing.
 */
const LONGEST_HEADER = 2 ** 16;

/**
 * Both names lead to the same kind of type. Whether it is a float is told by the newer name, since
 * "double" would not show it but "float64" does.
 */
const typeNamed = (old: string, name: string, bytes: number, read: PlyType["read"]): [string, PlyType][] =>
  [old, name].map((key) => [key, { bytes, isFloat: name.startsWith("float"), read }]);

const TYPES = new Map([
  ...typeNamed("char", "int8", 1, (view, at) => view.getInt8(at)),
  ...typeNamed("uchar", "uint8", 1, (view, at) => view.getUint8(at)),
  ...typeNamed("short", "int16", 2, (view, at, little) => view.getInt16(at, little)),
  ...typeNamed("ushort", "uint16", 2, (view, at, little) => view.getUint16(at, little)),
  ...typeNamed("int", "int32", 4, (view, at, little) => view.getInt32(at, little)),
  ...typeNamed("uint", "uint32", 4, (view, at, little) => view.getUint32(at, little)),
  ...typeNamed("float", "float32", 4, (view, at, little) => view.getFloat32(at, little)),
  ...typeNamed("double", "float64", 8, (view, at, little) => view.getFloat64(at, little)),
]);

function plyScalarType(name = ""): PlyType {
  const type = TYPES.get(name);
  if (!type) throw new Error(`Unsupported PLY scalar type "${name}".`);
  return type;
}

export function readPlyHeader(bytes: Uint8Array, fileName: string): PlyHeader {
  // One character for each byte, so that the end of the text is where the data begin.
  const start = Array.from(bytes.subarray(0, LONGEST_HEADER), (byte) => String.fromCodePoint(byte)).join("");
  // The line break belongs to the match, so the data begin right after it, even if their first
  // bytes look like blanks.
  const end = /(?:^|\n)end_header[ \t]*\r?\n/u.exec(start);
  if (!end) throw new Error('PLY header is missing "end_header".');
  const [first, ...lines] = start.slice(0, end.index).split("\n");
  if (first?.trim() !== "ply") throw new Error(`"${fileName}" does not start with a "ply" header.`);

  let format: PlyHeader["format"] | undefined;
  const elements: PlyElement[] = [];
  // Lines with other keywords, such as comments, fall through without effect.
  for (const [keyword, word = "", ...rest] of lines.map((line) => wordsOf(line))) {
    if (keyword === "format") {
      format = FORMATS.find((known) => known === word);
      if (!format) throw new Error(`Unsupported PLY format "${word}".`);
    } else if (keyword === "element") {
      const count = Number(rest[0]);
      // A missing count becomes NaN and is refused as well; 0 is allowed.
      if (!Number.isInteger(count) || count < 0) throw new Error(`Invalid PLY element count "${rest[0] ?? ""}".`);
      elements.push({ name: word, count, properties: [] });
    } else if (keyword === "property" && rest.length > 0) {
      // Properties belong to the element declared last, so the order of the lines must be kept.
      elements.at(-1)?.properties.push(propertyOf(word, rest));
    }
  }
  if (!format) throw new Error(`"${fileName}" is missing a PLY format line.`);
  return { format, elements, dataAt: end.index + end[0].length };
}

/**
 * "float x" gives the name x. "list uchar int vertex_indices" gives a count of type uchar and
 * items of type int. A list without a name takes the other branch, where "list" is refused as an
 * unknown type.
 */
const propertyOf = (type: string, [first = "", itemType, listName]: readonly string[]): PlyProperty =>
  type === "list" && listName !== undefined
    ? { name: listName, countType: plyScalarType(first), type: plyScalarType(itemType) }
    : { name: first, type: plyScalarType(type) };
