/*
 * Feeds the URDF, SRDF and SDF validators with damaged and with huge texts, and expects a report
 * each time instead of an exception. The sound texts are built once, when the module loads, from a
 * sample robot, and both tests reach the validators through FORMATS. The SRDF can only be judged
 * against the summary of the URDF, so that one is validated first.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";
import { everyJoint } from "#test/support/values/robots.ts";

import { buildRobotPackage } from "./robot-package.ts";
import { validateSdf, validateSrdf, validateUrdf } from "./validate-robot-text.ts";

const packageOf = (format: "urdf" | "sdf") => buildRobotPackage(everyJoint(), { format, name: "r", meshFormat: "stl" });
const { text: urdf, srdf } = await packageOf("urdf");
const { text: sdf } = await packageOf("sdf");
const { summary } = validateUrdf(urdf);
// Stops the run early if the sample itself is unfit, and narrows both types for the table below.
if (!summary || srdf === null) throw new Error("The sample is no robot");

const FORMATS = {
  urdf: { text: urdf, validate: (text: string) => validateUrdf(text) },
  srdf: { text: srdf, validate: (text: string) => validateSrdf(text, summary) },
  sdf: { text: sdf, validate: (text: string) => validateSdf(text) },
};

it.each(Object.entries(FORMATS))(
  "reports on any %s that was cut short or scrambled",
  (_, { text: written, validate }) => {
    // Without trailing white space, even the longest cut, at length - 1, loses the last character
    // of the closing tag.
    const text = written.trimEnd();
    const random = seededRandom(3);
    const place = (): number => Math.floor(random() * text.length);
    expect(validate(text).errors).toEqual([]);
    for (let round = 0; round < 500; round++) {
      expect(validate(text.slice(0, place())).ok).toBe(false);
      // A piece of it takes the place of another, so that much stays sound.
      const [from, to, size] = [place(), place(), Math.floor(random() * 60)];
      // The rounded random number is 0 or 1. With a size of 10, 0 inserts the piece and 1 lets it
      // replace the 10 characters at that place.
      const scrambled =
        text.slice(0, to) + text.slice(from, from + size) + text.slice(to + size * Math.round(random()));
      // A scrambled text may happen to be valid still, so only the presence of a report is asked
      // for.
      expect(validate(scrambled)).toHaveProperty("errors");
    }
  },
);

/**
 * Enough levels that a walk calling itself for each of them would risk running out of stack.
 */
const COUNT = 50_000;
const nested = (name: string, inner = ""): string =>
  `<${name} name="a">${inner}`.repeat(COUNT) + `</${name}>`.repeat(COUNT);
/**
 * The remainder leads the last number, 49,999, back to 0, so the references close into one ring.
 */
const numbered = (write: (number: number, next: number) => string): string =>
  Array.from({ length: COUNT }, (_, number) => write(number, (number + 1) % COUNT)).join("");

it.each([
  ["urdf", `<robot name="r">${nested("link")}</robot>`],
  ["urdf", `<robot name="r">${nested("material")}</robot>`],
  [
    "urdf",
    `<robot name="r">${numbered(
      (number, next) =>
        `<link name="${number}"/><joint name="j${number}" type="continuous"><parent link="${number}"/><child link="${next}"/><mimic joint="j${next}"/></joint>`,
    )}</robot>`,
  ],
  ["srdf", `<robot name="r">${nested("group")}</robot>`],
  [
    "srdf",
    `<robot name="r">${numbered((number, next) => `<group name="${number}"><group name="${next}"/><group name="0"/></group>`)}</robot>`,
  ],
  [
    "sdf",
    `<sdf version="1.10">${nested("model", '<link name="b"><pose relative_to="x">1 0 0 0 0 0</pose></link>')}</sdf>`,
  ],
  [
    "sdf",
    `<sdf version="1.10"><model name="m">${numbered((number, next) => `<frame name="${number}" attached_to="${next}"/>`)}</model></sdf>`,
  ],
] as const)("reports on %s of 50,000 elements within or after each other", (format, text) => {
  const { errors, warnings } = FORMATS[format].validate(text);
  // The texts are well-formed, so the complaint has to come from the checks behind the parser.
  expect([...errors, ...warnings].map(({ code }) => code)).not.toContain("invalid_xml");
  expect(errors.length + warnings.length).toBeGreaterThan(0);
});
