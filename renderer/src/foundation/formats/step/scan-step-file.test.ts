/*
 * Feeds small STEP texts to scanStepFile and checks which records it keeps, how it counts them and
 * what it refuses. The helpers wrap bare statements in a header and a DATA section and ask for
 * PRODUCT and ROUND only; tests of the file's frame pass whole texts instead.
 */
import { expect, it } from "vitest";

import { scanStepFile } from "./scan-step-file.ts";

/**
 * No ENDSEC follows the data, so the scan runs to the end of the text.
 */
const scan = (data: string, header = "ISO-10303-21; HEADER; ENDSEC;") =>
  scanStepFile(`${header}\nDATA;${data}`, new Set(["PRODUCT", "ROUND"]));

/** What the parameters of a record are read as. */
const valuesOf = (parameters: string): unknown =>
  scan(`#1=PRODUCT(${parameters});`).records.get(1)?.parts.get("PRODUCT");

// A number with two points stays text, and a line break inside a string is dropped. After \S\ a
// character moves up by 128, so D (68) becomes Ä (196); an unknown escape such as \Q stays as
// written.
it.each<[parameters: string, values: readonly unknown[]]>([
  ["-1.5E+2, 3. ,$,*,#12", [-150, 3, null, "*", { ref: 12 }]],
  [".true.,.T.,unknown", [{ enum: "TRUE" }, { enum: "T" }, { enum: "UNKNOWN" }]],
  ["Length_Measure (2.5),((#1,#2),())", [{ type: "LENGTH_MEASURE", args: [2.5] }, [[{ ref: 1 }, { ref: 2 }], []]]],
  [`"0FF",1.2.3`, ["0FF", "1.2.3"]],
  ["'it''s; (a, b) /* here */','a\n b'", ["it's; (a, b) /* here */", "a b"]],
  [String.raw`'\X2\00C400D6\X0\ \X4\0001F600\X0\ \X\E4 \S\D \PA\\\ \Q \X2\00C4'`, ["ÄÖ 😀 ä Ä \\ \\Q Ä"]],
])("reads the parameters %s", (parameters, values) => {
  expect(valuesOf(parameters)).toEqual(values);
});

it("finds records among comments, strings and remains of others", () => {
  const { records, recordCount } = scan(`
    /* #1=PRODUCT('no'); */ #2=product('a;b')/* ;' */; junk 'x;#3=PRODUCT();' ;
    #4 = ( EDGE('ROUND(', #1) ROUND (1) THING(PRODUCT(2)) );
    #5=(EDGE(ROUND(1)));#6=POINT((0.,'unterminated);
  `);
  // Counted are #2, #4, #5 and #6: #1 stands in a comment and #3 in a string. #5 is not kept,
  // since its ROUND lies one parenthesis too deep, and the open string in #6 does no harm because
  // a POINT is never parsed.
  expect(recordCount).toBe(4);
  expect([...records.values()].map(({ id, index, parts }) => [id, index, [...parts.keys()]])).toEqual([
    [2, 1, ["PRODUCT"]],
    [4, 2, ["EDGE", "ROUND", "THING"]],
  ]);
});

it("reads the first data section, whatever its parameters", () => {
  const text =
    "\uFEFF\n ISO-10303-21 ;HEADER;FILE_NAME('a DATA; b');ENDSEC;DATA('x',('y'));#1=PRODUCT(1);ENDSEC;DATA;#2=PRODUCT(2);ENDSEC;";
  expect([...scanStepFile(text, new Set(["PRODUCT"])).records.keys()]).toEqual([1]);
});

// The 256 blanks fill the whole stretch in which the header is looked for.
it.each([
  ["solid cube", "Not a STEP file (no ISO-10303-21 header)"],
  [`${" ".repeat(256)}ISO-10303-21;DATA;`, "Not a STEP file (no ISO-10303-21 header)"],
  ["ISO-10303-21; HEADER; ENDSEC;", "STEP file has no DATA section"],
  ["ISO-10303-21; DATA; #7 PRODUCT();", "Malformed record #7"],
  ["ISO-10303-21; DATA; #7=PRODUCT;", "Malformed record PRODUCT"],
  ["ISO-10303-21; DATA; #7=(ROUND() PRODUCT);", "Malformed complex record PRODUCT"],
  ["ISO-10303-21; DATA; #7=PRODUCT((1,2);", "Unterminated parameter list"],
  ["ISO-10303-21; DATA; #7=PRODUCT('a", "Unterminated string"],
  ["ISO-10303-21; DATA; #7=PRODUCT(.a);", "Unterminated enumeration"],
])("refuses %j", (text, message) => {
  expect(() => scanStepFile(text, new Set(["PRODUCT"]))).toThrow(message);
});
