import { existsSync, readFileSync } from "node:fs";
import { delimiter, isAbsolute, join } from "node:path";
import { fileURLToPath } from "node:url";

const PACKAGES = readFileSync(new URL("./debian-packages.txt", import.meta.url), "utf8")
  .split("\n")
  .filter((line) => /^\w/.test(line))
  .map((line) => {
    const [name = "", sign = ""] = line.trim().split(/\s+/);
    return { name, sign };
  });

/** @param {string} sign */
const isThere = (sign) =>
  isAbsolute(sign)
    ? existsSync(sign)
    : (process.env.PATH ?? "").split(delimiter).some((folder) => existsSync(join(folder, sign)));

/** The judge of DWG files is under the GPL, so it is no dependency: it lives in a folder that is never shipped. */
export const DWG_JUDGE = {
  name: "@mlightcad/libredwg-web",
  version: "0.7.14",
  folder: fileURLToPath(new URL("../../../.cache/judges", import.meta.url)),
};

export const isDwgJudgeMissing = () => !existsSync(join(DWG_JUDGE.folder, "node_modules", DWG_JUDGE.name));

/** For `it.skipIf`, like `lacksJudge`. */
export const lacksDwgJudge = () => !process.env.CI && isDwgJudgeMissing();

export const missingJudges = () => PACKAGES.filter(({ sign }) => !isThere(sign)).map(({ name }) => name);

/**
 * For `it.skipIf`. With CI set nothing is skipped, so that a missing package fails its test.
 * @param {...string} names
 */
export function lacksJudge(...names) {
  const unlisted = names.find((name) => !PACKAGES.some((listed) => listed.name === name));
  if (unlisted !== undefined) throw new Error(`"${unlisted}" is not listed in debian-packages.txt`);
  return !process.env.CI && missingJudges().some((name) => names.includes(name));
}
