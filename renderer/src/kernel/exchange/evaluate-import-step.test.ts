/*
 * Runs STEP and IGES files through a whole kernel session and checks the bodies, errors and
 * warnings that come out. Real sample files serve as they are, or with their text edited to give
 * rare or broken input; shells and loose faces built with the library go in as files of their own.
 * The import step has the id "in", so its errors and warnings stand under that key and its first
 * body is "body:in". Most tests share one session; the two that change its listener or its library
 * open their own.
 */
import { readFileSync } from "node:fs";
import { expect, it, vi } from "vitest";

import type { ImportStepFeature } from "#foundation/model/feature-kinds/document/imports.ts";
import { FullLibrary } from "#kernel/full-library/client.ts";
import { compoundOf, facesOf } from "#kernel/library/shapes.ts";
import { BODY_COLORS } from "#kernel/model/add-body.ts";
import { REAL_FILES } from "#test/support/judges/real-files.ts";
import { importOfSolids } from "#test/support/kernel/import-of-solids.ts";
import { importOf } from "#test/support/kernel/import-steps.ts";
import { emptyModel } from "#test/support/kernel/kernel-context.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

const ASSEMBLY = `${REAL_FILES.importer}/cax-if/as1_pe_203.stp`;
const CUBE = `${REAL_FILES.importer}/rounded-cube/rounded-cube.step`;
const IGES_CUBE = `${REAL_FILES.importer}/cube-10x10mm/Cube 10x10.igs`;

const kernel = await openKernelSession();

/**
 * Latin-1 maps each byte to one character and back, so whatever the edit leaves alone returns byte
 * for byte, even where the file isn't valid UTF-8.
 */
const edited = (path: string, edit: (text: string) => string): ImportStepFeature =>
  importOf(path, Buffer.from(edit(readFileSync(path, "latin1")), "latin1"));

/**
 * The reader takes a file apart only if `structure` is "assembly"; without that field everything
 * becomes one shape.
 */
function asOneBody(withStructure: ImportStepFeature): ImportStepFeature {
  const { structure: _, ...step } = withStructure;
  return step;
}

it("makes a body of each placed part, with its name, colour and folders", async () => {
  const { bodies, errors, warnings } = await kernel.evaluate([importOf(ASSEMBLY)]);
  expect({ errors, warnings }).toEqual({ errors: {}, warnings: {} });
  expect(bodies.map(({ itemPath = [], name, color }) => `${[...itemPath, name].join("/")} ${color}`))
    .toMatchInlineSnapshot(`
    [
      "AS1_PE_ASM/PLATE #00FF00",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM/L-BRACKET #FFFF00",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM/NUT_BOLT_ASSEMBLY_ASM/BOLT #0000FF",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM/NUT_BOLT_ASSEMBLY_ASM/NUT #FF0000",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM/NUT_BOLT_ASSEMBLY_ASM (2)/BOLT #0000FF",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM/NUT_BOLT_ASSEMBLY_ASM (2)/NUT #FF0000",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM/NUT_BOLT_ASSEMBLY_ASM (3)/BOLT #0000FF",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM/NUT_BOLT_ASSEMBLY_ASM (3)/NUT #FF0000",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM (2)/L-BRACKET #FFFF00",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM (2)/NUT_BOLT_ASSEMBLY_ASM/BOLT #0000FF",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM (2)/NUT_BOLT_ASSEMBLY_ASM/NUT #FF0000",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM (2)/NUT_BOLT_ASSEMBLY_ASM (2)/BOLT #0000FF",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM (2)/NUT_BOLT_ASSEMBLY_ASM (2)/NUT #FF0000",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM (2)/NUT_BOLT_ASSEMBLY_ASM (3)/BOLT #0000FF",
      "AS1_PE_ASM/L_BRACKET_ASSEMBLY_ASM (2)/NUT_BOLT_ASSEMBLY_ASM (3)/NUT #FF0000",
      "AS1_PE_ASM/ROD_ASM/ROD #0000FF",
      "AS1_PE_ASM/ROD_ASM/NUT #FF0000",
      "AS1_PE_ASM/ROD_ASM/NUT (2) #FF0000",
    ]
  `);
  // The first part takes the bare step id and later ones add their position, so "in" is followed
  // by "in:1". Face keys count from 0 within each body.
  expect(bodies.slice(0, 2).map(({ id, faces }) => [id, faces[3]?.key])).toEqual([
    ["body:in", "in:face:3"],
    ["body:in:1", "in:1:face:3"],
  ]);
});

it("names parts after the file where the program that wrote it put only its own name", async () => {
  // The pattern needs the closing quote straight after the name, so 'ROD' is replaced but
  // 'ROD_ASM' stays. That is why the sixteenth body still has ROD_ASM in its path.
  const step = edited(ASSEMBLY, (text) =>
    text.replaceAll(/'(?:AS1_PE_ASM|PLATE|ROD)'/gu, "'Open CASCADE STEP translator 6.3 2.1'"),
  );
  const { bodies } = await kernel.evaluate([{ ...step, fileName: "Vice.stp" }]);
  const names = bodies.map(({ itemPath = [], name }) => [...itemPath, name].join("/"));
  expect([names[0], names[15]]).toEqual(["Vice/Part", "Vice/ROD_ASM/Part"]);
});

it("warns of many surface bodies in one sentence", async () => {
  const { oc } = emptyModel().context;
  // A box has six faces; without the first, five remain as loose faces, and each is expected as a
  // body that can't be a solid.
  const sheet = compoundOf(oc, facesOf(oc, new oc.BRepPrimAPI_MakeBox(1, 2, 3).Shape()).slice(1));
  const { bodies, warnings } = await kernel.evaluate([importOfSolids(sheet)]);
  expect(bodies).toHaveLength(5);
  // Four names are written out, three of them followed by a comma, and the fifth body is only
  // counted: 4 + 1 = 5.
  expect(warnings["in"]).toMatch(
    /^("[^"]+", ){3}"[^"]+" and 1 more are not valid solids after this step \([^)]*\); they/u,
  );
});

it("reads a file that begins with a byte-order mark", async () => {
  // The mark becomes the three bytes EF BB BF in UTF-8, which stand before the first character of
  // the STEP header.
  const marked = importOf(CUBE, Buffer.concat([Buffer.from("\uFEFF"), readFileSync(CUBE)]));
  // Both ways of reading get the marked file, as parts and as one body. The second step needs an
  // id of its own, or the two bodies would have the same one.
  const { errors, bodies } = await kernel.evaluate([marked, { ...asOneBody(marked), id: "whole" }]);
  expect([errors, bodies.length]).toEqual([{}, 2]);
});

it("turns faces that look inwards if they close, though they share no edge", async () => {
  const { oc } = emptyModel().context;
  // Each face is taken from a different box: the first from box 0, the second from box 1 and so
  // on. The six coincide at their borders but have no edge object in common.
  const boxes = Array.from({ length: 6 }, () => facesOf(oc, new oc.BRepPrimAPI_MakeBox(1, 2, 3).Shape()));
  const inwards = boxes.flatMap((faces, index) => faces[index]?.Reversed() ?? []);
  // Puts the faces into a shell without sewing them, so the import meets them just as unconnected
  // as they were made. The sign of the volume tells which way they look: a box of 1 × 2 × 3 gives
  // 6 if they look outwards and -6 if inwards.
  const volumeOf = async (faces: typeof inwards) => {
    const [shell, builder] = [new oc.TopoDS_Shell(), new oc.TopoDS_Builder()];
    builder.MakeShell(shell);
    for (const face of faces) builder.Add(shell, face);
    return (await kernel.evaluate([importOfSolids(shell)])).bodies.map(({ volume }) => volume);
  };
  // Without an upright wall the volume is the same, but the surface is open.
  expect([await volumeOf(inwards), await volumeOf(inwards.slice(1))]).toEqual([
    [expect.closeTo(6)],
    [expect.closeTo(-6)],
  ]);
});

it("makes a solid of a closed surface, which can be joined with others", async () => {
  const { oc } = emptyModel().context;
  // Only the shell of the box is imported, not its solid, so the join below works only if the
  // import has made a solid of it.
  const skin = new oc.BRepPrimAPI_MakeBox(20, 20, 20).Shell();
  const post = extrudeStep("post", "outline", { distance: 30, operation: "join", targetBodyId: "body:in" });
  const { bodies, errors } = await kernel.evaluate([
    importOfSolids(skin),
    sketchStep("outline", rectangle([0, 0], 10, 10)),
    post,
  ]);
  expect(errors).toEqual({});
  // The box has 20³ = 8000. The post is 30 high, but its lower 20 lie inside the box, so it adds
  // 10 × 10 × 10 = 1000.
  expect(bodies.map(({ volume }) => volume)).toEqual([expect.closeTo(9000)]);
});

it("makes one body of the whole file when no structure is asked for", async () => {
  const whole = asOneBody(importOf(ASSEMBLY));
  // The first step has no file name and falls back to a numbered one; the second shows that the
  // extension is removed whatever its case.
  const steps = [
    { ...whole, fileName: "" },
    { ...whole, id: "again", fileName: "part.STP" },
  ];
  const { bodies: parts } = await kernel.evaluate([importOf(ASSEMBLY)]);
  // Nothing may be lost or counted twice when the parts stay together, so the single body must
  // have the sum of their volumes, to within half a unit.
  const volume = expect.closeTo(
    parts.reduce((sum, part) => sum + part.volume, 0),
    0,
  );
  // Colours of the file aren't read in this mode, so the bodies take the first two of the standard
  // colours in turn.
  expect((await kernel.evaluate(steps)).bodies).toMatchObject([
    { id: "body:in", name: "Import 1", color: BODY_COLORS[0], volume },
    { id: "body:again", name: "part", color: BODY_COLORS[1], volume },
  ]);
});

it("finds the parts when the library numbers the records in another way", async () => {
  // Puts an empty record with a high number before all others, so a record's place in the file no
  // longer goes with its number as before. The same 18 parts must still be found.
  const step = edited(ASSEMBLY, (text) => text.replace("DATA;", "DATA;\n#99999=;"));
  const { bodies, errors } = await kernel.evaluate([step]);
  expect([errors, bodies.length, bodies[0]?.name]).toEqual([{}, 18, "PLATE"]);
});

it("keeps the solids of a file whose structure leads to only some of them", async () => {
  // Neither pattern is global, so just one usage record changes: its last reference before the `$`
  // now leads to #1 instead of the part it placed.
  const step = edited(ASSEMBLY, (text) =>
    text.replace(/NEXT_ASSEMBLY_USAGE_OCCURRENCE\([^;]*;/u, (usage) => usage.replace(/#\d+(?=,\s*\$)/u, "#1")),
  );
  const { bodies, warnings } = await kernel.evaluate([step]);
  expect([bodies.length, warnings]).toMatchInlineSnapshot(`
    [
      19,
      {
        "in": "Imported by shape hierarchy (some solids belong to no part): names and colours from the file are not applied",
      },
    ]
  `);
});

// Each row holds a description, the step, and the exact message expected. The first and third rows
// have the same bytes but different messages, because the two ways of reading a STEP file report
// an unreadable one in their own words.
it.each<[string, ImportStepFeature, string]>([
  [
    "another kind of file",
    edited(CUBE, () => "solid cube"),
    "STEP import failed: This is not a readable STEP file (Not a STEP file (no ISO-10303-21 header))",
  ],
  [
    "half a file",
    edited(CUBE, (text) => text.slice(0, text.indexOf("#200 ="))),
    "STEP import failed: OCCT could not read this STEP file (syntax or schema error)",
  ],
  [
    "another kind of file, as one body",
    asOneBody(edited(CUBE, () => "solid cube")),
    "STEP import failed: Failed to load STEP file",
  ],
  [
    "an assembly of other files",
    importOf(`${REAL_FILES.importer}/cax-if/s1-c5-214/s1-c5-214.stp`),
    "STEP import failed: The STEP file has no solid or surface geometry",
  ],
  [
    "an IGES file without data",
    edited(IGES_CUBE, (text) => text.slice(0, 400)),
    "IGES import failed: The IGES file has no transferable geometry",
  ],
])("refuses %s, and goes on with the next step", async (_what, step, message) => {
  // These two steps don't depend on the import, so their body must appear although the step before
  // them failed, and "in" must be the only key among the errors.
  const later = [sketchStep("outline", rectangle([0, 0], 2, 3)), extrudeStep("block", "outline", { distance: 1 })];
  const { errors, bodies } = await kernel.evaluate([step, ...later]);
  expect([errors, bodies.map(({ id }) => id)]).toEqual([{ in: message }, ["body:block"]]);
});

// Time is simulated here: each look at `Date.now` moves it on by five seconds, and
// `performance.now` shows the same time without moving it. The reading thus seems extremely slow
// but keeps giving signs of work, and no announced limit may run out before the next one replaces
// it.
it("reads a sound file on a machine that is too busy to finish within any limit of time", async () => {
  const busy = await openKernelSession();
  const start = 2e12;
  let now = start;
  const clocks = [
    vi.spyOn(performance, "now").mockImplementation(() => now),
    // The library looks at this one between two pieces of its work.
    vi.spyOn(Date, "now").mockImplementation(() => (now += 5000)),
  ];
  const told: { readonly at: number; readonly until: number }[] = [];
  // Each notice is kept with the moment it came and the moment its silence would end; a notice
  // without a limit never runs out.
  busy.watch.listener = (limit) => told.push({ at: now, until: limit ? now + limit.silenceMs : Infinity });
  const { errors, bodies } = await busy.evaluate([importOf(ASSEMBLY)]);
  // Restored before the checks, so that a failing one doesn't leave the simulated time to the
  // tests after it.
  for (const clock of clocks) clock.mockRestore();
  // More than 600,000 ms must have passed, which at 5000 ms a look means over 120 looks. Otherwise
  // the test would not have shown a slow machine.
  expect([errors, bodies.length, now - start > 600_000]).toEqual([{}, 18, true]);
  // Lists the limits that ended before the next notice, or before the end of the run in the case
  // of the last one. The list must be empty.
  expect(told.filter(({ until }, index) => until < (told[index + 1]?.at ?? now))).toEqual([]);
});

it("fails only the step when the complete library doesn't start", async () => {
  // The start of the library is made to fail. Only the IGES step needs it, so the STEP step after
  // it still gives its body.
  const offline = await openKernelSession({
    fullLibrary: new FullLibrary(() => Promise.reject(new Error("no worker"))),
  });
  const { errors, bodies } = await offline.evaluate([importOf(IGES_CUBE), importOf(CUBE, undefined, "next")]);
  expect([errors, bodies.length]).toEqual([{ in: "IGES import failed: no worker" }, 1]);
});
