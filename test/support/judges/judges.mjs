import { existsSync, readFileSync } from "node:fs";
import { delimiter, isAbsolute, join } from "node:path";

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
