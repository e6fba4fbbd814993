/**
 * Whatever people model must leave the program whole. For a longer run: `KORVATH_SEEDS=30`, and `-t` for one kind of
 * part; `KORVATH_KEEP=folder` keeps the files for other programs to read.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";

import { stlFlaws } from "../support/judges/stl-flaws.ts";
import { judgeStep } from "../support/kernel/step-solids.ts";
import { headlessForTests } from "../support/program/headless-for-tests.ts";

import { EVERYDAY_PARTS } from "./everyday/all-parts.ts";
import { Dice } from "./everyday/everyday-part.ts";
import { Modeller } from "./parts/part.ts";

/**
 * One program serves all the tests here, so what one test leaves open is still there when the next
 * begins.
 */
const { client } = headlessForTests();
const { KORVATH_SEEDS = "2", KORVATH_KEEP } = process.env;
/**
 * Seeds count from 1, so "2" gives [1, 2]. A failing seed named in a test title can be rolled
 * again, because the dice depend on nothing else.
 */
const seeds = Array.from({ length: Number(KORVATH_SEEDS) }, (_, index) => index + 1);

test.each(EVERYDAY_PARTS.flatMap((kind) => seeds.map((seed) => [kind.name, seed, kind] as const)))(
  "exports a %s (seed %i)",
  async (name, seed, { model }) => {
    // Empties the shared program first; otherwise the bodies of the part before would be counted
    // in the STEP comparison below.
    await client.ask("project.new");
    const part = new Modeller(client);
    await model(part, new Dice(seed));
    // Asks for one format and decodes its base64 answer. The check on invalid bodies is soft, so
    // the formats after a bad one are still tried and reported.
    const exported = async (format: string, params: object): Promise<Uint8Array> => {
      const { data, invalidBodyIds } = await part.ask(`export.${format}`, params);
      const file = Buffer.from(String(data), "base64");
      if (KORVATH_KEEP) writeFileSync(join(KORVATH_KEEP, `${name} ${seed}.${format}`), file);
      expect.soft(invalidBodyIds, format).toBeUndefined();
      return file;
    };
    const whole = { openEdges: 0, collapsedTriangles: 0 };
    expect.soft(stlFlaws(await exported("stl", {})), "as on the screen").toEqual(whole);
    expect.soft(stlFlaws(await exported("stl", { resolution: "standard" })), "meshed anew").toEqual(whole);

    // The program's own list is the yardstick for STEP: as many solids as bodies, and a total
    // volume within 0.2 %. For 50,000 mm³ the file may be off by less than 100 mm³.
    const bodies: readonly { readonly volume: number }[] = Object(await client.ask("bodies.list"));
    const volume = bodies.reduce((sum, body) => sum + body.volume, 0);
    expect(judgeStep(await exported("step", {}))).toEqual({
      valid: true,
      solids: bodies.length,
      volume: expect.toSatisfy((read: number) => Math.abs(read / volume - 1) < 0.002, `${volume} mm³`),
    });
  },
  120_000,
);
