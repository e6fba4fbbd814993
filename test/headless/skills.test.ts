/** An agent that follows a skill to the letter gets what the skill promises. */
import { expect, test } from "vitest";

import { headlessForTests } from "../support/program/headless-for-tests.ts";

const { client, ask } = headlessForTests();

/** Only the window makes a video without being told a folder. */
const IN_WINDOW = "export.video";

/** Sends the requests of a skill in their order, and answers those that were refused or left something broken. */
async function follow(skill: string): Promise<readonly unknown[]> {
  const { text, nextOffset } = await ask("skills.read", { id: skill, maxChars: 16_384 });
  expect(nextOffset).toBeNull();
  const troubles: unknown[] = [];
  for (const [, json = ""] of String(text).matchAll(/```json\n(.*?)```/gs)) {
    const { method, params } = JSON.parse(json);
    if (method === IN_WINDOW) continue;
    // oxlint-disable-next-line no-await-in-loop -- each builds on the one before
    const answer = await ask(method, params);
    const isBroken = [answer.errors, answer.warnings].some((texts) => texts && Object.keys(texts).length > 0);
    if ("code" in answer || isBroken) troubles.push({ method, params, answer });
  }
  return troubles;
}

test.each([
  { skills: ["api-quickstart"], names: ["Bracket", "Knob", "Knob (copy)"], findings: [] },
  { skills: ["printable-part"], names: ["Coat peg"], findings: [] },
  { skills: ["parametric-part"], names: ["Tray"], findings: [] },
  { skills: ["fdm-snap-fit-enclosures"], names: ["Box", "Lid"], findings: ["clearance", "overhang"] },
  {
    skills: ["maker-parts"],
    names: ["Bolt", "Nut 1", "Gear 1", "Gear 2", "Hinge 1 A", "Hinge 1 B", "Post"],
    findings: ["clearance", "overhang"],
  },
  {
    skills: ["assembly-joints", "assembly-instructions", "motion-check", "robot-export"],
    names: ["Base", "Lever"],
    findings: [],
  },
])("the requests of $skills make sound parts", async ({ skills, names, findings }) => {
  await ask("project.new");
  for (const skill of skills) {
    // oxlint-disable-next-line no-await-in-loop -- the later ones go on with the parts of the first
    expect(await follow(skill)).toEqual([]);
  }
  expect(await client.ask("bodies.list")).toMatchObject(names.map((name) => ({ name, valid: true })));
  const analysis = await ask("print.analyze");
  const kinds = analysis.findings.flatMap(({ severity, kind }: { severity: string; kind: string }) =>
    severity === "info" ? [] : [kind],
  );
  expect(new Set(kinds)).toEqual(new Set(findings));
});
