/*
 * Runs the screw-on tool against models built by the kernel, from picks through handles and badges
 * to the committed result. The helpers make fasteners and list a body's cylinder faces as picks.
 * The cases cover the default advance, its clamping, the end from which a part goes on, refused
 * picks, and a thread among many other faces.
 */
import { expect, it } from "vitest";

import { installModules } from "#store/modules/install-modules.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { bodyOf, startTool } from "#test/support/kernel/running-tool.ts";
import { primitiveStep, showModel, type ShownModel } from "#test/support/kernel/shown-model.ts";
import { extrudeStep, onXY, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { makerModule } from "../maker-module.ts";

// Has to run before a tool is started, as this module supplies "screwOn".
installModules([makerModule]);

/**
 * The given fields are spread last, so a test can replace the M6 size or the modelled thread.
 */
const fastener = (id: string, x: number, fields: object) =>
  stepOf("fastener", id, {
    plane: onXY(),
    center: [x, 0, 0],
    rotation: 0,
    operation: "new",
    size: "M6",
    thread: "modelled",
    ...fields,
  });
/**
 * Stands at x = 30, away from the screws at 0, so that a test can see it move.
 */
const NUT = fastener("nut", 30, { part: "nut" });

const cylinders = (model: ShownModel, id: string) =>
  model
    .body(id)
    .faces.filter(({ surface }) => surface === "cylinder")
    .map(({ key, area }) => ({ kind: "face", bodyId: `body:${id}`, faceKey: key, area }) as const);

it("takes a screw by its head, and screws the nut on from the tip", async () => {
  const model = await showModel(NUT, fastener("screw", 0, { part: "screw", length: 10 }));
  // Sorted by falling area, so the one face kept is the largest cylinder, here the head.
  const head = cylinders(model, "screw")
    .toSorted((a, b) => b.area - a.area)
    .slice(0, 1);
  // The nut is in the selection and so becomes the moving part; the click on the head supplies the
  // target.
  const tool = startTool(model, "screwOn", bodyOf("nut")).click(...head);
  // With zero digits the tolerance is half a millimetre.
  expect(tool.draft.advance).toBeCloseTo(5.2, 0);
  // The badge is missing because the screw's thread is not free at both ends and no other end was
  // chosen.
  expect(() => tool.badge("Thread entry")).toThrow("no option");
  // The handle clamps the typed 99 to the length of the target's thread, about 10.
  expect(tool.type("Advance", 99).draft.advance).toBeCloseTo(10, 0);
  expect((await tool.type("Advance", 99).commit()).result.warnings).toEqual({});
  const [min, max] = (await tool.type("Advance", 7).commit()).box("nut");
  // The two x limits cancel out when the nut is centred on the screw's axis at x = 0.
  expect(Math.abs(min[0] + max[0])).toBeLessThan(1e-6);
  // Going 7 up from a tip at z = -10 puts the leading side of the nut near -3.
  expect(Math.abs(max[2] - -3)).toBeLessThan(1);
});

it("screws a long screw no further than the nut reaches", async () => {
  const model = await showModel(NUT, fastener("screw", 0, { part: "screw", length: 20 }));
  // The roles are swapped here: the screw moves, and picking the nut lowers the advance to what
  // the nut can take.
  const tool = startTool(model, "screwOn", bodyOf("screw"), bodyOf("nut"));
  expect(tool.draft.advance).toBeCloseTo(5.2, 0);
  expect((await tool.commit()).result.warnings).toEqual({});
});

it("puts the arrow at the tip of a bolt whose plain head lies underneath or on top", async () => {
  const heights = [];
  // The rod runs from 0 to 6. A box 4 high at -4 covers its lower end and one at 6 its upper end,
  // which leaves the tip at 6 and then at 0.
  for (const headAt of [-4, 6]) {
    const head = primitiveStep("head", "box", {
      plane: onXY(headAt),
      width: 14,
      depth: 14,
      height: 4,
      operation: "join",
      targetBodyId: "body:rod",
    });
    // oxlint-disable-next-line no-await-in-loop -- one kernel
    const plain = await showModel(NUT, primitiveStep("rod", "cylinder", { radius: 3, height: 6 }), head);
    // oxlint-disable-next-line no-await-in-loop
    const model = await startTool(plain, "thread", ...cylinders(plain, "rod")).commit();
    // At an advance of 0 the arrow's base lies level with the thread entry, so its z tells which
    // end was chosen.
    const [arrow] = startTool(model, "screwOn", bodyOf("nut"), bodyOf("rod")).type("Advance", 0).handles;
    // Adding 0 turns a rounded -0 into 0, which toEqual would otherwise tell apart.
    heights.push(arrow?.kind === "linear" && Math.round(arrow.base[2]) + 0);
  }
  expect(heights).toEqual([6, 0]);
});

it("takes no second nut and no cosmetic thread for the other part", async () => {
  const model = await showModel(
    NUT,
    { ...NUT, id: "other" },
    fastener("drawn", 0, { part: "screw", length: 8, thread: "cosmetic" }),
  );
  // The cosmetic screw comes first but is not taken, so the nut becomes the moving part.
  const tool = startTool(model, "screwOn", bodyOf("drawn"), bodyOf("nut"));
  // A second nut has the same kind of thread as the first, so both clicks are refused and the tool
  // object itself stays the same.
  expect(tool.click(bodyOf("other"), bodyOf("drawn"))).toBe(tool);
  expect([tool.step, tool.prompt]).toEqual([null, "Click the threaded part it goes onto: a bolt or a tapped hole."]);
});

it("finds the thread of a jar that is written all over", async () => {
  // Eight small closed outlines in a row, each 0.8 wide and 1 apart, give the jar many additional
  // faces once they are cut.
  const drops = Array.from({ length: 8 }, (_, i) => `M${i} 0Q${i + 0.4} 1 ${i + 0.8} 0Q${i + 0.4} -1 ${i} 0Z`).join("");
  const text = { kind: "text", id: "t", anchor: "a", text: "", height: 2, angle: 0, font: "inter", outline: drops };
  const writing = {
    ...sketchStep("writing", { points: { a: [-8, 5] } }, { kind: "plane", plane: "XZ", offset: 0 }),
    entities: [{ kind: "point", id: "a", x: -8, y: 5 }, text],
  };
  const on = { operation: "join", targetBodyId: "body:jar" } as const;
  const plain = await showModel(
    fastener("nut", 50, { part: "nut", size: "M12" }),
    primitiveStep("jar", "cylinder", { radius: 12, height: 10 }),
    primitiveStep("neck", "cylinder", { plane: onXY(10), radius: 6, height: 12, ...on }),
    writing,
    extrudeStep("letters", "writing", { ...on, operation: "cut", startOffset: 9, distance: 5 }),
  );
  // Faces keep the id of the step that made them at the start of their key, which separates the
  // neck from the jar's wall and the letters.
  const neck = cylinders(plain, "jar").filter(({ faceKey }) => faceKey.startsWith("neck"));
  const model = await startTool(plain, "thread", ...neck).commit();
  const screwed = await startTool(model, "screwOn", bodyOf("nut"), bodyOf("jar")).type("Advance", 5).commit();
  // The neck ends at 10 + 12 = 22, so a nut that reaches above this sits at its top.
  expect(screwed.box("nut")[1][2]).toBeGreaterThan(22);
});
