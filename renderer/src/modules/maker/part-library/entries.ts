/*
 * Holds the fixed list of the part library and the text search over it. Two helpers build the
 * entries: standardPart looks up a sized part and takes kind and section from it, while generator
 * makes entries without sizes. The list is built once, when the module loads, and a search only
 * filters it.
 */
import type { PlacedKind } from "../generator/part-kinds.ts";

import { libraryPartOf, type LibraryPart } from "./library-parts.ts";

export const LIBRARY_SECTIONS = ["Fasteners", "Pockets", "Generators"] as const;

/**
 * An entry with a part comes in sizes; one without is a generator and is described by its kind
 * alone.
 */
export interface PartLibraryEntry {
  readonly section: (typeof LIBRARY_SECTIONS)[number];
  readonly name: string;
  readonly standard: string;
  /**
   * Searched together with name and standard, so it can hold terms that neither has, such as "din
   * 912" for the cap screw.
   */
  readonly keywords: string;
  readonly kind: PlacedKind;
  /** For those that come in sizes. */
  readonly part?: LibraryPart;
}

/**
 * The section follows from the part's kind, so an entry can't land under a heading that
 * contradicts it: a fastener goes to Fasteners, the rest to Pockets.
 */
function standardPart(id: string, name: string, standard: string, keywords: string): PartLibraryEntry {
  // Runs while the module loads, so the id has to be one that libraryPartOf knows.
  const part = libraryPartOf(id);
  return {
    section: part.kind === "fastener" ? "Fasteners" : "Pockets",
    name,
    standard,
    keywords,
    kind: part.kind,
    part,
  };
}

const generator = (kind: PlacedKind, name: string, standard: string, keywords: string): PartLibraryEntry => ({
  section: "Generators",
  name,
  standard,
  keywords,
  kind,
});

/**
 * Results keep this order, because filtering doesn't rank them.
 */
const PART_LIBRARY: readonly PartLibraryEntry[] = [
  standardPart("nut", "Hex nut", "ISO 4032", "nut hex din 934"),
  standardPart("screw", "Socket head cap screw", "ISO 4762", "screw bolt allen din 912 shcs"),
  standardPart("washer", "Washer", "ISO 7089", "washer din 125"),
  standardPart("heatSetInsert", "Heat-set insert pocket", "typical datasheet", "heat insert threaded brass"),
  standardPart("magnet", "Magnet pocket", "disc magnets", "magnet neodymium"),
  standardPart("nutTrap", "Nut trap", "ISO 4032 + ISO 273", "nut trap captive hex pocket"),
  standardPart("screwClearance", "Screw pocket", "ISO 4762 + ISO 273", "counterbore screw hole clearance"),
  generator("gear", "Spur gear", "involute, ISO 53 rack", "gear cog involute"),
  generator("knob", "Knob", "fluted, knurled, lobed", "knob grip handle"),
  generator("pinHinge", "Print-in-place hinge", "two leaves, captive pin", "hinge pin print in place"),
  generator("livingHinge", "Living hinge", "PP, PETG, nylon, TPU", "living hinge flexure"),
  generator("snapFit", "Snap-fit", "cantilever with hook", "snap fit clip latch"),
  generator("grommet", "Cable grommet", "strain relief", "grommet cable strain relief"),
];

/**
 * Looks for the typed text as one piece, regardless of case and outer spaces. "iso 4032" finds the
 * hex nut and the nut trap, but "iso hex" finds nothing, although both words occur in the nut's
 * entry. Blank text matches every entry and so lists the whole library.
 */
export const searchLibrary = (text: string): readonly PartLibraryEntry[] =>
  PART_LIBRARY.filter(({ name, standard, keywords }) =>
    `${name} ${standard} ${keywords}`.toLowerCase().includes(text.trim().toLowerCase()),
  );
