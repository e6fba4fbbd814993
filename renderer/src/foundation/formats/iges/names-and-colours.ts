import { hexColour } from "../hex-colour.ts";

import { readDirectory, type DirectoryEntry } from "./directory.ts";
import { realNumberOf, stringOf, wholeNumberOf } from "./parameters.ts";

export interface IgesEntityLabel {
  /** The position among the directory entries, from 1. */
  readonly number: number;
  readonly type: number;
  readonly form: number;
  /** "#RRGGBB". */
  readonly color: string | undefined;
  readonly name: string | undefined;
}

type Follow = (pointer: number) => DirectoryEntry | undefined;

const STANDARD_COLOURS = ["#000000", "#FF0000", "#00FF00", "#0000FF", "#FFFF00", "#FF00FF", "#00FFFF", "#FFFFFF"];
const COLOUR_DEFINITION = 314;
const SUBFIGURE_DEFINITION = 308;
const NAME_PROPERTY = { type: 406, form: 15 };

/** What programs write as a label when they have no name. */
const GENERIC_LABELS: ReadonlySet<string> = new Set(
  `FACE SURFACE TRIMSURF TRIM_SRF BOUNDSRF SHELL SOLID MSBO BSPLSURF BSPLINE PLANE
   LINE CURVE LOOP EDGE VERTEX COMPOSIT COMPCRV CURVONSF NAME COLOR`.split(/\s+/u),
);

/** Which parameter of a trimmed surface, a face and a bounded surface points to the surface beneath. */
const SURFACE_POINTERS: Readonly<Record<number, number>> = { 144: 1, 510: 1, 143: 2 };

/** How many parameters of its own a type has; the pointers to properties stand after them. */
const OWN_PARAMETERS: Readonly<Record<number, (at: (position: number) => number) => number>> = {
  143: (at) => 3 + at(3),
  144: (at) => 4 + at(3),
  186: (at) => 3 + 2 * at(3),
  308: (at) => 3 + at(3),
  402: (at) => 1 + at(1),
  408: () => 5,
  510: (at) => 3 + at(2),
  514: (at) => 1 + 2 * at(1),
};

/** The names and colours of the entries of an IGES file. A damaged file has fewer or none. */
export function readIgesEntities(text: string): readonly IgesEntityLabel[] {
  const entries = readDirectory(text);
  // Pointers count lines from 1, and an entry takes two.
  const follow: Follow = (pointer) => entries[(Math.abs(pointer) - 1) / 2];
  return entries.map((entry, index) => ({
    number: index + 1,
    type: entry.type,
    form: entry.form,
    color: ownColour(entry, follow) ?? colourOfSurface(entry, follow),
    name: nameOf(entry, follow),
  }));
}

function ownColour({ colour }: DirectoryEntry, follow: Follow): string | undefined {
  if (colour >= 0) return STANDARD_COLOURS[colour - 1];
  const definition = follow(colour);
  if (definition?.type !== COLOUR_DEFINITION) return undefined;
  const parameters = definition.parameters();
  const components = [1, 2, 3].map((position) => realNumberOf(parameters[position]) / 100);
  return components.some(Number.isNaN) ? undefined : hexColour(components);
}

function colourOfSurface(entry: DirectoryEntry, follow: Follow): string | undefined {
  const position = SURFACE_POINTERS[entry.type];
  const surface = position === undefined ? undefined : follow(wholeNumberOf(entry.parameters()[position]));
  return surface && ownColour(surface, follow);
}

function nameOf(entry: DirectoryEntry, follow: Follow): string | undefined {
  const names = [
    entry.type === SUBFIGURE_DEFINITION ? stringOf(entry.parameters()[2]) : "",
    ...propertiesOf(entry, follow)
      .filter(({ type, form }) => type === NAME_PROPERTY.type && form === NAME_PROPERTY.form)
      .map((property) => stringOf(property.parameters()[2])),
    GENERIC_LABELS.has(entry.label.toUpperCase()) ? "" : entry.label,
  ];
  return names.find((name) => name !== "");
}

function propertiesOf(entry: DirectoryEntry, follow: Follow): readonly DirectoryEntry[] {
  const countOwn = OWN_PARAMETERS[entry.type];
  if (!countOwn) return [];
  const parameters = entry.parameters();
  const at = (position: number): number => wholeNumberOf(parameters[position]);
  const associativities = 1 + countOwn(at);
  const properties = associativities + 1 + at(associativities);
  const pointers = parameters.slice(properties + 1, properties + 1 + at(properties));
  return pointers.flatMap((pointer) => follow(wholeNumberOf(pointer)) ?? []);
}
