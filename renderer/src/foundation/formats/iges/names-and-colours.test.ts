/*
 * Builds small IGES files in memory and checks which colour and name readIgesEntities finds for
 * their first entry. Further entries serve as targets of pointers, so their order matters: the
 * second one is reached by 3, or by -3 from a colour field.
 */
import { expect, it } from "vitest";

import { readIgesEntities } from "./names-and-colours.ts";

interface Entry {
  readonly parameters: string;
  readonly colour?: number;
  readonly form?: number;
  readonly label?: string;
}

/**
 * Fields of 8 columns, with the section letter at index 72, where the reader looks for it.
 */
const fields = (...values: readonly (number | string)[]): string =>
  `${values
    .map((value) => String(value).padStart(8))
    .join("")
    .padEnd(72)}D      1`;

/** Each entry's parameters take two lines; the pointer to the k-th entry is 2k − 1. */
function file(entries: readonly Entry[], global = ",,"): string {
  const directory = entries.flatMap(({ parameters, colour = 0, form = 0, label = "" }, index) => {
    const type = Number.parseInt(parameters, 10);
    // The second line holds the colour in field 2, the number of parameter lines in 3, the form in
    // 4 and the label in 7.
    return [fields(type, 2 * index + 1), fields(type, 0, colour, 2, form, "", "", label)];
  });
  const data = entries.flatMap(({ parameters }) =>
    [parameters.slice(0, 64), parameters.slice(64)].map((line) => `${line.padEnd(64)}       1P      1`),
  );
  return [`${global.padEnd(72)}G      1`, ...directory, ...data].join("\r\n");
}

const first = (...input: Parameters<typeof file>) => readIgesEntities(file(...input))[0];
const named = (name: string): Entry => ({ parameters: `406,1,${name.length}H${name};`, form: 15 });
/**
 * Longer than the 64 columns of a parameter line and with both default delimiters inside, so it
 * survives only if lines are joined and the string's length is obeyed.
 */
const LONG = "Plate, left; with a name that goes on well beyond the end of its line";

// In the definition, 1.2D2 is 120 percent and is cut to FF, 50 percent rounds to 80, and 20
// percent is 33 in hexadecimal.
it.each<[string, readonly Entry[], string | undefined]>([
  ["a standard colour", [{ parameters: "128;", colour: 5 }], "#FFFF00"],
  ["a number beyond the table", [{ parameters: "128;", colour: 9 }], undefined],
  ["a definition", [{ parameters: "186;", colour: -3 }, { parameters: "314,1.2D2,50.,2.E1;" }], "#FF8033"],
  ["a pointer to something else", [{ parameters: "186;", colour: -3 }, { parameters: "110,1,2,3;" }], undefined],
  ["the surface that it trims", [{ parameters: "144,3,1,0,0;" }, { parameters: "128;", colour: 2 }], "#FF0000"],
  ["the surface that it bounds", [{ parameters: "143,1,3,0;" }, { parameters: "128;", colour: 4 }], "#0000FF"],
])("takes the colour of an entry from %s", (_source, entries, colour) => {
  expect(first(entries)?.color).toBe(colour);
});

// In the first case 186 has 3 + 2 × 1 = 5 parameters of its own. Position 6 then counts one
// associativity, position 8 one property, and position 9 points to the second entry, whose name
// wins over the label.
it.each<[string, readonly Entry[], string | undefined]>([
  [
    "a property behind voids and associativities",
    [{ parameters: "186,7,1,1,9,0,1,7,1,3;", label: "L" }, named(LONG)],
    LONG,
  ],
  ["a property of another form", [{ parameters: "514,1,7,1,0,1,3;" }, { ...named("No"), form: 1 }], undefined],
  ["a subfigure", [{ parameters: "308,0,4HBolt,0;" }], "Bolt"],
  ["its label", [{ parameters: "144,0,0,0,0;", label: "Lid" }], "Lid"],
  ["a label that says nothing", [{ parameters: "144,0,0,0,0;", label: "TrimSurf" }], undefined],
])("takes the name of an entry from %s", (_source, entries, name) => {
  expect(first(entries)?.name).toBe(name);
});

// The name holds the parameter delimiter itself, so splitting by delimiters alone would give "A".
it("follows the file's own delimiters", () => {
  expect(first([{ parameters: "308/0/3HA/B/0#" }], "1H//1H#/")?.name).toBe("A/B");
});
