/*
 * Finds one colour for each product by letting the styled items vote. Each item is traced two
 * ways: through its styles to a colour, and through ownerOf to the product that it belongs to.
 * Items that lack either are passed over, and a product without votes is absent from the result.
 */
import { hexColour } from "../hex-colour.ts";

import { HOLDER_TYPES } from "./shape-owners.ts";
import { allRefsOf, numberOf, recordsOfType, refOf, refsOf, textOf, type StepRecord } from "./step-record.ts";

const STYLED_ITEM = "STYLED_ITEM";
const OVERRIDING_ITEM = "OVER_RIDING_STYLED_ITEM";

/** What leads from a styled item to its colour. */
export const COLOUR_TYPES: readonly string[] = [
  STYLED_ITEM,
  OVERRIDING_ITEM,
  "PRESENTATION_STYLE_ASSIGNMENT",
  "PRESENTATION_STYLE_BY_CONTEXT",
  "SURFACE_STYLE_USAGE",
  "SURFACE_SIDE_STYLE",
  "SURFACE_STYLE_FILL_AREA",
  "FILL_AREA_STYLE",
  "FILL_AREA_STYLE_COLOUR",
  "COLOUR_RGB",
  "DRAUGHTING_PRE_DEFINED_COLOUR",
  "SURFACE_STYLE_RENDERING",
  "SURFACE_STYLE_RENDERING_WITH_PROPERTIES",
];

const PREDEFINED_COLOURS: ReadonlyMap<string, string> = new Map([
  ["red", "#FF0000"],
  ["green", "#00FF00"],
  ["blue", "#0000FF"],
  ["yellow", "#FFFF00"],
  ["magenta", "#FF00FF"],
  ["cyan", "#00FFFF"],
  ["black", "#000000"],
  ["white", "#FFFFFF"],
]);

interface ColourVotes {
  /** Of the whole body: it counts before those of its faces. */
  body?: string;
  /**
   * Counts by colour, in the order in which the colours first came up, which decides a tie.
   */
  readonly faces: Map<string, number>;
}

/** The colours of products: that of the body, or else the one that most of its faces have. */
export function partColours(
  records: ReadonlyMap<number, StepRecord>,
  ownerOf: (item: number) => number | undefined,
): ReadonlyMap<number, string> {
  const votesByOwner = new Map<number, ColourVotes>();
  for (const { parts, values } of recordsOfType(records.values(), [STYLED_ITEM, OVERRIDING_ITEM])) {
    const item = refOf(values[2]);
    const colour = item === undefined ? undefined : findColour(records, refsOf(values[1]));
    const owner = item === undefined || colour === undefined ? undefined : ownerOf(item);
    if (item === undefined || colour === undefined || owner === undefined) continue;

    const votes: ColourVotes = votesByOwner.get(owner) ?? { faces: new Map() };
    votesByOwner.set(owner, votes);
    // An overriding style on a body does not count for the whole body; it falls to the votes of
    // the faces.
    const isBody = !parts.has(OVERRIDING_ITEM) && HOLDER_TYPES.some((type) => records.get(item)?.parts.has(type));
    // The first colour of a body stays, and later ones change nothing.
    if (isBody) votes.body ??= colour;
    else votes.faces.set(colour, (votes.faces.get(colour) ?? 0) + 1);
  }
  // An owner is entered only together with a vote, so the empty start value of mostFrequent does
  // not get out.
  return new Map([...votesByOwner].map(([owner, votes]) => [owner, votes.body ?? mostFrequent(votes.faces)]));
}

/** Equal counts leave it at the first. */
const mostFrequent = (counts: ReadonlyMap<string, number>): string =>
  [...counts].reduce((best, next) => (next[1] > best[1] ? next : best), ["", 0])[0];

/** The first colour that the styles lead to. */
function findColour(records: ReadonlyMap<number, StepRecord>, styles: readonly number[]): string | undefined {
  const visited = new Set<number>();
  // Used as a stack: the reference added last is followed first, and visited keeps records that
  // refer to each other from looping.
  const waiting = [...styles];
  for (let id = waiting.pop(); id !== undefined; id = waiting.pop()) {
    const record = visited.has(id) ? undefined : records.get(id);
    visited.add(id);
    if (!record) continue;
    const colour = colourOf(record);
    if (colour !== undefined) return colour;
    waiting.push(...allRefsOf(record));
  }
  return undefined;
}

function colourOf({ parts }: StepRecord): string | undefined {
  const predefined = parts.get("DRAUGHTING_PRE_DEFINED_COLOUR");
  // A name that the table lacks gives undefined, and findColour then looks further.
  if (predefined) return PREDEFINED_COLOURS.get(textOf(predefined[0]).toLowerCase());
  // The first parameter is the name, so the components are at 1 to 3: ('',1.,0.5,2.E-1) gives 1,
  // 0.5 and 0.2.
  const components = parts.get("COLOUR_RGB")?.slice(1, 4).map(numberOf) ?? [];
  const [red, green, blue] = components;
  return red === undefined || green === undefined || blue === undefined ? undefined : hexColour([red, green, blue]);
}
