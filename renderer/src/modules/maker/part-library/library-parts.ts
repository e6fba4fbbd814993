/*
 * Keeps a table of standard parts and pockets, and turns an entry into select options and step
 * parameters. A caller finds an entry by its part id, offers its sizes, and hands the choice to
 * libraryParams, which gives the fields for a new step. Fasteners and pockets take the same path
 * and differ in the field that stores the part id. The tables are constants, so nothing here
 * changes at run time.
 */
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import {
  CLEARANCE_HOLES,
  DISC_MAGNET_SIZES,
  HEAT_SET_INSERT_SIZES,
  HEX_NUT_SIZES,
  SOCKET_SCREW_SIZES,
  WASHER_SIZES,
} from "#foundation/model/maker/fastener-sizes.ts";

import type { Options, PartParams } from "../generator/part-kind.ts";

// prettier-ignore
const SCREW_LENGTHS = [4, 5, 6, 8, 10, 12, 16, 20, 25, 30, 35, 40, 45, 50, 55, 60, 65, 70, 80, 90, 100, 110, 120];
/**
 * As the default it adds no option, since the Set drops the duplicate; a typed 13 would appear
 * between 12 and 16.
 */
export const USUAL_SCREW_LENGTH = 12;
/** With the length that a screw has, which may have been typed. */
export const screwLengthOptions = (present = USUAL_SCREW_LENGTH): Options =>
  [...new Set([...SCREW_LENGTHS, present])]
    .toSorted((a, b) => a - b)
    .map((length) => ({ value: String(length), label: `${formatMm(length)} mm` }));

/** A standard part, or the pocket for one. */
export interface LibraryPart {
  readonly part: string;
  readonly kind: "fastener" | "partPocket";
  readonly name: string;
  readonly standard?: string;
  /** Begins the name of its step. */
  readonly stepName: string;
  readonly sizes: readonly { readonly size: string }[];
  readonly usualSize: string;
  /** Further tables that agents are told. */
  readonly tables?: object;
}

/**
 * FASTENER and POCKET are spread first in an entry, so that a later field wins: the magnet's own
 * usualSize of "6x3" replaces "M3".
 */
const FASTENER = { kind: "fastener", usualSize: "M3" } as const;
const POCKET = { kind: "partPocket", usualSize: "M3" } as const;

/**
 * Has a name of its own because libraryPartOf falls back on it.
 */
const NUT: LibraryPart = {
  ...FASTENER,
  part: "nut",
  name: "Hex Nut",
  standard: "ISO 4032",
  stepName: "Nut",
  sizes: HEX_NUT_SIZES,
};

export const LIBRARY_PARTS: readonly LibraryPart[] = [
  NUT,
  {
    ...FASTENER,
    part: "screw",
    name: "Socket Head Cap Screw",
    standard: "ISO 4762",
    stepName: "Screw",
    sizes: SOCKET_SCREW_SIZES,
    tables: { lengths: SCREW_LENGTHS },
  },
  { ...FASTENER, part: "washer", name: "Washer", standard: "ISO 7089", stepName: "Washer", sizes: WASHER_SIZES },
  {
    ...POCKET,
    part: "heatSetInsert",
    name: "Heat-Set Insert Pocket",
    stepName: "Insert Pocket",
    sizes: HEAT_SET_INSERT_SIZES,
  },
  {
    ...POCKET,
    part: "magnet",
    name: "Magnet Pocket",
    stepName: "Magnet Pocket",
    sizes: DISC_MAGNET_SIZES,
    usualSize: "6x3",
  },
  { ...POCKET, part: "nutTrap", name: "Nut Trap", stepName: "Nut Trap", sizes: HEX_NUT_SIZES },
  {
    ...POCKET,
    part: "screwClearance",
    name: "Screw Pocket",
    stepName: "Screw Pocket",
    sizes: SOCKET_SCREW_SIZES,
    tables: { clearanceHoles: CLEARANCE_HOLES },
  },
];

/**
 * Takes unknown input: an id that matches no entry gives the nut, so callers need no check for
 * undefined.
 */
export const libraryPartOf = (part: unknown): LibraryPart => LIBRARY_PARTS.find((each) => each.part === part) ?? NUT;

/**
 * Magnets are read from their own table, because LibraryPart exposes nothing but the size id. A
 * diameter of 6 with a height of 3 reads "Ø6 × 3", while the value stays the id.
 */
export const sizeOptionsOf = (part: unknown): Options =>
  part === "magnet"
    ? DISC_MAGNET_SIZES.map(({ size, diameter, height }) => ({ value: size, label: `Ø${diameter} × ${height}` }))
    : libraryPartOf(part).sizes.map(({ size }) => ({ value: size, label: size }));

/** The fields of its step, beside those that its kind has by default. */
export function libraryParams(
  { part, kind, usualSize }: LibraryPart,
  size = usualSize,
  length = USUAL_SCREW_LENGTH,
): PartParams {
  // A pocket stores its part id as pocketType, a fastener as part. The length is dropped for
  // anything but a screw, so callers may pass one regardless.
  return kind === "partPocket" ? { pocketType: part, size } : { part, size, ...(part === "screw" && { length }) };
}
